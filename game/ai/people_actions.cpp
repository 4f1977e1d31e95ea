/*
 * Picks people and carries out decisions about them: winning others over, naming an adviser,
 * paying awards, filling offices and dealing with prisoners. An action filters a list of people
 * through its own test, and Execute builds that list afresh instead of keeping the one
 * CheckCondition saw. Inviting and naming an adviser take from the list without testing for
 * emptiness, so CheckCondition must have held just before Execute.
 */
#include "game/ai/people_actions.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "game/ai/force_strategy.h"
#include "game/core/player.h"
#include "game/deeds/posts.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_prison.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"

namespace {
constexpr int32_t kFullLoyalty = 100;
}

// ---- winning somebody over ----

int32_t InviteAction::Count() const {
  // Text that is no number counts as one; Execute raises zero or less to one as well.
  return static_cast<int32_t>(engine::ParseLong(param2).value_or(1));
}

bool InviteAction::IsReachable(const Role& role) const {
  return !role.location->IsInPrison() || GetForce().places->Has(role.location->PrisonId());
}

bool InviteAction::IsCandidate(const Role& role) const {
  // Full loyalty protects only those outside prison: at 100 a free man is left out, while a
  // prisoner of this force still counts.
  if (!role.location->IsInPrison() && Loyalty::Of(role) >= kFullLoyalty) return false;
  return !Force::IsLeader(role) && Force::Of(role) != &GetForce() && IsReachable(role);
}

bool InviteAction::IsAwaited(const Role& role) const {
  // Looks through the commands of the whole force, so two places don't court the same person. Only
  // the same type counts: an invitation doesn't hold back an attempt to alienate him.
  return std::ranges::any_of(GetForce().commands->All(), [&](const Ref<PlaceCmd>& command) {
    return command->type == type && command->param1 == role.tid;
  });
}

// Among the likeliest, those nearby: an envoy who is away for years wins nobody else.
RoleList InviteAction::Candidates(int32_t count) const {
  constexpr int32_t kLikeliest = 15;
  RoleList roles;
  for (const std::string& id : GetForce().strategy->Prospects()) {
    // Prospects come likeliest first, so this cut decides who is considered before distance does.
    // A count of 3 still gathers up to 15, a count of 20 up to 20.
    if (std::ssize(roles) >= std::max(count, kLikeliest)) break;
    Role* role = Role::FindMade(id);
    if (role && IsCandidate(*role) && !IsAwaited(*role)) roles.push_back(role);
  }
  // Stable, so that of two equally far away the likelier stays in front.
  std::ranges::stable_sort(roles, {}, [this](const Role* role) {
    return World().AirDistance2(place->tid, role->location->PosId());
  });
  return roles;
}

bool InviteAction::CheckCondition() { return HasMembers() && !Candidates(1).empty(); }

void InviteAction::Execute() {
  const RoleList envoys = Roles(Key());
  // Never more than there are envoys: with 5 asked for and 2 at home, 2 go.
  const size_t count = std::clamp<size_t>(std::max(Count(), 1), 1, envoys.size());
  const RoleList targets = Candidates(static_cast<int32_t>(count));
  for (size_t i = 0; i < count; ++i) {  // the last target is worth a second try
    place->commands->Send(type, {envoys[i]}, targets[std::min(i, targets.size() - 1)]->tid);
  }
}

bool AlienateAction::IsCandidate(const Role& role) const {
  const Force* force = Force::Of(role);
  // Unlike an invitation this needs somebody who serves another force, and it doesn't ask how
  // loyal he is.
  if (!force || force == &GetForce() || force->LeaderId() == role.tid) return false;
  const bool isPlayersFriend =  // who hears nothing said against him
      force->LeaderId() == kPlayerId &&
      RelationKindText::IsGood(Relations().KindOf(Player::Get(), role));
  return !isPlayersFriend && IsReachable(role);
}

// ---- the followers of the leader ----

RoleList FollowerAction::Candidates(std::string_view key) const {
  const Force& force = GetForce();
  RoleList roles = force.members->Roles();
  std::erase_if(roles, [&](const Role* role) {
    return role->tid == force.LeaderId() || !IsCandidate(*role);
  });
  if (!key.empty()) SortBest(roles, key);
  return roles;
}

bool AdviserAction::IsCandidate(const Role& role) const {
  const Role* adviser = GetForce().positions->FindAdviser();
  const int32_t wisdom = role.traits->Wisdom();
  // Strictly wiser, so an equal doesn't replace the adviser and the post doesn't change hands each
  // round.
  return wisdom >= ForcePositions::AdviserWisdom() &&
         (!adviser || wisdom > adviser->traits->Wisdom());
}

void AdviserAction::Execute() {
  GetForce().positions->SetAdviser(Candidates("wisdom").front()->tid);
}

float AwardAction::CostPerRole() const {
  return static_cast<float>(ForceCommands::RewardPerRole());
}

bool AwardAction::IsCandidate(const Role& role) const {
  return Loyalty::Of(role) < kFullLoyalty && !role.location->IsInPrison();
}

bool AwardAction::CheckCondition() { return CanAfford() && FollowerAction::CheckCondition(); }

void AwardAction::Execute() {
  RoleList roles = Candidates("power");
  // When the purse doesn't reach for all, the strongest are paid first: 8 candidates and money for
  // 3 leave the first 3.
  const int32_t count = std::min(static_cast<int32_t>(roles.size()), AffordableCount());
  if (count < 1) return;
  roles.resize(count);
  Loyalty::Raise(roles);
  PayCost(count);
}

void PositionAction::Execute() {
  ForcePositions& positions = *GetForce().positions;
  const RoleList roles = Candidates("power");
  const std::vector<int32_t> offices = positions.Available();
  // Remembered before the offices are dealt out, so that the player is told once at the end, and
  // only if his own has changed.
  const int32_t players = positions.Of(kPlayerId);
  // The strongest gets the first office, the next the second, until either list runs out.
  for (size_t i = 0; i < std::min(roles.size(), offices.size()); ++i) {
    const std::string& id = roles[i]->tid;
    if (positions.Of(id) != offices[i]) positions.Set(offices[i], id);
  }
  if (positions.Of(kPlayerId) != players) Posts::TellOfOffice(Player::Get(), players);
}

// ---- prisoners ----

bool ReleaseAction::IsOfForce(const Role& role) const {
  const Force* force = Force::Of(role);
  // Somebody without a force never matches, whatever param1 holds.
  return force && force->tid == param1;
}

RoleList ReleaseAction::Prisoners(const Place& prison) const {
  RoleList roles = prison.prison->Roles();
  std::erase_if(roles, [this](const Role* role) { return !IsOfForce(*role); });
  return roles;
}

bool ReleaseAction::CheckCondition() {
  return std::ranges::any_of(GetForce().places->PlaceIds(), [this](const std::string& id) {
    const Place* prison = Place::FindMade(id);
    return prison && !Prisoners(*prison).empty();
  });
}

void ReleaseAction::Execute() {
  // Goes through a copy of the ids, so that a decision may change the force's places without
  // upsetting the loop.
  for (const std::string& id : Ids(GetForce().places->PlaceIds())) {
    Place* prison = Place::FindMade(id);
    if (prison) Decide(*prison, Prisoners(*prison));
  }
}

void ReleaseAction::Decide(Place& prison, const RoleList& prisoners) const {
  prison.prison->Release(prisoners);
}

void PrisonKillAction::Decide(Place& prison, const RoleList& prisoners) const {
  prison.prison->Kill(prisoners);
}
