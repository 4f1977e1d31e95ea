/*
 * Turns the state of a place and its force into a ranking of actions in the plan, and fills in
 * their targets and ratios. The order of the ActivateAction calls is the ranking, and a second
 * call for the same type doesn't move it. So ChoosePrepare and ChooseFight put the urgent things
 * first and then call ChooseIdle, which only adds what is not active yet. A helper that finds no
 * fitting target returns without activating its action.
 */
#include "game/ai/place_ai_strategy.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "game/ai/force_strategy.h"
#include "game/ai/place_action.h"
#include "game/ai/place_ai.h"
#include "game/ai/place_ai_plan.h"
#include "game/deeds/ratios.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/force_system.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"

using enum PlaceCmdType;

namespace {

// How much of what there could be is there. Where there can be nothing, nothing lacks.
float Full(int32_t value, int32_t max) {
  return max > 0 ? static_cast<float>(value) / static_cast<float>(max) : 1;
}

// A missing leader or adviser counts as 0, so a force without an adviser looks easier to talk
// round.
int32_t WisdomOf(const Force& force) {
  const Role *leader = force.FindLeader(), *adviser = force.positions->FindAdviser();
  return (leader ? leader->traits->Wisdom() : 0) + (adviser ? adviser->traits->Wisdom() : 0);
}

}  // namespace

PlaceAiStrategy::PlaceAiStrategy(Place& place, const Force& force, PlaceAiPlan& plan)
    : place_(place), force_(force), plan_(plan) {}

// ---- the three phases; each ends with what peace asks for ----

void PlaceAiStrategy::ChooseIdle() {
  // Support is measured against 1000 to compare with the other shares: support of 600 gives 0.6
  // and goes before commerce at 300 of 400, which gives 0.75.
  constexpr float kFullTrust = 1000;
  const PlaceLand& land = *place_.land;
  std::vector<std::pair<float, PlaceCmdType>> needs{
      // the least first
      {static_cast<float>(land.Support()) / kFullTrust, Patrol},
      {Full(land.MoneyS(), land.MoneySpeedMax()), Commerce},
      {Full(land.FoodS(), land.FoodSpeedMax()), Farm}};
  const auto ready = static_cast<int32_t>(place_.members->ReadyForAi().size());
  // Half of the members, rounded up. With 5 members half is 3, so inviting needs 4 who are ready
  // and alienating needs all 5.
  const int32_t half = (place_.members->Count() + 1) / 2;
  const float fill = force_.strategy->RoleFill();
  if (ready > half) needs.emplace_back(fill, RoleInvite);
  if (ready > half + 1) needs.emplace_back(fill, SkillAlienate);
  // Stable, so that equal needs keep the order in which they were added: patrol before commerce
  // before farm, and inviting before alienating, which share the same value.
  std::ranges::stable_sort(needs, {}, &std::pair<float, PlaceCmdType>::first);
  for (const auto& [fullness, type] : needs) plan_.ActivateAction(type);
  plan_.ActivateAction(RoleExplore);
  plan_.ActivateAction(Train);
}

void PlaceAiStrategy::ChoosePrepare(const Force* enemy) {
  plan_.ActivateAction(SkillLie);
  ActivateServerActions();
  if (enemy) {
    plan_.ActivateAction(Release).param1 = enemy->tid;
    plan_.ActivateAction(ForceGive).param1 = enemy->tid;
    TryHelp(*enemy);
    TryWords(*enemy);
  }
  plan_.ActivateAction(Build);
  ChooseIdle();
}

void PlaceAiStrategy::ChooseFight(const Place& target) {
  // Only a linked place can be attacked from here; from further away the place helps an own one
  // that is already at it.
  if (World().AreLinked(place_.tid, target.tid)) {
    AttackTarget(target);
  } else {
    SupportFront(target);
  }
  PressTarget(target);
  ChooseIdle();
}

void PlaceAiStrategy::ActivateServerActions() {
  constexpr int32_t kEnoughServants = 10000;
  // With more servants than this, Patrol is not dropped: ChooseIdle activates it later, ranked by
  // its need.
  if (place_.people->Server() <= kEnoughServants) plan_.ActivateAction(Patrol);
  plan_.ActivateAction(Conscript);
}

// ---- war ----

void PlaceAiStrategy::AttackTarget(const Place& target) {
  PlaceAction& attack = plan_.ActivateAction(FightPlace);
  attack.param1 = target.tid;
  attack.SetRatio(0.99f);
}

