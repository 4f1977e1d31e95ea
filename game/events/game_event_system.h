// What befalls people: which events are ready, and what they remember.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class BattleRecord;
class Role;

class GameEventSystem : public GameSystem {
 public:
  GameEventSystem();
  ~GameEventSystem() override;

  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
};

inline GameEventSystem& Events() { return GameSystem::Of<GameEventSystem>(); }
