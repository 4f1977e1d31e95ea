// The actions that a place may take in its phase. Each round the strategy says which of them are
// active, and in what order.
#pragma once

#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"

class Place;
class PlaceAction;
enum class PlaceAiPhase : int32_t;
enum class PlaceCmdType : int32_t;

class PlaceAiPlan : public Object {
 public:
  PlaceAiPlan(PlaceAiPhase phase, Place& place);  // its usual actions, all active
  ~PlaceAiPlan() override;

  const std::vector<Ref<PlaceAction>>& Actions() const { return actions_; }
  PlaceAction& ActivateAction(PlaceCmdType type);  // runs after those that are active already
  void SetAllActive(bool active);
  void RunActions();

 private:
  size_t IndexOf(PlaceCmdType type);  // made when there is none

  Place& place_;
  std::vector<Ref<PlaceAction>> actions_;
};
