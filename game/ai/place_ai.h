// What a place that the player doesn't lead does by itself.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;

class PlaceAi : public Part {
 public:
  explicit PlaceAi(Place& place) : place_(place) {}

  void UpdateRound();

  void Fields(Saved& saved) override;

 private:
  // not saved
  Place& place_;
};
