/*
 * Answers what the player is to a role or a place, from the records of the running game and with
 * no state of its own. Get is for callers who know that a game runs, Find gives null without one.
 * The questions about forces and places rest on Find, so without a game their answer is no. Ranks
 * in a force are compared as numbers from PostOf, and rights in a place are decided by Holds.
 */
#include "game/core/player.h"

#include <stdexcept>

#include "framework/core/app.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_positions.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"

Role& Player::Get() { return Role::Get(kPlayerId); }
Role* Player::Find() { return FindGame() ? FindGame()->FindPlayer() : nullptr; }
bool Player::Is(const Role& role) { return role.IsPlayer(); }

// The id is compared first, so for the player himself no team is searched.
bool Player::InTeam(const Role& role) { return role.tid == kPlayerId || Get().team->Has(role); }

bool Player::InClass(const Role& role) {
  const std::string& classId = role.location->ClassId();
  // Without the test for an empty id, two people who belong to no class would count as classmates.
  return !classId.empty() && classId == Get().location->ClassId();
}

bool Player::InForce(const Role& role) {
  const Force* force = FindForce();
  return force && force->members->Has(role);
}

bool Player::IsFamily(const Role& role) {
  // The kinds are bits, so one of the two is enough, whatever else the role is to him.
  return role.IsPlayer() || (Relations().KindOf(Get(), role) & (kLover | kRelative)) != 0;
}

bool Player::IsLikedBy(const Role& role) {
  return RelationKindText::IsGood(Relations().KindOf(Get(), role)) ||
         RelationRecord::AttitudeOf(Relations().Feel(role, Get())) >= RelationAttitude::Good;
}

bool Player::CanWinByGifts(const Role& role) {
  const int64_t feel = Relations().Feel(role, Get());
  // If the good band began at 100, a feeling of 70 would need at least 30 left to gain by gifts.
  return feel + Relations().marks->GiftFeelLeft(role) >= RelationRecord::bands.good;
}

bool Player::CanAutoAct(const Role& role) { return !IsFamily(role) || App::Data()->AutoBattle(); }

bool Player::Has(const Place& place) {
  const Force* force = FindForce();
  return force && force->places->Has(place);
}

Force* Player::FindForce() {
  const Role* player = Find();
  return player ? Force::Of(*player) : nullptr;
}

bool Player::HearsOf(const Role& role) {
  return role.location->PosId() == Game().PlaceId() || Relations().KindOf(role, Get()) != 0;
}

namespace {

// By the keys of positions. A lord has nobody above him.
int32_t PostOf(const Role& role) {
  // One more than the key of a place's leader, so the force's leader outranks him. Whoever has no
  // home, or isn't among its members, gets 0.
  if (Force::IsLeader(role)) return PlacePositions::kLeader + 1;
  const Place* home = Place::Of(role);
  const PlaceMember* member = home ? home->members->Find(role) : nullptr;
  return member ? member->PositionKey() : 0;
}

bool Holds(const Place& place, PlaceMemberType least) {
  const Role* player = Player::Find();
  const Force* force = Force::Of(place);
  if (!player || !force) return false;
  // The leader of the force needs no membership in the place.
  if (force->LeaderId() == player->tid) return true;
  const PlaceMember* member = place.members->Find(*player);
  // This relies on the types rising with rank: where Officer is the least, a Leader passes too.
  return member && member->Type() >= least;
}

}  // namespace

// InForce has to come first: without a game it is false, and Get, which would throw, isn't
// reached. Equal posts don't count as above.
bool Player::IsAbove(const Role& role) { return InForce(role) && PostOf(role) > PostOf(Get()); }
bool Player::Commands(const Place& place) { return Holds(place, PlaceMemberType::Officer); }
bool Player::Heads(const Place& place) { return Holds(place, PlaceMemberType::Leader); }
