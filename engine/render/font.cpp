/*
 * Keeps character widths and painted glyphs, so that a painter works only for what isn't known or
 * has lost its picture. The glyph table holds places in the texture pages, not pixels, and a page
 * can drop a picture, so entries are checked at each use. Prepare fills the table for long texts
 * on several threads; only the calling thread touches the table and the pages.
 */
#include "engine/render/font.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <thread>
#include <unordered_map>
#include <vector>

#include "engine/render/glyph_painter.h"

namespace engine {

namespace {

constexpr size_t kWorthThreads = 64;  // characters; fewer are painted sooner than threads start
constexpr size_t kMostPainters = 4;
constexpr size_t kMostGlyphs = 50'000;

struct KeyHash {
  size_t operator()(const GlyphKey& key) const {
    // The fields don't overlap: a character needs 21 bits, the size is at most 64000 and fits in
    // 16, and the style takes 4, as 1 | 2 | 12 = 15 for bold, slanted, quarter 3.
    const uint64_t style = static_cast<uint64_t>(key.face) | key.slanted << 1 | key.quarter << 2;
    return (key.character | static_cast<uint64_t>(key.size) << 24 | style << 56) *
               0x9E3779B97F4A7C15u >>
           16;
  }
};

// The first painter belongs to the main thread.
GlyphPainter& Painter(size_t index = 0) {
  static std::unique_ptr<GlyphPainter> painters[kMostPainters];
  if (!painters[index]) painters[index] = std::make_unique<GlyphPainter>();
  return *painters[index];
}

// A blank has page -1 and never counts as lost, so it isn't painted again.
bool IsLost(const Glyph& glyph) { return glyph.part.page >= 0 && !TexturePages::Has(glyph.part); }

std::unordered_map<GlyphKey, Glyph, KeyHash>& Known() {
  static std::unordered_map<GlyphKey, Glyph, KeyHash> glyphs;
  return glyphs;
}

GlyphKey KeyOf(FontFace face, bool slanted, char32_t character, float pixels, int quarter) {
  // Sizes are told apart by 1/64 pixel: 12.5 becomes 800.
  const float size = std::clamp(pixels, 1.0f, 1000.0f);
  return {character, static_cast<uint32_t>(std::lround(size * 64)), face, slanted,
          static_cast<uint8_t>(quarter)};
}

Glyph Keep(const PaintedGlyph& painted) {
  if (painted.pixels.empty()) return {};
  return {TexturePages::Add(painted.pixels.data(), painted.width, painted.height, painted.width),
          painted.left, painted.top};
}

}  // namespace

float Font::Advance(FontFace face, char32_t character) {
  if (character >= 0x10000) return Painter().Advance(face, character);
  static float known[2][0x10000];  // 0 for those not asked yet
  float& advance = known[static_cast<size_t>(face)][character];
  // A character whose width really is 0 is asked for again each time.
  if (advance == 0) advance = Painter().Advance(face, character);
  return advance;
}

float Font::Ascent() {
  static const float ascent = Painter().Ascent();
  return ascent;
}

float Font::Descent() {
  static const float descent = Painter().Descent();
  return descent;
}

std::string Font::Outline(FontFace face, char32_t character) {
  return Painter().Outline(face, character);
}

const Glyph& Font::Draw(FontFace face, bool slanted, char32_t character, float pixels,
                        int quarter) {
  const GlyphKey key = KeyOf(face, slanted, character, pixels, quarter);
  // Later insertions leave the returned reference valid, but Prepare may erase an entry once its
  // picture is lost, so it shouldn't be kept.
  const auto [found, isNew] = Known().try_emplace(key);
  if (isNew || IsLost(found->second)) found->second = Keep(Painter().Paint(key));
  return found->second;
}

void Font::Prepare(FontFace face, bool slanted, std::u32string_view characters, float pixels) {
  if (characters.size() < kWorthThreads) return;
  if (Known().size() > kMostGlyphs) {
    std::erase_if(Known(), [](const auto& entry) { return IsLost(entry.second); });
  }
  std::vector<GlyphKey> missing;
  for (const char32_t character : characters) {
    const GlyphKey key = KeyOf(face, slanted, character, pixels, 0);
    const auto [found, isNew] = Known().try_emplace(key);
    if (!isNew && !IsLost(found->second)) continue;
    // The blank entry marks the character as listed: a repetition finds it neither new nor lost
    // and is skipped, also when the old picture was lost.
    found->second = {};
    missing.push_back(key);
  }

  std::vector<PaintedGlyph> painted(missing.size());
  const size_t threads =
      missing.size() < kWorthThreads
          ? 1
          : std::clamp<size_t>(std::thread::hardware_concurrency(), 1, kMostPainters);
  const auto paint = [&](size_t thread) {
    // With 4 threads, thread 1 paints 1, 5, 9 and so on. Each has its own painter and its own
    // elements of painted, so no lock is needed.
    for (size_t i = thread; i < missing.size(); i += threads) {
      painted[i] = Painter(thread).Paint(missing[i]);
    }
  };
  std::vector<std::jthread> others;
  for (size_t thread = 1; thread < threads; ++thread) others.emplace_back(paint, thread);
  paint(0);
  others.clear();  // waits for them
  for (size_t i = 0; i < missing.size(); ++i) Known()[missing[i]] = Keep(painted[i]);
}

}  // namespace engine
