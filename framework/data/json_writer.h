// Turns values into JSON text. The parser's inner half: use JsonParser.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/data/json.h"

class JsonWriter {
 public:
  explicit JsonWriter(const JsonConversionStrategy& strategy) : strategy_(strategy) {}

  bool Write(const Value& value);  // false: it holds something that cannot be written
  std::string Text();

 private:
  static constexpr int kMaxDepth = 512;  // as deep as the reader reads; also ends a circle

  bool WriteObject(const Object* object);
  bool WriteMap(const engine::Map& map);
  bool WriteList(const engine::List& list);
  bool WriteConverted(const Object* object);
  void WriteReal(double number);

  // Makes room for so many more characters behind at_.
  void Room(size_t count) {
    if (static_cast<size_t>(end_ - at_) < count) AddPiece(count);
  }
  void AddPiece(size_t count);
  void ClosePiece();
  void Put(char character) {
    Room(1);
    *at_++ = character;
  }
  void Put(std::string_view text);

  const JsonConversionStrategy& strategy_;

  // The text is written in pieces and joined once: a long one that grew in place would be copied
  // over and over.
  struct Piece {
    std::unique_ptr<char[]> characters;
    size_t length;  // once it is full
  };
  std::array<char, 2000> first_;
  size_t firstLength_ = 0;
  std::vector<Piece> more_;
  char* start_ = first_.data();  // of the piece that is being written
  char* at_ = start_;
  char* end_ = start_ + first_.size();
  int depth_ = 0;
};
