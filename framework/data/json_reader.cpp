/*
 * Parses by recursive descent over a text that it does not copy, so the text must outlive the
 * reader. ReadValue chooses by the first character; each reading method starts on the first
 * character of its piece and leaves at_ just behind the last. After a false the whole reading is
 * to be given up, since at_, depth_ and members_ stay as they were at the failure. Strings come
 * back as views, into the input or into the one buffer for escapes, and have to go through Share
 * before another string is read.
 */
#include "framework/data/json_reader.h"

#include <algorithm>
#include <bit>
#include <bitset>
#include <charconv>
#include <limits>
#include <stdexcept>

#include "engine/core/text.h"

namespace {

bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsNumberCharacter(char c) {
  return IsDigit(c) || c == '+' || c == '-' || c == '.' || c == 'e' || c == 'E';
}

// One sign may stand before the digits or after them. Taken off here; true when negative.
bool TakeSign(std::string_view& run) {
  const auto isSign = [](char c) { return c == '+' || c == '-'; };
  bool negative = false;
  if (isSign(run.front())) {
    negative = run.front() == '-';
    run.remove_prefix(1);
  } else if (isSign(run.back())) {
    negative = run.back() == '-';
    run.remove_suffix(1);
  }
  return negative;
}

bool ToInteger(std::string_view run, Value& value) {
  const bool negative = TakeSign(run);
  uint64_t digits = 0;
  const auto [end, error] = std::from_chars(run.data(), run.data() + run.size(), digits);
  if (error != std::errc() || end != run.data() + run.size()) return false;
  constexpr uint64_t most = std::numeric_limits<int64_t>::max();
  // The negative range reaches one further: for "-9223372036854775808" the digits equal most + 1
  // and pass, and the unsigned subtraction below wraps to the lowest int64_t.
  if (digits > most + (negative ? 1 : 0)) return false;
  value = static_cast<int64_t>(negative ? 0 - digits : digits);
  return true;
}

bool ToReal(std::string_view run, Value& value) {
  const bool negative = TakeSign(run);
  // from_chars accepts a minus of its own, so without this check "--1.5" would lose one sign here,
  // the other there, and pass as 1.5.
  if (run.empty() || !(IsDigit(run.front()) || run.front() == '.')) return false;
  double number = 0;
  const auto [end, error] = std::from_chars(run.data(), run.data() + run.size(), number);
  if (error != std::errc() || end != run.data() + run.size()) return false;
  value = negative ? -number : number;
  return true;
}

}  // namespace

JsonReader::JsonReader(std::string_view text)
    : at_(text.data()),
      end_(at_ + text.size()),
      shared_(std::clamp(std::bit_ceil(text.size() / 256), size_t{64}, size_t{16384})) {}

void JsonReader::SkipBlanks() {
  while (at_ != end_ && IsBlank(*at_)) ++at_;
}

bool JsonReader::SkipWord(std::string_view word) {
  if (!std::string_view(at_, end_ - at_).starts_with(word)) return false;
  at_ += word.size();
  return true;
}

// The value may be written even when the result is false, as the words below are assigned before
// they are checked, so use it only after true.
bool JsonReader::ReadValue(Value& value) {
  SkipBlanks();
  if (at_ == end_) return false;
  switch (*at_) {
    case '"': {
      std::string_view text;
      if (!ReadString(text)) return false;
      value = Share(text);
      return true;
    }
    case '{':
      return ReadObject(value);
    case '[':
      return ReadArray(value);
    case 't':
      value = true;
      return SkipWord("true");
    case 'f':
      value = false;
      return SkipWord("false");
    case 'n':
      value = nullptr;
      return SkipWord("null");
    // What the writer makes of numbers that are not finite. A saved game must not be lost to one.
    case 'N':
      value = std::numeric_limits<double>::quiet_NaN();
      return SkipWord("NaN");
    case 'I':
      value = std::numeric_limits<double>::infinity();
      return SkipWord("Infinity");
    default:  // a sign may stand behind the digits too, but a number begins with "-" or a digit
      return (*at_ == '-' || IsDigit(*at_)) && ReadNumber(value);
  }
}

