/*
 * Makes the action for a kind of command and gives all actions their common tools: ranking people,
 * reading a share from param2, choosing whom to send and reckoning the cost. Create looks the type
 * up in a table and ties the new action to its place. From there the force, the people at home and
 * the leader's purse are asked for anew at each call, so answers follow the current state.
 */
#include "game/ai/place_action.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/numbers.h"
#include "game/ai/develop_actions.h"
#include "game/ai/people_actions.h"
#include "game/ai/travel_actions.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_rules.h"
#include "game/roles/role.h"
#include "game/roles/role_stock.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"

namespace {

// Gives every class a function of the same signature, which the table can hold as a plain pointer.
template <class Action>
Ref<PlaceAction> New() {
  return Make<Action>();
}

struct Kind {
  PlaceCmdType type;
  Ref<PlaceAction> (*create)();
};
// Several types may share a class, as SkillBurn and SkillRob do; the action then tells them apart
// only by its type field. A type without a row here gets no working action.
constexpr Kind kKinds[] = {{PlaceCmdType::Patrol, New<PatrolAction>},
                           {PlaceCmdType::Commerce, New<CommerceAction>},
                           {PlaceCmdType::Farm, New<FarmAction>},
                           {PlaceCmdType::Conscript, New<ConscriptAction>},
                           {PlaceCmdType::Train, New<TrainAction>},
                           {PlaceCmdType::Build, New<BuildAction>},
                           {PlaceCmdType::RoleInvite, New<InviteAction>},
                           {PlaceCmdType::RoleExplore, New<RoleExploreAction>},
                           {PlaceCmdType::FightPlace, New<FightPlaceAction>},
                           {PlaceCmdType::FightTransport, New<FightTransportAction>},
                           {PlaceCmdType::Adviser, New<AdviserAction>},
                           {PlaceCmdType::Award, New<AwardAction>},
                           {PlaceCmdType::PrisonKill, New<PrisonKillAction>},
                           {PlaceCmdType::Release, New<ReleaseAction>},
                           {PlaceCmdType::ForceGive, New<ForceGiveAction>},
                           {PlaceCmdType::ForceHelp, New<ForceHelpAction>},
                           {PlaceCmdType::ForceReturn, New<ForceReturnAction>},
                           {PlaceCmdType::ForceSurrender, New<EnvoyAction>},
                           {PlaceCmdType::SkillAlienate, New<AlienateAction>},
                           {PlaceCmdType::SkillWords, New<SkillWordsAction>},
                           {PlaceCmdType::SkillBurn, New<RaidAction>},
                           {PlaceCmdType::SkillRob, New<RaidAction>},
                           {PlaceCmdType::SkillLie, New<SkillLieAction>},
                           {PlaceCmdType::RoleMove, New<RoleMoveAction>},
                           {PlaceCmdType::Position, New<PositionAction>}};

}  // namespace

Ref<PlaceAction> PlaceAction::Create(PlaceCmdType type, Place& place) {
  const auto* kind = std::ranges::find(kKinds, type, &Kind::type);
  if (kind == std::end(kKinds)) {
    Log::Error("PlaceActionFactory.Create: type[" + std::to_string(static_cast<int>(type)) +
               "] not supported.");
  }
  // An unknown type still yields an object, so callers needn't test for null. Its CheckCondition
  // is true and its Execute does nothing.
  const Ref<PlaceAction> action = kind == std::end(kKinds) ? Make<PlaceAction>() : kind->create();
  action->type = type;
  action->place = &place;
  return action;
}

Force& PlaceAction::GetForce() const {
  // Actions may ask for their force only while somebody holds the place; otherwise this throws.
  if (Force* force = Force::Of(*place)) return *force;
  throw std::logic_error("nobody holds place " + place->tid);
}

int32_t PlaceAction::ValueOf(const Role& role, std::string_view key) {
  // Power is reckoned by the role itself and is no attribute, hence the special key.
  return key == "power" ? role.Power() : role.GetAttr(key);
}

void PlaceAction::SortBest(RoleList& roles, std::string_view key) {
  std::vector<std::pair<int32_t, Role*>> ranked;  // asked for once each: some take long
  for (Role* role : roles) ranked.emplace_back(ValueOf(*role, key), role);
  // Compares the values only, the highest first; equals keep the order they came in.
  std::ranges::stable_sort(ranked, std::greater(), &std::pair<int32_t, Role*>::first);
  std::ranges::transform(ranked, roles.begin(), &std::pair<int32_t, Role*>::second);
}

float PlaceAction::Ratio(float missing) const {
  const auto ratio = engine::ParseDouble(param2);
  return ratio ? static_cast<float>(*ratio) : missing;
}

void PlaceAction::SetRatio(float ratio) { param2 = engine::GeneralText(ratio); }

// ---- who can be sent ----

bool MemberAction::HasMembers() const { return !place->members->ReadyForAi().empty(); }

RoleList MemberAction::Roles(std::string_view key) const {
  RoleList roles;
  for (const PlaceMember* member : place->members->ReadyForAi()) {
    roles.push_back(&member->GetRole());
  }
  if (!key.empty()) SortBest(roles, key);
  return roles;
}

// Whoever reaches the amount is still included: for 100 and values of 60, 50 and 40 the first two
// go. If anybody is ready, at least one is taken, even for an amount of 0.
RoleList MemberAction::Best(std::string_view key, int32_t amount, int32_t maxCount) const {
  RoleList best;
  int64_t left = amount;
  for (Role* role : Roles(key)) {
    best.push_back(role);
    if (std::ssize(best) >= maxCount) break;
    // With no limit nothing is subtracted, so only maxCount or the end of the list stops the loop.
    if (amount != kNoLimit) left -= ValueOf(*role, key);
    if (left <= 0) break;
  }
  return best;
}

Role* MemberAction::FindBest(std::string_view key) const {
  const RoleList roles = Roles(key);
  return roles.empty() ? nullptr : roles.front();
}

int32_t MemberAction::GroupSize(float missing) const {
  const auto members = static_cast<float>(place->members->ReadyForAi().size());
  // Half of 5 people gives 2, and a fifth of 3 still gives 1. It is 1 even when nobody is at home,
  // so HasMembers has to be asked separately.
  return std::max(1, engine::Truncate(Ratio(missing) * members));
}

// ---- what it costs ----

float MemberAction::CostPerRole() const { return static_cast<float>(PlaceRules::CmdCostPerRole()); }

int32_t MemberAction::Purse() const {
  const Role* leader = GetForce().FindLeader();
  // A force without a leader has nothing to spend.
  return leader ? leader->money->Count() : 0;
}

int32_t MemberAction::AffordableCount() const {
  const float cost = CostPerRole();
  // With 100 in the purse and a cost of 30 it is 3. A cost of zero would divide by zero, so it
  // means no limit.
  return cost > 0 ? engine::Truncate(static_cast<float>(Purse()) / cost) : kNoLimit;
}

// Asks about one person only; for a group use AffordableCount.
bool MemberAction::CanAfford() const { return CostPerRole() <= static_cast<float>(Purse()); }

void MemberAction::PayCost(int32_t count) const {
  // Rounded up once for the whole group, not for each person: 3 at 2.5 cost 8, not 9.
  GetForce().budget->PayForPlans(engine::Ceil(CostPerRole() * static_cast<float>(count)));
}
