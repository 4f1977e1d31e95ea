// One kind of command as the AI uses it: whether a place can use it now, whom it sends, and at
// what. The three files of actions have a class for each kind.
#pragma once

#include <string>
#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/world/cmd_kinds.h"

class Force;
class Place;
class Role;

class PlaceAction : public Object {
 public:
  static Ref<PlaceAction> Create(PlaceCmdType type, Place& place);

  PlaceCmdType type = PlaceCmdType::None;
  Place* place = nullptr;
  std::string param1;  // a place, a force or a person, by the type
  std::string param2;  // a share, a number or another target
  bool active = true;

  virtual bool CheckCondition() { return true; }
  virtual void Execute() {}

  // The share of the people or soldiers to send.
  float Ratio(float missing = 1) const;
  void SetRatio(float ratio);

 protected:
  Force& GetForce() const;  // the place's
  static int32_t ValueOf(const Role& role, std::string_view key);
  static void SortBest(RoleList& roles, std::string_view key);  // by an attribute
};

// An action that needs people who are at home and have nothing to do. None of them is with the
// player.
class MemberAction : public PlaceAction {
 public:
  static constexpr int32_t kNoLimit = INT32_MAX;

  bool CheckCondition() override { return HasMembers(); }

 protected:
  bool HasMembers() const;
  RoleList Roles(std::string_view key = {}) const;  // the best by an attribute first
  // The best ones, until their sum is large enough.
  RoleList Best(std::string_view key, int32_t amount, int32_t maxCount) const;
  RoleList Best(std::string_view key, int32_t count) const { return Best(key, kNoLimit, count); }
  Role* FindBest(std::string_view key) const;
  int32_t GroupSize(float missing = 1) const;  // that share of them, but somebody

  virtual float CostPerRole() const;  // paid by the force's leader
  int32_t Purse() const;              // what he has
  int32_t AffordableCount() const;
  bool CanAfford() const;
  void PayCost(int32_t count) const;
};
