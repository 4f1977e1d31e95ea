/*
 * Checks the sort key that spells Chinese characters in pinyin, and the table behind it. Some
 * names are compared with their exact keys. The table is then checked for format, order and size,
 * and finally each character in it is sent through SortKey, so table and lookup must agree.
 */
#include "framework/core/text_encoding_key.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/core/text.h"

namespace {

// Makes two lists of characters comparable whatever their order, since the order inside a bucket
// is not fixed.
std::u16string Sorted(std::string_view characters) {
  std::u16string sorted = engine::text::ToUtf16(characters);
  std::sort(sorted.begin(), sorted.end());
  return sorted;
}

}  // namespace

TEST(TextEncodingKey, SpellsNames) {
  // Each character is spelled or kept, with a space between neighbours, and the ends are trimmed.
  // In "zhang 3   L i" the middle one of the three spaces is the name's own. The emoji stays whole
  // although it takes several bytes.
  const struct {
    const char* name;
    const char* key;
  } cases[] = {{"李白", "li bai"}, {"曾巩", "zeng gong"},
               {"吕布", "lv bu"},  {"张3 Li", "zhang 3   L i"},
               {"嗯😀", "en 😀"},    {"", ""},
               {" ", ""}};
  for (const auto& c : cases) EXPECT_EQ(TextEncodingKey::SortKey(c.name), c.key) << c.name;
}

// The table is made while building, from a database that changes with its version.
TEST(TextEncodingKey, TheTableIsComplete) {
  const auto& table = TextEncodingKey::PinyinCharTable;
  size_t characters = 0;
  for (size_t i = 0; i < table.size(); ++i) {
    // An entry is a reading padded to six columns, a colon, then its characters of three bytes
    // each. An entry of 25 bytes thus holds (25 - 7) / 3 = 6 characters.
    ASSERT_EQ(table[i].find(':'), 6u) << i;
    characters += (table[i].size() - 7) / 3;
  }
  EXPECT_TRUE(std::is_sorted(table.begin(), table.end()));
  EXPECT_EQ(characters, 6759u);
  EXPECT_EQ(table.front().substr(0, 7), "a     :");
  EXPECT_EQ(Sorted(table.front().substr(7)), Sorted("阿啊吖嗄腌锕"));
  EXPECT_EQ(table.back().substr(0, 7), "zuo   :");
  EXPECT_EQ(Sorted(table.back().substr(7)), Sorted("作做左座坐昨佐柞阼唑嘬怍胙祚"));
}

TEST(TextEncodingKey, EveryCharacterIsFoundThroughItsBucket) {
  for (const std::string_view entry : TextEncodingKey::PinyinCharTable) {
    for (size_t at = 7; at < entry.size(); at += 3) {
      const std::string_view character = entry.substr(at, 3);
      // One with two readings gives the earlier one.
      EXPECT_LE(TextEncodingKey::SortKey(character), engine::text::Trim(entry.substr(0, 6)));
      // A character without a reading is returned as it is, so a different result proves that it
      // was found.
      EXPECT_NE(TextEncodingKey::SortKey(character), character);
    }
  }
}
