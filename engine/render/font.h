// The fonts of all texts: how wide characters are, and their shapes for the size on the screen. For
// the text code only.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/core/geometry.h"
#include "engine/render/texture_pages.h"

namespace engine {

enum class FontFace : uint8_t { Regular, Bold };

// A character's shape, ready to be drawn. Without a picture (blanks) its page is -1.
struct Glyph {
  TexturePart part;
  int left = 0, top = 0;  // from the pen on the base line to the top-left pixel, downwards
};

class Font {
 public:
  // In parts of the font size.
  static float Advance(FontFace face, char32_t character);
  static float Ascent();
  static float Descent();  // positive

  // The shape as the data of an SVG path, for a font size of 1000 and downwards from the base line:
  // for pictures that have a character in them.
  static std::string Outline(FontFace face, char32_t character);

  // The shape for a size in pixels. Small letters stand at quarters of a pixel, so that their
  // spacing stays even: `quarter` is 0 to 3.
  static const Glyph& Draw(FontFace face, bool slanted, char32_t character, float pixels,
                           int quarter);

  // Makes the shapes of many characters at once, at quarter 0: a screen of new Chinese text has
  // hundreds.
  static void Prepare(FontFace face, bool slanted, std::u32string_view characters, float pixels);
};

}  // namespace engine
