/*
 * Keeps the texture parts of sprites and makes one when it is missing or its page has gone. Get
 * looks it up by sprite and size; on a miss it decodes the content or draws a crossed box, hands
 * the pixels to TexturePages and remembers the part. Failed decoding ends in the box as well.
 */
#include "engine/render/picture_cache.h"

#include <SDL_error.h>

#include <algorithm>
#include <memory>
#include <unordered_map>

#include "engine/core/log.h"
#include "engine/render/decode_picture.h"

namespace engine {

namespace {

constexpr int kLargest = 4096;  // what every graphics card takes
constexpr size_t kMostParts = 5000;

struct Key {
  uint64_t sprite;
  int width, height;
  friend bool operator==(const Key&, const Key&) = default;
};

struct KeyHash {
  size_t operator()(const Key& key) const {
    return (key.sprite * 0x9E3779B97F4A7C15u) ^ (static_cast<uint64_t>(key.width) << 20) ^
           static_cast<uint64_t>(key.height);
  }
};

// A crossed box: something is missing here.
TexturePart Placeholder(int width, int height) {
  constexpr uint32_t line = 0xFFCF4C36, ground = 0x60000000;
  const std::shared_ptr<uint32_t[]> pixels(new uint32_t[static_cast<size_t>(width) * height]);
  std::fill_n(pixels.get(), static_cast<size_t>(width) * height, ground);
  for (int y = 0; y < height; ++y) {
    uint32_t* const row = &pixels[static_cast<size_t>(y) * width];
    row[0] = row[width - 1] = line;
    // The two diagonals: at 64 x 32, row 10 gets columns 20 and 43.
    row[y * width / height] = row[width - 1 - y * width / height] = line;
    if (y == 0 || y == height - 1) std::fill(row, row + width, line);
  }
  return TexturePages::Add({pixels, pixels.get()}, width, height, width);
}

}  // namespace

const TexturePart& PictureCache::Get(const Sprite& sprite, int width, int height) {
  static std::unordered_map<Key, TexturePart, KeyHash> parts;
  // Has to come before the lookup, or it could erase the entry that is about to be returned.
  // References from earlier calls may end here.
  if (parts.size() > kMostParts) {  // most are of sizes that the screen has no longer
    std::erase_if(parts, [](const auto& entry) { return !TexturePages::Has(entry.second); });
  }
  width = std::min(width, kLargest);
  height = std::min(height, kLargest);
  const bool anySize = sprite.vector_ || sprite.placeholder_;
  // A PNG has one entry for all sizes, with width and height 0.
  TexturePart& part =
      parts[anySize ? Key{sprite.InstanceId(), width, height} : Key{sprite.InstanceId()}];
  if (TexturePages::Has(part)) return part;

  // Comes before decoding, since such a sprite has no content.
  if (sprite.placeholder_) return part = Placeholder(width, height);
  const DecodedPicture picture =
      sprite.vector_ ? DrawSvg(sprite.content_, width, height) : DecodePng(sprite.content_);
  if (!picture.pixels || std::max(picture.width, picture.height) > kLargest) {
    Log::Error("Picture " + sprite.name_ + " can't be drawn: " + SDL_GetError());
    // Stored like a picture, so decoding isn't tried again while the box stays in the pages.
    return part = Placeholder(width, height);
  }
  return part = TexturePages::Add(picture.pixels, picture.width, picture.height, picture.pitch);
}

}  // namespace engine
