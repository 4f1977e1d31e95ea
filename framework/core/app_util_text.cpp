// Markup and conversions of AppUtil.
#include <algorithm>
#include <cstdio>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/core/text_encoding_key.h"

namespace text = engine::text;

// ---- markup ----

namespace {

constexpr std::string_view kColorStart = "<c";
constexpr std::string_view kColorEnd = "</c";

// `at` must not lie beyond the end, or substr throws. Near the end substr returns a shorter piece,
// which then simply doesn't match.
bool StartsWith(std::string_view markup, size_t at, std::string_view tag) {
  return markup.substr(at, tag.size()) == tag;
}

// The byte position of the n-th tag, npos when there are fewer.
size_t FindTag(std::string_view markup, std::string_view tag, size_t start, int n) {
  for (size_t at = markup.find('<', start); at != markup.npos; at = markup.find('<', at + 1)) {
    // `n` counts from 0 and goes down only on a match, since && skips the decrement otherwise. The
    // tag must include its "<" and is compared as a prefix, so "<c" finds "<color=red>".
    if (StartsWith(markup, at, tag) && n-- == 0) return at;
  }
  return markup.npos;
}

// Asks for tag 0, 1, 2 and so on until one is missing. Each question scans from `start` again, so
// the cost grows with the number of tags times the length.
int Count(std::string_view markup, std::string_view tag, size_t start = 0) {
  int count = 0;
  while (FindTag(markup, tag, start, count) != markup.npos) ++count;
  return count;
}

}  // namespace

// Copies the text in pieces from `start` to `at`. Width 3 turns "abcdef" into "abc\ndef". A width
// below 1 turns wrapping off.
std::string AppUtil::WrapText(std::string_view markup, int width) {
  if (width < 1 || markup.empty()) return std::string(markup);
  std::string wrapped;
  size_t start = 0;  // of the line that is being filled
  size_t visible = 0;
  for (size_t at = 0; at < markup.size();) {
    if (StartsWith(markup, at, kColorStart) || StartsWith(markup, at, kColorEnd)) {
      // Jumps over the whole tag without counting it; its bytes are still copied, because they lie
      // between `start` and `at`.
      at = text::EndOfTag(markup, at);
      continue;
    }
    const bool isBreak = markup[at] == '\n';
    const char32_t character = text::Next(markup, at);
    // Characters above 0xFFFF take two UTF-16 units and so count twice towards the width.
    visible += character > 0xFFFF ? 2 : 1;
    if (!isBreak && visible < static_cast<size_t>(width)) continue;

    wrapped += markup.substr(start, at - start);
    if (!isBreak) wrapped += '\n';
    start = at;
    visible = 0;
  }
  wrapped += markup.substr(start);
  // A last line that is exactly full has just got a break with nothing after it. Only one break is
  // removed, and it may also be one that the text itself ended with.
  if (wrapped.ends_with('\n')) wrapped.pop_back();
  return wrapped;
}

std::string AppUtil::CollapseRepeatedLines(std::string_view markup, int maxChars) {
  std::string result;
  std::string_view current;
  int count = 0;
  const auto endRun = [&] {
    // Runs of empty lines are dropped. This also covers the first call, when no line has been read
    // yet.
    if (current.empty()) return;
    if (count > 1) {
      // "a\na\nb" becomes a marked "2*" with "a" behind it, then "b". A line that occurs once gets
      // no number.
      result += "<b><color=magenta>" + std::to_string(count) + "*</color></b>";
    }
    result += current;
    result += '\n';
  };
  // The bound includes size(), so the piece after the last line break is handled too; end + 1 then
  // lies past it and stops the loop.
  for (size_t at = 0; at <= markup.size();) {
    const size_t end = std::min(markup.find('\n', at), markup.size());
    const std::string_view line = markup.substr(at, end - at);
    if (line != current) {
      endRun();
      current = line;
      count = 0;
    }
    ++count;
    at = end + 1;
  }
  endRun();
  return maxChars < 1 ? result : TrimToTail(result, maxChars);
}

std::string AppUtil::TrimToTail(std::string_view markup, int maxChars) {
  const int length = static_cast<int>(text::Length(markup));
  // The text stays whole when it fits either with its tags or without them.
  if (maxChars >= length || maxChars >= VisibleLength(markup)) return std::string(markup);

  // Only half of the limit is kept: for 500 units and a limit of 100 the cut falls at 450, then
  // moves on to the next line start. Without a later line break it stays there.
  size_t cut = text::ByteOffset(markup, length - std::max(maxChars, 0) / 2);
  const size_t lineEnd = markup.find('\n', cut);
  if (lineEnd != markup.npos) cut = lineEnd + 1;

  // Spans that the cut leaves open end at the start of what remains.
  const std::string_view head = markup.substr(0, cut);
  std::string_view tail = markup.substr(cut);
  const int open = Count(head, kColorStart) - Count(head, kColorEnd);
  if (open >= 1) {
    const size_t close = FindTag(tail, kColorEnd, 0, open - 1);
    if (close != tail.npos) tail.remove_prefix(close);
  }
  return "<color=magenta>...</color>\n" + std::string(tail);
}