// Commas are free: any number may stand before, between and after the members. These wait on a
// stack until all are read, so that the object takes just the room it needs.
bool JsonReader::ReadObject(Value& value) {
  // Objects and arrays count together: 512 levels pass, the next one fails. The count goes down
  // only on success, as a failure ends the whole reading.
  if (++depth_ > kMaxDepth) return false;
  ++at_;
  // Members of the enclosing objects lie below this index. In {"a":1,"b":{"c":2}} the inner object
  // starts at 1, above "a", and cuts the stack back to 1 before "b" itself is pushed.
  const size_t first = members_.size();
  for (;;) {
    SkipBlanks();
    if (at_ == end_) return false;
    if (*at_ == ',') {
      ++at_;
    } else if (*at_ == '}') {
      break;
    } else if (!ReadMember()) {
      return false;
    }
  }
  ++at_;
  --depth_;

  const Ref<JsonObject> object = Make<JsonObject>();
  // Taken only now that all members are read: a push may move the vector's memory and leave an
  // earlier span dangling.
  const std::span<engine::Map::Entry> members = std::span(members_).subspan(first);
  // Append is kept for keys that surely differ. Otherwise SetItem goes member by member, so that a
  // repeated key replaces the earlier value and a "#" key raises the object's own flag. Since
  // hides_ is never reset, one such key sends every object completed after it this way.
  if (!hides_ && KeysDiffer(members)) {
    object->Append(members);
  } else {
    for (engine::Map::Entry& member : members) object->SetItem(member.key, std::move(member.value));
  }
  members_.resize(first);
  value = object;
  return true;
}

// May take different keys for equal ones, never the other way round.
bool JsonReader::KeysDiffer(std::span<const engine::Map::Entry> members) const {
  // Eight keys need at most 28 comparisons of hashes, which spares clearing the bitset.
  if (members.size() <= 8) {
    for (size_t i = 1; i < members.size(); ++i) {
      for (size_t j = 0; j < i; ++j) {
        if (members[i].key.Hash() == members[j].key.Hash()) return false;
      }
    }
    return true;
  }
  std::bitset<8192> seen;
  for (const engine::Map::Entry& member : members) {
    // Two different keys may fall on the same bit, 5 and 8197 for instance; that only costs the
    // slower way through SetItem. Above 8192 members it is bound to happen.
    const uint32_t bit = member.key.Hash() % seen.size();
    if (seen[bit]) return false;
    seen[bit] = true;
  }
  return true;
}

bool JsonReader::ReadMember() {
  std::string_view name;
  if (!ReadString(name)) return false;
  // Has to come before ReadValue, which may overwrite the buffer that the name points into.
  engine::SharedText key = Share(name);
  hides_ |= name.starts_with('#');
  SkipBlanks();
  if (at_ == end_ || *at_++ != ':') return false;
  Value value;
  if (!ReadValue(value)) return false;
  members_.push_back({std::move(key), std::move(value)});
  return true;
}

bool JsonReader::ReadArray(Value& value) {
  if (++depth_ > kMaxDepth) return false;
  ++at_;
  const Ref<JsonArray> array = Make<JsonArray>();
  for (;;) {
    SkipBlanks();
    if (at_ == end_) return false;
    // "[1,,2,]" and "[1 2]" both give two items.
    if (*at_ == ',') {
      ++at_;
      continue;
    }
    if (*at_ == ']') break;
    Value item;
    if (!ReadValue(item)) return false;
    array->items.push_back(std::move(item));
  }
  ++at_;
  --depth_;
  value = array;
  return true;
}

