// One thing that can befall somebody. Its row says when, how likely, and what comes of it: somebody
// gains or loses things, the player is asked, other events follow.
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/data/config_object.h"
#include "game/core/condition.h"
#include "game/core/kinds.h"

class Role;

enum class EventTrigger : int32_t;

// What somebody may have to part with: things by their ids, and "mind". Which way it goes, and how
// much that takes, may be left to chance.
struct Stake {
  int64_t least = 0, most = 0;
};
using Stakes = engine::TextMap<Stake>;

class GameEvent : public ConfigObject {
 public:
  enum class Action : int32_t {
    None,
    Thing,
    Property,
    AppointFight,
    Choice,
    Relation,
    Combine,
    Special
  };

  EventTrigger Trigger() const { return trigger_; }
  int32_t Limit() const { return limit_; }  // how often in one life; 0: any number of times
  bool IsChoice() const { return isChoice_; }

  float ChanceAt(std::string_view placeId) const;  // in percent
  bool Roll() const;                               // its condition holds, and it has its chance

  // `done` is called when all that it set going has ended: a question, a fight, other events.
  void Run(const VoidCallback& done = {});
  bool IsFinished() const { return going_ == 0; }
  // With all that follows from it. Sets its variables for that.
  Stakes AtStake() const;

  void Init() override;

 protected:
  std::string TableName() const override { return "event"; }

 private:
  void Execute();

  // event_actions.cpp
  void ChangeThings();
  void ChangeThings(Role& role);
  void ChangeAttributes();
  void AgreeOnFights();
  void ChangeRelations();
  void ChangeRelation(Role& role, Role& other);

  // event_stakes.cpp
  Stakes OwnStakes(char parting) const;

  // event_choices.cpp
  void Ask();
  void RunOthers();
  void RunAll(const Ids& events);
  void DoSpecial();
  void Fight();
  void DrawRoles();
  void BringSomebody();
  void ChangeTasks();
  void OfferAdvert();

  // It goes on until what this returns is called.
  VoidCallback GoOn();
  void Leave();

  // In the row's own words; without any nothing is told, or `textId`.
  void Tell(bool isGood, int32_t titleId, const Args& args = {}, int32_t textId = 0) const;
  void TellNews(const Args& args = {}) const;

  EventTrigger trigger_{};
  int32_t limit_ = 0;
  bool isChoice_ = false;
  ConditionList condition_;
  float chance_ = 0;
  engine::TextMap<float> placeChances_;  // by place, or by what it is

  int64_t value_ = 0;  // what came of it: how many things, how much of an attribute, who
  int32_t going_ = 0;  // how much of it isn't over yet
  VoidCallback done_;
};
