/*
 * Checks whether a place can send members on an errand, and hands the errand to the place's
 * commands. Execute leans on CheckCondition: it dereferences targets and members without testing
 * them again, so it must follow a successful check at once, as in PlaceAiPlan::RunActions. Targets
 * arrive in param1 and param2. The envoy actions share one path, in which EnvoyAction::Execute
 * picks envoy and target and the virtual Send decides what goes along.
 */
#include "game/ai/travel_actions.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/data/count_list.h"
#include "game/ai/force_strategy.h"
#include "game/battle/battle_system.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/relations/feelings.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_power.h"
#include "game/roles/role_team.h"
#include "game/roles/role_traits.h"
#include "game/things/skill_record.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_system.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"

// ---- to an own place ----

bool RoleMoveAction::CheckCondition() {
  // The target is checked again here, since the place may have changed hands after it was chosen.
  return param1 != place->tid && GetForce().places->Has(param1) && HasMembers();
}

void RoleMoveAction::Execute() { place->commands->Send(type, Best("power", GroupSize()), param1); }

bool FightTransportAction::CheckCondition() {
  return place->people->Soldier() > 0 && RoleMoveAction::CheckCondition();
}

void FightTransportAction::Execute() {
  const auto soldiers = static_cast<float>(place->people->Soldier());
  place->commands->FightTransport({Roles("power").back()},
                                  std::max(1, engine::Truncate(Ratio() * soldiers)),
                                  Place::Get(param1));
}

Place* RoleExploreAction::FindTarget() const {
  return param1.empty() ? place : Place::Find(param1);
}

bool RoleExploreAction::CheckCondition() {
  const Place* target = FindTarget();
  return target && GetForce().places->Has(*target) && HasMembers();
}

void RoleExploreAction::Execute() {
  place->commands->Send(type, {FindBest("politics")}, FindTarget()->tid);
}

// ---- war ----

bool FightPlaceAction::CheckCondition() {
  if (param1 == place->tid || !HasMembers()) return false;
  const Place* target = Place::Find(param1);
  const Force* enemy = target ? Force::Of(*target) : nullptr;
  // Only a foreign force can be spared. A place without a force leaves enemy null and passes on to
  // the next test.
  if (enemy && enemy != &GetForce() && GetForce().strategy->Spares(*enemy)) return false;
  // An own place is a valid target too, even when no road links it directly.
  return World().AreLinked(place->tid, param1) || GetForce().places->Has(param1);
}

void FightPlaceAction::Execute() {
  constexpr float kMostOfThem = 0.9f;
  RoleList roles = Best("power", GroupSize(kMostOfThem));
  // Must come before the next line, so that whoever gets soldiers here is judged by what he has
  // afterwards.
  place->people->Reinforce(roles);
  std::erase_if(roles, [](const Role* role) { return role->body->Hp() < 1; });
  // Cuts the list into teams of at most TeamSize: with a size of 3, say, 8 roles make teams of 3,
  // 3 and 2. The front one of each team gets the formation. If nobody is left, nothing is sent.
  for (auto first = roles.begin(); first != roles.end();) {
    const auto last = first + std::min<ptrdiff_t>(BattleSystem::TeamSize(), roles.end() - first);
    const RoleList team(first, last);
    team.front()->formation->Set(ChooseForm(team));
    place->commands->FightPlace(team, Place::Get(param1));
    first = last;
  }
}

// Whoever works at home is free again by then; one of them stays there.
RoleList FightPlaceAction::ArmyNextRound(const Place& place) {
  // The place must belong to a force, as the result is dereferenced untested.
  const ForceCommands& errands = *Force::Of(place)->commands;
  RoleList roles;
  for (const PlaceMember* member : place.members->Present()) {
    Role& role = member->GetRole();
    // Children, the player's companions and those on an errand for the force don't count.
    const bool isFree = !role.growth->IsChild() && !Player::InTeam(role) && !errands.FindOf(role);
    if (isFree) roles.push_back(&role);
  }
  SortBest(roles, "power");
  // The list is sorted with the strongest first, so it is the weakest who stays: of 4 the best 3
  // go. One alone goes himself, which leaves nobody behind.
  if (roles.size() > 1) roles.pop_back();
  return roles;
}

