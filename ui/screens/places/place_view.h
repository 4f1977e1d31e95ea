// What a place looks like: its land, and houses as proud as they were built.
#pragma once

class Place;
namespace engine {
class Image;
}

namespace PlaceView {

void Show(const Place& place, engine::Image& land, engine::Image& house);

}  // namespace PlaceView
