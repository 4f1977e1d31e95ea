/*
 * Keeps a team as a list of member ids at its leader and as the leader's id at each member; Add
 * and Remove change both ends, together with seats, bonds and score. Roles, RoleIds and Seat go to
 * the leader first and so speak of the whole team, whoever is asked, while Has, Power and MindBase
 * look at the role's own members_. The leader's id isn't saved, so Relink must restore it from the
 * lists after a load. The mind of a team is drawn once and kept until ForgetMind.
 */
#include "game/roles/role_team.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_power.h"
#include "game/roles/role_things.h"
#include "game/things/bond_state.h"
#include "game/world/force.h"
#include "game/world/force_places.h"

// ---- who they are ----

Role& RoleTeam::GetLeader() const {
  Role* leader = leaderId_.empty() ? nullptr : Role::Find(leaderId_);
  // A leader who can't be found leaves the role as its own leader.
  return leader ? *leader : role_;
}

RoleList RoleTeam::Roles() const {
  Role& leader = GetLeader();
  // Who can't be found is missing here but not in RoleIds, so an index into this list needn't be a
  // Seat.
  RoleList roles = Role::FindAll(leader.team->members_);
  roles.insert(roles.begin(), &leader);
  return roles;
}

Ids RoleTeam::RoleIds() const {
  const Role& leader = GetLeader();
  Ids ids{leader.tid};
  ids.insert(ids.end(), leader.team->members_.begin(), leader.team->members_.end());
  return ids;
}

bool RoleTeam::Has(std::string_view id) const {
  return std::ranges::find(members_, id) != members_.end();
}
bool RoleTeam::Has(const Role& role) const { return Has(role.tid); }

int32_t RoleTeam::Seat() const {
  const Ids ids = RoleIds();
  const auto own = std::ranges::find(ids, role_.tid);
  // The first member has 1. Who isn't in the list gets 0, like the leader.
  return own == ids.end() ? 0 : static_cast<int32_t>(own - ids.begin());
}

std::string RoleTeam::IdAt(int32_t seat) const {
  const Ids ids = RoleIds();
  return seat >= 0 && std::cmp_less(seat, ids.size()) ? ids[seat] : "";
}

int64_t RoleTeam::Power() const {
  int64_t power = 0;
  for (const std::string& id : members_) {
    if (const Role* member = Role::Find(id)) power += member->Power();
  }
  return power;
}

// ---- coming and going ----

void RoleTeam::Add(Role& role) {
  if (&role == &role_) return;
  if (IsMember()) Leave();  // who leads follows nobody, and who follows leads nobody
  // He gives up his old team, or lets his own members go, before he follows this one. If he
  // follows it already, he keeps his place and seat.
  if (role.team->leaderId_ != role_.tid) role.team->Leave();
  if (!Has(role)) members_.push_back(role.tid);
  if (!role_.formation->Seats().Contains(role.tid)) role_.formation->SetSeat(role);
  role.team->leaderId_ = role_.tid;
  SetBonds(role.tid, true);
  role_.power->SetScoreChanged();
}

void RoleTeam::Remove(Role& role) { Remove(role.tid); }

void RoleTeam::Remove(std::string_view id) {
  const std::string gone(id);  // it may be the list's own
  if (std::erase(members_, gone) == 0) return;
  role_.formation->FreeSeat(gone);
  // Nobody is made just for this, and the link is cleared only if it still points here.
  if (Role* role = Role::FindMade(gone); role && role->team->leaderId_ == role_.tid) {
    role->team->leaderId_.clear();
  }
  SetBonds(gone, false);
  role_.power->SetScoreChanged();
}

// One by one, so that seats, bonds and the members' links go too; emptying the list would leave
// them behind.
void RoleTeam::Clear() {
  while (!members_.empty()) Remove(members_.back());
}

void RoleTeam::Leave() {
  if (!IsMember()) return Clear();
  GetLeader().team->Remove(role_);
  // Cleared in any case, as Remove does it only when the leader was found and still lists him.
  leaderId_.clear();
}

void RoleTeam::Relink() {
  for (const std::string& id : members_) {
    if (Role* member = Role::Find(id)) member->team->leaderId_ = role_.tid;
  }
}

// What two feel for each other helps them while they stand together.
void RoleTeam::SetBonds(std::string_view memberId, bool active) {
  for (const Ref<Thing>& state : role_.things->All(ThingKind::RoleState)) {
    auto* bond = dynamic_cast<BondState*>(state.get());
    if (bond && bond->Param1() == memberId) bond->SetEquipped(active);
  }
}

// A lord and his team live where they stop, to defend it. Others keep their home in his force, and
// their rank with it.
void RoleTeam::MoveTo(Place& place) {
  const RoleList roles = Roles();
  for (Role* role : roles) role->location->SetPos(place);
  const Force* force = Force::Of(role_);
  // Without a force, or at a place it doesn't hold, only the positions change.
  if (!force || !force->places->Has(place)) return;
  const auto staysMember = [&](const Role& role) {
    const Place* home = Place::Of(role);
    return home && home != &place && force->places->Has(*home) && home->members->Has(role);
  };
  for (Role* role : roles) {
    if (Force::IsLeader(role_) || !staysMember(*role)) place.members->Join(*role);
  }
}

// ---- their mind ----

int64_t RoleTeam::MindBase() const {
  // At least 1, as it divides below: a member of power 200 who feels 50 of at most 100 adds 100.
  const int64_t most = std::max(Feelings::Max(), 1);
  int64_t base = 0;
  for (const std::string& id : members_) {
    const Role* member = Role::Find(id);
    if (member) base += int64_t{member->Power()} * Relations().Feel(*member, role_) / most;
  }
  return base;
}

int64_t RoleTeam::MindTotal() const {
  // Drawn at the first question, so that later ones get the same answer. A draw of 20 turns a base
  // of 200 into 240.
  if (mind_ == kNoMind) SetMind(MindBase() * (100 + AppUtil::RandomFrom(101, -50)) / 100);
  return std::max<int64_t>(mind_ + role_.mind->Total(), 0);
}

// What is spent comes out of the leader's own mind first.
void RoleTeam::SetMindTotal(int64_t total) {
  // MindTotal also makes sure that mind_ is drawn; taking something from kNoMind would overflow.
  // With 100 of its own and 50 drawn, a new total of 30 spends 120: its own falls to 0 and the
  // drawn part to 30.
  int64_t spent = MindTotal() - total;
  if (const int64_t own = role_.mind->Total(); own > 0) {
    const int64_t fromOwn = std::min(spent, own);
    role_.mind->SetTotal(own - fromOwn);
    spent -= fromOwn;
  }
  if (spent > 0) SetMind(mind_ - spent);
}

// Const, because MindTotal draws while it answers. An unchanged value sends no event.
void RoleTeam::SetMind(int64_t drawn) const {
  if (drawn == mind_) return;
  mind_ = drawn;
  AppUtil::EmitEvent("role_set_appoint_team", {Value(), &role_});
}

void RoleTeam::ForgetMind() { SetMind(kNoMind); }

void RoleTeam::Fields(Saved& saved) {
  saved("team", members_);
  saved("roundTeamMind", mind_, kNoMind);
}
