/*
 * Checks how experience becomes levels, what a new level does to health, and whose age ends the
 * game. The level table is replaced by a small one, so that the sums can be followed by hand.
 */
#include "game/roles/role_growth.h"

#include <gtest/gtest.h>

#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/talent_thing.h"
#include "tests/support/test_game.h"

namespace {
// Levels take 100, 150 and 200; there are four.
const TestApp::Tables kLevels{{"role_lv", R"({"1":{"hp":1000,"fp":10,"exp":100},
    "2":{"hp":1500,"fp":20,"exp":150},"3":{"hp":2000,"fp":30,"exp":200},
    "4":{"hp":3000,"fp":40,"exp":300}})"}};
}  // namespace

TEST(RoleGrowth, ExperienceTurnsIntoLevels) {
  const struct {
    int32_t gained, level, rest;
  } cases[] = {{99, 1, 99}, {100, 2, 0}, {300, 3, 50}, {5000, 4, 0}};
  // 300 pays 100 and 150 for two levels and leaves 50. 5000 reaches level 4 after 450, and there
  // the rest is dropped.
  for (const auto& [gained, level, rest] : cases) {
    TestGame game(kLevels);
    game.AddRow("global", "96", R"({"value":4})");
    Role& role = game.AddRole();
    role.exp->Add(gained);
    EXPECT_EQ(role.growth->Level(), level) << gained;
    EXPECT_EQ(role.exp->Count(), rest) << gained;
    role.Power();  // brings the new level's health
    EXPECT_EQ(role.body->HpMax(), role.body->LevelHp());
    EXPECT_EQ(role.body->Hp(), role.body->HpMax());
  }
}

TEST(RoleGrowth, ANewLevelHealsAndATalentBringsItSooner) {
  TestGame game(kLevels);
  Role &role = game.AddRole(), &gifted = game.AddRole();
  role.body->SetHp(1);
  role.exp->Add(100);
  EXPECT_EQ(role.body->Hp(), role.body->HpMax());

  // The talent has to be there before the experience, because the level is read straight after
  // Add. Without it 75 would fall short of the 100 in the table.
  gifted.things->FindOrAddTalent("8202")->SetValue(250);
  gifted.exp->Add(75);
  EXPECT_EQ(gifted.growth->Level(), 2);
}

TEST(RoleGrowth, OnlyThePlayerDiesOfAge) {
  TestGame game;
  Role& other = game.AddRole(R"({"age":70,"life":80})");
  game->StartGame();
  other.growth->SetAge(80);
  game.Frames(2);
  EXPECT_TRUE(game->Started());

  // With life equal to age the player's time is up, and two frames later the game has stopped.
  game.Player().growth->SetLife(game.Player().growth->Age());
  game.Frames(2);
  EXPECT_FALSE(game->Started());
}
