/*
 * Rebuilds the texts of strangers character by character, without controls and with no opening
 * bracket of a tag, and then cuts them to length. Names, lines, letters and whole records share
 * this one filter, and differ in length and in whether line breaks stay. Faces are instead forced
 * into a range of numbers.
 */
#include "game/online/others_text.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/data/json.h"
#include "framework/data/value_convert.h"

namespace {

constexpr size_t kMostOfName = 24, kMostOfEntry = 100, kMostOfLetter = 2000;  // UTF-16 units
constexpr int kMostLines = 20;
constexpr int32_t kLastFace = 999;

std::string Plain(const std::string& text, bool hasLines, size_t most) {
  constexpr char32_t kNoTag = U'‹';
  std::string plain;
  for (size_t at = 0; at < text.size();) {
    char32_t character = engine::text::Next(text, at);
    const bool isControl = character < 0x20 || (character >= 0x7F && character < 0xA0) ||
                           (character >= 0x2028 && character <= 0x202E) ||  // also turns the line
                           (character >= 0x2066 && character <= 0x2069);
    if (character == '<') character = kNoTag;  // whatever follows
    if (!isControl || (hasLines && character == '\n')) engine::text::Append(plain, character);
  }
  // Cut last, so dropped characters don't count: a name of 30 letters and controls, 10 of them
  // controls, keeps its 20 letters.
  return engine::text::Part(plain, 0, most);
}

}  // namespace

std::string OthersText::Name(const std::string& name) { return Plain(name, false, kMostOfName); }
std::string OthersText::Line(const std::string& text) { return Plain(text, false, kMostOfEntry); }
std::string OthersText::Letter(const std::string& text) {
  const std::string letter = Plain(text, true, kMostOfLetter);
  size_t end = 0;
  // Looks for the 20th line break, before which the letter is cut. With fewer breaks end becomes
  // npos, and substr keeps everything. The first search starts at 0, so that a break at the very
  // start counts too.
  for (int line = 0; line < kMostLines && end != letter.npos; ++line) {
    end = letter.find('\n', line == 0 ? 0 : end + 1);
  }
  return letter.substr(0, end);
}

void OthersText::CleanRecord(JsonObject& record) {
  const auto clean = [](const auto& self, Value& value) -> void {
    if (value.IsText()) {
      value = Plain(engine::ToText(value), false, kMostOfEntry);
    } else if (auto* list = value.As<engine::List>()) {
      for (Value& entry : list->items) self(self, entry);
    } else if (auto* map = value.As<engine::Map>()) {
      // Only entries are cleaned, in place; keys stay as they were sent.
      for (const auto& [key, entry] : *map) self(self, *map->Find(key.View()));
    }
  };
  Value whole{Ref(&record)};
  clean(clean, whole);
}

std::string OthersText::Face(const std::string& icon) {
  // "0" becomes "1" and "5000" becomes "999".
  return std::to_string(std::clamp(ValueConvert::ToInt(icon), 1, kLastFace));
}
