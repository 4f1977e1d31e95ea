// Sorts Chinese names as they are spoken.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class TextEncodingKey {
 public:
  // Each character's pinyin, joined by blanks; a character without one stands for itself. Make the
  // key of each name once per sort, not in the comparison.
  static std::string SortKey(std::string_view text);

  static constexpr size_t kSyllables = 399;

  // For each syllable, in the order of the alphabet, "zuo   :" and the characters read so.
  static const std::array<std::string_view, kSyllables> PinyinCharTable;

  // The syllables to look through for a character, by its code modulo their number.
  static const std::array<std::vector<int16_t>, kSyllables>& PinyinBucketTable();
};
