// Turns values into JSON text. The parser's inner half: use JsonParser.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "framework/data/json.h"

class JsonWriter {
 public:
  explicit JsonWriter(const JsonConversionStrategy& strategy) : strategy_(strategy) {}

  // False when the value holds something that cannot be written, which Fault() then names.
  bool Write(const Value& value);
  std::string Text();
  std::string Fault() const;

 private:
  static constexpr int kMaxDepth = 512;  // as deep as the reader reads; also ends a circle

  bool WriteObject(const Object* object);
  bool WriteMap(const engine::Map& map);
  bool WriteList(const engine::List& list);
  bool WriteConverted(const Object* object);
  void WriteReal(double number);

  // Makes room for so many more characters behind at_, at most kRoom.
  void Room(size_t count) {
    if (static_cast<size_t>(buffer_.data() + buffer_.size() - at_) < count) Flush();
  }
  void Flush();
  void Put(char character) {
    Room(1);
    *at_++ = character;
  }
  void Put(std::string_view text);
  void PutQuoted(std::string_view text);

  const JsonConversionStrategy& strategy_;

  // All small parts are put together here before they join the text.
  static constexpr size_t kRoom = 8000;
  std::array<char, kRoom> buffer_;
  char* at_ = buffer_.data();
  std::string text_;
  int depth_ = 0;
  std::vector<std::string> faultyKeys_;  // the way up from what cannot be written
};
