/*
 * Checks the text helpers of AppUtil, which need no running program: wrapping, trimming and
 * counting in text with colour tags, conversions of colours, bytes and sizes, the order of names,
 * and the splitting of entries. Positions and lengths count characters, not bytes, which the
 * Chinese samples make visible.
 */
#include <gtest/gtest.h>

#include "framework/core/app_util.h"

namespace {

TEST(Markup, LinesAreWrappedAtVisibleCharacters) {
  // The width counts characters but passes over colour tags. Other tags do count, so the eight
  // characters of "<b>a</b>" at width 3 break into pieces of 3, 3 and 2. A width of 0 turns
  // wrapping off.
  struct {
    const char* text;
    int width;
    const char* wrapped;
  } const cases[] = {
      {"abcdef", 4, "abcd\nef"},
      {"abcd", 4, "abcd"},  // no empty line behind it
      {"<color=red>abcd</color>ef", 4, "<color=red>abcd\n</color>ef"},
      {"ab\ncdef", 3, "ab\ncde\nf"},    // a break begins to count anew
      {"<b>a</b>", 3, "<b>\na</\nb>"},  // other tags count
      {"天地玄黄宇宙", 4, "天地玄黄\n宇宙"},
      {"abc", 0, "abc"},
      {"", 4, ""},
      {"<color=red", 4, "<color=red"},
  };
  for (const auto& [text, width, wrapped] : cases) {
    EXPECT_EQ(AppUtil::WrapText(text, width), wrapped) << text;
  }
}

TEST(Markup, EqualLinesAreShownOnceWithTheirNumber) {
  // The blank line is dropped and doesn't show in the result; a line that occurs once gets no
  // number.
  EXPECT_EQ(AppUtil::CollapseRepeatedLines("won\nwon\nwon\n\nlost"),
            "<b><color=magenta>3*</color></b>won\nlost\n");
  EXPECT_EQ(AppUtil::CollapseRepeatedLines(""), "");
}

TEST(Markup, TheTailOfALongTextBeginsWithALineAndClosesItsColours) {
  const std::string text = "first\n<color=red>second\nthird\nfourth</color>\nfifth\n";
  EXPECT_EQ(AppUtil::TrimToTail(text, 1000), text);
  // Without its tags the text has 6+7+6+7+6 = 32 characters, line breaks included, which fits into
  // 35.
  EXPECT_EQ(AppUtil::TrimToTail(text, 35), text) << "only visible characters count";

  // The cut falls into "fourth": what follows its line begins no span.
  EXPECT_EQ(AppUtil::TrimToTail(text, 20), "<color=magenta>...</color>\nfifth\n");
  // It falls into a span: what is left of that goes too, up to the tag that closes it.
  const std::string red = "<color=red>aaaaaaaaa\nbbbbbbbbb\nccccccccc</color>end";
  EXPECT_EQ(AppUtil::TrimToTail(red, 30), "<color=magenta>...</color>\n</color>end");
}

TEST(Markup, TagsAreCountedAndFoundByCharacters) {
  const std::string text = "天<color=red>地</color>a<b><color=blue>";
  // Here the <b> tag is left out too, unlike in WrapText.
  EXPECT_EQ(AppUtil::VisibleLength(text), 3);
  EXPECT_EQ(AppUtil::CountTags(text, "<c"), 2);
  EXPECT_EQ(AppUtil::CountTags(text, "<c", 2), 1);
  EXPECT_EQ(AppUtil::IndexOfTag(text, "<c", 0, 0), 1);
  // One character, a tag of eleven and another character come first: 1+11+1 = 13.
  EXPECT_EQ(AppUtil::IndexOfTag(text, "</c", 0, 0), 13);
  // The last argument numbers the matches from 0, so 2 asks for a third one, and there are only
  // two.
  EXPECT_EQ(AppUtil::IndexOfTag(text, "<c", 0, 2), -1);
  // The text ends in the middle of the tag that is looked for.
  EXPECT_EQ(AppUtil::CountTags("a<", "<c"), 0);
}

TEST(Markup, OnlyAColourAroundTheWholeTextStays) {
  EXPECT_EQ(AppUtil::StripColorTags("<color=red>a<color=blue>b</color>c</color>"),
            "<color=red>abc</color>");
  EXPECT_EQ(AppUtil::StripColorTags("a<color=red>b</color><b>c</b>"), "ab<b>c</b>");
  EXPECT_EQ(AppUtil::StripColorTags("a</color>b"), "a</color>b") << "it closes nothing";
}

TEST(Conversions, ColoursSizesAndBytes) {
  // The value is too large for a positive int32_t; the cast keeps the bits and makes it negative.
  EXPECT_EQ(AppUtil::ColorToInt({255, 0, 0, 255}), static_cast<int32_t>(0xFF0000FF));
  // The alpha of 7 is left out.
  EXPECT_EQ(AppUtil::ColorToHex({255, 0, 128, 7}), "FF0080");
  EXPECT_EQ(AppUtil::HexRgb(-1), "FFFFFF");
  EXPECT_EQ(AppUtil::ToHex(engine::Bytes{0, 171, 15}), "00ab0f");

  EXPECT_EQ(AppUtil::FormatSize(1024, "0.0"), "1024.0b");
  EXPECT_EQ(AppUtil::FormatSize(1536, "0.0"), "1.5k");
  // 5 << 40 bytes are 5 * 1024 units of "g", and no larger unit takes over.
  EXPECT_EQ(AppUtil::FormatSize(int64_t{5} << 40, "0"), "5120g");
  EXPECT_EQ(AppUtil::FormatSize(-5000, "0"), "-5000b");
}

TEST(Names, AreOrderedAsTheyAreSpoken) {
  EXPECT_LT(AppUtil::CompareSortKeys("李白", "王维"), 0);
  // This character has two readings, ceng and zeng. As a family name it is Zeng, which stands
  // behind Li.
  EXPECT_GT(AppUtil::CompareSortKeys("曾巩", "李白"), 0);
  EXPECT_EQ(AppUtil::CompareSortKeys("李白", "李白"), 0);
  // Foreign names stand among the others, whether they begin with a capital or not.
  EXPECT_GT(AppUtil::CompareSortKeys("Zoe", "李白"), 0);
}

TEST(Conversions, EntriesAreSplitIntoFields) {
  std::vector<std::vector<std::string>> entries;
  const EntryFieldsCallback note = [&](const std::vector<std::string>& fields) {
    entries.push_back(fields);
  };
  AppUtil::SplitEntries("10-3;;7-", note);
  // The empty entry between the semicolons is skipped, but "7-" keeps its empty second field.
  EXPECT_EQ(entries, (std::vector<std::vector<std::string>>{{"10", "3"}, {"7", ""}}));
  AppUtil::SplitEntries("", note);
  EXPECT_EQ(entries.size(), 2u);
}

}  // namespace
