/*
 * Checks what one skill gains when it absorbs another: half of what the other's levels cost goes
 * into new levels, and its stars come back as copies. Absorb resets the given skill and pays what
 * is left over to the player, so money and mind are emptied beforehand.
 */
#include "game/things/skill_absorption.h"

#include <gtest/gtest.h>

#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"
#include "tests/support/test_game.h"

namespace {

// Each level costs 100 coin and 10 mind.
constexpr const char* kSkill =
    R"({"type":1,"level":1,"param2":"m 100 0 1;i 10 0 1","param3":"40;10;4"})";

SkillRecord& Learn(TestGame& game, const char* id, int32_t level, int32_t star) {
  game.AddRow("thing", id, kSkill);
  // The cast is to a reference, so a row that made anything but a skill would throw here.
  auto& skill = dynamic_cast<SkillRecord&>(*game.Player().things->Add(id));
  skill.SetStar(star);
  skill.SetLevel(level);
  return skill;
}

}  // namespace

TEST(SkillAbsorption, HalfOfWhatWasPaidRaisesTheOther) {
  TestGame game;
  SkillRecord &kept = Learn(game, "1900", 0, 0), &given = Learn(game, "1901", 7, 0);
  // The sums below rest on this price: seven levels are 700 coin, and half of that is 350.
  ASSERT_EQ(given.MoneyCostAt(3, 1), 100);
  game.Player().money->SetCount(0);
  game.Player().mind->SetTotal(0);
  const auto factor = static_cast<double>(kept.MoneyCost()) / 100;  // the wise learn for less

  const SkillAbsorption::Worth left = SkillAbsorption::Absorb(kept, {&given});

  // 350 coin: a level has to leave something.
  const auto levels = static_cast<int32_t>(349 / (100 * factor));
  // At a factor of 1 that makes three levels with 50 coin left. At 0.5 the seventh level would use
  // up all 350, so it stops at six and again leaves 50.
  EXPECT_EQ(kept.Level(), levels);
  EXPECT_EQ(given.Level(), 0);
  EXPECT_EQ(left.money, 350 - levels * kept.MoneyCost());
  EXPECT_EQ(game.Player().money->Count(), left.money);
  EXPECT_EQ(game.Player().mind->Total(), left.mind);
}

TEST(SkillAbsorption, StarsComeBackAsCopies) {
  TestGame game;
  SkillRecord &kept = Learn(game, "1900", 0, 0), &given = Learn(game, "1901", 0, 6);
  int32_t practice = 0;
  for (int32_t star = 1; star <= 6; ++star) {
    // A star counts for at least one copy, even where its factor is lower.
    practice += std::max(1, UpgradableThing::StarCostFactor(star));
  }
  EXPECT_EQ(SkillAbsorption::Of(given).star, practice);

  SkillAbsorption::Absorb(kept, {&given});

  EXPECT_EQ(given.Star(), 0);
  // The skill itself plus as many whole copies as the practice pays for; the division drops the
  // rest.
  EXPECT_EQ(given.Count(), 1 + practice / given.QualityStarCost());
  // The given skill had no levels, so there is nothing to raise the other with.
  EXPECT_EQ(kept.Level(), 0);
}
