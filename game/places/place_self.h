// The role that stands for a place: it holds the place's money, stock, skills and buildings, and
// its count is the number of inhabitants.
#pragma once

#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Building;
class Place;
class PlaceMember;
class Role;
class Thing;

// What a member must be and have done to take a thing out of the stock.
struct PlaceRequirement {
  int32_t minPosition = 100;  // a position's key
  float contri = 1;

  // The text that says why not; 0: he may take it.
  int32_t Refusal(const PlaceMember& member) const;
};

class PlaceSelf : public Part {
 public:
  explicit PlaceSelf(Place& place) : place_(place) {}

  Role& GetRole();  // made when first asked for
  const Role& GetRole() const;
  const std::string& RoleId() const;
  bool Is(const Role& role) const;
  std::vector<Building*> Buildings() const;

  // The place's money. A player who leads the place gains and loses contribution with it.
  void AddMoney(int32_t amount);
  void SpendMoney(int32_t amount);
  int32_t GiveLeaderContri(int32_t money);       // for that much, also below 0; what he got
  int32_t LeaderContriFor(int32_t money) const;  // what he would get

  PlaceRequirement ThingRequirement(std::string_view thingId) const;
  // For his merits; what he may have, is asked first.
  int32_t MostToTake(const PlaceMember& member, const Thing& thing) const;
  bool Take(PlaceMember& member, const Thing& thing, int32_t count);
  std::vector<Ref<Thing>> Weapons() const;  // for those who train

  void Fields(Saved& saved) override;
  void AfterLoad();  // its role stands for it again

 private:
  Role& Resolve() const;
  void SetUp(Role& role) const;

  mutable std::string roleId_;  // empty: not made yet

  // not saved
  Place& place_;
  mutable Weak<Role> role_;
};
