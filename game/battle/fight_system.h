// Challenges: levels that can be fought again, duels by date, contests for a hand.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class BattleRecord;
class Role;

class FightSystem : public GameSystem {
 public:
  FightSystem();
  ~FightSystem() override;

  void OnRoleBattle(Role& first, Role& second, int32_t winGroup, const BattleRecord& battle);
  void OnRoleRemove(Role& role);

  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
};

inline FightSystem& Fights() { return GameSystem::Of<FightSystem>(); }
