// Turns values into JSON text. The parser's inner half: use JsonParser.
#pragma once

#include <string>
#include <string_view>

#include "framework/data/json.h"

class JsonWriter {
 public:
  explicit JsonWriter(const JsonConversionStrategy& strategy) : strategy_(strategy) {}

  bool Write(const Value& value);  // false: it holds something that cannot be written
  std::string TakeText() { return std::move(text_); }

 private:
  static constexpr int kMaxDepth = 512;  // as deep as the reader reads; also ends a circle

  bool WriteObject(const Value& value);
  bool WriteMap(const engine::Map& map);
  bool WriteList(const engine::List& list);
  void WriteText(std::string_view text);
  void WriteInteger(int64_t number);
  void WriteReal(double number);

  const JsonConversionStrategy& strategy_;
  std::string text_;
  int depth_ = 0;
};
