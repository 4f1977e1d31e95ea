// Reads the tags of a text. For the text code only.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/text.h"

namespace engine {

// What a stretch of text looks like.
struct MarkupStyle {
  std::optional<Color> color;
  bool bold = false, italic = false;
  friend bool operator==(const MarkupStyle&, const MarkupStyle&) = default;
};

struct MarkupTag {
  enum class Kind : uint8_t { Color, Bold, Italic, Quad };
  Kind kind = Kind::Color;
  bool closes = false;
  size_t start = 0, end = 0;  // bytes
  Color color;
  std::string name;  // of a quad
  float size = 0;    // of a quad; 0 follows the text, below 0 it is a share of the text's
  float width = 1;   // of a quad, in parts of its size
};

// The tags of a text that hold, in order. Those that are unknown, broken, or without partner are
// left out: they are text. What stands before `firstUnclosed` reads the same however the text goes
// on, unless a tag is open there.
std::vector<MarkupTag> ReadMarkup(std::string_view text, size_t* firstUnclosed = nullptr);

}  // namespace engine
