// The actions that a place may take in its phase, and what the phase is aimed at. Each round the
// strategy says which of them are active, and in what order.
#pragma once

#include <string>
#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"

class Place;
class PlaceAction;
enum class PlaceAiPhase : int32_t;

class PlaceAiPlan : public Object {
 public:
  // With the actions of its phase, all active. A force's own plan has none at first.
  PlaceAiPlan(PlaceAiPhase phase, std::string target, Place& place);
  explicit PlaceAiPlan(Place& place);
  ~PlaceAiPlan() override;

  PlaceAiPhase Phase() const { return phase_; }
  const std::string& Target() const { return target_; }
  void SetTarget(std::string target) { target_ = std::move(target); }
  void SetPlace(Place& place);
  std::string Text() const;  // the phase, and the name of its target

  const std::vector<Ref<PlaceAction>>& Actions() const { return actions_; }
  PlaceAction* FindAction(PlaceCmdType type) const;
  PlaceAction& ActivateAction(PlaceCmdType type);  // to run after those that are active already
  void SetAllActive(bool active);
  void RunActions();

 private:
  PlaceAiPhase phase_;
  std::string target_;
  Place* place_;
  std::vector<Ref<PlaceAction>> actions_;
};
