// Turns the content of picture files into pixels. For the drawing code only.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/core/bytes.h"

namespace engine {

// 32-bit pixels, alpha in the highest byte, not multiplied into the colours.
struct DecodedPicture {
  std::shared_ptr<const uint32_t> pixels;  // null for a broken picture; SDL_GetError says why
  int width = 0, height = 0;
  int pitch = 0;  // in pixels
};

DecodedPicture DecodePng(BytesView content);

// A vector picture, stretched to just that size.
DecodedPicture DrawSvg(BytesView content, int width, int height);

}  // namespace engine
