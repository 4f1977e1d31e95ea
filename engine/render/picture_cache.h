// The pixels of sprites at the sizes that are in use. For the drawing code only.
#pragma once

#include "engine/render/sprite.h"
#include "engine/render/texture_pages.h"

namespace engine {

class PictureCache {
 public:
  // The sprite as a texture. Vector pictures are drawn for the size in pixels, which has to be at
  // least 1 x 1; others keep their own.
  static const TexturePart& Get(const Sprite& sprite, int width, int height);
};

}  // namespace engine
