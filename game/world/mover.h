// Somebody on the road, with his team: he goes from place to place, as far as his mind takes him in
// a round.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"

class Place;
class PlaceCmd;
class Role;
class Saved;

class Mover : public Object {
 public:
  Mover() = default;
  explicit Mover(const Role& role);

  Role* FindRole() const;
  PlaceCmd* FindCmd() const;  // what he is under way for; null: nothing
  const std::string& Target() const { return target_; }
  const std::string& Next() const { return next_; }
  float Progress() const { return progress_; }  // of the road to the next place
  bool IsAtTarget() const;
  bool IsRemoved() const { return removed_; }  // his journey was ended

  bool SetTarget(const std::string& placeId);  // false: no way leads there
  bool Step();  // a round on the road; true: he has come to his target

  void Fields(Saved& saved);

 private:
  friend class WorldSystem;

  bool FindNext();
  bool Reach(Role& role);  // the next place; true: he goes on from there

  std::string roleId_, target_, next_;
  float progress_ = 0;

  // not saved
  bool removed_ = false;
};
