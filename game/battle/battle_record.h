// One fight between two sides: who stands where, what happened, and what it leaves behind.
#pragma once

#include "framework/core/types.h"
#include "game/core/kinds.h"

class BattleRecord : public Object {
 public:
  bool IsClassBattle() const;  // about a place
  bool PlayerWon() const;
};
