// Fights, from the first blow to the last.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class BattleRecord;
class Role;

class BattleSystem : public GameSystem {
 public:
  BattleSystem();
  ~BattleSystem() override;

  // Shows the fight to the player when he has a part in it, and calls back with the winning group.
  void Start(const Ref<BattleRecord>& battle, const engine::Delegate<void(int32_t)>& done = {});
  int32_t Skip(BattleRecord& battle);  // fights it out at once; the winning group
  bool DuringBattle() const { return during_; }
  void SetDuringBattle(bool during) { during_ = during; }
  int32_t MaxRounds() const { return 100; }  // then whoever is attacked has won

  using GameSystem::Start;
  void Init() override;

 private:
  bool during_ = false;  // silences the news of every blow
};

inline BattleSystem& Battles() { return GameSystem::Of<BattleSystem>(); }
