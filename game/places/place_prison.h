// Whom a place holds prisoner.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;

class PlacePrison : public Part {
 public:
  explicit PlacePrison(Place& place) : place_(place) {}

  const Ids& RoleIds() const { return roleIds_; }  // as they came
  RoleList Roles() const;
  bool IsEmpty() const { return roleIds_.empty(); }
  bool Has(const Role& role) const;

  void Add(Role& role);
  void Remove(Role& role);

  // What the force that holds the place does with its prisoners. Others hear of it. Those who serve
  // it can be released too: from their service.
  void Kill(const RoleList& roles);
  void Release(const RoleList& roles);

  void UpdateRound();  // they forget their lord, and some escape

  void Fields(Saved& saved) override;

 private:
  void TellFate(const RoleList& roles, int32_t text, int32_t title, bool isPlayersGain) const;
  void OpenCell(Role& role);
  void Escape(Role& role);

  Ids roleIds_;

  // not saved
  Place& place_;
};
