// Fights every battle: at once, or pair after pair while the player looks on.
#pragma once

#include <climits>
#include <deque>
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
  // "UIBattle" has the battle, the result is kWatched, and only the callback tells. While he looks
  // at one already, the next waits for its end; those without a callback are fought meanwhile.
  int32_t Start(const Ref<BattleRecord>& battle, const BattleCallback& done = {});

  bool DuringBattle() const { return during_; }
  static int32_t MaxRounds();  // of a pair; then both have lost
  static int32_t TeamSize() { return BattleGroup::kSeats; }

  // ---- the battle that goes on ----
  BattleRecord* FindCurrent() const { return now_.battle.get(); }
  const GroupList& Groups() const { return now_.groups; }
  BattleGroup* FindGroup(int32_t key) const;
  BattleGroup* FindEnemy(const BattleGroup& group) const;  // null: all others are defeated
  int32_t PlayerGroup() const;                             // -1: he has no part in it
  int32_t WinGroup() const { return now_.winGroup; }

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
  // One battle from the first blow to the last.
  struct Course {
    Ref<BattleRecord> battle;  // null: none
    BattleCallback done;
    GroupList groups;
    std::vector<int> order;  // in which they attack
    size_t next = 0;
    Ref<Fight> fight;
    int32_t winGroup = kWatched;
    int32_t round = 0;
    bool isWatched = false;
  };
  struct Waiting {
    Ref<BattleRecord> battle;
    BattleCallback done;
  };

  int32_t Run(const Ref<BattleRecord>& battle, const BattleCallback& done);
  void Begin();
  void End();
  void DecideByPower();
  bool Decide();
  int32_t Walls() const;
  bool IsWantedHere(const BattleRecord& other) const;
  void Forget();
  void SetDuring(bool during);  // no news of every blow

  Course now_;  // its battle is saved

  // not saved
  std::deque<Waiting> waiting_;
  bool during_ = false;
};

inline BattleSystem& Battles() { return GameSystem::Of<BattleSystem>(); }
