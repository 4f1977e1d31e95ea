#include "framework/data/json_writer.h"

#include <array>
#include <charconv>
#include <cmath>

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

}  // namespace

bool JsonWriter::Write(const Value& value) {
  switch (value.GetKind()) {
    case Value::Kind::None:
      text_ += "null";
      return true;
    case Value::Kind::Bool:
      text_ += value.AsBool() ? "true" : "false";
      return true;
    case Value::Kind::Int:
      WriteInteger(value.AsInt());
      return true;
    case Value::Kind::Float:
      text_ += engine::GeneralText(value.AsFloat());
      return true;
    case Value::Kind::Double:
      WriteReal(value.AsDouble());
      return true;
    case Value::Kind::Text:
      WriteText(value.AsText());
      return true;
    case Value::Kind::Object:
      return WriteObject(value);
    case Value::Kind::NoResult:
    case Value::Kind::Callback:
      return false;
  }
  return false;
}

bool JsonWriter::WriteObject(const Value& value) {
  if (depth_ == kMaxDepth) return false;
  ++depth_;
  const Object* object = value.As<Object>();
  bool done = false;
  if (const auto* map = dynamic_cast<const engine::Map*>(object)) {
    done = WriteMap(*map);
  } else if (const auto* list = dynamic_cast<const engine::List*>(object)) {
    done = WriteList(*list);
  } else {
    Value converted;
    done = strategy_.TryConvertForWrite(value, converted) && Write(converted);
  }
  --depth_;
  return done;
}

bool JsonWriter::WriteMap(const engine::Map& map) {
  text_ += '{';
  bool first = true;
  for (const engine::Map::Entry& entry : map) {
    if (!first) text_ += ',';
    first = false;
    WriteText(entry.key.View());
    text_ += ':';
    if (!Write(entry.value)) return false;
  }
  text_ += '}';
  return true;
}

bool JsonWriter::WriteList(const engine::List& list) {
  text_ += '[';
  bool first = true;
  for (const Value& item : list.items) {
    if (!first) text_ += ',';
    first = false;
    if (!Write(item)) return false;
  }
  text_ += ']';
  return true;
}

void JsonWriter::WriteText(std::string_view text) {
  text_ += '"';
  const char* plain = text.data();
  const char* const end = plain + text.size();
  for (const char* at = plain; at != end; ++at) {
    const char letter = kEscapes[static_cast<unsigned char>(*at)];
    if (!letter) continue;
    text_.append(plain, at);
    text_ += '\\';
    text_ += letter;
    plain = at + 1;
  }
  text_.append(plain, end);
  text_ += '"';
}

void JsonWriter::WriteInteger(int64_t number) {
  char digits[20];
  const char* const end = std::to_chars(digits, digits + sizeof(digits), number).ptr;
  text_.append(digits, end - digits);
}

void JsonWriter::WriteReal(double number) {
  if (std::isfinite(number)) {
    text_ += engine::GeneralText(number);
  } else if (std::isnan(number)) {
    text_ += "NaN";
  } else {
    text_ += number > 0 ? "Infinity" : "-Infinity";
  }
}
