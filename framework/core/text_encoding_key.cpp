/*
 * Turns a name into a key by walking it character by character and putting a syllable for each.
 * The bucket table, built from PinyinCharTable at its first use, narrows the search: a character's
 * code modulo 399 gives the few syllables worth looking through.
 */
#include "framework/core/text_encoding_key.h"

#include "engine/core/text.h"

namespace text = engine::text;

namespace {

constexpr size_t kFieldWidth = 6;  // of the syllable, before the ":"

std::string_view CharactersOf(std::string_view entry) { return entry.substr(kFieldWidth + 1); }

std::string_view Transcription(std::string_view character, char32_t code) {
  for (const int16_t position :
       TextEncodingKey::PinyinBucketTable()[code % TextEncodingKey::kSyllables]) {
    const std::string_view entry = TextEncodingKey::PinyinCharTable[position];
    // Characters whose codes lie 399 apart share a bucket, so the entry must really contain this
    // one. With several readings, the first in the table's order wins.
    if (CharactersOf(entry).find(character) == std::string_view::npos) continue;
    return text::Trim(entry.substr(0, kFieldWidth));
  }
  return character;
}

}  // namespace

const std::array<std::string_view, TextEncodingKey::kSyllables> TextEncodingKey::PinyinCharTable{
#include "pinyin_char_table.inc"
};

const std::array<std::vector<int16_t>, TextEncodingKey::kSyllables>&
TextEncodingKey::PinyinBucketTable() {
  static const auto buckets = [] {
    std::array<std::vector<int16_t>, kSyllables> made;
    for (size_t position = 0; position < kSyllables; ++position) {
      const std::string_view characters = CharactersOf(PinyinCharTable[position]);
      for (size_t at = 0; at < characters.size();) {
        std::vector<int16_t>& bucket = made[text::Next(characters, at) % kSyllables];
        // Two characters of one syllable may fall into the same bucket. Positions only rise, so a
        // look at the last one is enough to keep them single.
        if (bucket.empty() || bucket.back() != static_cast<int16_t>(position)) {
          bucket.push_back(static_cast<int16_t>(position));
        }
      }
    }
    return made;
  }();
  return buckets;
}

std::string TextEncodingKey::SortKey(std::string_view name) {
  std::string key;
  for (size_t at = 0; at < name.size();) {
    const size_t start = at;
    const char32_t code = text::Next(name, at);
    key += Transcription(name.substr(start, at - start), code);
    // The blank sorts before letters, so "xi an" comes before "xian".
    key += ' ';
  }
  return std::string(text::Trim(key));
}
