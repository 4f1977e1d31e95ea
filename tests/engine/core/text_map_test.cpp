/*
 * Checks that TextMap keeps insertion order when values are overwritten or entries removed.
 */
#include "engine/core/text_map.h"

#include <gtest/gtest.h>

using engine::TextMap;

TEST(TextMap, IsWalkedInTheOrderOfInsertion) {
  TextMap<int> map;
  // 7 and 100 share no factor, so the keys differ: 0, 7, 14, 21 and so on.
  for (int i = 0; i < 100; ++i) map.Set(std::to_string(i * 7 % 100), i);
  map.Set("7", -1);  // in its place
  for (int i = 0; i < 100; i += 2) EXPECT_TRUE(map.Remove(std::to_string(i)));
  EXPECT_FALSE(map.Remove("2"));
  map["new"] += 3;

  EXPECT_EQ(map.Count(), 51u);
  EXPECT_EQ(map.At(0).key, "7");
  EXPECT_EQ(map.At(0).value, -1);
  EXPECT_EQ(map.At(50).key, "new");
  EXPECT_EQ(map.Get("21"), 3);
  EXPECT_EQ(map.Get("22"), 0);
  EXPECT_FALSE(map.Contains("22"));
}
