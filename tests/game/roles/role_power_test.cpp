/*
 * Checks when a role's power is counted again and what goes into it. The result is kept until
 * something marks it as changed: SetAttr leaves the mark to its caller, while ChangeAttr and the
 * setters of an equipped thing must bring it about themselves. Power read after such a change has
 * to agree with a full new count.
 */
#include "game/roles/role_power.h"

#include <gtest/gtest.h>

#include "framework/core/app_util.h"
#include "game/roles/role_passes.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/upgradable_thing.h"
#include "tests/support/test_game.h"

TEST(RolePower, IsCountedAnewOnlyAfterAChange) {
  TestGame game;
  Role &lead = game.AddRole(), &member = game.AddRole();
  lead.team->Add(member);
  // Both are counted once first, so that neither is still marked as changed when the listener
  // starts.
  lead.Power();
  member.Power();

  std::vector<const Role*> told;
  const EventCallback hear = [&](const Args& args) { told.push_back(args[0].As<Role>()); };
  AppUtil::OnEvent("role_set_power", hear);
  const int32_t before = member.Power();
  member.SetAttr("atk", 1000);
  EXPECT_EQ(member.Power(), before);
  member.power->SetChanged();
  member.power->SetChanged();
  AppUtil::OffEvent("role_set_power", hear);

  // The member's change is passed on to his leader. The second SetChanged tells nobody, as both
  // are marked already.
  EXPECT_EQ(told, (std::vector<const Role*>{&member, &lead}));
  EXPECT_GT(member.Power(), before);
}

TEST(RolePower, RatesRaiseTheWholeAttribute) {
  TestGame game;
  Role& role = game.AddRole();
  role.SetAttr("def_m", 200);
  const int32_t plain = role.GetAttr("def_m");
  role.SetAttr("def_m_p", 150);
  // The rate is in thousandths and applies to all of the attribute: 200 with a rate of 150 gives
  // 230.
  EXPECT_EQ(role.GetAttr("def_m"), plain * 1150 / 1000);
}

TEST(RolePower, APassGivesAsMuchAsItsOwnerHasGotThrough) {
  TestGame game(TestApp::Tables{
      {"role_pass", R"({"1":{"max_level":4,"fplimit":100,"prop":"luck","prop_value":8}})"}});
  Role& role = game.AddRole();
  RolePass& pass = role.passes->Get("1");
  const struct {
    float progress;
    int32_t level;
    float rest;
    int32_t fpLimit, luck;
  } cases[] = {{2.5f, 2, 0.5f, 62, 5}, {1.25f, 3, 0.25f, 81, 6}, {7, 4, 0, 100, 8}};
  // One pass goes through all cases, so their order matters. Progress 2.5 gives level 2 and 2.5 of
  // 4 parts: 62 of 100 and 5 of 8, rounded down. Then 1.25 replaces the rest of 0.5 and makes 3.25
  // parts, so 81 and 6. 7 is cut off at level 4.
  for (const auto& [progress, level, rest, fpLimit, luck] : cases) {
    pass.SetProgress(progress);
    EXPECT_EQ(pass.Level(), level);
    EXPECT_FLOAT_EQ(pass.Progress(), rest);
    EXPECT_EQ(role.GetAttr("fplimit"), fpLimit);
    EXPECT_EQ(role.GetAttr("luck"), luck);
  }
}

TEST(RolePower, TheStrongStrikeHarderAndTheWiseCastBetter) {
  TestGame game;
  const Role &strong = game.AddRole(R"({"force":"80","wisdom":"20","cmd":"50"})"),
             &wise = game.AddRole(R"({"force":"20","wisdom":"80","cmd":"50"})");
  EXPECT_GT(strong.Atk(), wise.Atk());
  EXPECT_GT(strong.Def(), wise.Def());
  EXPECT_LT(strong.AtkM(), wise.AtkM());
  EXPECT_LT(strong.DefM(), wise.DefM());
}

TEST(RolePower, IsNeverOlderThanWhatItDependsOn) {
  TestGame game;
  Role& role = game.AddRole(R"({"level":5,"force":"50","wisdom":"50","cmd":"50"})");
  for (const char* key : {"wisdom", "force", "crit", "lv", "morale"}) {
    const int32_t before = role.Power();
    role.ChangeAttr(key, 10);
    const int32_t after = role.Power();
    EXPECT_GT(after, before) << key;
    // A forced new count must find the same value, otherwise the change had reached the power only
    // in part.
    role.power->SetChanged();
    EXPECT_EQ(role.Power(), after) << key;
  }

  const Ref<Thing> known = role.things->Add("1001");
  known->SetEquipped(true);
  auto& skill = dynamic_cast<UpgradableThing&>(*known);
  // Both setters are called on the thing alone, and its owner's power has to follow.
  for (void (UpgradableThing::*raise)(int32_t) :
       {&UpgradableThing::SetLevel, &UpgradableThing::SetStar}) {
    const int32_t before = role.Power();
    (skill.*raise)(5);
    EXPECT_GT(role.Power(), before);
  }
}
