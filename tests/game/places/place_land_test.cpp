/*
 * Tests how limits, work and attacks change the land values of a place. Each test builds its own
 * TestGame, adds places and roles from JSON rows, calls the land and reads the values back. Where
 * chance plays a part, the checks use a range or a direction instead of one number.
 */
#include "game/places/place_land.h"

#include <gtest/gtest.h>

#include "game/log/news.h"
#include "game/places/place_people.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_command.h"
#include "tests/support/test_game.h"

TEST(PlaceLand, KeepsWithinItsLimits) {
  TestGame game;
  Place& place = game.AddPlace(R"({"durable_max":500,"food_speed_max":0,"support":990})");
  // The setters clamp instead of refusing: 900 is cut to the maximum of 500, a maximum of 0 leaves
  // no room for 30, and -20 is raised to 0.
  place.land->SetDurable(900);
  place.land->SetFoodS(30);
  place.land->SetSupport(-20);
  EXPECT_EQ(place.land->Durable(), 500);
  EXPECT_EQ(place.land->FoodS(), 0);
  EXPECT_EQ(place.land->Support(), 0);
}

TEST(PlaceLand, WorkCountsTheAbilitiesOfThoseWhoAreSent) {
  TestGame game;
  Place& place = game.AddPlace(R"({"support":100,"server":20})");
  Role& role = game.AddRole(R"({"wisdom":100})");

  place.land->Patrol({&role});
  EXPECT_GE(place.land->Support(), 100 + 16);  // a fifth of a hundred, and a factor of 0.8 to 1.3
  EXPECT_LE(place.land->Support(), 100 + 26);
  EXPECT_EQ(role.command->Type(), PlaceCmdType::Patrol);

  // The 15 soldiers come out of the 20 servers, which leaves 5.
  place.land->Conscript({&role}, 15);
  EXPECT_EQ(place.people->Soldier(), 15);
  EXPECT_EQ(place.people->Server(), 5);
}

TEST(PlaceLand, EachWorkAsksForItsAbility) {
  TestGame game;
  Place& place = game.AddPlace(R"({"durable_max":900,"money_speed_max":900,"food_speed_max":900})");
  const struct {
    const char* ability;
    void (PlaceLand::*work)(const RoleList&);
    int32_t (PlaceLand::*value)() const;
  } cases[] = {{"wisdom", &PlaceLand::Patrol, &PlaceLand::Support},
               {"politics", &PlaceLand::Commerce, &PlaceLand::MoneyS},
               {"politics", &PlaceLand::Farm, &PlaceLand::FoodS},
               {"cmd", &PlaceLand::Build, &PlaceLand::Durable}};
  for (const auto& [ability, work, value] : cases) {
    Role& role = game.AddRole(R"({"cmd":100,"force":100,"wisdom":100,"politics":100})");
    // The other three abilities stay at 100, so a work that drew on a wrong one would raise the
    // value above 0 here.
    role.SetAttr(ability, 0);
    ((*place.land).*work)({&role});
    EXPECT_EQ(((*place.land).*value)(), 0) << ability;
    role.SetAttr(ability, 100);
    ((*place.land).*work)({&role});
    EXPECT_GT(((*place.land).*value)(), 0) << ability;
  }
}

TEST(PlaceLand, AttackingFriendsCostsFame) {
  TestGame game;
  game.AddRow("global", "326", R"({"value":200})");  // the most that walls lose
  game.AddRow("global", "327", R"({"value":100})");  // and trust
  Place& place = game.AddPlace(R"({"type":1,"durable":500,"durable_max":500,"support":500})");
  Role &holder = game.AddRole(), &attacker = game.AddRole();
  game.AddForce(holder, R"({"place":"1"})");
  Force& force = game.AddForce(attacker, R"({"fame":500})");

  // At 100 the full loss applies, 200 for the walls and 100 for trust. Without a good relation to
  // the holder it costs no fame.
  place.land->TakeAttackDamage(100, force, EventLogKind::Log);
  EXPECT_EQ(place.land->Durable(), 300);
  EXPECT_EQ(place.land->Support(), 400);
  EXPECT_EQ(force.Fame(), 500);

  Relations().Get(attacker, holder).SetFeel(RelationRecord::bands.good);
  // A fifth of 200 is 40, so the walls go from 300 to 260.
  place.land->TakeAttackDamage(0, force, EventLogKind::Log);  // a fifth of the damage
  EXPECT_EQ(place.land->Durable(), 260);
  EXPECT_EQ(force.Fame(), 450);

  Relations().Get(attacker, holder).SetFeel(RelationRecord::bands.good2);
  place.land->TakeAttackDamage(0, force, EventLogKind::Log);
  // Another loss of 50 would leave exactly 400, so the strict comparison proves a higher price.
  EXPECT_LT(force.Fame(), 400);  // a close one costs more
}
