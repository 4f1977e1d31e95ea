/*
 * Checks how things with levels rise, what a level gives, costs and demands, and how a talent
 * draws its value. The tests add a made-up row and then set progress, level or stars directly,
 * reading the results from the thing, its owner's belongings and the events it sends. Conditions
 * are put to the owner, who need not be the player.
 */
#include "game/things/upgradable_thing.h"

#include <gtest/gtest.h>

#include "framework/core/app_util.h"
#include "game/events/game_event_system.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"
#include "game/things/talent_thing.h"
#include "tests/support/test_game.h"

namespace {

UpgradableThing& Learn(TestGame& game, const std::string& columns) {
  game.AddRow("thing", "1900", columns);
  return dynamic_cast<UpgradableThing&>(*game.Player().things->Add("1900"));
}

}  // namespace

TEST(UpgradableThing, ProgressRaisesLevelsAndBringsTheirRewards) {
  TestGame game;
  UpgradableThing& skill =
      Learn(game, R"({"type":1,"param3":"10;2","levelup":"4=3001-2 5=3002-1 3003-1"})");
  // This is set before the listener is added, so that the list holds only the levels gained by
  // progress.
  skill.SetLevel(3);
  std::vector<int64_t> levels;
  const EventCallback hear = [&](const Args& args) { levels.push_back(args[1].AsInt()); };
  AppUtil::OnEvent("thing_lv", hear);

  // Whole numbers become levels, here 3 + 2, and the half remains as progress. Each level is
  // announced and rewarded on its own, so none is skipped.
  skill.SetProgress(2.5f);
  EXPECT_EQ(skill.Level(), 5);
  EXPECT_FLOAT_EQ(skill.Progress(), 0.5f);
  EXPECT_EQ(levels, (std::vector<int64_t>{4, 5}));
  EXPECT_EQ(game.Player().things->Count("3001"), 2);
  EXPECT_EQ(game.Player().things->Count("3002"), 1);

  // That would lead to level 25. The thing stops at 10, and the progress left over is dropped.
  skill.SetProgress(20);
  AppUtil::OffEvent("thing_lv", hear);
  EXPECT_EQ(skill.Level(), 10);
  EXPECT_EQ(skill.Progress(), 0);
  EXPECT_EQ(game.Player().things->Count("3003"), 1);  // names no level: the last one
  skill.SetLevel(11);
  EXPECT_EQ(skill.Level(), 10);
}

TEST(UpgradableThing, LevelsGiveAndCostWhatTheFormulasSay) {
  TestGame game;
  UpgradableThing& skill = Learn(
      game,
      R"({"type":1,"param1":"eff0 2 3 2;atk 100 10 3","param2":"i 0 5 1;m 8 0 1","param3":"40;10;4"})");
  const float factor = 1;
  skill.SetLevel(4);

  EXPECT_EQ(skill.GetAttr("eff0"), 44);  // 4 x (3 + 2 x 4)
  EXPECT_EQ(skill.MoneyCostAt(4, factor), 8);
  EXPECT_EQ(skill.ItemCostAt(4, factor), 1);  // never less
  // Without stars the limit is four levels. Four more for each star make 4 + 9 x 4 = 40.
  EXPECT_EQ(skill.LevelCap(), 4);
  skill.SetStar(9);
  EXPECT_EQ(skill.LevelCap(), 40);
  skill.SetStar(10);
  EXPECT_EQ(skill.PropValue("atk", 44), 150);
}

TEST(UpgradableThing, ConditionsOfALevelAskTheOwner) {
  TestGame game;
  // The first condition holds for every level. The one after 4@ is asked only once the skill has
  // reached level 4, and a fresh player falls short of it.
  UpgradableThing& skill =
      Learn(game, R"({"type":1,"param3":"10;2","up_cond":"r.lv>=1 4@r.lv>=4"})");
  EXPECT_TRUE(skill.CheckConditions());
  skill.SetLevel(3);
  EXPECT_TRUE(skill.CheckConditions());
  skill.SetLevel(4);
  EXPECT_FALSE(skill.CheckConditions());
}

TEST(UpgradableThing, WhatIsMissingIsMissingToTheOwnerNotToThePlayer) {
  TestGame game;
  game.AddRow("thing", "1900", R"({"type":1,"param3":"10;2","up_cond":"4@r.lv>=4"})");
  Role& pupil = game.AddRole(R"({"level":3})");
  auto& skill = dynamic_cast<UpgradableThing&>(*pupil.things->Add("1900"));
  skill.SetLevel(4);
  // The player would meet the condition and the pupil does not, so asking the wrong one would
  // show.
  game.Player().growth->SetLevel(9);
  EXPECT_FALSE(skill.CheckConditions());
  EXPECT_FALSE(skill.UnmetConditions().empty());
  EXPECT_EQ(Events().RoleId(), kPlayerId);  // what happens next is about him again

  // Now it is the other way round: the pupil is high enough and the player is not.
  pupil.growth->SetLevel(5);
  game.Player().growth->SetLevel(1);
  EXPECT_TRUE(skill.CheckConditions());
  EXPECT_EQ(skill.UnmetConditions(), "");
}

TEST(TalentThing, ANewLevelDrawsTheValueAnew) {
  TestGame game;
  game.AddRow("thing", "8900",
              R"({"type":8,"unique":1,"param0":12,"param1":"v 100 100 1","param3":"10;1;10"})");
  auto& talent = dynamic_cast<TalentThing&>(*game.Player().things->Add("8900"));
  // The bounds are 0.9 and 1.2 times the base, which is 100 here and 1000 at level nine.
  EXPECT_GE(talent.Value(), 90);
  EXPECT_LE(talent.Value(), 120);

  talent.SetLevel(9);
  EXPECT_GE(talent.Value(), 900);
  EXPECT_LE(talent.Value(), 1200);
  EXPECT_EQ(talent.GetAttr("cmd"), talent.Value());
  const int32_t value = talent.Value();
  // Setting the level it already has draws nothing, so the value must stay the same.
  talent.SetLevel(9);
  EXPECT_EQ(talent.Value(), value);

  // A value set from outside is taken as it is, even far below what could be drawn, and the
  // attribute follows it.
  talent.SetValue(6);  // as somebody inherits it
  EXPECT_EQ(talent.GetAttr("cmd"), 6);
}
