/*
 * Drives a minimal game through start, end, stop, restart and score changes and checks the order
 * in which its own hooks and the application's events are heard. Both write into one string, so a
 * single comparison covers how they interleave. The fixture puts its callbacks on before each test
 * and takes the same ones off afterwards.
 */
#include "game/core/game_base.h"

#include <gtest/gtest.h>

#include "engine/core/time.h"
#include "engine/scene/main_loop.h"
#include "tests/support/test_app.h"

namespace {

// Announces its hooks between the events.
class LoudGame : public GameBase {
 public:
  std::string heard;

 protected:
  void OnGameStart() override { heard += "start "; }
  void OnGameOver(const std::string& reason) override { heard += "over:" + reason + " "; }
  void OnGameStop() override { heard += "stop "; }
};

class GameBaseTest : public testing::Test {
 protected:
  GameBaseTest() : game(engine::SceneObject::Create("game")->Add<LoudGame>()) {
    for (const auto& [name, cb] : events) AppUtil::OnEvent(name, cb);
  }
  ~GameBaseTest() override {
    // The callbacks hold this, so they have to come off before the fixture is gone.
    for (const auto& [name, cb] : events) AppUtil::OffEvent(name, cb);
    game->Owner()->Destroy();
  }
  EventCallback Hear(const std::string& name) {
    return [this, name](const Args& args) {
      game->heard += name + (args.empty() ? "" : ":" + engine::ToText(args[0])) + " ";
    };
  }

  const TestApp app;
  LoudGame* game;
  std::vector<std::pair<std::string, EventCallback>> events{
      {"game_start", Hear("game_start")},         {"game_stop", Hear("game_stop")},
      {"game_reset", Hear("game_reset")},         {"game_over", Hear("game_over")},
      {"game_score_set", Hear("game_score_set")}, {"game_score_add", Hear("game_score_add")}};
};

TEST_F(GameBaseTest, AGameIsOverAFrameBeforeItStops) {
  game->SetStartParam("3", "1");
  game->StartGame();
  EXPECT_EQ(game->Id() + game->Mode(), "31");
  game->GameOver("age");
  // The game is already over, so this second reason is not heard.
  game->GameOver("fight");
  EXPECT_EQ(game->heard, "start game_start over:age game_over:age ");
  game->heard.clear();
  engine::MainLoop::RunFrame();
  game->RestartGame();
  // The frame and the restart together bring one stop, not two, and the score is back at 0 before
  // the reset is told.
  EXPECT_EQ(game->heard, "stop game_stop game_score_set:0 game_reset start game_start ");
}

TEST_F(GameBaseTest, PointsAreToldBeforeTheScore) {
  game->SetCurScore(10);
  game->AddCurScore(5);
  EXPECT_EQ(game->heard, "game_score_set:10 game_score_add:5 game_score_set:15 ");
}

TEST_F(GameBaseTest, APauseStopsGameTimeOnly) {
  game->PauseGame(true);
  EXPECT_EQ(engine::Time::Scale(), 0);
  game->PauseGame(false);
  EXPECT_EQ(engine::Time::Scale(), 1);
}

}  // namespace
