// What a place does by itself: a plan for one of three phases, of which it picks each round what is
// most needed. Places of the player have no plan unless he gives them one.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;
class PlaceAiPlan;

enum class PlaceAiPhase : int32_t { None = -1, Idle, Prepare, Fight };

class PlaceAi : public Part {
 public:
  explicit PlaceAi(Place& place);
  ~PlaceAi() override;

  PlaceAiPhase Phase() const;
  std::string Target() const;  // the force that it prepares against, the place that it attacks
  PlaceAiPlan* Plan() const { return plan_; }
  bool IsFighting() const { return Phase() == PlaceAiPhase::Fight; }
  bool SetPhase(PlaceAiPhase phase, const std::string& target = {});  // false: as before
  void Clear();

  void UpdateRound();

  void Fields(Saved& saved) override;

 private:
  Ref<PlaceAiPlan> plan_;  // saved as its phase and target

  // not saved
  Place& place_;
};
