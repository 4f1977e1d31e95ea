// Somebody on the road, with his team: he goes from place to place, as far as his mind takes him in
// a round.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"

class PlaceCmd;
class Role;
class Saved;

class Mover : public Object {
 public:
  Mover() = default;
  explicit Mover(std::string roleId) : roleId_(std::move(roleId)) {}

  Role* FindRole() const;
  PlaceCmd* FindCmd() const;  // what he is under way for; null: nothing
  const std::string& Target() const { return target_; }
  const std::string& Next() const { return next_; }
  float Progress() const;      // of the road to the next place: from 0 to 1
  int32_t RoundsLeft() const;  // about; at least 1
  bool IsAtTarget() const;
  bool IsSentOn() const { return isSentOn_; }  // from where he has just come to, or told to wait
  bool IsRemoved() const { return removed_; }  // his journey has ended

  bool SetTarget(const std::string& placeId);  // false: no way leads there
  bool Step();                                 // a round on the road; true: he came to a place

  void Fields(Saved& saved);

 private:
  friend class WorldSystem;

  bool FindNext(const Role& role);

  std::string roleId_, target_, next_;
  float progress_ = 0;

  // not saved
  bool removed_ = false;
  bool isSentOn_ = false;  // since he came to the latest place
};
