#include "framework/data/json_writer.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstring>

#include "engine/core/numbers.h"

namespace {

// The letter behind the backslash for the few characters that are escaped, 0 for all others.
constexpr std::array<char, 256> kEscapes = [] {
  std::array<char, 256> letters{};
  letters['"'] = '"';
  letters['\\'] = '\\';
  letters['\b'] = 'b';
  letters['\f'] = 'f';
  letters['\n'] = 'n';
  letters['\r'] = 'r';
  letters['\t'] = 't';
  return letters;
}();

template <class Word>
Word Load(const char* from) {
  Word word;
  std::memcpy(&word, from, sizeof(word));
  return word;
}

// Whether one of eight characters is a quote, a backslash or below the blank.
bool MayNeedEscape(uint64_t characters) {
  constexpr uint64_t ones = 0x0101010101010101u;
  const auto hasZero = [](uint64_t word) { return (word - ones) & ~word & (ones << 7); };
  const uint64_t isControl = (characters - ones * ' ') & ~characters & (ones << 7);
  return isControl | hasZero(characters ^ ones * '"') | hasZero(characters ^ ones * '\\');
}

// Copies a text that needs no escape by words, of which the last two may overlap. Copies nothing
// that counts when it finds a character that may need one.
bool CopyPlain(std::string_view text, char* to) {
  const char* const from = text.data();
  const size_t size = text.size();
  if (size == 0) return true;
  if (size < 4) {
    to[0] = from[0];
    to[size / 2] = from[size / 2];
    to[size - 1] = from[size - 1];
    return !kEscapes[static_cast<unsigned char>(from[0])] &&
           !kEscapes[static_cast<unsigned char>(from[size / 2])] &&
           !kEscapes[static_cast<unsigned char>(from[size - 1])];
  }
  if (size < 8) {
    const uint64_t first = Load<uint32_t>(from), last = Load<uint32_t>(from + size - 4);
    if (MayNeedEscape(first | last << 32)) return false;
    std::memcpy(to, from, 4);
    std::memcpy(to + size - 4, from + size - 4, 4);
    return true;
  }
  for (size_t i = 0;; i = std::min(i + 8, size - 8)) {
    const uint64_t word = Load<uint64_t>(from + i);
    if (MayNeedEscape(word)) return false;
    std::memcpy(to + i, &word, 8);
    if (i == size - 8) return true;
  }
}

// Takes up to twice the length.
char* PutEscaped(std::string_view text, char* to) {
  if (CopyPlain(text, to)) return to + text.size();
  for (const char character : text) {
    const char letter = kEscapes[static_cast<unsigned char>(character)];
    if (letter) *to++ = '\\';
    *to++ = letter ? letter : character;
  }
  return to;
}

}  // namespace

void JsonWriter::Flush() {
  // A game is saved over and over at about the same length. A text that has come a good part of the
  // way gets that room at once, instead of growing and being copied step by step.
  static size_t longest = 0;
  const size_t length = text_.size() + (at_ - buffer_.data());
  if (length > text_.capacity()) {
    const size_t expected = 4 * length > longest ? longest + longest / 16 : 0;
    text_.reserve(std::max(2 * length, expected));
  }
  text_.append(buffer_.data(), at_);
  at_ = buffer_.data();
  longest = std::max(longest, length);
}

std::string JsonWriter::Text() {
  if (text_.empty()) return std::string(buffer_.data(), at_);
  Flush();
  return std::move(text_);
}

std::string JsonWriter::Fault() const {
  if (faultyKeys_.size() == kMaxDepth) return "it is nested too deeply, or holds itself";
  std::string path;
  for (auto key = faultyKeys_.rbegin(); key != faultyKeys_.rend(); ++key) path += "/" + *key;
  return path.empty() ? "it is no JSON value" : path + " is no JSON value";
}

void JsonWriter::Put(std::string_view text) {
  Room(text.size());
  std::memcpy(at_, text.data(), text.size());
  at_ += text.size();
}

void JsonWriter::PutQuoted(std::string_view text) {
  constexpr size_t slice = kRoom / 2 - 1;  // each character may take two places
  Room(2 * std::min(text.size(), slice) + 2);
  *at_++ = '"';
  for (; text.size() > slice; text.remove_prefix(slice)) {
    at_ = PutEscaped(text.substr(0, slice), at_);
    Room(2 * slice + 1);
  }
  at_ = PutEscaped(text, at_);
  *at_++ = '"';
}

bool JsonWriter::Write(const Value& value) {
  switch (value.GetKind()) {
    case Value::Kind::None:
      Put("null");
      return true;
    case Value::Kind::Bool:
      Put(value.AsBool() ? "true" : "false");
      return true;
    case Value::Kind::Int:
      Room(20);
      at_ = std::to_chars(at_, at_ + 20, value.AsInt()).ptr;
      return true;
    case Value::Kind::Float:
      Put(engine::GeneralText(value.AsFloat()));
      return true;
    case Value::Kind::Double:
      WriteReal(value.AsDouble());
      return true;
    case Value::Kind::Text:
      PutQuoted(value.AsText());
      return true;
    case Value::Kind::Object:
      return WriteObject(value.As<Object>());
    case Value::Kind::NoResult:
    case Value::Kind::Callback:
      return false;
  }
  return false;
}

bool JsonWriter::WriteObject(const Object* object) {
  if (!object || depth_ == kMaxDepth) return false;
  ++depth_;
  bool done = false;
  if (typeid(*object) == typeid(JsonObject)) {  // nearly always, and faster told than by a cast
    done = WriteMap(static_cast<const JsonObject&>(*object));
  } else if (const auto* list = dynamic_cast<const engine::List*>(object)) {
    done = WriteList(*list);
  } else if (const auto* map = dynamic_cast<const engine::Map*>(object)) {
    done = WriteMap(*map);
  } else {
    done = WriteConverted(object);
  }
  --depth_;
  return done;
}

bool JsonWriter::WriteConverted(const Object* object) {
  Value converted;
  return strategy_.TryConvertForWrite(object, converted) && Write(converted);
}

// The nodes of a large tree lie all over the memory. Waiting for one after the other would take
// longer than writing them, so each is fetched while those before it are written.
bool JsonWriter::WriteMap(const engine::Map& map) {
  if (map.Count() < 64) {
    for (const engine::Map::Entry& entry : map) {
      entry.key.Prefetch();
      entry.value.Prefetch();
    }
  }
  char before = '{';
  const auto end = map.end();
  for (auto next = map.begin(); next != end;) {
    const engine::Map::Entry& entry = *next;
    if (++next != end) {
      if (const auto* object = next->value.As<JsonObject>()) object->Prefetch();
    }
    Put(before);
    PutQuoted(entry.key.View());
    Put(':');
    if (!Write(entry.value)) {
      faultyKeys_.emplace_back(entry.key.View());
      return false;
    }
    before = ',';
  }
  if (before == '{') Put('{');
  Put('}');
  return true;
}

bool JsonWriter::WriteList(const engine::List& list) {
  Put('[');
  for (size_t i = 0; i < list.items.size(); ++i) {
    if (i > 0) Put(',');
    if (Write(list.items[i])) continue;
    faultyKeys_.push_back(std::to_string(i));
    return false;
  }
  Put(']');
  return true;
}

void JsonWriter::WriteReal(double number) {
  if (std::isfinite(number)) {
    Put(engine::GeneralText(number));
  } else if (std::isnan(number)) {
    Put("NaN");
  } else {
    Put(number > 0 ? "Infinity" : "-Infinity");
  }
}
