/*
 * Checks the mind a role can spend: it is drawn from his power, goes down by what is spent, and is
 * held by standing appointments until they are cancelled.
 */
#include "game/roles/role_mind.h"

#include <gtest/gtest.h>

#include "framework/data/game_config.h"
#include "game/roles/role_appoints.h"
#include "tests/support/test_game.h"

namespace {
constexpr const char* kArmed = R"({"thing":"+1002-1-5;+2003"})";
}

TEST(RoleMind, IsDrawnOnceARound) {
  TestGame game;
  Role& role = game.AddRole(kArmed);
  const int64_t power = role.Power();
  ASSERT_GT(power, 10);
  const int64_t mind = role.mind->Total();
  // The draw lies between one and a half and two and a half times the power, so 150 to 250 for a
  // power of 100.
  EXPECT_GE(mind, power * 3 / 2);
  EXPECT_LE(mind, power * 5 / 2);
  EXPECT_EQ(role.mind->Total(), mind);

  // The loop goes down to 0 on purpose: an empty mind must not be taken for one that hasn't been
  // drawn yet.
  for (int64_t left = mind; left > 0; --left) {  // whatever is spent, none of it comes back
    role.mind->Sub(1);
    ASSERT_EQ(role.mind->Total(), left - 1);
  }
}

TEST(RoleMind, AStandingAppointmentBindsIt) {
  TestGame game;
  Role &role = game.AddRole(kArmed), &other = game.AddRole();
  constexpr int32_t standing = AppointRecord::kStanding;
  const int64_t mind = 10 * int64_t{other.Power()};
  role.mind->SetTotal(mind);

  // Make answers with an empty text when it succeeds and with the reason when it refuses.
  EXPECT_EQ(role.appoints->Make(other, 12), "");  // a dated one costs nothing
  EXPECT_EQ(role.mind->Total(), mind);
  EXPECT_EQ(role.appoints->Make(other, standing), "");
  EXPECT_EQ(role.mind->Total(), mind - other.Power());
  EXPECT_EQ(role.appoints->Make(other, standing), GameConfig::Text(2011));

  role.appoints->Cancel(other, standing);
  EXPECT_EQ(role.mind->Total(), mind);

  role.mind->SetTotal(0);
  EXPECT_EQ(role.appoints->Make(other, standing), GameConfig::Text(2010));
}
