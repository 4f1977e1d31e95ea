// Reads font files and paints characters. For the font only; each thread needs one of its own.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/render/font.h"

namespace engine {

struct GlyphKey {
  char32_t character;
  uint32_t size;  // in 1/64 pixel
  FontFace face;
  bool slanted;
  uint8_t quarter;
  friend bool operator==(const GlyphKey&, const GlyphKey&) = default;
};

struct PaintedGlyph {
  int left = 0, top = 0;         // from the pen on the base line to the top-left pixel, downwards
  int width = 0, height = 0;     // 0 for blanks
  std::vector<uint32_t> pixels;  // white, of which the alpha tells the shape
};

class GlyphPainter {
 public:
  GlyphPainter();
  ~GlyphPainter();

  PaintedGlyph Paint(const GlyphKey& key);
  float Advance(FontFace face, char32_t character);  // in parts of the font size
  float Ascent();
  float Descent();  // positive
  std::string Outline(FontFace face, char32_t character);

 private:
  struct Library;
  class Family;
  Family& FamilyOf(FontFace face);

  std::unique_ptr<Library> library_;
  std::unique_ptr<Family> families_[2];
};

}  // namespace engine
