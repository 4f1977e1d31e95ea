/*
 * Makes equipment by id for a role and follows it through forging, levels, prices and a save.
 * Forging again rolls the properties anew, so the tests note values before each Make and compare
 * them afterwards. Reforge is the paid way to do this at the level cap and adds a level, while
 * AddPoints fills up the progress and stops at the cap. Since prices depend on the owner, a piece
 * needs one before its price is asked for.
 */
#include "game/things/equip_thing.h"

#include <gtest/gtest.h>

#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"
#include "tests/support/test_game.h"

namespace {

constexpr const char* kRates[] = {"crit",    "crit_times", "crit_m",   "crit_times_m", "hit",
                                  "evd",     "blk",        "drain",    "drain_m",      "dmg_sub",
                                  "dmg_add", "dmg_sub_m",  "dmg_add_m"};

EquipThing& Forge(TestGame& game, const char* id) {
  return dynamic_cast<EquipThing&>(*game.Player().things->Add(id));
}

Ids PropsOf(const EquipThing& piece) {
  Ids props;
  // Only rates count as properties here. Attributes such as "atk" are not in the list, and the
  // order is that of kRates, so the same piece gives the same first entry until it is forged
  // again.
  for (const char* key : kRates) {
    if (piece.BaseAttrOr(key, 0) != 0) props.emplace_back(key);
  }
  return props;
}

}  // namespace

TEST(EquipThing, ForgingAgainKeepsTheNumberOfPropertiesAndWhatIsHeld) {
  TestGame game;
  // Of a recipe with six properties: a fixed one beside them, a main one out of several.
  for (const char* id : {"2006", "2206", "2096", "2256"}) {
    EquipThing& piece = Forge(game, id);
    const size_t count = PropsOf(piece).size();
    const EquipSlot slot = piece.Slot();
    EXPECT_GE(count, 5u) << id;
    for (int i = 0; i < 300; ++i) {
      Ids kept = PropsOf(piece);
      // Holds 0 to 3 properties in turn. With at least five present this only shortens the list
      // and never fills it up with empty keys.
      kept.resize(i % 4);
      std::vector<int32_t> before;
      for (const std::string& key : kept) before.push_back(piece.BaseAttrOr(key, 0));

      // Since both depend on i, the last argument is true when 0 or 2 properties are held and
      // false when 1 or 3 are.
      piece.Make(true, kept, i % 2 == 0);

      ASSERT_EQ(PropsOf(piece).size(), count) << id << " " << i;
      ASSERT_EQ(piece.Slot(), slot);
      for (size_t k = 0; k < kept.size(); ++k) {
        ASSERT_GE(piece.BaseAttrOr(kept[k], 0), before[k]) << id << " " << kept[k];
      }
    }
  }
}

TEST(EquipThing, ForgingAgainWithSomethingHeldLosesNothingOfWhatItIsFor) {
  TestGame game;
  EquipThing& sword = Forge(game, "2006");
  const Ids held{PropsOf(sword).front()};
  for (int i = 0; i < 50; ++i) {
    // Noted anew in each round, so the attack may rise from one forging to the next but must not
    // fall back to an earlier value.
    const int32_t before = sword.BaseAttrOr("atk", 0);
    sword.Make(true, held, true);  // it gets better at times
    ASSERT_GE(sword.BaseAttrOr("atk", 0), before);
  }
}

TEST(EquipThing, ForgingAgainCostsNoLevelOfWhatWasBought) {
  TestGame game;
  EquipThing& piece = Forge(game, "2101");  // made at level 5
  EXPECT_EQ(piece.Level(), 5);
  // Above the 5 it was made with, so that a return to that level would be seen after Make.
  piece.SetLevel(41);
  piece.Make(true);
  EXPECT_EQ(piece.Level(), 41);
  EXPECT_GT(piece.Price(), 50000);
}

TEST(EquipThing, TheSmithAsksMoreWithEachLevelAboveTheCap) {
  TestGame game;
  EquipThing& piece = Forge(game, "2006");
  piece.SetLevel(RoleGrowth::MaxLevel());
  const int32_t first = piece.ReforgeCost();
  EXPECT_EQ(first, 1'000'000);
  const std::string kept = PropsOf(piece).front();
  const int32_t value = piece.BaseAttrOr(kept, 0);

  piece.Reforge({kept}, false);

  // Reforge goes past the cap by one level, and the next one then costs 2,000,000 where the first
  // cost 1,000,000.
  EXPECT_EQ(piece.Level(), RoleGrowth::MaxLevel() + 1);
  EXPECT_GE(piece.BaseAttrOr(kept, 0), value);
  EXPECT_EQ(piece.ReforgeCost(), 2 * first);
}

TEST(EquipThing, TakesInPointsUpToTheCap) {
  TestGame game;
  EquipThing& piece = Forge(game, "2006");
  piece.SetLevel(29);
  // Taken once, for the whole way through level 29. The division drops a remainder, which the
  // tolerance of 0.01 takes up.
  const int32_t quarter = piece.UpgradeCost() / 4;
  for (const float progress : {0.25f, 0.5f, 0.75f}) {
    piece.AddPoints(quarter);
    EXPECT_NEAR(piece.Progress(), progress, 0.01f);
  }
  constexpr int32_t kMany = 1'000'000'000;
  // Far more points than are needed, and the level asked for ahead is the one that AddPoints then
  // reaches.
  EXPECT_EQ(piece.LevelWith(kMany), RoleGrowth::MaxLevel());
  piece.AddPoints(kMany);
  EXPECT_EQ(piece.Level(), RoleGrowth::MaxLevel());
}

// A fifth of all power is meant to come from it.
TEST(EquipThing, IsWorthMoreTheHigherItsOwnerStands) {
  TestGame game;
  struct Row {
    int32_t level, plain, best;
  };
  for (const Row& row : {Row{1, 216, 650}, Row{10, 1000, 3100}, Row{20, 3500, 10000},
                         Row{30, 19000, 58000}, Row{40, 72000, 217000}}) {
    // The level is given with the role, before it gets any piece, because the price follows from
    // it.
    Role& owner = game.AddRole("{\"level\":" + std::to_string(row.level) + "}");
    for (const auto& [id, worth] : {std::pair("2001", row.plain), std::pair("2006", row.best)}) {
      int64_t sum = 0;
      constexpr int kPieces = 20;
      // Single pieces differ in what they are made with, so the mean of 20 is compared, within a
      // tenth.
      for (int i = 0; i < kPieces; ++i) sum += owner.things->Add(id)->Price();
      EXPECT_NEAR(static_cast<double>(sum) / kPieces, worth, worth * 0.1) << id << " " << row.level;
    }
  }
}

TEST(EquipThing, IsMadeOnceAndNotAgainAfterALoad) {
  TestGame game;
  EquipThing& piece = Forge(game, "2091");
  const std::string saved = piece.Serialize();

  const Ref<Thing> loaded = Thing::MakeSaved(*JsonParser::ParseAs<JsonObject>(saved));
  loaded->Deserialize(saved);
  // The price depends on the owner's level, so the loaded piece needs its owner before the prices
  // can agree.
  loaded->SetOwner(&game.Player());

  EXPECT_EQ(loaded->Serialize(), saved);
  EXPECT_EQ(loaded->Price(), piece.Price());
  EXPECT_GT(piece.Price(), 0);
}
