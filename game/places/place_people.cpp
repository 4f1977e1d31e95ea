/*
 * Keeps a place's inhabitants, servants and soldiers, and moves them between these groups, to
 * neighbours and into the ranks of roles. Nothing is stored here: the inhabitants are the count of
 * the place's own role, the other two are attributes of the place. Drift and TakeServants change
 * the inhabitants through SetCount, which also takes people back from members and buildings when
 * too few are left. RecruitLimit and Drift both measure the place by its part of the support of
 * all forces.
 */
#include "game/places/place_people.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/buildings/building.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_rules.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/world/force_system.h"
#include "game/world/world_system.h"

void PlacePeople::Init() {
  SetSoldier(place_.RowInt("soldier"));
  SetServer(place_.RowInt("server"));
}

// ---- inhabitants ----

int32_t PlacePeople::Count() const { return place_.self->GetRole().Count(); }

// A count below 0 becomes 0, and an unchanged one ends here, with no event and no Rebalance.
void PlacePeople::SetCount(int32_t people) {
  people = std::max(people, 0);
  if (people == Count()) return;
  place_.self->GetRole().SetCount(people);
  AppUtil::EmitEvent("place_people", {&place_});
  Rebalance();
}

int32_t PlacePeople::Idle() const {
  int64_t idle = Count();
  for (const Building* building : place_.self->Buildings()) idle -= building->People();
  for (const auto& member : place_.members->All()) idle -= member->People();
  return engine::Saturate(idle);
}

void PlacePeople::Rebalance() {
  int32_t missing = -Idle();
  if (missing <= 0) return;
  // Gives up what a holder has until nothing is missing: with 50 missing, holders of 30 and 40 are
  // left with 0 and 20.
  const auto takeFrom = [&missing](auto& holder) {
    const int32_t taken = std::min(missing, holder.People());
    if (taken < 1) return;
    holder.SetPeople(holder.People() - taken);
    missing -= taken;
  };
  // Sorts the place's own list, so its order decides which member loses people first. Buildings
  // lose theirs only if the members' weren't enough.
  place_.members->Sort();
  for (const auto& member : place_.members->All()) takeFrom(*member);
  for (Building* building : place_.self->Buildings()) takeFrom(*building);
}

// ---- servants and soldiers ----

int32_t PlacePeople::Server() const { return place_.GetAttr("server"); }

void PlacePeople::SetServer(int32_t server) {
  if (server != Server()) place_.SetAttr("server", server);
}

int32_t PlacePeople::Soldier() const { return place_.GetAttr("soldier"); }

void PlacePeople::SetSoldier(int32_t soldier) {
  if (soldier == Soldier()) return;
  place_.SetAttr("soldier", soldier);
  AppUtil::EmitEvent("place_soldier", {&place_});
}

int32_t PlacePeople::Size() const {
  return engine::Saturate(int64_t{Count()} + Soldier() + Server());
}

int32_t PlacePeople::RecruitLimit() const {
  const int64_t taken = AllForces().Server() + AllForces().Soldier();
  const int64_t support = AllForces().Support();
  if (taken < 1 || support < 1) return 0;
  const float share = PlaceRules::ServingShare();
  const int64_t room =
      std::min(engine::TruncateLong(share * static_cast<float>(PlaceRules::PeopleMax())) - taken,
               engine::TruncateLong(share * static_cast<float>(AllForces().People())));
  // The room of all forces is split by support and rounded down: room for 1000, with 30 of 300
  // support here, lets 100 start.
  return room < 1 ? 0 : engine::Saturate(room * place_.land->Support() / support);
}

void PlacePeople::Reinforce(const RoleList& roles) {
  constexpr int32_t kFirstShare = 10000;  // nobody gets more before all have had something
  int32_t left = Soldier();
  const auto fill = [&left](Role& role, int32_t upTo) {
    // The inner max keeps whoever is already above `upTo` from losing health.
    const int32_t gain = std::min(std::max(upTo - role.body->Hp(), 0), left);
    if (gain < 1) return;
    role.body->SetHp(role.body->Hp() + gain);
    left -= gain;
  };
  if (left < 1 || roles.empty()) return;
  // The order of `roles` counts: 15000 soldiers and two roles at 0 health give the first 10000 and
  // the second 5000, and nothing is left for the next pass.
  for (Role* role : roles) fill(*role, kFirstShare);
  for (Role* role : roles) fill(*role, role->body->HpMax());
  SetSoldier(left);
}

