// Who can be met at a place in this round.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;

class PlaceVisitors : public Part {
 public:
  explicit PlaceVisitors(Place& place) : place_(place) {}

  RoleList Roles() const;
  bool Has(const Role& role) const;
  void Add(Role& role);
  void Remove(const Role& role);
  void Refresh();  // draws them anew

  // All who stand here and serve nobody. Walks through everybody in the world.
  Ids FreeIds() const;

  void Fields(Saved& saved) override;

 private:
  Ids roleIds_;

  // not saved
  Place& place_;
};
