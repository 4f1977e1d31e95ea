// Draws frames into memory: for pictures without a display, and for machines without a graphics
// card. For the window only.
#pragma once

#include <cstdint>

namespace engine {

class DrawList;

class SoftwareRenderer {
 public:
  struct Target {
    uint32_t* pixels;  // 0xRRGGBB; the highest byte is left alone or set
    int width, height;
    int pitch;  // in pixels
  };
  static void Draw(const DrawList& frame, const Target& target);
};

}  // namespace engine
