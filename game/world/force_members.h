// Who serves a force: the members of its places, and the wanderers, who have none.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;
class Place;

class ForceMembers : public Part {
 public:
  explicit ForceMembers(Force& force) : force_(force) {}

  bool Has(const Role& role) const;  // the leader too
  bool Has(std::string_view roleId) const;
  Ids RoleIds(std::string_view exceptPlaceId = {}, bool withWanderers = true) const;
  RoleList Roles() const;
  Ids RoleIdsAt(std::string_view placeId, bool onlyIdle) const;  // who stands there

  // Into the leader's own place, when he has one. `clear`: the old force takes his office and his
  // commands from him.
  void Join(Role& role, bool clear = false);
  void Leave(Role& role, bool clear = false);
  void Clear(Role& role);  // takes his office and his commands, and he leaves his team

  const Ids& WandererIds() const { return wanderers_; }
  bool IsWanderer(const Role& role) const;
  void AddWanderer(Role& role);
  bool RemoveWanderer(Role& role, bool clear = false);  // false: he was none

  void Fields(Saved& saved) override;

 private:
  Ids wanderers_;

  // not saved
  Force& force_;
};
