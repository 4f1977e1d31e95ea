/*
 * Keeps the ids of the people to be met at one place, and turns them into roles when asked.
 * Refresh draws the list, Add and Remove change it in between, and Roles and Has pass over whoever
 * is in prison, though his id stays listed. FreeIds doesn't use the list: it goes through the rows
 * of the world.
 */
#include "game/places/place_visitors.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/world/force.h"

// They are drawn before the sieges of a round: somebody may sit in a cell by now.
RoleList PlaceVisitors::Roles() const {
  RoleList roles = Role::FindAll(roleIds_);
  std::erase_if(roles, [](const Role* role) { return role->location->IsInPrison(); });
  return roles;
}

bool PlaceVisitors::Has(const Role& role) const {
  return std::ranges::find(roleIds_, role.tid) != roleIds_.end() && !role.location->IsInPrison();
}

void PlaceVisitors::Add(Role& role) {
  if (Has(role)) return;
  roleIds_.push_back(role.tid);
  AppUtil::EmitEvent("place_add_round_role", {&place_, &role});
}

void PlaceVisitors::Remove(const Role& role) { std::erase(roleIds_, role.tid); }

void PlaceVisitors::Refresh() {
  roleIds_.clear();
  for (const Role* role : AllRoles().rows->DrawVisitors(place_)) roleIds_.push_back(role->tid);
}

Ids PlaceVisitors::FreeIds() const {
  const auto standsHere = [this](const JsonObject& row, const std::string& id) {
    // A role that is made knows where he stands; for the others the row decides, where a place of
    // 0 or less means home.
    if (const Role* made = Role::FindMade(id)) return made->location->PosId() == place_.tid;
    return row.Text(row.Int("place") > 0 ? "place" : "home") == place_.tid;
  };
  Ids free;
  for (const JsonObject* row : AllRoles().rows->Humans()) {
    const std::string id = row->Text("id");
    if (standsHere(*row, id) && !Force::Of(Role::Get(id))) free.push_back(id);
  }
  return free;
}

void PlaceVisitors::Fields(Saved& saved) { saved("roles", roleIds_); }
