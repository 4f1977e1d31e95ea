// The places that a force holds, in the order in which it won them. The first is its seat.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;
class Place;

class ForcePlaces : public Part {
 public:
  explicit ForcePlaces(Force& force) : force_(force) {}

  const Ids& PlaceIds() const { return ids_; }
  bool Has(std::string_view placeId) const;
  bool Has(const Place& place) const;

  void Join(Place& place);  // leaves whoever held it
  // `by`: who took it. A force that has no place left is gone.
  void Leave(Place& place, Force* by = nullptr);

  Ids BorderIds() const;          // places of others next to its own
  Ids NeighbourForceIds() const;  // who holds them
  Ids PrisonerIds() const;        // whom its places hold
  void ReleasePrisoner(Role& role);

  void Init() override;
  void Fields(Saved& saved) override;

 private:
  void MoveLeaderFrom(const Place& place);
  void Lose(Force* by);  // the last one is gone

  Ids ids_;

  // not saved
  Force& force_;
};
