/*
 * Picks the two sprites that stand for a place: the land by its state, the house by its people.
 * Land and House each settle on a name, Picture loads it, and Show puts both into the images it is
 * given.
 */
#include "ui/screens/places/place_view.h"

#include <string>

#include "engine/scene/resources.h"
#include "engine/ui/image.h"
#include "game/places/place.h"

static Ref<engine::Sprite> Picture(const std::string& name) {
  return engine::Resources::Load<engine::Sprite>("res://skin/map/" + name);
}

Ref<engine::Sprite> PlaceView::Land(const Place& place) {
  const std::string state = place.State();
  return Picture(state.empty() ? "field" : state);
}

Ref<engine::Sprite> PlaceView::House(const Place& place) {
  const int32_t people = place.RowInt("people");
  // The highest bound that is reached wins: 105,000 people give "guild", 70,000 "town" and 69,999
  // "house".
  if (people >= 110'000) return Picture("hall");
  if (people >= 100'000) return Picture("guild");
  return Picture(people >= 70'000 ? "town" : "house");
}

void PlaceView::Show(const Place& place, engine::Image& land, engine::Image& house) {
  land.SetSprite(Land(place));
  house.SetSprite(House(place));
}
