/*
 * Checks when a skill can be used and what using it costs, how special skills hit, and how skill
 * effects are triggered and turned into buffs. Most tests write a row under the id 1900, add it to
 * the player and cast the result to the type they need. Where chance decides, many rolls are
 * counted against wide bounds, so that luck does not fail the test.
 */
#include <gtest/gtest.h>

#include "framework/data/config_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_things.h"
#include "game/things/buffer_state.h"
#include "game/things/skill_effect.h"
#include "game/things/special_skill.h"
#include "game/things/talent_thing.h"
#include "tests/support/test_game.h"

TEST(SkillRecord, UsingItCostsForceAndTakesTime) {
  TestGame game;
  game.AddRow("thing", "1900", R"({"type":1,"use_fp":10,"use_cd":3000,"props":"use_cd=500"})");
  auto& skill = dynamic_cast<SkillRecord&>(*game.Player().things->Add("1900"));
  RoleBody& body = *game.Player().body;
  body.SetFpMax(100);
  body.SetFp(25);

  EXPECT_TRUE(skill.CanUse());
  skill.Use(game.Player());
  EXPECT_EQ(body.Fp(), 15);
  // The row counts in milliseconds, and the skill's props shorten the time: 3000 - 500 is 2.5
  // seconds.
  EXPECT_FLOAT_EQ(skill.CooldownLeft(), 2.5f);
  // The 15 force left would pay for another use, so it is the cooldown alone that forbids it.
  EXPECT_FALSE(skill.CanUse());
  skill.SetCooldownLeft(0);
  EXPECT_TRUE(skill.CanUse());
  // One less than the price of 10, with the cooldown already over.
  body.SetFp(9);
  EXPECT_FALSE(skill.CanUse());
}

TEST(SkillRecord, OneOfAKindIsUsed) {
  TestGame game;
  RoleThings& things = *game.Player().things;
  const Ref<Thing> first = things.Add("1101"), second = things.Add("1140");
  first->SetEquipped(true);
  second->SetEquipped(true);
  // Both skills are of the same kind, so putting the second to use takes the first out of it.
  EXPECT_FALSE(first->Equipped());
}

TEST(SkillRecord, ATalentMakesItsNextLevelCheaper) {
  TestGame game;
  Role& role = game.Player();
  const auto& skill = dynamic_cast<const SkillRecord&>(*role.things->Add("1101"));
  const int32_t money = skill.MoneyCost(), mind = skill.ItemCost();
  role.things->FindOrAddTalent("8201")->SetValue(250);
  // The talent's value counts in thousandths: 250 takes off a quarter. The tolerance of 1 leaves
  // room for rounding.
  EXPECT_NEAR(skill.MoneyCost(), money * 0.75, 1);
  EXPECT_NEAR(skill.ItemCost(), mind * 0.75, 1);
}

TEST(SpecialSkill, AThrowNeedsSomethingToThrow) {
  TestGame game;
  game.AddRow("thing", "1900", R"({"type":1,"param0":2,"param4":4,"props":"hw_hit=5"})");
  auto& skill = dynamic_cast<SpecialSkill&>(*game.Player().things->Add("1900"));
  EXPECT_FLOAT_EQ(skill.UseRatio(), 0.5f);
  EXPECT_FALSE(skill.CanUse());

  game.Player().things->Add("2281")->SetEquipped(true);
  EXPECT_TRUE(skill.CanUse());
  EXPECT_EQ(skill.HitValue(), 35);
}

TEST(SpecialSkill, APointIsMissedOnTheQuickAndOnWhoHasMoreForce) {
  TestGame game;
  game.AddRow("thing", "1900",
              R"({"type":1,"param0":2,"param4":3,"props":"pt_hit=100;pt_sub_def=30"})");
  Role &player = game.Player(), &target = game.AddRole(R"({"wisdom":"60"})");
  auto& skill = dynamic_cast<SpecialSkill&>(*player.things->Add("1900"));
  const auto hits = [&] {
    int count = 0;
    for (int i = 0; i < 200; ++i) count += skill.RollHit(target) ? 1 : 0;
    return count;
  };
  // A target without force and without any evasion is hit by every roll.
  target.body->SetFp(0);
  EXPECT_EQ(hits(), 200);
  target.SetAttr("evd", 10000);
  EXPECT_LT(hits(), 20);
  // Evasion goes back to 0, so that in the next count only the difference in force can cause a
  // miss.
  target.SetAttr("evd", 0);
  target.body->Refill();
  player.body->SetFp(0);
  // Now the target is full of force and the player has none. At least a quarter of the rolls have
  // to miss.
  EXPECT_LT(hits(), 150);

  const Thing* state = skill.UseOn(target);
  ASSERT_TRUE(state);
  // The 30 of pt_sub_def arrive in the state as a loss of def.
  EXPECT_EQ(state->GetAttrOr("def", 0), -30);
}