// Lets Reinforce really happen, adds up the power and undoes it, so health, Sp and soldiers have
// to be noted before it runs.
int64_t PlacePeople::PowerBehind(const RoleList& roles, bool isNow, size_t fighting) {
  const int32_t soldiers = Soldier();
  std::vector<std::pair<int32_t, int32_t>> before;
  for (const Role* role : roles) before.emplace_back(role->body->Hp(), role->body->Sp());
  Reinforce(roles);
  int64_t power = 0;
  for (size_t i = 0; i < roles.size(); ++i) {
    // Those from `fighting` on took soldiers too, but don't count. His power must be read before
    // his health is put back.
    if (i < fighting && roles[i]->body->CanFight(isNow)) power += roles[i]->Power();
    roles[i]->body->SetHp(before[i].first);  // they only lined up
    roles[i]->body->SetSp(before[i].second);
  }
  SetSoldier(soldiers);
  return power;
}

int32_t PlacePeople::FewestTroops(const Role& role) const {
  const int32_t rested = std::max(role.body->Sp(), 0);  // it may be below 0
  // With 500 health, Sp 200 keeps 300 with him and Sp 800 keeps 1. With no health it is 0.
  return std::max(role.body->Hp() - rested, std::min(role.body->Hp(), 1));
}

int32_t PlacePeople::MostTroops(const Role& role) const {
  const int64_t all = int64_t{role.body->Hp()} + std::max(Soldier(), 0);
  return engine::Saturate(std::min<int64_t>(all, role.body->HpMax()));
}

void PlacePeople::SetTroops(Role& role, int32_t hp) {
  const int32_t before = role.body->Hp();
  // The upper bound comes last and wins if the two cross. From 500 health, 300 soldiers and an
  // HpMax of 1000, a wish for 900 ends at 800 and leaves no soldiers.
  hp = std::min(std::max(hp, FewestTroops(role)), MostTroops(role));
  role.body->SetHp(hp);
  SetSoldier(Soldier() + before - hp);
}

// ---- a round ----

void PlacePeople::Drift() {
  const int64_t support = AllForces().Support();
  if (support < 1) return;
  const int32_t own = place_.land->Support();
  // 30 of 300 support and 10000 people in all make 1000 the fair count; only people above it can
  // move.
  const int32_t fair = engine::Truncate(static_cast<float>(own) / static_cast<float>(support) *
                                        static_cast<float>(AllForces().People()));
  if (Count() <= fair) return;
  const int64_t moving =
      engine::Truncate(AppUtil::RandomFromF(0.2f, 0.1f) * static_cast<float>(Count() - fair));

  std::vector<std::pair<Place*, int32_t>> better;  // and by how much
  int64_t total = 0;
  for (const std::string& id : World().NeighbourIds(place_.tid)) {
    Place* neighbour = Place::Find(id);
    const int32_t lead = neighbour ? neighbour->land->Support() - own : 0;
    if (lead < 1) continue;
    better.emplace_back(neighbour, lead);
    total += lead;
  }
  for (const auto& [neighbour, lead] : better) {
    // Leads of 10 and 30 split 80 movers into 20 and 60; what the division drops stays here.
    // `total` can't be 0, as each lead in the list is at least 1.
    const auto share = static_cast<int32_t>(lead * moving / total);
    neighbour->people->SetCount(engine::Saturate(int64_t{neighbour->people->Count()} + share));
    SetCount(Count() - share);
  }
}

void PlacePeople::TakeServants() {
  // The limit and the count are both taken before anybody moves. Inhabitants then become servants
  // one for one.
  const int32_t count = std::min(RecruitLimit(), Count());
  if (count < 1) return;
  SetCount(Count() - count);
  SetServer(engine::Saturate(int64_t{Server()} + count));
}
