/*
 * Handles UTF-8 text: decoding, measuring, cutting, comparing and filling in formats. Next() reads
 * one character and moves the offset on, and the conversions, lengths, positions and trimming are
 * built on it. Lengths and positions count UTF-16 units, while offsets count bytes; ByteOffset()
 * leads from the one to the other. Format() finds the placeholders, has each one read by
 * Placeholder, and lets NumberText() write the value by its pattern before it is padded.
 */
#include "engine/core/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/core/convert.h"
#include "engine/core/numbers.h"

namespace engine::text {
namespace {

// The Unicode replacement character, which stands for bytes that are no valid UTF-8 and for halves
// of surrogate pairs.
constexpr char32_t kBroken = 0xFFFD;

// How many UTF-16 units a character takes: those above 0xFFFF need a surrogate pair.
size_t Units(char32_t character) { return character > 0xFFFF ? 2 : 1; }

bool IsBlank(char32_t c) {
  return c == ' ' || (c >= '\t' && c <= '\r') || c == 0x85 || c == 0xA0 || c == 0x1680 ||
         (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F ||
         c == 0x3000;
}

// Changes ASCII letters only, so the bytes of longer UTF-8 characters stay as they are.
char FoldCase(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

// ---- number patterns ----

void GroupThousands(std::string& number) {
  const size_t first = number.starts_with('-') ? 1 : 0;
  // Goes from right to left, so that an inserted comma does not shift the places still to come:
  // "-1234567.5" has its point at 8, gets commas at 5 and 2 and becomes "-1,234,567.5". The strict
  // comparison keeps a comma from standing before the first digit.
  size_t at = std::min(number.find('.'), number.size());
  while (at > first + 3) number.insert(at -= 3, 1, ',');
}

// An integer keeps all its digits: it never becomes a real number on its way.
std::string Fixed(const Value& number, int decimals) {
  if (number.GetKind() == Value::Kind::Float) return FixedText(number.AsFloat(), decimals);
  if (number.GetKind() == Value::Kind::Double) return FixedText(number.AsDouble(), decimals);
  std::string text = std::to_string(number.AsInt());
  if (decimals > 0) text.append(".").append(decimals, '0');
  return text;
}

void PadInteger(std::string& number, size_t digits) {
  const size_t first = number.starts_with('-') ? 1 : 0;
  // Counts only the digits before the point and puts the zeros after the sign: "-7.5" padded to
  // three digits is "-007.5".
  const size_t present = std::min(number.find('.'), number.size()) - first;
  if (present < digits) number.insert(first, digits - present, '0');
}

// "0.00", "#,##0", "0.#": zeros are always written, other places only when they say something.
std::string ByPattern(const Value& number, std::string_view pattern) {
  const size_t point = std::min(pattern.find('.'), pattern.size());
  const std::string_view whole = pattern.substr(0, point);
  // Without a point this start is held at the pattern's end, where substr() gives an empty
  // fraction instead of throwing.
  const std::string_view fraction = pattern.substr(std::min(point + 1, pattern.size()));
  std::string text = Fixed(number, static_cast<int>(fraction.size()));
  // Starts with all the places written and takes zeros off from the right while the pattern has
  // '#' there. The integer 2 by "0.0#" goes from "2.00" to "2.0"; by "0.##" it ends as "2.", and
  // the bare point goes next.
  for (size_t place = fraction.size(); place > 0 && fraction[place - 1] == '#'; --place) {
    if (text.back() != '0') break;
    text.pop_back();
  }
  if (text.back() == '.') text.pop_back();
  // Padding comes before grouping, since commas would be counted as digits and the new zeros need
  // grouping too: 12 by "0,000" becomes "0012", then "0,012".
  PadInteger(text, std::count(whole.begin(), whole.end(), '0'));
  if (whole.find(',') != whole.npos) GroupThousands(text);
  return text;
}

// ---- placeholders ----

struct Placeholder {
  size_t index = 0;
  int width = 0;  // negative: aligned to the left
  std::string_view pattern;

  // What stands between the braces.
  bool Read(std::string_view body) {
    // The colon is looked for first because a pattern may hold commas itself. "1,-8:0.00" gives
    // index 1, width -8 and pattern "0.00"; the pattern is a view into the format, which must
    // outlive it.
    const size_t colon = body.find(':');
    if (colon != body.npos) pattern = body.substr(colon + 1);
    const std::string_view head = body.substr(0, colon);
    const size_t comma = head.find(',');
    if (comma != head.npos && !ReadNumber(head.substr(comma + 1), width)) return false;
    return ReadNumber(head.substr(0, comma), index);
  }

  template <class Int>
  static bool ReadNumber(std::string_view text, Int& number) {
    text = Trim(text);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number that fits the type: "", "2x" and, for the unsigned index,
    // "-1" are refused.
    return error == std::errc() && end == text.data() + text.size();
  }

  std::string Fill(const Value& value) const {
    constexpr size_t kWidest = 1000;
    std::string text = NumberText(value, pattern);
    // Widened before abs(), as the smallest int has no positive counterpart in int. The cap limits
    // the padding that a format can ask for.
    const size_t wanted = std::min(static_cast<size_t>(std::abs(int64_t{width})), kWidest);
    const size_t length = Length(text);
    if (length < wanted) text.insert(width < 0 ? text.size() : 0, wanted - length, ' ');
    return text;
  }
};

}  // namespace

// ---- characters ----

char32_t Next(std::string_view text, size_t& offset) {
  // The end is told by the offset, not by the 0: a zero byte inside the text gives 0 as well, but
  // moves the offset.
  if (offset >= text.size()) return 0;
  const auto byte = [text](size_t at) { return static_cast<uint8_t>(text[at]); };
  const uint8_t lead = byte(offset++);
  if (lead < 0x80) return lead;
  const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
  // From here on a broken sequence uses up its first byte only, and reading goes on at the byte
  // after it. So every call before the end makes progress, and a good character after a bad byte
  // is not swallowed.
  if (lead < 0xC2 || lead > 0xF4 || offset + more > text.size()) return kBroken;
  // Keeps the lead's payload bits: five, four or three of them for one, two or three further
  // bytes. E2 82 AC starts with 2 and ends as 0x20AC.
  char32_t character = lead & (0x3F >> more);
  for (int i = 0; i < more; ++i) {
    if ((byte(offset + i) & 0xC0) != 0x80) return kBroken;
    character = character << 6 | (byte(offset + i) & 0x3F);
  }
  // A character written with more bytes than it needs is refused: E0 80 80 would come out as 0,
  // below the 0x800 where three bytes begin.
  constexpr char32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};
  const bool isSurrogate = character >= 0xD800 && character < 0xE000;
  if (character < kSmallest[more] || character > 0x10FFFF || isSurrogate) return kBroken;
  offset += more;
  return character;
}

void Append(std::string& text, char32_t c) {
  if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = kBroken;
  if (c < 0x80) {
    text += static_cast<char>(c);
    return;
  }
  const int more = c >= 0x10000 ? 3 : c >= 0x800 ? 2 : 1;
  constexpr int kLead[] = {0, 0xC0, 0xE0, 0xF0};
  // The lead takes the highest bits and each further byte six more: 0x20AC is written as E2 82 AC.
  text += static_cast<char>(kLead[more] | c >> (6 * more));
  for (int i = more - 1; i >= 0; --i) text += static_cast<char>(0x80 | (c >> (6 * i) & 0x3F));
}

std::u16string ToUtf16(std::string_view text) {
  std::u16string units;
  // Enough in every case, since no character has more UTF-16 units than UTF-8 bytes.
  units.reserve(text.size());
  for (size_t at = 0; at < text.size();) {
    const char32_t c = Next(text, at);
    if (Units(c) == 1) {
      units += static_cast<char16_t>(c);
    } else {
      // 0xD7C0 is 0xD800 less 0x10000 >> 10, which saves subtracting 0x10000 first: 0x1F600
      // becomes D83D DE00.
      units += static_cast<char16_t>(0xD7C0 + (c >> 10));
      units += static_cast<char16_t>(0xDC00 | (c & 0x3FF));
    }
  }
  return units;
}

std::string FromUtf16(std::u16string_view units) {
  std::string text;
  text.reserve(units.size());
  for (size_t i = 0; i < units.size(); ++i) {
    char32_t c = units[i];
    const bool isPair = c >= 0xD800 && c < 0xDC00 && i + 1 < units.size() &&
                        units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000;
    // Takes the second half along by moving i. A half without its partner goes to Append() as it
    // is and is written as kBroken.
    if (isPair) c = 0x10000 + ((c & 0x3FF) << 10 | (units[++i] & 0x3FF));
    Append(text, c);
  }
  return text;
}

// ---- lengths and positions ----

size_t Length(std::string_view text) {
  size_t length = 0;
  for (size_t at = 0; at < text.size();) length += Units(Next(text, at));
  return length;
}

size_t VisibleLength(std::string_view text) { return Length(WithoutTags(text)); }

std::string WithoutTags(std::string_view text) {
  std::string visible;
  for (size_t at = 0; at < text.size();) {
    // Any '<' begins a tag, and one that is never closed hides the rest of the text: "a<b>c" gives
    // "ac", "a<bc" gives "a".
    const size_t tag = std::min(text.find('<', at), text.size());
    visible += text.substr(at, tag - at);
    at = EndOfTag(text, tag);
  }
  return visible;
}

size_t EndOfTag(std::string_view text, size_t start) {
  const size_t close = text.find('>', start);
  return close == text.npos ? text.size() : close + 1;
}

size_t ByteOffset(std::string_view text, size_t position) {
  size_t offset = 0;
  for (size_t length = 0; offset < text.size() && length < position;) {
    // Reads ahead on a copy, so that a position between the two units of a pair gives the start of
    // that character. A position past the end gives the size of the text.
    size_t next = offset;
    length += Units(Next(text, next));
    if (length > position) break;  // the position is inside this character
    offset = next;
  }
  return offset;
}

std::string Part(std::string_view text, size_t start, size_t length) {
  // A length such as npos would wrap around when added to the start, so the sum stops at SIZE_MAX,
  // which means the end of the text.
  const size_t end = length > SIZE_MAX - start ? SIZE_MAX : start + length;
  const size_t from = ByteOffset(text, start);
  return std::string(text.substr(from, ByteOffset(text, end) - from));
}

// ---- pieces ----

int LineAt(std::string_view text, size_t offset) {
  const std::string_view before = text.substr(0, offset);
  return 1 + static_cast<int>(std::count(before.begin(), before.end(), '\n'));
}

std::vector<std::string> Split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  for (size_t start = 0;;) {
    const size_t end = text.find(separator, start);
    // Empty parts are kept: "a,,b" gives three, and an empty text gives one empty part.
    parts.emplace_back(text.substr(start, end - start));
    if (end == text.npos) return parts;
    start = end + 1;
  }
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
  std::string text;
  for (const std::string& part : parts) {
    // Compares addresses, not contents, so a later part equal to the first still gets its
    // separator.
    if (&part != &parts.front()) text += separator;
    text += part;
  }
  return text;
}

std::string_view Trim(std::string_view text) {
  // At the end of the text Next() gives 0, which is no blank, so a text of blanks only ends the
  // loop empty.
  for (size_t next = 0; IsBlank(Next(text, next)); next = 0) text.remove_prefix(next);
  while (!text.empty()) {
    size_t last = text.size() - 1;
    while (last > 0 && (text[last] & 0xC0) == 0x80) --last;
    // The last character was found by stepping back over continuation bytes, so blanks of several
    // bytes are recognised and removed whole.
    size_t next = last;
    if (!IsBlank(Next(text, next))) break;
    text = text.substr(0, last);
  }
  return text;
}

std::string Replace(std::string text, std::string_view from, std::string_view to) {
  // An empty search text would be found everywhere without ever moving on, so it changes nothing.
  size_t found = from.empty() ? text.npos : text.find(from);
  if (found == text.npos) return text;
  std::string replaced;
  size_t copied = 0;
  // Searches the original behind the last match, never what was put in: "aa" to "a" turns "aaa"
  // into "aa".
  for (; found != text.npos; found = text.find(from, copied)) {
    replaced.append(text, copied, found - copied).append(to);
    copied = found + from.size();
  }
  return replaced.append(text, copied);
}

std::string Lower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower) {
    if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
  }
  return lower;
}

