/*
 * Builds the sides of a battle and keeps track of who stands where. LineUp widens each side with
 * its followers, strikes out duplicates and empty sides, numbers the rest and seats them. seats_
 * runs parallel to roles_ by index, so seats are given only after roles_ has its final content.
 * From then on Seat, SetSeat and FindReserve serve to replace the fallen.
 */
#include "game/battle/battle_group.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "game/battle/battle_record.h"
#include "game/battle/troop.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/roles/role_body.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"

BattleGroup::BattleGroup(const RoleList& roles) : roles_(roles.begin(), roles.end()) {}

// ---- who is on it ----

Role* BattleGroup::FindFirst() const { return roles_.empty() ? nullptr : roles_.front().get(); }
std::string BattleGroup::Name() const { return FindFirst() ? FindFirst()->Name() : ""; }

bool BattleGroup::Has(const Role& role) const { return std::ranges::count(roles_, &role) > 0; }

int64_t BattleGroup::Power() const {
  int64_t sum = 0;
  for (const Ref<Role>& role : roles_) sum += role->Power();
  return sum;
}

int32_t BattleGroup::Speed() const {
  int64_t sum = 0;
  for (const Ref<Role>& role : roles_) sum += role->Asp();
  // Summed in 64 bits and divided as whole numbers, so 10 and 15 give 12. An empty side gives 0
  // instead of a division by zero.
  return roles_.empty() ? 0 : engine::Saturate(sum / static_cast<int64_t>(roles_.size()));
}

bool BattleGroup::IsDefeated() const {
  // A side without anybody counts as defeated too, as all_of holds for an empty list.
  return lost_ ||
         std::ranges::all_of(roles_, [](const Role* role) { return role->body->IsSpEmpty(); });
}

// ---- who stands where ----

int32_t BattleGroup::Seat(const Role& role) const {
  // Somebody who is not on this side gets an index past the end, and so -1, like anybody before
  // seats were given.
  const size_t i = static_cast<size_t>(std::ranges::find(roles_, &role) - roles_.begin());
  return i < seats_.size() ? seats_[i] : -1;
}

void BattleGroup::SetSeat(const Role& role, int32_t seat) {
  // Fills up with -1, so that seats can be set even when TakeSeats has not run.
  seats_.resize(roles_.size(), -1);
  for (size_t i = 0; i < roles_.size(); ++i) {
    if (roles_[i] == &role) seats_[i] = seat;
  }
}

Role* BattleGroup::FindReserve() const {
  for (const Ref<Role>& role : roles_) {
    const int32_t seat = Seat(*role);
    if (!role->body->IsSpEmpty() && (seat < 0 || seat >= kSeats)) return role.get();
  }
  return nullptr;
}

// As their leader has put them, if he has thought of everybody.
void BattleGroup::TakeSeats() {
  seats_.clear();
  const engine::TextMap<int32_t>& planned = roles_.front()->formation->Seats();
  // One missing name voids the whole plan, since mixing planned and counted seats could put two on
  // the same one. Then the order of the list decides: of 8 roles the last two get seats 6 and 7
  // and wait.
  const bool isPlanned = std::ranges::all_of(
      roles_, [&planned](const Role* role) { return planned.Contains(role->tid); });
  for (size_t i = 0; i < roles_.size(); ++i) {
    seats_.push_back(isPlanned ? planned.Get(roles_[i]->tid) : static_cast<int32_t>(i));
  }
  if (roles_.size() == 1) seats_[0] = 1;  // in the middle
}

// ---- lining up ----

void BattleGroup::Remove(size_t i) { roles_.erase(roles_.begin() + static_cast<ptrdiff_t>(i)); }

void BattleGroup::AddFollowers(size_t i, bool withPeople,
                               const std::unordered_set<const Role*>& named, GroupList& groups) {
  // A reference of its own, because roles_ grows below and may move its entries.
  const Ref<Role> role = roles_[i];
  for (const std::string& id : role->team->MemberIds()) {
    Role* member = Role::Find(id);
    // Whoever is named on a side himself stays there and is not pulled in as a companion. Others
    // may be added twice here; LineUp sorts that out.
    if (member && !named.contains(member)) roles_.emplace_back(member);
  }
  for (const Ref<Thing>& thing : role->things->All(ThingKind::Role)) {
    Role* held = dynamic_cast<Role*>(thing.get());
    if (!held) continue;
    if (role->Scope() == RoleScope::Groups) {
      groups.push_back(Make<BattleGroup>(RoleList{held}));
    } else {
      roles_.emplace_back(held);
    }
  }
  // One who stands for others doesn't fight himself. Newcomers were appended behind him, so taking
  // out index i leaves the lower ones, which are still to be visited, where they are.
  if (role->Scope() != RoleScope::Role) return Remove(i);

  const Place* place = withPeople ? Place::Of(*role) : nullptr;
  const PlaceMember* member = place ? place->members->Find(*role) : nullptr;
  // The people he commands in his place join as a separate troop, on the same side.
  if (member && member->People() > 0) {
    roles_.push_back(Troop::Create(place->self->GetRole(), member->People()));
  }
}

GroupList BattleGroup::LineUp(GroupList groups, BattleType type) {
  const bool withPeople = type == BattleType::Class || type == BattleType::ClassMember;
  std::unordered_set<const Role*> named;  // who stand on a side in their own right
  for (const Ref<BattleGroup>& group : groups) {
    named.insert(group->roles_.begin(), group->roles_.end());
  }
  for (size_t g = 0; g < groups.size(); ++g) {  // it may grow
    // In a single fight the first side comes without followers, while the others still bring
    // theirs.
    if (g == 0 && type == BattleType::Single) continue;
    // Held by a copy, since AddFollowers may append to groups and move its entries. Sides added
    // there are reached by this same loop.
    const Ref<BattleGroup> group = groups[g];
    // Runs backwards from the old end, so followers appended on the way are not expanded in turn.
    for (size_t i = group->roles_.size(); i-- > 0;) {
      group->AddFollowers(i, withPeople, named, groups);
    }
  }
  std::unordered_set<const Role*> met;
  // Goes from the last side and its last role to the front, so of several entries the last one
  // stays.
  for (size_t g = groups.size(); g-- > 0;) {
    BattleGroup& group = *groups[g];
    for (size_t i = group.roles_.size(); i-- > 0;) {
      if (!met.insert(group.roles_[i].get()).second) group.Remove(i);
    }
  }
  // Must come before TakeSeats, which reads the first role of each side.
  std::erase_if(groups, [](const BattleGroup* group) { return group->roles_.empty(); });
  int32_t key = 0;
  for (const Ref<BattleGroup>& group : groups) {
    group->key_ = key++;
    const bool isPlayers =
        std::ranges::any_of(group->roles_, [](const Role* role) { return role->IsPlayer(); });
    // The player's side is cut to the field, without a reserve; other sides may keep more. It has
    // to happen before the seats are given, to keep both lists equally long.
    if (isPlayers && group->roles_.size() > kSeats) group->roles_.resize(kSeats);
    group->TakeSeats();
  }
  return groups;
}
