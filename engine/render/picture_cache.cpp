#include "engine/render/picture_cache.h"

#include <SDL_image.h>

#include <memory>
#include <unordered_map>

#include "engine/core/log.h"

namespace engine {

namespace {

constexpr int kLargest = 4096;  // what every graphics card takes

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

using Surface = std::shared_ptr<SDL_Surface>;

Surface Own(SDL_Surface* surface) { return surface ? Surface(surface, SDL_FreeSurface) : nullptr; }

Surface Decode(const Bytes& content, bool vector, int width, int height) {
  SDL_RWops* const file = SDL_RWFromConstMem(content.data(), static_cast<int>(content.size()));
  const Surface decoded =
      Own(vector ? IMG_LoadSizedSVG_RW(file, width, height) : IMG_LoadPNG_RW(file));
  SDL_RWclose(file);
  if (!decoded) return nullptr;
  if (decoded->format->format != SDL_PIXELFORMAT_ABGR8888) {
    return Own(SDL_ConvertSurfaceFormat(decoded.get(), SDL_PIXELFORMAT_ARGB8888, 0));
  }
  // Swapping red and blue in place spares large pictures a copy.
  uint32_t* const pixels = static_cast<uint32_t*>(decoded->pixels);
  const size_t count = static_cast<size_t>(decoded->pitch / 4) * decoded->h;
  for (size_t i = 0; i < count; ++i) {
    const uint32_t c = pixels[i];
    pixels[i] = (c & 0xFF00FF00) | (c & 0xFF) << 16 | (c >> 16 & 0xFF);
  }
  return decoded;
}

TexturePart AddSurface(const Surface& surface) {
  const uint32_t* const pixels = static_cast<const uint32_t*>(surface->pixels);
  const int pitch = surface->pitch / 4;
  if (std::max(surface->w, surface->h) <= TexturePages::kLargest) {
    return TexturePages::Add(pixels, surface->w, surface->h, pitch);
  }
  return TexturePages::AddLarge({surface, pixels}, surface->w, surface->h, pitch);
}

// A crossed box: something is missing here.
TexturePart Placeholder(int width, int height) {
  constexpr uint32_t line = 0xFFCF4C36, ground = 0x60000000;
  std::vector<uint32_t> pixels(static_cast<size_t>(width) * height, ground);
  for (int y = 0; y < height; ++y) {
    uint32_t* const row = &pixels[static_cast<size_t>(y) * width];
    row[0] = row[width - 1] = line;
    row[y * width / height] = row[width - 1 - y * width / height] = line;
    if (y == 0 || y == height - 1) std::fill(row, row + width, line);
  }
  const auto kept = std::make_shared<std::vector<uint32_t>>(std::move(pixels));
  return TexturePages::AddLarge({kept, kept->data()}, width, height, width);
}

}  // namespace

const TexturePart& PictureCache::Get(const Sprite& sprite, int width, int height) {
  static std::unordered_map<Key, TexturePart, KeyHash> parts;
  width = std::min(width, kLargest);
  height = std::min(height, kLargest);
  const bool anySize = sprite.vector_ || sprite.placeholder_;
  TexturePart& part =
      parts[anySize ? Key{sprite.InstanceId(), width, height} : Key{sprite.InstanceId()}];
  if (TexturePages::Has(part)) return part;

  if (sprite.placeholder_) return part = Placeholder(width, height);
  const Surface picture = Decode(sprite.content_, sprite.vector_, width, height);
  if (!picture || picture->w > kLargest || picture->h > kLargest) {
    Log::Error("Picture " + sprite.name_ + " can't be drawn: " + SDL_GetError());
    return part = Placeholder(width, height);
  }
  return part = AddSurface(picture);
}

}  // namespace engine
