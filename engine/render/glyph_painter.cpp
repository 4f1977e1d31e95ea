/*
 * Opens fonts with FreeType and turns characters into widths, outline data or pixels. Each face
 * has a family of fonts, opened at first use, and Find picks the first one that has the character;
 * widths, outlines and painting all go through it, so they agree on the font. Loading a glyph
 * overwrites the slot of its FreeType face, so results are copied out before returning and a
 * painter can't be shared by threads at work.
 */
#include "engine/render/glyph_painter.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

#include <span>
#include <stdexcept>
#include <string>

#include "engine/core/log.h"
#include "engine/platform/files.h"

namespace engine {

// The first font that has a character draws it. Ours come with the program; the others may be there
// for what ours lack.
static constexpr const char* kRegularFiles[] = {
    "fonts/regular.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
    "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf"};
// The regular font comes second, so a character that the bold one lacks still appears, only
// thinner.
static constexpr const char* kBoldFiles[] = {
    "fonts/bold.ttf", "fonts/regular.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf",
    "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf"};

struct GlyphPainter::Library {
  Library() {
    if (FT_Init_FreeType(&handle) != 0) throw std::runtime_error("the font library doesn't start");
  }
  ~Library() { FT_Done_FreeType(handle); }  // closes the fonts too
  FT_Library handle = nullptr;
};

// One face and what stands in for it, in order.
class GlyphPainter::Family {
 public:
  Family(FT_Library library, std::span<const char* const> files) {
    for (const std::string name : files) {
      // Only a shipped font that fails is logged; the system's fonts may be absent.
      const bool isOurs = !name.starts_with('/');
      const std::string path = isOurs ? Files::ShippedFolder() + name : name;
      if (FT_Face face = Open(library, path)) {
        faces_.push_back(face);
      } else if (isOurs) {
        Log::Error("Font can't be read: " + path);
      }
    }
  }

  struct Shape {
    FT_Face face = nullptr;  // null without any font
    FT_UInt glyph = 0;
  };
  Shape Find(char32_t character) const {
    for (FT_Face face : faces_) {
      // Index 0 means that the font lacks the character, so the next font is tried.
      if (const FT_UInt glyph = FT_Get_Char_Index(face, character)) return {face, glyph};
    }
    return faces_.empty() ? Shape() : Shape{faces_[0], 0};  // the box for what no font has
  }

  // A length of the first font in parts of the font size.
  float Measure(short FT_FaceRec_::*length, float otherwise) const {
    // Only the first font counts, so line heights don't change with the characters in a text.
    if (faces_.empty()) return otherwise;
    return static_cast<float>(faces_[0]->*length) / static_cast<float>(faces_[0]->units_per_EM);
  }

 private:
  // Null for a damaged file.
  static FT_Face Open(FT_Library library, const std::string& path) {
    FT_Face face = nullptr;
    if (FT_New_Face(library, path.c_str(), 0, &face) != 0) return nullptr;
    if (HasShapes(face)) return face;
    FT_Done_Face(face);
    return nullptr;
  }

  // A file that is cut off opens like a whole one.
  static bool HasShapes(FT_Face face) {
    // Stops at the first glyph with points, as the leading ones may be blank. Unscaled loading
    // needs no size to be set beforehand.
    for (FT_UInt i = 0; static_cast<FT_Long>(i) < face->num_glyphs; ++i) {
      const bool isLoaded = FT_Load_Glyph(face, i, FT_LOAD_NO_SCALE) == 0;
      if (isLoaded && face->glyph->outline.n_points > 0) return true;
    }
    return false;
  }

