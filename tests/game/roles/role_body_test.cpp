/*
 * Checks how a role's health, stamina and inner force move together when one of them is set, when
 * damage comes in, when a round passes and after a battle.
 */
#include "game/roles/role_body.h"

#include <gtest/gtest.h>

#include "tests/support/test_game.h"

TEST(RoleBody, StaminaFollowsHealth) {
  const struct {
    int32_t hp, sp, set, newHp, newSp;
  } cases[] = {
      {1000, 990, 1030, 1000, 1000},  // what is too much goes to stamina
      {1000, 900, 1030, 1000, 930},  {1000, 1000, -5, 0, 0},
      {600, 300, 700, 700, 400},     {600, 100, 200, 200, -300},
  };
  TestGame game(TestApp::Tables{{"role_lv", R"({"1":{"hp":1000,"fp":10,"exp":100}})"}});
  RoleBody& body = *game.AddRole().body;
  for (const auto& [hp, sp, set, newHp, newSp] : cases) {
    // The order counts: setting health shifts stamina as well, so stamina gets its starting value
    // second. In the last case health falls by 400 and stamina goes from 100 to -300.
    body.SetHp(hp);
    body.SetSp(sp);
    body.SetHp(set);
    EXPECT_EQ(body.Hp(), newHp) << set;
    EXPECT_EQ(body.Sp(), newSp) << set;
  }
}

TEST(RoleBody, AFifthOfADamageHurtsForLong) {
  TestGame game;
  Role& role = game.AddRole();
  role.body->SetHp(100);
  role.body->SetSp(50);
  role.body->TakeDamage(60);
  // Health loses a fifth of the 60, which is 12, while stamina has to bear more than its 50 and
  // stops at 0.
  EXPECT_EQ(role.body->Hp(), 88);
  EXPECT_EQ(role.body->Sp(), 0);

  role.UpdateRound();
  EXPECT_EQ(role.body->Hp(), 88);  // his troops don't come back by themselves
  EXPECT_EQ(role.body->Sp(), 88);
}

TEST(RoleBody, InnerForceFallsWithWisdom) {
  TestGame game(TestApp::Tables{{"role_lv", R"({"1":{"hp":1000,"fp":1000,"exp":100}})"}});
  Role& role = game.AddRole(R"({"wisdom":"100"})");
  role.body->Refill();
  EXPECT_EQ(role.body->Fp(), 1000);  // the wisest have all that their level gives
  role.ChangeAttr("wisdom", -20);
  EXPECT_LT(role.body->Fp(), 1000);
  // Nothing refills in between, so the lower maximum must have cut the current value too.
  EXPECT_EQ(role.body->Fp(), role.body->FpMax());
}

TEST(RoleBody, AFightLeavesOnlyThePlayerSomeHealth) {
  TestGame game;
  Role &player = game.Player(), &other = game.AddRole();
  for (Role* role : {&player, &other}) {
    role->body->SetHp(0);
    role->body->RestoreAfterBattle();
  }
  EXPECT_EQ(player.body->Hp(), 1);
  EXPECT_TRUE(player.body->CanFight(true));
  EXPECT_EQ(other.body->Hp(), 0);
}
