// Pixels of many small pictures side by side, on pages that the window keeps as textures, so that a
// whole screen is drawn with few of them. For the drawing code only.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/geometry.h"

namespace engine {

class DrawList;

// A picture's place on a page.
struct TexturePart {
  int page = -1;
  int width = 0, height = 0;  // in pixels
  Vec2 uv;                    // of its top-left corner
  Vec2 texel;                 // one pixel in texture positions
  Vec2 Size() const { return {static_cast<float>(width), static_cast<float>(height)}; }
};

class TexturePages {
 public:
  // Puts a picture on a page: 32-bit pixels, alpha in the highest byte, not multiplied into the
  // colours. Rows lie `pitch` pixels apart.
  static TexturePart Add(const uint32_t* pixels, int width, int height, int pitch);
  // The same, but the pixels of a large picture are kept instead of copied.
  static TexturePart Add(const std::shared_ptr<const uint32_t>& pixels, int width, int height,
                         int pitch);

  // Pages are given up when they fill the memory meant for them and weren't drawn lately. What was
  // on them has to be added again.
  static bool Has(const TexturePart& part) { return Find(part.page) != nullptr; }
  static void Clear();

  struct Page {
    int id = 0;
    int width = 0, height = 0, pitch = 0;
    std::shared_ptr<uint32_t> pixels;       // of shared pages
    std::shared_ptr<const uint32_t> large;  // of a page for one picture
    bool isOpaque = false;                  // then rows can just be copied
    int dirtyTop = 0, dirtyBottom = 0;      // rows that the texture doesn't have yet
    int64_t lastDrawn = 0;
    const uint32_t* Row(int y) const {
      return (large ? large.get() : pixels.get()) + static_cast<ptrdiff_t>(y) * pitch;
    }
    struct Shelf {
      int top, height, used;
    };
    std::vector<Shelf> shelves;
  };
  static Page* Find(int id);

  // After a frame: gives up what is too much. Pages drawn in this frame stay.
  static void EndFrame(const DrawList& frame);
};

}  // namespace engine
