/*
 * Pins down text helpers that take UTF-8 strings but count in UTF-16 units, so a character beyond
 * the basic plane counts as two. The first tests cover lengths, cuts and broken bytes; the later
 * ones cover splitting, sorting, filling formats and reading colours. Each test passes plain
 * values in and shares no changing state.
 */
#include "engine/core/text.h"

#include <gtest/gtest.h>

namespace engine::text {
namespace {

const std::string kMixed = "a\xC3\xA9墨\xF0\x9F\x98\x80z";  // one, one, one, two and one unit

TEST(Text, CountsUtf16Units) {
  EXPECT_EQ(Length(kMixed), 6u);
  EXPECT_EQ(ToUtf16(kMixed).size(), 6u);
  EXPECT_EQ(FromUtf16(ToUtf16(kMixed)), kMixed);
  EXPECT_EQ(VisibleLength("<color=red>墨</color>水<b"), 2u);
  EXPECT_EQ(VisibleLength("<"), 0u);
}

TEST(Text, NoCutSplitsACharacter) {
  for (size_t cut = 0; cut <= 8; ++cut) {
    // The emoji takes units 4 and 5, so a cut at 4 gives a head of only three units and leaves the
    // whole emoji to the rest.
    const std::string head = Part(kMixed, 0, cut);
    EXPECT_EQ(head + Part(kMixed, cut), kMixed);
    // These bytes are U+FFFD, which half a surrogate pair would turn into.
    EXPECT_EQ(head.find("\xEF\xBF\xBD"), head.npos);
    EXPECT_LE(Length(head), cut);
  }
  EXPECT_EQ(Part(kMixed, 1, 2), "\xC3\xA9墨");
}

TEST(Text, BrokenBytesReadAsReplacementsOneAtATime) {
  const std::pair<std::string, size_t> cases[] = {
      {"\x80", 1},   {"\xC0\x80", 2},         {"\xE5\xA2", 2}, {"\xED\xA0\x80", 3},
      {"\xFF墨", 2}, {"\xF4\x90\x80\x80", 4}, {"\xC3(", 2},    {"\xF8\x88\x80\x80\x80", 5},
  };
  for (const auto& [text, length] : cases) EXPECT_EQ(Length(text), length);
  EXPECT_EQ(FromUtf16(u"\xD83D"), "\xEF\xBF\xBD");
}

TEST(Text, Pieces) {
  EXPECT_EQ(Split("a,,b", ','), (std::vector<std::string>{"a", "", "b"}));
  EXPECT_EQ(Split("", ',').size(), 1u);
  EXPECT_EQ(Trim(" \t\xE3\x80\x80墨 水\xC2\xA0\n"), "墨 水");
  EXPECT_EQ(Trim("  "), "");
  // Inserted text is not searched again, or this would not end.
  EXPECT_EQ(Replace("aaa", "a", "aa"), "aaaaaa");
  EXPECT_EQ(Replace("abc", "", "x"), "abc");
}

TEST(Text, SortKeysIgnoreCaseUnlessAllElseIsEqual) {
  EXPECT_EQ(Compare("li bai", "Li Si"), -1);
  EXPECT_EQ(Compare("li", "li bai"), -1);
  // Equal but for case, the lower-case one comes first.
  EXPECT_EQ(Compare("li", "Li"), -1);
  EXPECT_EQ(Compare("Li", "Li"), 0);
  EXPECT_EQ(Compare("wang", "Li"), 1);
}

TEST(Text, Format) {
  // 2.25 is exact in binary, so 2.3 shows that the half goes up and not to the even digit.
  // 9007199254740993 is 2^53 + 1, which a double cannot hold, so whole numbers must not pass
  // through one.
  const struct {
    const char* format;
    Args args;
    const char* text;
  } cases[] = {
      {"{0} and {1}, {0}", {1, true}, "1 and True, 1"},
      {"{0:0.0} {0:0.00} {0:f2} {0:F} {0:f0}", {2.25}, "2.3 2.25 2.25 2.25 2"},
      {"{0:0.0}", {0.05f}, "0.1"},
      {"{0:000} {0:#,##0} {0:n0} {0:d4}", {-1234567}, "-1234567 -1,234,567 -1,234,567 -1234567"},
      {"{0:000} {0:0.0#} {0:0.##}", {7}, "007 7.0 7"},
      {"{0:0.0}", {int64_t{9007199254740993}}, "9007199254740993.0"},
      {"{{{0}}}", {"x"}, "{x}"},
      {"[{0,3}|{0,-3}]", {"墨"}, "[  墨|墨  ]"},
      {"{0:0.0}{1}", {"text", nullptr}, "text"},
  };
  for (const auto& each : cases) {
    bool complete = false;
    EXPECT_EQ(Format(each.format, each.args, &complete), each.text);
    EXPECT_TRUE(complete);
  }
}

TEST(Text, WhatCannotBeFilledStaysVisible) {
  for (const char* format :
       {"{1}", "{", "a } b", "{x}", "{-1}", "{0", "{}", "{99999999999999999999}"}) {
    bool complete = true;
    EXPECT_EQ(Format(format, {7}, &complete), format);
    EXPECT_FALSE(complete) << format;
  }
}

TEST(Text, Colors) {
  Color color;
  EXPECT_TRUE(ParseColor("#ff8000", color));
  EXPECT_EQ(color, (Color{255, 128, 0, 255}));
  EXPECT_TRUE(ParseColor("01020304", color));
  EXPECT_EQ(ColorText(color, true), "01020304");
  EXPECT_EQ(ColorText({255, 128, 0}), "FF8000");
  for (const char* bad : {"", "#", "#12345", "#GG0000", "#-12345", "red", "#1234567"}) {
    EXPECT_FALSE(ParseColor(bad, color)) << bad;
  }
  // A refused text leaves the colour from 01020304 as it was.
  EXPECT_EQ(color.r, 1);
}

}  // namespace
}  // namespace engine::text
