/*
 * Keeps who holds which office in a force, and who advises it. Offices are rows of the "force_pos"
 * table, and holders_ maps their numbers to role ids, so an office has at most one holder. Set
 * hands an office over and moves its loyalty bonus along with it, while Init seats the leader
 * without one. The adviser is kept apart from the offices.
 */
#include "game/world/force_positions.h"

#include <algorithm>

#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/saved.h"
#include "game/relations/loyalty.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "game/world/force_members.h"

// ---- what offices there are ----

const JsonObject* ForcePositions::RowOf(int32_t position) {
  const std::string id = std::to_string(position);
  return App::Config()->HasRow("force_pos", id) ? App::Config()->GetJson("force_pos", id) : nullptr;
}

std::string ForcePositions::NameOf(int32_t position) { return ConfigText::Name(RowOf(position)); }

// Compares the "type" of each row with the leader's own office number: with a leader at 3, a row
// of type 2 is left out and one of type 3 stays.
std::vector<int32_t> ForcePositions::Available() const {
  const int32_t leader = OfLeader();
  std::vector<int32_t> positions;
  for (const auto& [id, row] : *App::Config()->GetJson("force_pos")) {
    if (row.As<JsonObject>()->Int("type") >= leader) {
      positions.push_back(ValueConvert::ToInt(id.View()));
    }
  }
  return positions;
}

std::map<int32_t, std::string> ForcePositions::Names() const {
  std::map<int32_t, std::string> names;
  for (const int32_t position : Available()) names[position] = NameOf(position);
  return names;
}

// ---- who holds them ----

int32_t ForcePositions::Of(const Role& role) {
  const Force* force = Force::Of(role);
  return force ? force->positions->Of(role.tid) : kNone;
}

std::string ForcePositions::NameOf(const Role& role) { return NameOf(Of(role)); }

// An entry in holders_ comes first; a leader without one counts as kLeader, anybody else as kNone.
int32_t ForcePositions::Of(std::string_view roleId) const {
  const auto held = std::ranges::find(
      holders_, roleId, [](const auto& entry) -> std::string_view { return entry.second; });
  if (held != holders_.end()) return held->first;
  return roleId == force_.LeaderId() ? kLeader : kNone;
}

int32_t ForcePositions::OfLeader() const { return Of(force_.LeaderId()); }

std::string ForcePositions::HolderId(int32_t position) const {
  const auto held = holders_.find(position);
  return held == holders_.end() ? "" : held->second;
}

std::string ForcePositions::Set(int32_t position, std::string_view roleId) {
  const std::string id(roleId), before = HolderId(position);
  const int32_t old = Of(id);
  if (old != kNone) {
    ApplyLoyalty(id, old, false);
    // A leader without an entry has kLeader as his old office, though another may be entered
    // there, so only his own entry is erased.
    if (HolderId(old) == id) holders_.erase(old);
  }
  // If he had this very office, its bonus was already taken above and comes back below, so it must
  // not be taken twice.
  if (before != id) ApplyLoyalty(before, position, false);
  // kNone is never stored: setting it only takes his old office away.
  if (position != kNone) holders_[position] = id;
  ApplyLoyalty(id, position, true);
  if (id == kPlayerId) AppUtil::EmitEvent("player_f_pos");
  return before;
}

// An office binds its holder to his lord.
void ForcePositions::ApplyLoyalty(const std::string& roleId, int32_t position, bool gains) {
  const std::string leaderId = force_.LeaderId();
  const JsonObject* row = RowOf(position);
  const int32_t loyalty = row ? row->Int("loyalty") : 0;
  if (loyalty == 0 || roleId == leaderId) return;
  Role *role = Role::Find(roleId), *leader = Role::Find(leaderId);
  if (role && leader) Loyalty::Add(*role, gains ? loyalty : -loyalty, *leader);
}

// ---- the adviser ----

Role* ForcePositions::FindAdviser() const {
  // Membership is checked here and not in SetAdviser, so the id of somebody who has left may still
  // be stored, but he is not returned.
  return force_.members->Has(adviser_) ? Role::Find(adviser_) : nullptr;
}

void ForcePositions::SetAdviser(std::string_view roleId) {
  if (roleId == adviser_) return;
  adviser_ = roleId;
  AppUtil::EmitEvent("force_adv", {&force_});
}

int32_t ForcePositions::AdviserWisdom() { return GameConfig::GlobalInt(318); }

// ---- its life ----

void ForcePositions::Init() {
  const JsonObject* row = force_.Row();
  const int32_t position = row ? row->Int("leader_pos") : 0;
  // Without a positive "leader_pos" no entry is made, and Of falls back to kLeader for him.
  if (position > 0) holders_[position] = force_.LeaderId();
}

void ForcePositions::Fields(Saved& saved) {
  saved("pos", holders_);
  saved("adv", adviser_);
}