bool JsonReader::ReadNumber(Value& value) {
  const char* const start = at_;
  if (*at_ == '-') ++at_;
  const char* const digits = at_;
  int64_t number = 0;
  while (at_ != end_ && IsDigit(*at_) && at_ - digits < 18) number = number * 10 + (*at_++ - '0');
  // A further digit, a point, an exponent or a sign behind the digits means that the short way is
  // not enough; the number is then read again from its start.
  if (at_ != digits && (at_ == end_ || !IsNumberCharacter(*at_))) {  // nearly all numbers
    value = *start == '-' ? -number : number;
    return true;
  }

  at_ = start;
  // Must be tried before the run is collected, as "I" is no number character and the run would be
  // a bare "-".
  if (SkipWord("-Infinity")) {
    value = -std::numeric_limits<double>::infinity();
    return true;
  }
  while (at_ != end_ && IsNumberCharacter(*at_)) ++at_;
  const std::string_view run(start, at_ - start);
  if (run.empty()) return false;
  // The spelling decides the type: "5.0" and "5e0" become doubles, "5" an integer. A whole number
  // beyond 64 bits fails instead of being rounded to a double.
  const bool isReal = run.find_first_of(".eE") != run.npos;
  return isReal ? ToReal(run, value) : ToInteger(run, value);
}

engine::SharedText JsonReader::Share(std::string_view text) {
  // Long texts seldom repeat, so they get memory of their own and do not push short ones out of
  // their slots.
  if (text.size() > 24) return engine::SharedText(text);
  const uint32_t hash = engine::SharedText::HashOf(text);
  engine::SharedText& known = shared_[hash & (shared_.size() - 1)];
  // The hash is compared first because it is cheap, the text after it because different texts can
  // have equal hashes. A slot holding another text is simply overwritten.
  if (known.Hash() != hash || known.View() != text) known = engine::SharedText(text, hash);
  return known;
}

// The character at the start is taken for the opening quote, whatever it is.
bool JsonReader::ReadString(std::string_view& text) {
  const char* const start = ++at_;
  while (at_ != end_ && *at_ != '"' && *at_ != '\\') ++at_;
  if (at_ == end_) return false;
  if (*at_ == '\\') {
    if (!ReadEscapes(start)) return false;
    text = unescaped_;
  } else {
    text = {start, static_cast<size_t>(at_ - start)};
  }
  ++at_;
  return true;
}

bool JsonReader::ReadEscapes(const char* start) {
  // Starts with the plain part that ReadString has already passed, then goes on to the closing
  // quote and leaves that for ReadString to step over.
  unescaped_.assign(start, at_);
  while (at_ != end_ && *at_ != '"') {
    if (*at_ != '\\') {
      unescaped_ += *at_++;
    } else if (!ReadEscape()) {
      return false;
    }
  }
  return at_ != end_;
}

bool JsonReader::ReadEscape() {
  // A backslash needs a character behind it; one at the very end of the input fails here before
  // at_[1] is read.
  if (end_ - at_ < 2) return false;
  const char letter = at_[1];
  at_ += 2;
  switch (letter) {
    case '"':
    case '\\':
    case '/':
      unescaped_ += letter;
      return true;
    case 'b':
      unescaped_ += '\b';
      return true;
    case 'f':
      unescaped_ += '\f';
      return true;
    case 'n':
      unescaped_ += '\n';
      return true;
    case 'r':
      unescaped_ += '\r';
      return true;
    case 't':
      unescaped_ += '\t';
      return true;
    case 'u':
      return ReadCharacter();
    default:
      return true;  // an unknown escape is dropped
  }
}

// \u and a UTF-16 unit in hexadecimal; characters beyond 16 bits come as two of them.
bool JsonReader::ReadCharacter() {
  uint32_t unit = 0;
  if (!ReadHex(unit)) return false;
  if (unit >= 0xDC00 && unit <= 0xDFFF) {
    throw std::out_of_range("The argument must not be in surrogate pair range.");
  }
  if (unit >= 0xD800 && unit <= 0xDBFF) {
    uint32_t low = 0;
    if (!SkipWord("\\u") || !ReadHex(low) || low < 0xDC00 || low > 0xDFFF) return false;
    unit = 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00);
  }
  engine::text::Append(unescaped_, unit);
  return true;
}

bool JsonReader::ReadHex(uint32_t& unit) {
  if (end_ - at_ < 4) return false;
  const auto [end, error] = std::from_chars(at_, at_ + 4, unit, 16);
  // from_chars is content with fewer digits, so the end is checked too: "12G4" stops after two and
  // is refused.
  if (error != std::errc() || end != at_ + 4) return false;
  at_ += 4;
  return true;
}
