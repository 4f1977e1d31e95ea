/*
 * Answers who serves a force, from two sources: its own list of wanderers, and the member lists of
 * its places, which it asks each time and doesn't store. Join and Leave choose between the two and
 * hand the work to the place when there is one. On request, the one who leaves also loses his
 * office, his commands and his team through Clear.
 */
#include "game/world/force_members.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/places/place_rows.h"
#include "game/places/place_system.h"
#include "game/roles/role.h"
#include "game/roles/role_command.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/force_system.h"

// ---- who they are ----

bool ForceMembers::Has(std::string_view roleId) const {
  // An empty id must not match a force whose leader id is empty too.
  if (roleId.empty()) return false;
  // The leader counts even when he is on neither list, whereas RoleIds gives only those listed.
  if (roleId == force_.LeaderId() || std::ranges::find(wanderers_, roleId) != wanderers_.end()) {
    return true;
  }
  return std::ranges::any_of(force_.places->PlaceIds(), [roleId](const std::string& id) {
    return AllPlaces().rows->HasRole(id, roleId);
  });
}
bool ForceMembers::Has(const Role& role) const { return Has(role.tid); }

Ids ForceMembers::RoleIds(std::string_view exceptPlaceId, bool withWanderers) const {
  Ids ids = withWanderers ? wanderers_ : Ids();
  for (const std::string& placeId : force_.places->PlaceIds()) {
    // The empty default matches no place, so nobody is left out. Wanderers come first in the
    // result, and PayWages pays in this order.
    if (placeId == exceptPlaceId) continue;
    const Ids members = AllPlaces().rows->RoleIds(placeId);
    ids.insert(ids.end(), members.begin(), members.end());
  }
  return ids;
}

RoleList ForceMembers::Roles() const { return Role::FindAll(RoleIds()); }

Ids ForceMembers::RoleIdsAt(std::string_view placeId, bool onlyIdle) const {
  Ids ids;
  for (const Role* role : Roles()) {
    // Goes by where a role stands, not by where he is a member.
    if (role->location->PosId() != placeId || (onlyIdle && role->command->IsBusy())) continue;
    ids.push_back(role->tid);
  }
  return ids;
}

// ---- coming and going ----

void ForceMembers::Join(Role& role, bool clear) {
  const Role* leader = force_.FindLeader();
  Place* home = leader ? Place::Of(*leader) : nullptr;
  // New people live with the leader; they become wanderers only when he has no home among the
  // force's places.
  if (home && force_.places->Has(*home)) return home->members->Join(role, clear);
  Force* before = Force::Of(role);
  if (before == &force_) return;
  // He leaves the old force before he is listed here, so that he doesn't serve two at once.
  if (before) before->members->Leave(role, clear);
  wanderers_.push_back(role.tid);
  AllForces().SetChanged();
}

void ForceMembers::Leave(Role& role, bool clear) {
  if (RemoveWanderer(role, clear)) return;
  Place* home = Place::Of(role);
  if (home && home->members->Has(role)) home->members->Leave(role, clear);
}

// A lord's rank waits for his heir.
void ForceMembers::Clear(Role& role) {
  // The player gives up his office even when he leads the force.
  const bool isLord = role.tid == force_.LeaderId() && !role.IsPlayer();
  if (!isLord) force_.positions->Set(ForcePositions::kNone, role.tid);
  force_.commands->EndOf(role);
  role.team->Leave();
}

// ---- those without a place ----

bool ForceMembers::IsWanderer(const Role& role) const {
  return std::ranges::find(wanderers_, role.tid) != wanderers_.end();
}

// Looks only at this list: whoever calls it must have taken the role out of his place or old
// force, as Join does.
void ForceMembers::AddWanderer(Role& role) {
  if (IsWanderer(role)) return;
  wanderers_.push_back(role.tid);
  AllForces().SetChanged();
  if (force_.LeaderId() == kPlayerId) AppUtil::EmitEvent("player_role", {role.tid});
}

bool ForceMembers::RemoveWanderer(Role& role, bool clear) {
  // Off the list before Clear runs, so he is no wanderer any more while his commands end.
  if (std::erase(wanderers_, role.tid) == 0) return false;
  AllForces().SetChanged();
  if (clear) Clear(role);
  return true;
}

void ForceMembers::Fields(Saved& saved) { saved("ws", wanderers_); }
