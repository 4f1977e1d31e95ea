#include "ui/screens/home/start_windows.h"

#include "engine/audio/audio_source.h"
#include "engine/scene/scene_manager.h"
#include "framework/storage/data_system.h"
#include "tests/support/eventually.h"
#include "tests/support/game_windows.h"

namespace {

class StartWindows : public GameWindows {};

// As on a device that has lost its store, or got the game from another one.
TEST_F(StartWindows, ALifeIsNeverAskedForItsPace) {
  App::Data()->SetUserMode(-1);
  dynamic_cast<UIStart&>(Open("UIStart")).OnBtnStart();
  EXPECT_TRUE(Shows("UIGame"));
  EXPECT_FALSE(Shows("UIGameMode"));
}

// Else two pieces play at once in the first minute of the next life.
TEST_F(StartWindows, TheMusicOfALifesEndEndsWithItsPage) {
  const auto plays = [] { return !engine::SceneManager::FindAll<engine::AudioSource>().empty(); };
  EXPECT_TRUE(Eventually([] {
    engine::MainLoop::RunFrame();
    return App::Sound()->Prepared();
  }));
  UIWindow& page = Open("UIResult", "A life.");
  EXPECT_TRUE(plays());
  page.Hide();
  engine::MainLoop::RunFrames(30);
  EXPECT_FALSE(plays());
}

}  // namespace
