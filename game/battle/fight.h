// Two groups against each other: who acts when, on whom, and what it does. It goes in beats, as
// long as the fastest fighter takes; all who are ready by then act one after the other.
//
// Fought at once:
//   fight.Run();
// or stepped by a screen, which gives each action the time to be seen:
//   fight.Pass(seconds);                          // every frame; time stands still during turns
//   if (Fighter* fighter = fight.FindTurn()) {
//     FightAction action = fight.MustChoose(*fighter) ? fight.Use(*fighter, chosen)
//                                                     : fight.Decide(*fighter);
//     fight.Begin(action);                          // its name has been shown
//     for (Fighter* target : action.targets) fight.Land(action, *target);  // when each blow arrives
//     fight.End(action);
//   }
// Both ways draw the same random numbers in the same order.
#pragma once

#include <deque>
#include <string>
#include <vector>

#include "framework/core/types.h"
#include "game/battle/battle_group.h"
#include "game/core/kinds.h"

class BufferState;
class SkillEffect;
class SkillEffectType;
class SkillRecord;
class Thing;
enum class DamageType : int32_t;

// Somebody in the field.
class Fighter : public Object {
 public:
  Fighter(Role& role, int32_t side, int32_t seat);
  ~Fighter() override;

  Role& GetRole() const { return *role_; }
  int32_t Side() const { return side_; }  // 0: left, 1: right
  int32_t Seat() const { return seat_; }
  // Lines across the field, from the left: 0 and 3 are the back rows.
  int32_t Column() const;
  int32_t Row() const { return seat_ % 3; }
  bool IsInBack() const { return Column() == 0 || Column() == 3; }

  bool IsAlive() const;
  bool CanAct() const;
  float Interval() const { return interval_; }  // seconds between his turns
  const std::vector<Ref<SkillRecord>>& Skills() const { return skills_; }  // that he can fight with

 private:
  friend class Fight;

  Ref<Role> role_;
  int32_t side_, seat_;
  float interval_;
  float time_ = 0;       // since his last turn
  bool isDead_ = false;  // and everybody knows
  std::vector<Ref<SkillRecord>> skills_;
};

// What a fighter does in his turn.
struct FightAction {
  Ref<Fighter> fighter;
  Ref<Thing> thing;                   // a skill or a hidden weapon; null: a blow
  std::vector<Ref<Fighter>> joiners;  // who strike along
  std::vector<Ref<Fighter>> targets;  // known when it has begun
};

// Looks on. Whoever doesn't is spared the texts.
class FightWatcher {
 public:
  enum class Tone { Hit, Crit, Blk, Evd, Heal, Magic };

  virtual ~FightWatcher() = default;
  virtual void OnEnter(Fighter& fighter) {}  // a reserve takes a seat
  virtual void OnNumber(Fighter& fighter, Tone tone, int64_t amount) {}
  virtual void OnText(Fighter& fighter, Tone tone, const std::string& text) {}
  virtual void OnState(Fighter& fighter, BufferState& state) {}
  virtual void OnDeath(Fighter& fighter) {}
};

class Fight : public Object {
 public:
  static constexpr int32_t kMaxRounds = 100;  // then both have lost

  // Whom a blow hits: the first one who comes to mind, or who stands nearest, those in front first.
  // Before the player's eyes they fight by what can be seen.
  enum class Aim { First, Nearest };

  // A place that is besieged fights back with its walls, as strong as that; 0: there are none.
  Fight(BattleGroup& left, BattleGroup& right, int32_t walls = 0);
  ~Fight() override;

  BattleGroup& Left() const { return *groups_[0]; }
  BattleGroup& Right() const { return *groups_[1]; }
  const std::vector<Ref<Fighter>>& Fighters() const { return fighters_; }  // the fastest first
  Fighter* FindFighter(int32_t side, int32_t seat) const;
  int32_t Round() const { return round_; }
  float Time() const { return time_; }  // seconds that it has lasted
  bool IsOver() const { return over_; }

  void SetAim(Aim aim) { aim_ = aim; }
  void Run();  // to its end

  // ---- step by step ----
  void SetWatcher(FightWatcher* watcher) { watcher_ = watcher; }  // must outlive the fight
  void Pass(float seconds);
  float Progress(const Fighter& fighter) const;  // towards his next turn, up to 1
  Fighter* FindTurn() const;                     // null: nobody is ready

  // The player leads him, and has a skill to choose.
  bool MustChoose(const Fighter& fighter) const;
  std::vector<Ref<Thing>> Choices(const Fighter& fighter) const;  // and a blow, which is no thing
  FightAction Use(Fighter& fighter, Thing* thing);
  FightAction Decide(Fighter& fighter);
  void Begin(FightAction& action);
  void Land(const FightAction& action, Fighter& target);
  void End(const FightAction& action);

 private:
  struct Opening {
    Ref<Fighter> fighter;
    Ref<SkillRecord> skill;
  };
  using Targets = std::vector<Ref<Fighter>>;

  // ---- fight.cpp: time, turns and who falls ----
  void FillSeats();
  void AddOpening(Fighter& fighter, std::string_view skillId, int32_t level = 0);
  // The first of the group who stands in the field; null: nobody.
  Fighter* FindFirst(int32_t side, bool leadsTeam = false) const;
  float Beat() const;
  void Step();
  void Advance(Fighter& fighter, float seconds);
  void SkipLostTurns();
  void CheckDeath(Fighter& fighter);
  void EndUndecided();

  // ---- fight_actions.cpp: what a turn does ----
  FightAction Attack(Fighter& fighter);
  Fighter* FindEnemy(const Fighter& fighter) const;
  Fighter* FindNearestEnemy(const Fighter& fighter) const;
  Targets FindTargets(Fighter& fighter, const SkillEffect& effect) const;
  void LandSkill(Fighter& fighter, SkillRecord& skill, Fighter& target);
  void Take(Fighter& fighter, const SkillEffect& effect, Fighter& target);
  void TakeChange(Fighter& fighter, const SkillEffectType& change, Fighter& target);
  void Strike(Fighter& fighter, Fighter& target, bool canMiss, float rate, DamageType type);
  void Heal(Fighter& target, int32_t amount);
  void StealFp(Fighter& fighter, const SkillEffectType& change, Fighter& target);
  void MoveFp(Fighter& fighter, Fighter& target, int32_t amount, const char* gained);
  void ShowState(Fighter& target, Thing* thing);
  void Tell(Fighter& fighter, FightWatcher::Tone tone, int64_t amount) const;
  void TellText(Fighter& fighter, FightWatcher::Tone tone, int32_t textId,
                int64_t amount = 0) const;

  Ref<BattleGroup> groups_[2];
  std::vector<Ref<Fighter>> fighters_;
  std::deque<Ref<Fighter>> turns_;  // who is ready, in order
  std::vector<Opening> openings_;   // skills that come before anything else
  int32_t round_ = 0;
  int32_t idleBeats_ = 0;  // in which nobody could act
  float time_ = 0;
  float waited_ = 0;  // of the present beat
  bool over_ = false;
  Aim aim_ = Aim::First;
  FightWatcher* watcher_ = nullptr;
};