  std::vector<FT_Face> faces_;
};

GlyphPainter::GlyphPainter() : library_(std::make_unique<Library>()) {}
// Stands here because Library and Family are complete only in this file. The families go before
// the library, which then closes their fonts.
GlyphPainter::~GlyphPainter() = default;

GlyphPainter::Family& GlyphPainter::FamilyOf(FontFace face) {
  std::unique_ptr<Family>& family = families_[static_cast<size_t>(face)];
  if (!family) {
    const bool isBold = face == FontFace::Bold;
    family = isBold ? std::make_unique<Family>(library_->handle, kBoldFiles)
                    : std::make_unique<Family>(library_->handle, kRegularFiles);
  }
  return *family;
}

float GlyphPainter::Advance(FontFace face, char32_t character) {
  const Family::Shape shape = FamilyOf(face).Find(character);
  FT_Fixed units = 0;
  if (!shape.face || FT_Get_Advance(shape.face, shape.glyph, FT_LOAD_NO_SCALE, &units) != 0) {
    return 0.5f;
  }
  return static_cast<float>(units) / static_cast<float>(shape.face->units_per_EM);
}

float GlyphPainter::Ascent() {
  return FamilyOf(FontFace::Regular).Measure(&FT_FaceRec_::ascender, 0.9f);
}

float GlyphPainter::Descent() {
  // FreeType's descender is negative below the base line, hence the sign: -0.25 becomes 0.25.
  return -FamilyOf(FontFace::Regular).Measure(&FT_FaceRec_::descender, -0.25f);
}

std::string GlyphPainter::Outline(FontFace face, char32_t character) {
  const Family::Shape shape = FamilyOf(face).Find(character);
  if (!shape.face || FT_Load_Glyph(shape.face, shape.glyph, FT_LOAD_NO_SCALE) != 0) return {};
  struct Path {
    std::string data;
    long em;
    void Add(char step, std::initializer_list<const FT_Vector*> points) {
      data += step;
      for (const FT_Vector* point : points) {
        // Multiplies before the whole-number division, which would otherwise lose nearly
        // everything: 1229 of an em of 2048 gives 600. Fonts count y upwards and SVG downwards, so
        // y changes its sign.
        data += std::to_string(point->x * 1000 / em) + ' ' + std::to_string(-point->y * 1000 / em) +
                ' ';
      }
    }
  } path{{}, shape.face->units_per_EM};
  static constexpr auto of = [](void* user) -> Path& { return *static_cast<Path*>(user); };
  // Each step returns 0, which tells FreeType to go on; another value would end the walk. The
  // lambdas capture nothing, so they can serve as C callbacks, and the path comes in through user.
  const FT_Outline_Funcs steps{
      [](const FT_Vector* end, void* user) { return of(user).Add('M', {end}), 0; },
      [](const FT_Vector* end, void* user) { return of(user).Add('L', {end}), 0; },
      [](const FT_Vector* control, const FT_Vector* end, void* user) {
        return of(user).Add('Q', {control, end}), 0;
      },
      [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* end, void* user) {
        return of(user).Add('C', {first, second, end}), 0;
      },
      0,
      0};
  FT_Outline_Decompose(&shape.face->glyph->outline, &steps, &path);
  return path.data;
}

PaintedGlyph GlyphPainter::Paint(const GlyphKey& key) {
  const Family::Shape shape = FamilyOf(key.face).Find(key.character);
  if (!shape.face) return {};
  // At 72 dots per inch a point is a pixel, so the key's size fits as it is: 800 is 12.5 pixels.
  // It's set for each glyph, since all sizes share the face.
  FT_Set_Char_Size(shape.face, 0, static_cast<FT_F26Dot6>(key.size), 72, 72);
  // Embedded bitmaps are refused because the slant and the shift below need an outline. Without
  // hinting the shape isn't pulled to whole pixels, which would undo the quarters.
  if (FT_Load_Glyph(shape.face, shape.glyph, FT_LOAD_NO_BITMAP | FT_LOAD_NO_HINTING) != 0) {
    return {};
  }
  const FT_GlyphSlot slot = shape.face->glyph;
  if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return {};
  if (key.slanted) {
    // In 16.16 fixed point 0x3800 is 0.21875, so a point 16 pixels up moves 3.5 to the right while
    // the base line stays.
    const FT_Matrix slant{0x10000, 0x3800, 0, 0x10000};
    FT_Outline_Transform(&slot->outline, &slant);
  }
  // Outlines are in 1/64 pixel: quarter 3 moves by 48, which is 0.75.
  FT_Outline_Translate(&slot->outline, key.quarter * 16, 0);
  if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return {};

  const FT_Bitmap& bitmap = slot->bitmap;
  PaintedGlyph painted{slot->bitmap_left,
                       -slot->bitmap_top,
                       static_cast<int>(bitmap.width),
                       static_cast<int>(bitmap.rows),
                       {}};
  painted.pixels.reserve(static_cast<size_t>(painted.width) * painted.height);
  for (int y = 0; y < painted.height; ++y) {
    // Rows are pitch bytes apart, which can be more than the width.
    const uint8_t* const row = bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch;
    for (int x = 0; x < painted.width; ++x) {
      // The coverage becomes the alpha: 128 gives 0x80FFFFFF.
      painted.pixels.push_back(static_cast<uint32_t>(row[x]) << 24 | 0xFFFFFF);
    }
  }
  return painted;
}

}  // namespace engine
