// What the player hears before he agrees is what is taken, and a refusal takes nothing.
#include "game/deeds/training.h"

#include <gtest/gtest.h>

#include "framework/data/game_config.h"
#include "game/deeds/trade.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/skill_record.h"
#include "tests/support/test_game.h"

namespace {

// Each level costs 100 coin and 10 mind, for whoever is neither wise nor dull.
SkillRecord& Learn(TestGame& game, const char* id = "1900", const std::string& columns = "") {
  // The extra columns are pasted in before the closing brace, so a caller has to begin them with a
  // comma.
  game.AddRow(
      "thing", id,
      R"({"type":1,"level":2,"param2":"m 100 0 1;i 10 0 1","param3":"40;10;4")" + columns + "}");
  // Casting to a reference throws if the row doesn't make a skill, which stops a test here rather
  // than at a null later on. The player's things hold the record, so the reference is good only
  // while the game lives.
  return dynamic_cast<SkillRecord&>(*game.Player().things->Add(id));
}

TEST(Training, TheRestOfALevelCostsItsPartAndIsTaken) {
  TestGame game;
  Role& player = game.Player();
  SkillRecord& skill = Learn(game);
  const int32_t coin = skill.MoneyCost(), mind = skill.ItemCost();
  // Half a level done leaves 50 coin and 5 mind to pay. At 0.99999 the rest would be worth 0.001
  // coin, and the price stops at 1.
  for (const float done : {0.f, 0.5f, 0.99999f}) {
    skill.SetProgress(done);
    // Read anew in each pass, as each pass ends one level higher. The full costs from before the
    // loop are still compared there, so this row has to cost the same at each of these levels.
    const int32_t level = skill.Level();
    const Training::Price price = Training::PriceOfLevel(skill);
    EXPECT_NEAR(price.coin, std::max(coin * (1 - done), 1.f), 1);
    EXPECT_NEAR(price.mind, std::max(mind * (1 - done), 1.f), 1);

    player.money->SetCount(price.coin - 1);
    player.mind->SetTotal(price.mind);
    EXPECT_FALSE(Training::Practise(skill));
    EXPECT_EQ(skill.Level(), level);
    // Only the coin is set again. The mind is still the exact price from before, so the success
    // below also shows that the refusal took none of it.
    player.money->SetCount(price.coin);
    EXPECT_TRUE(Training::Practise(skill));
    EXPECT_EQ(skill.Level(), level + 1);
    EXPECT_EQ(player.money->Count(), 0);
    EXPECT_EQ(player.mind->Total(), 0);
  }
}

TEST(Training, WhatCannotBePractisedIsNotPaid) {
  TestGame game;
  // Plenty of both, so that no refusal below can come from a lack of means.
  game.Player().money->SetCount(10'000);
  game.Player().mind->SetTotal(10'000);
  SkillRecord &starless = Learn(game), &best = Learn(game, "1901"),
              &hard = Learn(game, "1902", R"(,"up_cond":"r.lv>=90")");
  starless.SetLevel(4);
  best.SetStar(10);
  best.SetLevel(40);

  EXPECT_FALSE(Training::Practise(starless));
  EXPECT_EQ(game.tips.back(), GameConfig::Text(4206));
  EXPECT_FALSE(Training::Practise(best));
  EXPECT_EQ(game.tips.back(), GameConfig::Text(3136));
  // The player doesn't meet the level that this skill's condition asks for. The purse is compared
  // once after all three refusals, and so covers each of them.
  EXPECT_FALSE(Training::Practise(hard));
  EXPECT_EQ(game.Player().money->Count(), 10'000);
  EXPECT_EQ(game.Player().mind->Total(), 10'000);
}

// At nine stars one of three tries succeeds, and the sixth is sure.
TEST(Training, AStarUsesUpWhatIsGivenAndComesInTheEnd) {
  TestGame game;
  Role& player = game.Player();
  SkillRecord &skill = Learn(game), &stranger = Learn(game, "1901", R"(,"param0":2)");
  skill.SetStar(9);
  skill.SetLevel(40);
  stranger.SetCount(100);
  const int32_t coin = skill.StarMoneyCost(), mind = skill.StarItemCost();
  constexpr int32_t kTries = 6;
  player.money->SetCount(coin * kTries);
  // Widened before multiplying, so that the product is not worked out in 32 bits.
  player.mind->SetTotal(int64_t{mind} * kTries);
  // A copy counts for three times its quality.
  const int32_t need = (skill.StarUpCost() - 1) / (3 * skill.QualityStarCost()) + 1;
  // The copies needed are rounded up: at a cost of 10 and 3 for each copy, (10 - 1) / 3 + 1 = 4.
  // The parameter shifts the offer above or below that number.
  const auto give = [need](int32_t more) {
    CountList given;
    given.Set("1900", need + more);
    given.Set("1901", 100);  // of another type
    return given;
  };

  skill.SetCount(need);  // one of which is in use
  // Offering 1000 more doesn't help: the copy in use can't be given, which leaves one too few.
  EXPECT_FALSE(Training::TryStar(skill, give(1000)));
  skill.SetCount(1 + need * kTries);
  // Here the player has enough, but the offer itself is one short. Neither copies nor coin may go.
  EXPECT_FALSE(Training::TryStar(skill, give(-1)));
  EXPECT_EQ(skill.Count(), 1 + need * kTries);
  EXPECT_EQ(player.money->Count(), coin * kTries);

  int32_t tries = 0;
  while (skill.Star() == 9 && tries < kTries) {
    // True means that the try was made and paid for, not that the star came. The star is therefore
    // looked at separately, in the loop's condition.
    ASSERT_TRUE(Training::TryStar(skill, give(0)));
    ++tries;
    // A failed try costs as much as a successful one: after two of the six, the copy in use and
    // those for four tries are left.
    EXPECT_EQ(skill.Count(), 1 + need * (kTries - tries));
    EXPECT_EQ(player.money->Count(), coin * (kTries - tries));
  }
  EXPECT_EQ(skill.Star(), 10);
  EXPECT_EQ(stranger.Count(), 100);
}

// Each call adds a separate piece with a key of its own, though all share one id.
EquipThing& Forge(TestGame& game) {
  return dynamic_cast<EquipThing&>(*game.Player().things->Add("2001"));
}

TEST(Training, GearTakesInForTheNamedFeeOnlyWhatNobodyWears) {
  TestGame game;
  Role& player = game.Player();
  EquipThing &sword = Forge(game), &loose = Forge(game), &worn = Forge(game);
  worn.SetEquipped(true);
  CountList given;
  // The sword itself and the worn piece are offered too, and five of each where there is one. The
  // fee has to come out as for the single loose piece.
  for (const EquipThing* piece : {&sword, &loose, &worn}) given.Set(piece->Key(), 5);
  const int32_t fee = Training::FeeFor(sword, given);
  // Level and progress are added up, because progress alone may fall when a level is gained.
  const float grade = static_cast<float>(sword.Level()) + sword.Progress();
  ASSERT_EQ(fee, sword.FeeFor(sword.PointsOf(loose, 1)));

  player.money->SetCount(fee - 1);
  EXPECT_FALSE(Training::Improve(sword, given));
  EXPECT_EQ(player.things->Count("2001"), 3);
  player.money->SetCount(fee);
  EXPECT_TRUE(Training::Improve(sword, given));
  EXPECT_EQ(player.things->OfId("2001"), (ThingList{&sword, &worn}));
  EXPECT_EQ(player.money->Count(), 0);
  EXPECT_GT(static_cast<float>(sword.Level()) + sword.Progress(), grade);
}

TEST(Training, GearLeavesWhatIsThrownToItsOwner) {
  TestGame game;
  const Ref<Thing> chestnuts = game.Player().things->Add("2281", 3);
  CountList given;
  given.Set(chestnuts->Key(), 3);
  // Nothing in this offer is of use to gear, so the call refuses and all three stay.
  EXPECT_FALSE(Training::Improve(Forge(game), given));
  EXPECT_EQ(chestnuts->Count(), 3);
}

TEST(Training, TheSmithIsPaidForWhatHeTakes) {
  TestGame game;
  Role& player = game.Player();
  EquipThing& sword = Forge(game);
  player.things->Add(Trade::kFavourId);
  constexpr int32_t kPurse = 10'000'000;
  // Only a sword exactly at the highest level of a role is taken: one level below is too early,
  // and at its own highest level there is nothing to gain. The first pair is spelled out because
  // the type of the list is deduced from it.
  for (const auto& [level, isTaken] : {std::pair(RoleGrowth::MaxLevel() - 1, false),
                                       {RoleGrowth::MaxLevel(), true},
                                       {sword.MaxLevel(), false}}) {
    sword.SetLevel(level);
    player.money->SetCount(kPurse);
    // Asked before the reforging, since that changes the level.
    const int32_t price = isTaken ? sword.ReforgeCost() : 0;
    EXPECT_EQ(Training::Reforge(sword, {}, true), isTaken) << level;
    EXPECT_EQ(player.money->Count(), kPurse - price);
    EXPECT_EQ(sword.Level(), level + isTaken);
  }
  EXPECT_EQ(player.things->Count(Trade::kFavourId), 0);
}

}  // namespace
