// How somebody's team stands in a fight, and what that is good for.
#pragma once

#include <string>

#include "engine/core/text_map.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class JsonObject;
class Role;

class RoleFormation : public Part {
 public:
  explicit RoleFormation(Role& role) : role_(role) {}

  std::string Id() const;  // its own, else the leader's; "0": none
  void Set(std::string_view id);
  const JsonObject* Row() const;
  std::string Skill() const;  // the id of the one that it gives
  static std::string Desc(const JsonObject& row);

  // Who sits where, itself included.
  const engine::TextMap<int32_t>& Seats() const;
  void SetSeat(const Role& role, int32_t seat = -1);  // -1: the lowest that is free
  void FreeSeat(std::string_view roleId);
  float SeatFactor(int32_t seat) const;

  void Fields(Saved& saved) override;

 private:
  std::string form_;
  mutable engine::TextMap<int32_t> seats_;  // empty: it has not been asked for

  // not saved
  Role& role_;
};
