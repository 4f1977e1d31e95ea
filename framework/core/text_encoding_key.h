// Sorts Chinese names as they are spoken.
#pragma once

#include <string>
#include <string_view>

class TextEncodingKey {
 public:
  // Each character's pinyin, joined by blanks; a character without one stands for itself. Make the
  // key of each name once per sort, not in the comparison.
  static std::string SortKey(std::string_view text);
};
