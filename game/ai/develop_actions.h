// What people do at home for their place: trust, trade, fields, walls, soldiers, drill.
#pragma once

#include "game/ai/place_action.h"

class PlaceLand;

// Raises one value of the place, as far as its best people get it in a round.
class DevelopAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  virtual int32_t Gap() const = 0;  // up to the most
  virtual float Rate() const = 0;   // what one point of the attribute raises
  virtual const char* Key() const = 0;
  virtual void Apply(const RoleList& roles) const = 0;
  virtual bool IsPaidBefore() const { return true; }  // it isn't begun without money
};

class PatrolAction : public DevelopAction {
 protected:
  int32_t Gap() const override;
  float Rate() const override;
  const char* Key() const override { return "wisdom"; }
  void Apply(const RoleList& roles) const override;
};

class CommerceAction : public DevelopAction {
 protected:
  int32_t Gap() const override;
  float Rate() const override;
  const char* Key() const override { return "politics"; }
  void Apply(const RoleList& roles) const override;
};

class FarmAction : public DevelopAction {
 protected:
  int32_t Gap() const override;
  float Rate() const override;
  const char* Key() const override { return "politics"; }
  void Apply(const RoleList& roles) const override;
};

class BuildAction : public DevelopAction {
 protected:
  int32_t Gap() const override;
  float Rate() const override;
  const char* Key() const override { return "cmd"; }
  void Apply(const RoleList& roles) const override;
  bool IsPaidBefore() const override { return false; }
};

class ConscriptAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 protected:
  float CostPerRole() const override;  // of a soldier
};

class TrainAction : public MemberAction {
 public:
  bool CheckCondition() override;
  void Execute() override;

 private:
  RoleList Tired() const;  // the lowest morale first
};
