// What a place looks like: its land, and houses as proud as they were built.
#pragma once

#include "engine/render/sprite.h"
#include "framework/core/types.h"

class Place;
namespace engine {
class Image;
}

namespace PlaceView {

Ref<engine::Sprite> Land(const Place& place);
Ref<engine::Sprite> House(const Place& place);
void Show(const Place& place, engine::Image& land, engine::Image& house);

}  // namespace PlaceView
