/*
 * Checks the three steps of a blow one by one: RollHit draws how it ends, Calc turns that result
 * into a Damage with the harm done and the hp drained, and Apply changes both bodies by it.
 * Attributes are set directly on the roles, mostly to values that leave nothing to chance. Where
 * chance remains, the tests repeat the roll, allow a margin or seed the generator before each
 * blow.
 */
#include "game/battle/damage_calc.h"

#include <gtest/gtest.h>

#include "engine/core/random.h"
#include "game/roles/role_body.h"
#include "tests/support/test_game.h"

namespace {

// Evading and blocking come before the attacker's own chances. Together they make 120, more than a
// whole, so there is no room for a hit or a crit even at 100 each. Evading keeps its full 60 of
// 100, about 120 of 200 rolls, and blocking gets the rest.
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

TEST(DamageCalc, OnlyHisOwnSkillHelpsTheOneWhoStrikes) {
  TestGame game;
  Role &attacker = game.AddRole(), &defender = game.AddRole();
  // The attacker's own "evd" is set too: if it were read from the wrong role, his blows would be
  // evaded instead of all being crits.
  for (const char* attribute : {"hit", "crit", "evd"}) attacker.SetAttr(attribute, 100);
  for (int i = 0; i < 50; ++i) {
    EXPECT_EQ(DamageCalc::RollHit(attacker, defender, DamageType::Physic), HitResult::Crit);
  }
  EXPECT_FALSE(DamageCalc::RollLowerShare(100, 0));
  EXPECT_TRUE(DamageCalc::RollLowerShare(0, 100));
}

TEST(DamageCalc, EachAttributeChangesABlowForItsOwner) {
  TestGame game;
  Role &attacker = game.AddRole(), &defender = game.AddRole();
  // Attack and defence are the same for physical and magic blows, so both kinds can be measured
  // against one usual blow. The large numbers keep rounding to whole damage well below the margin
  // of 0.02.
  for (const char* attribute : {"atk", "atk_m"}) attacker.SetAttr(attribute, 10000);
  for (const char* attribute : {"def", "def_m"}) defender.SetAttr(attribute, 10000);
  const auto blow = [&](HitResult result, DamageType type = DamageType::Physic) {
    // Seeded before each blow, so that two blows differ by the changed attribute alone and not by
    // luck.
    engine::Random::Game().Seed(5);
    return static_cast<float>(DamageCalc::Calc(attacker, defender, result, 1, type).value);
  };
  const float usual = blow(HitResult::Hit);
  // Each case sets one attribute of one role and names the factor by which the usual blow changes.
  // With "dmg_add" at 50 it is 1.5 for the attacker and 1 for the defender, who gains nothing from
  // it when he is struck.
  const struct {
    Role& owner;
    const char* attribute;
    int32_t value;
    float factor;
    HitResult result = HitResult::Hit;
    DamageType type = DamageType::Physic;
  } cases[] = {{attacker, "dmg_add", 50, 1.5f},
               {attacker, "dmg_back", 50, 1},
               {attacker, "crit_times", 50, 1},
               {attacker, "crit_times", 50, 1.5f, HitResult::Crit},
               {defender, "dmg_add", 50, 1},
               {defender, "dmg_sub", 50, 0.5f},
               {defender, "dmg_back", 50, 0.5f},
               {defender, "def", 1000000, 1, HitResult::Hit, DamageType::Magic},
               {defender, "def_m", 1000000, 0, HitResult::Hit, DamageType::Magic}};
  for (const auto& [owner, attribute, value, factor, result, type] : cases) {
    // Put back after the case, or the changes would pile up from one case to the next.
    const int32_t before = owner.GetAttr(attribute);
    owner.SetAttr(attribute, value);
    EXPECT_NEAR(blow(result, type) / usual, factor, 0.02f) << attribute;
    owner.SetAttr(attribute, before);
  }

  // The ratio holds for one blow: the next Calc is three times as strong and uses it up, and the
  // one after it equals the usual blow exactly.
  attacker.body->SetLinkRatio(3);  // others have joined in, this time
  EXPECT_NEAR(blow(HitResult::Hit) / usual, 3, 0.02f);
  EXPECT_EQ(blow(HitResult::Hit), usual);
}

TEST(DamageCalc, WhatIsDrainedGoesToWhoStrikes) {
  TestGame game;
  Role &attacker = game.AddRole(), &defender = game.AddRole();
  for (Role* role : {&attacker, &defender}) role->body->SetHp(1000);
  // The hp of the Damage is what the attacker gains, so he goes from 1000 to 1050, while the value
  // is what the defender suffers.
  DamageCalc::Apply(attacker, defender, {.value = 100, .hp = 50});
  EXPECT_EQ(attacker.body->Hp(), 1050);
  EXPECT_LT(defender.body->Hp(), 1000);
}

TEST(DamageCalc, ABlowNeverHealsWhoItHits) {
  // Taking off 150 of 100 would leave minus a half of the blow. The value has to stop at 0, and so
  // has the drain, which would otherwise take hp from the attacker.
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

// With both at zero, a share of the attack in their sum would be 0 divided by 0; the result has to
// be a plain 0.
TEST(DamageCalc, ABlowWithoutForceAgainstNothingHurtsNobody) {
  TestGame game;
  Role &attacker = game.AddRole(), &defender = game.AddRole();
  attacker.SetAttr("atk", 0);
  defender.SetAttr("def", 0);
  EXPECT_EQ(DamageCalc::Calc(attacker, defender, HitResult::Hit).value, 0);
}

}  // namespace
