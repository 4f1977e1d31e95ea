// What a place does about people: wins them over, rewards them, gives them offices, and decides
// about prisoners.
#pragma once

#include <vector>

#include "game/ai/place_action.h"

class InviteAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  struct Target {
    Role* role;
    float chance;
  };

  int32_t Count() const;  // how many are sent out
  RoleList Candidates() const;
  virtual bool IsCandidate(const Role& role) const;
  bool IsReachable(const Role& role) const;  // free, or in a prison of the own force
  virtual const char* Key() const { return "politics"; }
  virtual void Send(Role& envoy, const Role& target) const;
};

class AlienateAction : public InviteAction {
 protected:
  bool IsCandidate(const Role& role) const override;
  const char* Key() const override { return "wisdom"; }
  void Send(Role& envoy, const Role& target) const override;
};

// The wisest of the force becomes its adviser.
class AdviserAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 private:
  RoleList Candidates() const;
};

// Money for those who are not quite loyal.
class AwardAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  float CostPerRole() const override;

 private:
  RoleList Candidates() const;
};

// The strongest take the offices that the leader has to give.
class PositionAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 private:
  RoleList Candidates() const;
};

class ReleaseAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  RoleList Prisoners() const;  // people of the force in `param1`
  bool IsOfForce(const Role& role) const;
};

class PrisonKillAction : public ReleaseAction {
 public:
  void Execute() override;
};