int64_t FightPlaceAction::PowerNextRound(Place& place) {
  return place.people->PowerBehind(ArmyNextRound(place), false);
}

std::string FightPlaceAction::ChooseForm(const RoleList& team) {
  constexpr int32_t kForms = 6;
  // A list rather than a map, because max_element takes the first of equal counts, so a tie goes
  // to the weapon met first in the team. Kinds 3, 1, 1, 3 count two each, and kind 3 wins, giving
  // form 4.
  std::vector<std::pair<int32_t, int32_t>> counts;  // by weapon, in the order of the team
  for (const Role* role : team) {
    const SkillRecord* skill = role->gear->FindSkill(SkillType::Advance);
    if (!skill) continue;
    const int32_t weapon = skill->WeaponKind();
    const auto known = std::ranges::find(counts, weapon, &std::pair<int32_t, int32_t>::first);
    if (known == counts.end()) {
      counts.emplace_back(weapon, 1);
    } else {
      ++known->second;
    }
  }
  if (counts.empty()) return "2";
  const auto most = std::ranges::max_element(counts, {}, &std::pair<int32_t, int32_t>::second);
  // Forms are numbered from 1 and weapon kinds are one lower; kinds past the last form share it,
  // so kind 0 gives 1 and kind 7 gives 6.
  return std::to_string(std::clamp(most->first + 1, 1, kForms));
}

bool RaidAction::CheckCondition() {
  // Stricter than an attack: the place must be linked and must not be an own one.
  return World().AreLinked(place->tid, param1) && !GetForce().places->Has(param1) && HasMembers();
}

void RaidAction::Execute() {
  // Everybody goes alone, with a command of his own, so one who fails doesn't hold up the others.
  for (Role* role : Best("force", GroupSize())) place->commands->Send(type, {role}, param1);
}

SkillLieAction::Target SkillLieAction::FindTarget() const {
  Target easiest;
  for (Role* leader : AllForces().TeamLeadersNear(place->tid)) {
    if (Force::Of(*leader) == &GetForce()) continue;
    int32_t wisdom = 0;
    // A team is as hard to fool as its wisest member, whoever leads it.
    for (const Role* role : leader->team->Roles()) {
      wisdom = std::max(wisdom, role->traits->Wisdom());
    }
    // Strictly less, so the first of equally easy teams is kept. With no foreign team near, the
    // leader stays null and wisdom stays at INT32_MAX.
    if (wisdom < easiest.wisdom) easiest = {leader, wisdom};
  }
  return easiest;
}

bool SkillLieAction::CanFool(const Role& liar, const Target& target) {
  constexpr int32_t kLuck = 9;  // the chance is small, but not 0
  // A liar with wisdom 70 may try a team with 79, but not one with 80.
  return liar.traits->Wisdom() >= target.wisdom - kLuck;
}

bool SkillLieAction::CheckCondition() {
  const Target target = FindTarget();
  const Role* liar = target.leader ? FindBest("wisdom") : nullptr;
  return liar && CanFool(*liar, target);
}

void SkillLieAction::Execute() {
  const Target target = FindTarget();
  for (Role* liar : Best("wisdom", GroupSize())) {
    // This also covers a missing target: its wisdom of INT32_MAX is out of reach, so the null
    // leader below is not touched.
    if (!CanFool(*liar, target)) return;
    place->commands->Send(type, {liar}, target.leader->tid);
  }
}

// ---- dealing with other forces ----

Force* EnvoyAction::FindTarget() const {
  Force* force = Force::Find(param1);
  return force == &GetForce() ? nullptr : force;
}

