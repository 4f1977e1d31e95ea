// What a place sends people away for: to move, explore, fight and do harm, and to deal with other
// forces.
#pragma once

#include "game/ai/place_action.h"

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
  const std::string& TargetId() const;
};

class FightPlaceAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

  // The formation that suits most of them.
  static std::string ChooseForm(const RoleList& team);
};

class FightTransportAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;
};

class SkillBurnAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  virtual void Send(Role& role, const Place& target) const;
};

class SkillRobAction : public SkillBurnAction {
 protected:
  void Send(Role& role, const Place& target) const override;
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
};

class ForceGiveAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 private:
  int32_t GiftAmount() const;  // money, for the best envoy
};

class ForceHelpAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;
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

class ForceSurrenderAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;
};

class SkillWordsAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;
};
