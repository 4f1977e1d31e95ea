// What the player is asked to do.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class BattleRecord;
class Role;
class Thing;

class TaskSystem : public GameSystem {
 public:
  TaskSystem();
  ~TaskSystem() override;

  void Start() override;
  void Fields(Saved& saved) override;
};

inline TaskSystem& Tasks() { return GameSystem::Of<TaskSystem>(); }
