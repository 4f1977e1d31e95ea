// All places: those of the map, and those that were founded.
#pragma once

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class Place;
class PlaceRows;
class Role;

class PlaceSystem : public GameSystem {
 public:
  PlaceSystem();
  ~PlaceSystem() override;

  Own<PlaceRows> rows;  // places that may not be made yet, and the new ones

  Ids PlaceIds() const;  // of all that there are
  Ids FirstIds() const;  // as the game began
  bool IsGone(std::string_view id) const;

  // A new place on the map for somebody who has the means: asks for its name, or says what lacks.
  void TryFound(Role& founder, int32_t x, int32_t y);
  Place& Found(Role& founder, const std::string& name, int32_t x, int32_t y);
  void Remove(Place& place);
  // The places that have a thing in stock.
  Ids HoldersOf(std::string_view thingId) const;

  // As the player ends his round: whom he gave no order in a place of his does what its plan says.
  void CarryOutPlans();

  void OnRoleRemove(Role& role);
  void OnNextRound();

  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
  void AfterLoad() override;

 private:
  friend class Place;

  std::vector<Ref<Place>> Made() const;  // may be walked while more are made
  void Grow();
  void DropLost();

  engine::TextMap<Ref<Place>> places_;
  Ids gone_;
  Ids ids_;  // empty: as the game began
};

inline PlaceSystem& AllPlaces() { return GameSystem::Of<PlaceSystem>(); }
