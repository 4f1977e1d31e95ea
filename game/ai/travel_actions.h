// What a place sends people away for: to move, explore, fight and do harm, and to deal with other
// forces.
#pragma once

#include "game/ai/place_action.h"

// To another own place, the one in `param1`.
class RoleMoveAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;
};

class RoleExploreAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 private:
  Place* FindTarget() const;  // its own place when none is given
};

class FightPlaceAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

  static std::string ChooseForm(const RoleList& team);  // what suits the weapons of most of them
  // Whom a place can send in the next round, and about how strong they are, soldiers and all.
  static RoleList ArmyNextRound(const Place& place);  // the strongest, who leads it, first
  static int64_t PowerNextRound(Place& place);
};

// Soldiers for another own place; the weakest leads them there.
class FightTransportAction : public RoleMoveAction {
 public:
  bool CheckCondition() override;
  void Execute() override;
};

// Burns or robs the place in `param1`.
class RaidAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;
};

// Turns the team nearby back home that is easiest to fool.
class SkillLieAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 private:
  struct Target {
    Role* leader = nullptr;
    int32_t wisdom = INT32_MAX;  // the highest of his team
  };
  Target FindTarget() const;
  static bool CanFool(const Role& liar, const Target& target);
};

// The best talker goes to the seat of another force, the one in `param1`.
class EnvoyAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  Force* FindTarget() const;  // null: none, or the own one
  virtual void Send(Role& envoy, const Force& target) const;
};

class ForceGiveAction : public EnvoyAction {
 public:
  bool CheckCondition() override;

 private:
  int32_t GiftAmount(const Role& giver, const Force& target) const;  // money
  void Send(Role& envoy, const Force& target) const override;
};

// Asks it to attack the place in `param2`.
class ForceHelpAction : public EnvoyAction {
 public:
  bool CheckCondition() override;
};

// Buys an own one free from another force's prison.
class ForceReturnAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  float CostPerRole() const override;

 private:
  Role* FindPrisoner() const;
  bool IsNotPending(const Role& prisoner) const;
};

// Sets the leader of one force, `param1`, against that of another, `param2`.
class SkillWordsAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;
};