bool EnvoyAction::CheckCondition() { return FindTarget() && HasMembers(); }
void EnvoyAction::Execute() { Send(*FindBest("politics"), *FindTarget()); }

void EnvoyAction::Send(Role& envoy, const Force& target) const {
  // param2 goes along for those who need it, such as ForceHelpAction with the place to attack.
  place->commands->Send(type, {&envoy}, target.tid, param2);
}

int32_t ForceGiveAction::GiftAmount(const Role& giver, const Force& target) const {
  constexpr int32_t kFeel = 1000;
  const Role* receiver = target.FindLeader();
  // A tenth of the purse is the upper limit: with 5000 in it and a cost of 800 the gift is 500,
  // with a cost of 300 it is 300. A purse below 10 or a force without a leader gives 0, and then
  // CheckCondition refuses.
  return receiver ? std::min(Purse() / 10, Feelings::Cost(giver, kFeel, *receiver)) : 0;
}

bool ForceGiveAction::CheckCondition() {
  // The base check must stay in front: it proves that both the member and the target dereferenced
  // after it are there.
  return EnvoyAction::CheckCondition() && GiftAmount(*FindBest("politics"), *FindTarget()) > 0;
}

void ForceGiveAction::Send(Role& envoy, const Force& target) const {
  CountList gift;
  // Worked out again with the same envoy as in the check, since Execute also takes the best in
  // politics.
  gift.Set(kMoneyId, GiftAmount(envoy, target));
  place->commands->ForceGive({&envoy}, target, gift);
  GetForce().budget->CountForPlans(gift.Get(kMoneyId));
}

bool ForceHelpAction::CheckCondition() {
  // The place to attack must exist and belong neither to us nor to the force that is asked.
  return EnvoyAction::CheckCondition() && Place::Find(param2) && !GetForce().places->Has(param2) &&
         !FindTarget()->places->Has(param2);
}

bool SkillWordsAction::CheckCondition() {
  const Force *target = Force::Find(param1), *against = Force::Find(param2), *own = &GetForce();
  // Three different forces are needed: the one that is talked to, the one it is set against, and
  // our own.
  return target && against && target != against && target != own && against != own && HasMembers();
}

void SkillWordsAction::Execute() {
  place->commands->Send(type, {FindBest("wisdom")}, param1, param2);
}

// ---- buying somebody free ----

bool ForceReturnAction::IsNotPending(const Role& prisoner) const {
  // Without this the same prisoner would be paid for again in each round while an envoy is still
  // on his way.
  return std::ranges::none_of(
      GetForce().commands->All(PlaceCmdType::ForceReturn),
      [&prisoner](const Ref<PlaceCmd>& command) { return command->param1 == prisoner.tid; });
}

// The weakest one, who costs least.
Role* ForceReturnAction::FindPrisoner() const {
  Role* weakest = nullptr;
  for (const std::string& id : GetForce().members->WandererIds()) {
    Role* role = Role::Find(id);
    if (!role || !role->location->IsInPrison()) continue;
    // Among equally weak ones the last is taken.
    if (!weakest || role->Power() <= weakest->Power()) weakest = role;
  }
  return weakest;
}

float ForceReturnAction::CostPerRole() const {
  const Role* prisoner = FindPrisoner();
  return prisoner ? static_cast<float>(prisoner->power->Scaled()) : 0;
}

bool ForceReturnAction::CheckCondition() {
  const Role* prisoner = FindPrisoner();
  return prisoner && IsNotPending(*prisoner) && CanAfford() && HasMembers();
}

void ForceReturnAction::Execute() {
  // The id is copied before anything is paid or sent, so the command names the prisoner whom the
  // check has seen.
  const std::string prisoner = FindPrisoner()->tid;
  Role* envoy = FindBest("politics");
  PayCost(1);  // whatever comes of it
  place->commands->Send(type, {envoy}, prisoner);
}
