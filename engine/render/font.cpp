#include "engine/render/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <span>
#include <stdexcept>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/log.h"
#include "engine/platform/files.h"

namespace engine {

namespace {

// The first font that has a character draws it. Ours come with the program; the others may be there
// for what ours lack.
constexpr const char* kRegularFiles[] = {
    "fonts/regular.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
    "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf"};
constexpr const char* kBoldFiles[] = {"fonts/bold.ttf", "fonts/regular.ttf",
                                      "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf",
                                      "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf"};

// One face and what stands in for it, in order.
class Family {
 public:
  Family(FT_Library library, std::span<const char* const> files) {
    for (const std::string file : files) {
      const bool isOurs = !file.starts_with('/');
      FT_Face face = nullptr;
      if (FT_New_Face(library, (isOurs ? Files::ShippedFolder() + file : file).c_str(), 0, &face) ==
          0) {
        faces_.push_back(face);
      } else if (isOurs) {
        Log::Error("Font can't be read: " + Files::ShippedFolder() + file);
      }
    }
  }

  struct Shape {
    FT_Face face = nullptr;  // null without any font
    FT_UInt glyph = 0;
  };
  Shape Find(char32_t character) const {
    for (FT_Face face : faces_) {
      if (const FT_UInt glyph = FT_Get_Char_Index(face, character)) return {face, glyph};
    }
    return faces_.empty() ? Shape() : Shape{faces_[0], 0};  // the box for what no font has
  }

  float Advance(char32_t character) {
    if (character < 0x10000) {
      if (advances_.empty()) advances_.resize(0x10000, -1);
      float& known = advances_[character];
      if (known < 0) known = ReadAdvance(character);
      return known;
    }
    return ReadAdvance(character);
  }

  FT_Face First() const { return faces_.empty() ? nullptr : faces_[0]; }

 private:
  float ReadAdvance(char32_t character) const {
    const Shape shape = Find(character);
    FT_Fixed units = 0;
    if (!shape.face || FT_Get_Advance(shape.face, shape.glyph, FT_LOAD_NO_SCALE, &units) != 0) {
      return 0.5f;
    }
    return static_cast<float>(units) / static_cast<float>(shape.face->units_per_EM);
  }

  std::vector<FT_Face> faces_;
  std::vector<float> advances_;  // of the characters up to U+FFFF, -1 for those not asked yet
};

Family& FamilyOf(FontFace face) {
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    if (FT_Init_FreeType(&made) != 0) throw std::runtime_error("the font library doesn't start");
    return made;
  }();
  if (face == FontFace::Bold) {
    static Family bold(library, kBoldFiles);
    return bold;
  }
  static Family regular(library, kRegularFiles);
  return regular;
}

struct Key {
  char32_t character;
  uint32_t size;  // in 1/64 pixel
  uint8_t face, slanted, quarter;
  friend bool operator==(const Key&, const Key&) = default;
};

struct KeyHash {
  size_t operator()(const Key& key) const {
    const uint64_t style = key.face | key.slanted << 1 | key.quarter << 2;
    return (key.character | static_cast<uint64_t>(key.size) << 24 | style << 56) *
               0x9E3779B97F4A7C15u >>
           16;
  }
};

Glyph DrawGlyph(const Key& key) {
  const Family::Shape shape = FamilyOf(static_cast<FontFace>(key.face)).Find(key.character);
  if (!shape.face) return {};
  FT_Set_Char_Size(shape.face, 0, static_cast<FT_F26Dot6>(key.size), 72, 72);
  if (FT_Load_Glyph(shape.face, shape.glyph, FT_LOAD_NO_BITMAP | FT_LOAD_NO_HINTING) != 0)
    return {};
  FT_GlyphSlot slot = shape.face->glyph;
  if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return {};
  if (key.slanted) {
    const FT_Matrix slant{0x10000, 0x3800, 0, 0x10000};
    FT_Outline_Transform(&slot->outline, &slant);
  }
  FT_Outline_Translate(&slot->outline, key.quarter * 16, 0);
  if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return {};
  const FT_Bitmap& bitmap = slot->bitmap;
  if (bitmap.width == 0 || bitmap.rows == 0) return {};

  static std::vector<uint32_t> pixels;
  const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
  pixels.resize(static_cast<size_t>(width) * height);
  for (int y = 0; y < height; ++y) {
    const uint8_t* const from = bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch;
    for (int x = 0; x < width; ++x) {
      pixels[static_cast<size_t>(y) * width + x] = static_cast<uint32_t>(from[x]) << 24 | 0xFFFFFF;
    }
  }
  return {TexturePages::Add(pixels.data(), width, height, width), slot->bitmap_left,
          -slot->bitmap_top};
}

}  // namespace

float Font::Advance(FontFace face, char32_t character) { return FamilyOf(face).Advance(character); }

float Font::Ascent() {
  static const FT_Face face = FamilyOf(FontFace::Regular).First();
  return face ? static_cast<float>(face->ascender) / static_cast<float>(face->units_per_EM) : 0.9f;
}

float Font::Descent() {
  static const FT_Face face = FamilyOf(FontFace::Regular).First();
  return face ? static_cast<float>(-face->descender) / static_cast<float>(face->units_per_EM)
              : 0.25f;
}

const Glyph& Font::Draw(FontFace face, bool slanted, char32_t character, float pixels,
                        int quarter) {
  static std::unordered_map<Key, Glyph, KeyHash> glyphs;
  const float size = std::clamp(pixels, 1.0f, 1000.0f);
  const Key key{character, static_cast<uint32_t>(std::lround(size * 64)),
                static_cast<uint8_t>(face), slanted, static_cast<uint8_t>(quarter)};
  const auto [found, isNew] = glyphs.try_emplace(key);
  Glyph& glyph = found->second;
  const bool isLost = glyph.part.page >= 0 && !TexturePages::Has(glyph.part);
  if (isNew || isLost) glyph = DrawGlyph(key);
  return glyph;
}

}  // namespace engine