TEST(SpecialSkill, RepeatsOnlyWhatItsOwnerKnows) {
  TestGame game;
  RoleThings& things = *game.Player().things;
  auto& again = dynamic_cast<SpecialSkill&>(*things.Add("1011"));
  EXPECT_FALSE(again.FindRepeated());
  // An id may be set before the owner knows the skill. It is looked up at each call, so the answer
  // follows what the owner gains and loses.
  again.SetRepeated("1103");
  EXPECT_FALSE(again.FindRepeated());
  const Ref<Thing> known = things.Add("1103");
  EXPECT_EQ(again.FindRepeated(), known.get());
  // The Ref above keeps the skill alive, so it is the owner's loss that counts here and not the
  // end of the object.
  things.Remove("1103");
  EXPECT_FALSE(again.FindRepeated());
}

TEST(SkillEffect, ComesAsOftenAsItsRowSays) {
  TestGame game;
  game.AddRow("skill_effect", "90", R"({"trigger_chance":100})");
  game.AddRow("skill_effect", "91", R"({"trigger_chance":0})");  // as if it said nothing
  game.AddRow("skill_effect", "92", R"({"trigger_chance":10})");
  game.AddRow("thing", "1900", R"({"type":1,"use_effect":"90;91;92"})");
  const auto& skill = dynamic_cast<const SkillRecord&>(*game.Player().things->Add("1900"));
  int times[3] = {};
  for (int i = 0; i < 100; ++i) {
    for (int effect = 0; effect < 3; ++effect) {
      times[effect] += skill.Effects().at(effect)->RollTrigger();
    }
  }
  EXPECT_EQ(times[0], 100);
  EXPECT_EQ(times[1], 100);
  // About 10 hits are to be expected; 50 is far enough away to hold for any usual run of luck.
  EXPECT_LT(times[2], 50);
}

TEST(SkillEffect, PutsTheSkillsNumbersIntoTheStateThatItCauses) {
  TestGame game;
  game.AddRow(
      "thing", "6900",
      R"({"type":6,"param0":5,"param2":"4;1","param3":"hp;-3 sp;2","param6":"atk;7 def;-7 x"})");
  game.AddRow("effect_type", "900",
              R"({"type":3,"param0":"6900","value_init":100,"value_init2":40,"value_init9":2500})");
  game.AddRow("skill_effect", "90", R"({"trigger_effect":"900"})");
  game.AddRow("thing", "1900", R"({"type":1,"use_effect":"90","props":"eff0=20;eff2=5"})");
  const auto& skill = dynamic_cast<const SkillRecord&>(*game.Player().things->Add("1900"));

  // The effect's start values and the skill's props add up: 100 + 20 replaces each number in
  // param6, and 40 + 5 those in param3. The signs stay, and x, which has no number, is left alone.
  const Ref<BufferState> state = skill.Effects().at(0)->Types().at(0)->MakeBufferThing();
  ASSERT_TRUE(state);
  EXPECT_EQ(state->Row()->Text("param6"), "atk;120 def;-120 x");
  EXPECT_EQ(state->Row()->Text("param3"), "hp;-45 sp;45");
  // 2500 milliseconds take the place of the 4 seconds in the row, while the period of 1 stays.
  EXPECT_FLOAT_EQ(state->Duration(), 2.5f);
  EXPECT_FLOAT_EQ(state->Period(), 1);
  EXPECT_EQ(App::Config()->GetJson("thing", "6900")->Text("param2"), "4;1");  // only in this state
}