int Compare(std::string_view a, std::string_view b) {
  const size_t common = std::min(a.size(), b.size());
  for (size_t i = 0; i < common; ++i) {
    // Compared as unsigned bytes, because char may be signed and would then put non-ASCII letters
    // before ASCII ones.
    const auto left = static_cast<uint8_t>(FoldCase(a[i]));
    const auto right = static_cast<uint8_t>(FoldCase(b[i]));
    if (left != right) return left < right ? -1 : 1;
  }
  // When one text begins the other, the shorter comes first. Zero is left for texts with identical
  // bytes.
  if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
  const int exact = b.compare(a);  // of equal words the one in small letters comes first
  return exact < 0 ? -1 : exact > 0;
}

// ---- formatting ----

std::string NumberText(const Value& value, std::string_view pattern) {
  if (!value.IsNumber() || pattern.empty()) return ToText(value);
  if (pattern.find_first_not_of("0#,.") == pattern.npos) return ByPattern(value, pattern);
  // Stays -1 when no number follows the letter, which then picks its own default: "F" writes two
  // decimals, "D" at least one digit.
  int digits = -1;
  std::from_chars(pattern.data() + 1, pattern.data() + pattern.size(), digits);
  digits = std::min(digits, 99);
  std::string text;
  switch (FoldCase(pattern[0])) {
    case 'f':
      return Fixed(value, digits < 0 ? 2 : digits);
    case 'n':
      text = Fixed(value, digits < 0 ? 2 : digits);
      GroupThousands(text);
      return text;
    case 'd':
      text = Fixed(value, 0);
      PadInteger(text, digits < 0 ? 1 : digits);
      return text;
    default:
      return ToText(value);
  }
}

