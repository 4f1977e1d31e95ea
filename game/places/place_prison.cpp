/*
 * Keeps the ids of those a place holds and the matching mark in each prisoner's location; Add and
 * Remove change both together. Kill and Release start from a list of roles: they tell the news
 * first, then take each role out of his cell, settle where he belongs, and shift feelings and
 * fame. UpdateRound wears down loyalty and lets some prisoners go through Escape, which shares
 * Remove but not the consequences for feelings and fame.
 */
#include "game/places/place_prison.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/places/place_rules.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_system.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"

namespace {

// How the lord of a prisoner takes it.
void ShiftFeel(const Force* force, const Force* holder, int32_t by) {
  const Role* lord = force ? force->FindLeader() : nullptr;
  const Role* other = holder ? holder->FindLeader() : nullptr;
  // Without a leader on both sides, or within one force, nothing shifts.
  if (lord && other && force != holder) Relations().Get(*lord, *other).AddFeel(by);
}

}  // namespace

RoleList PlacePrison::Roles() const { return Role::FindAll(roleIds_); }

bool PlacePrison::Has(const Role& role) const {
  return std::ranges::find(roleIds_, role.tid) != roleIds_.end();
}

void PlacePrison::Add(Role& role) {
  if (Has(role)) return;
  roleIds_.push_back(role.tid);
  role.location->SetPrison(place_.tid);
}

void PlacePrison::Remove(Role& role) {
  // The mark is cleared only if his id was in this list, so asking for a role who sits elsewhere
  // leaves his mark alone.
  if (std::erase(roleIds_, role.tid) > 0) role.location->SetPrison("");
}

// ---- what becomes of them ----

// He may sit in another place of the same force.
void PlacePrison::OpenCell(Role& role) {
  Remove(role);
  if (Force* holder = Force::Of(place_)) holder->places->ReleasePrisoner(role);
}

void PlacePrison::TellFate(const RoleList& roles, int32_t text, int32_t title,
                           bool isPlayersGain) const {
  constexpr size_t kMostNames = 4;
  const bool isPlayers = Player::Has(place_);
  const bool touchesPlayer =
      std::ranges::any_of(roles, [](const Role* role) { return Player::InForce(*role); });
  EventLogKind kind = EventLogKind::Warn;
  if (isPlayers || touchesPlayer) {
    // Killing counts as the holder's gain, releasing as his loss. If the player's place kills,
    // true == true gives Good; if others release the player's people, false == false gives Good
    // too; the two mixed cases give Bad.
    kind = isPlayers == isPlayersGain ? EventLogKind::Good : EventLogKind::Bad;
  }
  const News::PlayerMode mode(isPlayers || touchesPlayer);
  News::Tell(kind, text, {Force::NameOf(place_), GameText::People(roles, kMostNames)}, title);
}

void PlacePrison::Kill(const RoleList& roles) {
  if (roles.empty()) return;
  Force* holder = Force::Of(place_);
  // Told before anybody leaves: TellFate asks whether a role is in the player's force, which Leave
  // below would change.
  TellFate(roles, 5143, 5136, true);
  AllRoles().SetPlayerKill(AllRoles().PlayerKill() + static_cast<int32_t>(roles.size()));
  for (Role* role : roles) {
    OpenCell(*role);
    if (Force* force = Force::Of(*role)) {
      force->members->Leave(*role, true);
      ShiftFeel(force, holder, -PlaceRules::KillFeelShift());
      // Each victim from another force costs the holder 50 fame; his own people and those without
      // a force cost none.
      if (holder && force != holder) holder->SetFame(holder->Fame() - 50);
    }
    AllRoles().Remove(*role);
  }
}

void PlacePrison::Release(const RoleList& roles) {
  if (roles.empty()) return;
  constexpr int32_t kFromCells = 5142, kFromService = 76109;
  Force* holder = Force::Of(place_);
  RoleList prisoners, servants;
  // Sorted before OpenCell runs, since that clears the mark IsInPrison goes by.
  for (Role* role : roles) (role->location->IsInPrison() ? prisoners : servants).push_back(role);
  {
    const News::Page page;
    if (!prisoners.empty()) TellFate(prisoners, kFromCells, 5137, false);
    if (!servants.empty()) TellFate(servants, kFromService, 5137, false);
  }
  for (Role* role : roles) {
    Force* force = Force::Of(*role);
    const bool isOurs = force && force == holder;
    if (isOurs) {
      force->members->Leave(*role, true);
    } else if (Place* home = Place::Of(*role); home && !Force::IsLeader(*role)) {
      home->members->Leave(*role, true);
    }
    OpenCell(*role);
    place_.members->MoveOut(*role, isOurs ? nullptr : force);
    // From here on only strangers count. One without a force still brings 50 fame, though
    // ShiftFeel then finds no lord to please.
    if (!holder || isOurs) continue;
    ShiftFeel(force, holder, PlaceRules::ReleaseFeelShift());
    holder->SetFame(holder->Fame() + 50);
  }
}

// ---- a round ----

void PlacePrison::UpdateRound() {
  // Roles() hands out a list of its own, so Escape may take ids out of roleIds_ during the loop.
  for (Role* role : Roles()) {
    if (Force::Of(*role)) Loyalty::Add(*role, -Loyalty::Shift(*role, 6));
    if (AppUtil::Chance(role->traits->SpeedBonus(), 1)) Escape(*role);
  }
}

void PlacePrison::Escape(Role& role) {
  Remove(role);
  const Place& refuge = place_.members->MoveOut(role);
  EventLogKind kind = EventLogKind::Log;
  if (Player::InForce(role)) {
    kind = EventLogKind::Good;
  } else if (Player::Has(place_)) {
    kind = EventLogKind::Bad;
  }
  const News::PlayerMode mode(kind != EventLogKind::Log);
  constexpr int32_t kIsAway = 5225, kIsStillThere = 84613;
  // MoveOut may give back this very place; comparing addresses picks the text for that case.
  News::Tell(kind, &refuge == &place_ ? kIsStillThere : kIsAway, {role.Name(), refuge.Name()},
             place_.Name());
}

void PlacePrison::Fields(Saved& saved) { saved("prison", roleIds_); }
