/*
 * Keeps one ordered list of a place's actions, at most one for each type, and runs the active ones
 * from front to back. ActivateAction moves an action up behind those already active, so the order
 * of its calls sets the order of running, provided that SetAllActive(false) has come first.
 */
#include "game/ai/place_ai_plan.h"

#include <algorithm>

#include "game/ai/place_action.h"
#include "game/ai/place_ai.h"
#include "game/places/place.h"

using enum PlaceCmdType;

namespace {
std::vector<PlaceCmdType> UsualActions(PlaceAiPhase phase) {
  switch (phase) {
    case PlaceAiPhase::Idle:
      return {Patrol, Commerce, Farm, RoleInvite, SkillAlienate, RoleExplore};
    case PlaceAiPhase::Prepare:
      return {Train, Build, Conscript};
    case PlaceAiPhase::Fight:
      return {FightPlace, FightTransport, RoleMove};
    default:
      return {};
  }
}
}  // namespace

PlaceAiPlan::PlaceAiPlan(PlaceAiPhase phase, Place& place) : place_(place) {
  for (const PlaceCmdType type : UsualActions(phase)) IndexOf(type);
}

PlaceAiPlan::~PlaceAiPlan() = default;

size_t PlaceAiPlan::IndexOf(PlaceCmdType type) {
  const auto found = std::ranges::find(actions_, type, &PlaceAction::type);
  if (found == actions_.end()) {
    actions_.push_back(PlaceAction::Create(type, place_));
    return actions_.size() - 1;
  }
  return found - actions_.begin();
}

PlaceAction& PlaceAiPlan::ActivateAction(PlaceCmdType type) {
  const auto action = actions_.begin() + static_cast<ptrdiff_t>(IndexOf(type));
  // Looks only at what stands before the action. With A active and B and C idle, activating C
  // swaps it with B, giving A, C, B; an action that is already active finds nothing idle before it
  // and stays put.
  const auto idle = std::ranges::find(actions_.begin(), action, false, &PlaceAction::active);
  std::iter_swap(action, idle);
  (*idle)->active = true;
  return **idle;
}

void PlaceAiPlan::SetAllActive(bool active) {
  for (const Ref<PlaceAction>& action : actions_) action->active = active;
}

void PlaceAiPlan::RunActions() {
  // Holds the plan, as the copy below holds the list, in case an action replaces or extends them
  // while it runs.
  const Ref<PlaceAiPlan> self(this);
  for (const Ref<PlaceAction>& action : std::vector(actions_)) {
    if (action->active && action->CheckCondition()) action->Execute();
  }
}