int AppUtil::VisibleLength(std::string_view markup) {
  return static_cast<int>(text::VisibleLength(markup));
}

int AppUtil::CountTags(std::string_view markup, std::string_view tag, int start) {
  // Callers count in UTF-16 units while the search works on bytes, hence the conversion. A
  // negative start means 0.
  return Count(markup, tag, text::ByteOffset(markup, std::max(start, 0)));
}

int AppUtil::IndexOfTag(std::string_view markup, std::string_view tag, int start, int n) {
  const size_t at = FindTag(markup, tag, text::ByteOffset(markup, std::max(start, 0)), n);
  // Turns the byte position back into units by measuring the text before it: in "é<b>" the tag is
  // at byte 2, and the result is 1.
  return at == markup.npos ? -1 : static_cast<int>(text::Length(markup.substr(0, at)));
}

// Tracks the nesting depth to find the closing tag that belongs to a kept opening one.
// "<color=red>a<color=blue>b</color></color>" becomes "<color=red>ab</color>".
std::string AppUtil::StripColorTags(std::string_view markup) {
  std::string result;
  int depth = 0;
  bool keepsFirst = false;  // a span opened at the very start
  for (size_t at = 0; at < markup.size();) {
    const bool opens = StartsWith(markup, at, kColorStart);
    if (!opens && !StartsWith(markup, at, kColorEnd)) {
      result += markup[at++];
      continue;
    }
    const size_t end = text::EndOfTag(markup, at);
    bool keep = false;
    if (opens) {
      ++depth;
      keep = at == 0;
      keepsFirst |= keep;
    } else {
      --depth;
      keep = depth < 0 || (depth == 0 && keepsFirst);
      // The kept span is over, so the closing tags of later spans are dropped again.
      if (depth == 0) keepsFirst = false;
    }
    if (keep) result += markup.substr(at, end - at);
    at = end;
  }
  return result;
}

// ---- conversions ----

int32_t AppUtil::ColorToInt(engine::Color color) {
  // Shifts as unsigned, since a red of 128 or more reaches the sign bit. The returned int is
  // negative then, but its bits are right.
  return static_cast<int32_t>(uint32_t{color.r} << 24 | uint32_t{color.g} << 16 |
                              uint32_t{color.b} << 8 | color.a);
}

std::string AppUtil::ColorToHex(engine::Color color) {
  // The unsigned shift drops alpha without pulling in sign bits: 0xFF8000FF becomes 0x00FF8000,
  // printed as "FF8000".
  return HexRgb(static_cast<int32_t>(static_cast<uint32_t>(ColorToInt(color)) >> 8));
}

std::string AppUtil::HexRgb(int32_t value) {
  // Six digits and the closing zero; the mask below makes sure that there are never more.
  char digits[7];
  std::snprintf(digits, sizeof digits, "%06X", static_cast<unsigned>(value) & 0xFFFFFF);
  return digits;
}

engine::Bytes AppUtil::Utf8Bytes(std::string_view text) { return engine::CopyBytes(text); }

std::string AppUtil::Utf8String(engine::BytesView bytes) {
  return std::string(engine::AsText(bytes));
}

std::string AppUtil::ToHex(engine::BytesView bytes) {
  static constexpr char kDigits[] = "0123456789abcdef";
  std::string hex;
  hex.reserve(bytes.size() * 2);
  for (const uint8_t byte : bytes) {
    hex += kDigits[byte >> 4];
    hex += kDigits[byte & 15];
  }
  return hex;
}

std::string AppUtil::FormatSize(int64_t bytes, std::string_view format) {
  static constexpr std::string_view kUnits = "bkmg";
  double size = static_cast<double>(bytes);
  size_t unit = 0;
  // Exactly 1024 still counts as bytes, because only larger sizes move up. The unit stops at "g",
  // so huge sizes just get a larger number.
  while (size > 1024 && unit + 1 < kUnits.size()) {
    size /= 1024;
    ++unit;
  }
  return text::Format("{0:" + std::string(format) + "}", {size}) + kUnits[unit];
}

int AppUtil::CompareSortKeys(std::string_view a, std::string_view b) {
  return text::Compare(TextEncodingKey::SortKey(a), TextEncodingKey::SortKey(b));
}

void AppUtil::SplitEntries(std::string_view list, const EntryFieldsCallback& cb, char separator) {
  for (const std::string& entry : text::Split(list, ';')) {
    // Skips the gaps left by doubled or trailing semicolons: "1-5;;2-3;" calls back twice.
    if (!entry.empty()) cb(text::Split(entry, separator));
  }
}