void PlaceAiStrategy::SupportFront(const Place& target) {
  constexpr int32_t kSpareSoldiers = 2000;
  const Place* front = nullptr;
  for (const std::string& id : World().NeighbourIds(target.tid)) {
    // Asks for ownership first, so foreign neighbours of the target are never looked up. If
    // several own places fight for the same target, the last one found is the front.
    const Place* place = force_.places->Has(id) ? Place::Find(id) : nullptr;
    if (place && place->ai->IsFighting() && place->ai->Target() == target.tid) front = place;
  }
  if (!front) return;
  const auto send = [&](PlaceCmdType type) {
    PlaceAction& action = plan_.ActivateAction(type);
    action.param1 = front->tid;
    action.SetRatio(0.5f);
  };
  // The two are independent: soldiers, members, both or neither may go, and soldiers rank first.
  if (place_.people->Soldier() >= kSpareSoldiers) send(FightTransport);
  if (place_.members->ReadyForAi().size() >= 2) send(RoleMove);
}

void PlaceAiStrategy::PressTarget(const Place& target) {
  constexpr float kOne = 0.01f;  // of any usual number of people
  ActivateServerActions();
  plan_.ActivateAction(SkillLie).SetRatio(kOne);
  // A place that belongs to no force has nobody to call on to surrender, but it is still raided
  // below.
  if (const Force* enemy = Force::Of(target)) TrySurrender(*enemy);
  for (const PlaceCmdType type : {SkillBurn, SkillRob}) {
    PlaceAction& raid = plan_.ActivateAction(type);
    raid.param1 = target.tid;
    raid.SetRatio(kOne);
  }
}

void PlaceAiStrategy::TrySurrender(const Force& enemy) {
  const MemberList members = place_.members->ReadyForAi();
  // The first ready member stands in for the envoy in this estimate. The test for an empty list
  // must come first, since members[0] needs an entry.
  if (members.empty() || Ratios::Surrender(members[0]->GetRole(), enemy).ratio <= 0) return;
  plan_.ActivateAction(ForceSurrender).param1 = enemy.tid;
}

// ---- other forces ----

std::vector<Force*> PlaceAiStrategy::NeighboursOf(const Force& enemy) const {
  std::vector<Force*> forces;
  for (const std::string& id : enemy.places->NeighbourForceIds()) {
    Force* force = Force::Find(id);
    // Forces without a leader are left out, because TryHelp dereferences the leader of each one it
    // compares.
    if (force && force != &force_ && force->FindLeader()) forces.push_back(force);
  }
  return forces;
}

// The friendliest neighbour of the enemy is asked to attack it.
void PlaceAiStrategy::TryHelp(const Force& enemy) {
  for (const Ref<PlaceCmd>& command : force_.commands->All(ForceHelp)) {
    // For this command param2 is a place, so one running request against any place of the enemy is
    // enough to hold back another.
    if (enemy.places->Has(command->param2)) return;  // somebody is on his way
  }
  const std::vector<Force*> neighbours = NeighboursOf(enemy);
  const Role* lord = force_.FindLeader();
  if (neighbours.empty() || !lord) return;
  // What counts is how the neighbour's leader feels about our lord, not the other way round. Among
  // equals the first one is taken.
  const Force& helper = **std::ranges::max_element(neighbours, {}, [lord](const Force* force) {
    return Relations().Feel(*force->FindLeader(), *lord);
  });
  PlaceAction& help = plan_.ActivateAction(ForceHelp);
  help.param1 = helper.tid;
  const std::vector<WorldLine> border = AllForces().BorderLines(helper, enemy);
  help.param2 = border.empty() ? "" : border.front().b;
}

// The least wise of them is set against the enemy.
void PlaceAiStrategy::TryWords(const Force& enemy) {
  for (const Ref<PlaceCmd>& command : force_.commands->All(SkillWords)) {
    // Here param2 is the enemy force itself, unlike in TryHelp, where it is a place.
    if (command->param2 == enemy.tid) return;
  }
  const std::vector<Force*> neighbours = NeighboursOf(enemy);
  if (neighbours.empty()) return;
  PlaceAction& words = plan_.ActivateAction(SkillWords);
  // Wisdom is that of leader and adviser together: 40 and 80 make 120, so a lone leader with 90 is
  // chosen before them.
  words.param1 = (*std::ranges::min_element(neighbours, {}, [](const Force* force) {
                   return WisdomOf(*force);
                 }))->tid;
  words.param2 = enemy.tid;
}
