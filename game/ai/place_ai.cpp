/*
 * Runs one place through its phases. Each round it settles the phase, makes a plan if there is
 * none, switches all its actions off, lets the strategy choose for the phase and runs the plan. A
 * place without a force does nothing.
 */
#include "game/ai/place_ai.h"

#include "game/ai/place_ai_plan.h"
#include "game/ai/place_ai_strategy.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/world/force.h"
#include "game/world/force_places.h"

PlaceAi::PlaceAi(Place& place) : place_(place) {}
PlaceAi::~PlaceAi() = default;

bool PlaceAi::SetPhase(PlaceAiPhase phase, const std::string& target) {
  if (phase == phase_ && target == target_) return false;
  // A plan is built for one phase; a new target within the same phase keeps it.
  if (phase != phase_) plan_ = nullptr;
  phase_ = phase;
  target_ = target;
  return true;
}

void PlaceAi::UpdateRound() {
  const Force* force = Force::Of(place_);
  if (!force) return;
  if (phase_ == PlaceAiPhase::None && !Player::Heads(place_)) SetPhase(PlaceAiPhase::Idle);
  if (IsFighting() && (force->places->Has(target_) || !Place::Find(target_))) {
    SetPhase(PlaceAiPhase::Idle);  // it is taken
  }
  if (phase_ == PlaceAiPhase::None) return;

  if (!plan_) plan_ = Make<PlaceAiPlan>(phase_, place_);
  // This second reference keeps the plan alive if SetPhase drops plan_ while its actions run.
  const Ref<PlaceAiPlan> plan = plan_;  // what it does may change the phase
  plan->SetAllActive(false);
  PlaceAiStrategy strategy(place_, *force, *plan);
  if (IsFighting()) {
    strategy.ChooseFight(Place::Get(target_));
  } else if (phase_ == PlaceAiPhase::Prepare) {
    strategy.ChoosePrepare(Force::Find(target_));
  } else {
    strategy.ChooseIdle();
  }
  plan->RunActions();
}

void PlaceAi::Fields(Saved& saved) {
  saved("state", phase_, PlaceAiPhase::None);
  saved("stateP", target_);
}
