// What a place does by itself: a plan for one of three phases, of which it picks each round what is
// most needed. Places of the player have no plan unless he gives them one, and his orders come
// first.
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

  PlaceAiPhase Phase() const { return phase_; }
  const std::string& Target() const {
    return target_;
  }  // a force to prepare against, a place to take
  bool IsFighting() const { return phase_ == PlaceAiPhase::Fight; }
  bool SetPhase(PlaceAiPhase phase, const std::string& target = {});  // false: as before
  void Clear() { SetPhase(PlaceAiPhase::None); }
  void EndWar() {
    if (phase_ != PlaceAiPhase::None) SetPhase(PlaceAiPhase::Idle);
  }

  void UpdateRound();

  void Fields(Saved& saved) override;

 private:
  PlaceAiPhase phase_ = PlaceAiPhase::None;
  std::string target_;

  // not saved
  Place& place_;
  Ref<PlaceAiPlan> plan_;
};
