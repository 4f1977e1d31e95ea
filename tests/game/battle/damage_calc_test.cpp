#include "game/battle/damage_calc.h"

#include <gtest/gtest.h>

#include "tests/support/test_game.h"

namespace {

TEST(DamageCalc, WhoMostlyEvadesAndBlocksIsNeverHit) {
  TestGame game;
  Role &attacker = game.AddRole(), &defender = game.AddRole();
  attacker.SetAttr("hit", 100);
  attacker.SetAttr("crit", 100);
  defender.SetAttr("evd", 60);
  defender.SetAttr("blk", 60);
  int evaded = 0;
  for (int i = 0; i < 200; ++i) {
    const HitResult result = DamageCalc::RollHit(attacker, defender, DamageType::Physic);
    EXPECT_TRUE(result == HitResult::Evd || result == HitResult::Blk);
    evaded += result == HitResult::Evd;
  }
  EXPECT_NEAR(evaded, 120, 40);
}

TEST(DamageCalc, ABlowNeverHealsWhoItHits) {
  const struct {
    const char* attribute;
    int32_t value;
  } cases[] = {{"dmg_sub", 150}, {"dmg_back", 150}};
  for (const auto& [attribute, value] : cases) {
    TestGame game;
    Role &attacker = game.AddRole(), &defender = game.AddRole();
    attacker.SetAttr("atk", 1000);
    attacker.SetAttr("drain", 50);
    defender.SetAttr(attribute, value);
    const Damage damage = DamageCalc::Calc(attacker, defender, HitResult::Hit);
    EXPECT_EQ(damage.value, 0) << attribute;
    EXPECT_EQ(damage.hp, 0) << attribute;
  }
}

TEST(DamageCalc, ABlowWithoutForceAgainstNothingHurtsNobody) {
  TestGame game;
  Role &attacker = game.AddRole(), &defender = game.AddRole();
  attacker.SetAttr("atk", 0);
  defender.SetAttr("def", 0);
  EXPECT_EQ(DamageCalc::Calc(attacker, defender, HitResult::Hit).value, 0);
}

}  // namespace
