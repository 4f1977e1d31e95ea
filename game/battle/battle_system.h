// Fights every battle: at once, or pair after pair while the player looks on.
#pragma once

#include <climits>
#include <vector>

#include "game/battle/battle_record.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class Fight;

class BattleSystem : public GameSystem {
 public:
  static constexpr int32_t kWatched = INT32_MIN;  // in place of a winner: it still goes on

  BattleSystem();
  ~BattleSystem() override;

  // Fights it out, settles what it leaves behind, calls back and returns the winning group; -1 when
  // there is none. Who passes a callback lets the player look on when he likes to: then the window
  // "UIBattle" has the battle, the result is kWatched, and only the callback tells.
  int32_t Start(const Ref<BattleRecord>& battle, const BattleCallback& done = {});

  bool DuringBattle() const { return during_; }
  static int32_t MaxRounds();  // of a pair; then both have lost
  static int32_t TeamSize() { return BattleGroup::kSeats; }

  // ---- the battle that goes on ----
  BattleRecord* FindCurrent() const { return current_.get(); }
  const GroupList& Groups() const { return groups_; }
  BattleGroup* FindGroup(int32_t key) const;
  BattleGroup* FindEnemy(const BattleGroup& group) const;  // null: all others are defeated
  int32_t PlayerGroup() const;                             // -1: he has no part in it
  int32_t WinGroup() const { return winGroup_; }

  // What the screen calls. The next two groups meet; null: it is decided.
  Ref<Fight> NextPair();
  int32_t Skip();  // fights out the rest, the present pair too
  void Close();    // nobody looks on any more: settles it. Once.

  // A contest of two forces, the more certain the stronger the first one.
  static bool CompareFp(int64_t a, int64_t b, float factor);

  using GameSystem::Start;
  void Start() override;
  void Stop() override;
  void Fields(Saved& saved) override;

 private:
  void Begin();
  void DecideByPower();
  bool Decide();
  int32_t Walls() const;
  void Forget();
  void SetDuring(bool during);  // no news of every blow

  Ref<BattleRecord> current_;  // null: none

  // not saved
  BattleCallback done_;
  GroupList groups_;
  std::vector<int> order_;  // in which they attack
  size_t next_ = 0;
  Ref<Fight> fight_;
  int32_t winGroup_ = kWatched;
  int32_t round_ = 0;
  bool isWatched_ = false;
  bool during_ = false;
};

inline BattleSystem& Battles() { return GameSystem::Of<BattleSystem>(); }
