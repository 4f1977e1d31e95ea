// Turns JSON text into nodes. The parser's inner half: use JsonParser.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/data/json.h"

class JsonReader {
 public:
  explicit JsonReader(std::string_view text);

  bool ReadValue(Value& value);
  const char* Position() const { return at_; }  // after a failure: where it was noticed

 private:
  // Texts from servers and downloads come through here: deeper nesting fails rather than
  // overflowing the stack.
  static constexpr int kMaxDepth = 512;

  void SkipBlanks();
  bool SkipWord(std::string_view word);
  bool ReadObject(Value& value);
  bool ReadMember();
  bool ReadArray(Value& value);
  bool ReadNumber(Value& value);
  bool KeysDiffer(std::span<const engine::Map::Entry> members) const;

  // Rows and records repeat their names and ids: equal short texts share their memory.
  engine::SharedText Share(std::string_view text);

  // A text without escapes is a piece of the input; another one is built in `unescaped_`.
  bool ReadString(std::string_view& text);
  bool ReadEscapes(const char* start);
  bool ReadEscape();
  bool ReadCharacter();
  bool ReadHex(uint32_t& unit);

  const char* at_;
  const char* end_;
  int depth_ = 0;
  std::string unescaped_;
  std::vector<engine::Map::Entry> members_;  // of the objects that are being read
  bool hides_ = false;                       // one of them begins with "#"
  std::vector<engine::SharedText> shared_;   // by hash; a newer text replaces an older one
};
