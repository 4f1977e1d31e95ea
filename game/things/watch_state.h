// Keeps things away from the player, until it has taken as much as it holds.
#pragma once

#include "game/things/role_state_thing.h"

class WatchState : public RoleStateThing {
 public:
  void OnWatchedThingAdded(Role& role, const std::string& id, int32_t count) override;
  std::string Desc() const override;

 protected:
  void Act(bool isFirst) override {}

 private:
  bool Watches(std::string_view id, const JsonObject& row) const;
  int32_t Capacity() const { return RowInt("param3"); }  // 0: without end
};