std::string Format(std::string_view format, const Args& args, bool* complete) {
  std::string text;
  text.reserve(format.size() + 16 * args.size());
  bool isComplete = true;
  for (size_t at = 0; at < format.size();) {
    const size_t brace = std::min(format.find_first_of("{}", at), format.size());
    text.append(format, at, brace - at);
    at = brace;
    if (at == format.size()) break;
    if (format.substr(at, 2) == "{{" || format.substr(at, 2) == "}}") {
      text += format[at];
      at += 2;
      continue;
    }
    // A '}' on its own can begin no placeholder, so it takes the failing path below.
    const size_t end = format[at] == '{' ? format.find('}', at) : format.npos;
    Placeholder placeholder;
    const bool isPlaceholder = end != format.npos &&
                               placeholder.Read(format.substr(at + 1, end - at - 1)) &&
                               placeholder.index < args.size();
    if (isPlaceholder) {
      text += placeholder.Fill(args[placeholder.index]);
      at = end + 1;
    } else {
      isComplete = false;
      // Copies only the brace and reads on behind it, so a placeholder that cannot be filled, such
      // as "{5}" with two arguments, shows up unchanged in the text.
      text += format[at++];
    }
  }
  if (complete) *complete = isComplete;
  return text;
}

// ---- colours ----

bool ParseColor(std::string_view text, Color& color) {
  if (text.starts_with('#')) text.remove_prefix(1);
  // Checked before parsing: eight hex digits are just what 32 bits hold. On every failure the
  // caller's colour stays untouched.
  if (text.size() != 6 && text.size() != 8) return false;
  uint32_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, 16);
  if (error != std::errc() || end != text.data() + text.size()) return false;
  // Six digits get full opacity: F0D79A becomes F0D79AFF.
  if (text.size() == 6) number = number << 8 | 0xFF;
  color = {static_cast<uint8_t>(number >> 24), static_cast<uint8_t>(number >> 16),
           static_cast<uint8_t>(number >> 8), static_cast<uint8_t>(number)};
  return true;
}

std::string ColorText(Color color, bool withAlpha) {
  std::string text;
  for (const uint8_t channel : {color.r, color.g, color.b, color.a}) {
    // Each channel gives two digits, high half first, so 0x0A keeps its zero and ParseColor() can
    // read the text back.
    text += "0123456789ABCDEF"[channel >> 4];
    text += "0123456789ABCDEF"[channel & 15];
  }
  return withAlpha ? text : text.substr(0, 6);
}

}  // namespace engine::text
