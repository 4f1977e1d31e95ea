#include "ui/screens/places/place_view.h"

#include <string>

#include "engine/scene/resources.h"
#include "engine/ui/image.h"
#include "framework/data/json.h"
#include "game/places/place.h"

static const char* HouseOf(const Place& place) {
  const int32_t people = place.RowInt("people");
  if (people >= 110'000) return "hall";
  if (people >= 100'000) return "guild";
  return people >= 70'000 ? "town" : "house";
}

void PlaceView::Show(const Place& place, engine::Image& land, engine::Image& house) {
  const auto picture = [](const std::string& name) {
    return engine::Resources::Load<engine::Sprite>("res://skin/map/" + name);
  };
  land.SetSprite(picture(place.Row() ? place.Row()->Text("state") : "field"));
  house.SetSprite(picture(HouseOf(place)));
}
