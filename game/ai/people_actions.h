// What a place does about people: wins them over, rewards them, gives them offices, and decides
// about prisoners.
#pragma once

#include "game/ai/place_action.h"

class InviteAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  int32_t Count() const;                     // how many are sent out
  RoleList Candidates(int32_t count) const;  // the likeliest first
  virtual bool IsCandidate(const Role& role) const;
  bool IsReachable(const Role& role) const;  // free, or in a prison of the own force
  bool IsAwaited(const Role& role) const;    // an envoy is on his way to him
  virtual const char* Key() const { return "politics"; }
};

class AlienateAction : public InviteAction {
 protected:
  bool IsCandidate(const Role& role) const override;
  const char* Key() const override { return "wisdom"; }
};

// What a force does from its seat, with all who serve it but its leader.
class FollowerAction : public MemberAction {
 public:
  bool CheckCondition() override { return !Candidates().empty(); }

 protected:
  virtual bool IsCandidate(const Role& role) const { return true; }
  RoleList Candidates(std::string_view key = {}) const;  // the best by an attribute first
};

// The wisest becomes the leader's adviser.
class AdviserAction : public FollowerAction {
 public:
  void Execute() override;

 protected:
  bool IsCandidate(const Role& role) const override;  // wiser than who advises him now
};

// Money for those who are not quite loyal.
class AwardAction : public FollowerAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  bool IsCandidate(const Role& role) const override;
  float CostPerRole() const override;
};

// The strongest take the offices that the leader has to give.
class PositionAction : public FollowerAction {
 public:
  void Execute() override;
};

// Lets the prisoners go that belong to the force in `param1`.
class ReleaseAction : public PlaceAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  RoleList Prisoners(const Place& prison) const;
  bool IsOfForce(const Role& role) const;
  virtual void Decide(Place& prison, const RoleList& prisoners) const;
};

class PrisonKillAction : public ReleaseAction {
 protected:
  void Decide(Place& prison, const RoleList& prisoners) const override;
};
