/*
 * Runs a GuideSystem against a test game and checks which step it resumes, speaks of, puts off or
 * passes. The stored step and GuideStart both go through App::Data(), so each test creates the
 * guide first, stores a step, and then reads back the stored step or the guide's current one.
 */
#include "game/log/guide_step.h"

#include <gtest/gtest.h>

#include "framework/storage/data_system.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "tests/support/test_game.h"

namespace {

const TestApp::Tables tables{{"guide",
                              R"({"1":{"trigger":1},"105":{"trigger":0},"201":{"trigger":1},)"
                              R"("301":{"trigger":1,"next":302,"auto":1},"302":{"next":401}})"}};

TEST(GuideStep, OnlySomeStepsAreTakenUpAgain) {
  const TestGame game(tables);
  engine::SceneObject::Create("guide")->Add<GuideSystem>();
  // 105 has trigger 0, so the next row with trigger 1, which is 201, is resumed instead. 50 and
  // 150 have no rows: the first moves on to 201 too, the second stays.
  const struct {
    int32_t stored, resumed;
  } cases[] = {{1, 1}, {105, 201}, {201, 201}, {50, 201}, {150, 150}};
  for (const auto& [stored, resumed] : cases) {
    App::Data()->SetGuideStep(stored);
    DataSystem::hooks.guide.init();
    EXPECT_EQ(App::Data()->GuideStep(), resumed) << stored;
  }
}

// The roof over his people is spoken of until he has one, and never to who serves.
TEST(GuideStep, SpeaksOfPlacesToWhomeverLeads) {
  TestGame game;
  engine::SceneObject::Create("guide")->Add<GuideSystem>();
  App::Data()->SetGuideStep(401);
  Force& served = game.AddForce(game.AddRole());
  // The force has a place, but another role leads it, so this roof must not count as the player's.
  served.places->Join(game.AddPlace());
  served.members->Join(game.Player());
  App::Data()->GuideStart(401);
  EXPECT_EQ(App::Data()->GuideStep(), 401);

  served.members->Leave(game.Player(), true);
  game.AddForce(game.Player()).places->Join(game.AddPlace());
  App::Data()->GuideStart(401);
  EXPECT_EQ(App::Data()->GuideStep(), 402);
}

TEST(GuideStep, SpeaksOfGearAndOfManyPeopleOnlyWhenThereAreSome) {
  TestGame game;
  const auto* guide = engine::SceneObject::Create("guide")->Add<GuideSystem>();
  // True only if the guide ends up on the very step asked for; a step that is put off or passed
  // gives false.
  const auto speaksOf = [guide](int32_t step) {
    App::Data()->SetGuideStep(step);
    App::Data()->GuideStart(step);
    return guide->FindCurrent() && guide->FindCurrent()->tid == std::to_string(step);
  };
  EXPECT_FALSE(speaksOf(201));
  game.Player().things->Add("2001");
  EXPECT_TRUE(speaksOf(201));

  Force& own = game.AddForce(game.Player());
  EXPECT_FALSE(speaksOf(401));
  for (int i = 0; i < 20; ++i) own.members->AddWanderer(game.AddRole());
  EXPECT_TRUE(speaksOf(401));
}

TEST(GuideStep, WaitsForWhatItIsAboutAndBringsTheNext) {
  TestGame game(tables);
  const auto* guide = engine::SceneObject::Create("guide")->Add<GuideSystem>();
  App::Data()->SetGuideStep(301);
  // One short of the 50'000 with which step 301 can begin.
  game.Player().money->SetCount(49'999);
  App::Data()->GuideStart(301);
  EXPECT_EQ(guide->FindCurrent(), nullptr);

  game.Player().money->SetCount(50'000);
  App::Data()->GuideStart(301);
  ASSERT_NE(guide->FindCurrent(), nullptr);
  App::Data()->GuideEnd(301);
  // Row 301 names 302 as next and has auto 1, so ending it starts 302 without another GuideStart.
  EXPECT_EQ(guide->FindCurrent()->tid, "302");
  EXPECT_EQ(App::Data()->GuideStep(), 302);
}

}  // namespace
