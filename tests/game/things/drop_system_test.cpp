/*
 * Rolls drops from small tables of its own and checks the sums, the upgrades, the preview and the
 * odds. A roll takes a "mid", goes through the drop rows that have it, and each row's "sid" leads
 * to the weighted entries in drop_sub. How often a row was rolled is kept between rolls and
 * through a reload.
 */
#include "game/things/drop_system.h"

#include <gtest/gtest.h>

#include "tests/support/test_game.h"

namespace {

const TestApp::Tables kDrops{{"drop", R"({
      "11":{"mid":"1","sid":"11","up_id":"12","up_min":3,"up_max":5},
      "12":{"mid":"2","sid":"12","up_id":"0"},
      "13":{"mid":"3","sid":"13","up_id":"0"},
      "14":{"mid":"3","sid":"14","up_id":""},
      "15":{"mid":"5","sid":"15","up_id":"16","up_min":1,"up_max":1},
      "16":{"mid":"6","sid":"16","up_id":"15","up_min":1,"up_max":1},
      "17":{"mid":"7","sid":"17","up_id":"0"}})"},
                             {"drop_sub", R"({
      "1":{"sid":"11","weight":1,"tid":"0"},
      "2":{"sid":"11","weight":1,"tid":"0"},
      "3":{"sid":"12","weight":10000,"tid":"3001","min":1,"max":1},
      "4":{"sid":"13","weight":10000,"tid":"3405","min":2,"max":2},
      "5":{"sid":"14","weight":10000,"tid":"3405","min":3,"max":3},
      "6":{"sid":"15","weight":10000,"tid":"3405","min":1,"max":1},
      "7":{"sid":"16","weight":10000,"tid":"3405","min":1,"max":1},
      "8":{"sid":"17","weight":2500,"tid":"3001","min":1,"max":1}})"}};

}  // namespace

TEST(DropSystem, ARowTurnsIntoABetterOneAfterEnoughRolls) {
  TestGame game(kDrops);
  for (int i = 0, since = 0; i < 200; ++i) {
    // Counts the rolls since the last prize, this one included. Row 11 gives nothing until it
    // turns into row 12, which may happen at the third roll and must at the fifth, so four blanks
    // in a row are the most.
    ++since;
    if (Drops().Roll("1").Empty()) {
      ASSERT_LT(since, 5);
    } else {
      ASSERT_GE(since, 3);
      since = 0;
    }
    // The local count runs on over the reload, so the game's own count has to come back with it.
    if (i == 100) game.Reload();
  }
}

TEST(DropSystem, AddsUpWhatItsRowsGive) {
  TestGame game(kDrops);
  // Rows 13 and 14 share the mid "3", and their 2 and 3 become one entry of 5.
  EXPECT_EQ(FormatCountList(Drops().Roll("3")), "3405-5");
  EXPECT_EQ(FormatCountList(Drops().Roll("5")), "3405-1");  // a circle of upgrades
  EXPECT_TRUE(Drops().Roll("nothing").Empty());

  std::vector<Ref<Thing>> things;
  Drops().RollThings("3", things);
  Drops().RollThings("5", things);
  // The second call adds to the list and doesn't merge, though both things are 3405.
  ASSERT_EQ(things.size(), 2u);
  EXPECT_EQ(things[0]->Count(), 5);

  const std::vector<Ref<Thing>> preview = Drops().Preview("1");
  ASSERT_EQ(preview.size(), 1u);
  EXPECT_EQ(preview[0]->tid, "3001");

  int found = 0;
  for (int i = 0; i < 2000; ++i) found += Drops().Roll("7").Empty() ? 0 : 1;
  // A weight of 2500 out of 10000 makes 500 of 2000 rolls. Chance moves that by about 19, so 70
  // leaves ample room.
  EXPECT_NEAR(found, 500, 70);
}

TEST(DropSystem, LuckBringsWhatIsRare) {
  TestGame game(TestApp::Tables{{"drop", R"({"1":{"mid":"1","sid":"1"}})"}, {"drop_sub", R"({
      "1":{"sid":"1","weight":3000,"tid":"3001","min":1,"max":1},
      "2":{"sid":"1","weight":1000,"tid":"3405","min":1,"max":1}})"}});
  // Sets the luck on each call, so it doesn't matter which of the two calls below runs first.
  const auto found = [&game](int32_t luck) {
    game.Player().SetAttr("luck", luck);
    int count = 0;
    for (int i = 0; i < 2000; ++i) count += Drops().Roll("1").Get("3405");
    return count;
  };
  EXPECT_GT(found(200), found(0) + 200);  // which is no chance
}
