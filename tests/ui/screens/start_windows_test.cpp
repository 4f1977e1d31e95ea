#include "framework/storage/data_system.h"
#include "tests/support/game_windows.h"
#include "ui/screens/home/start_windows.h"

namespace {

class StartWindows : public GameWindows {};

// As on a device that has lost its store, or got the game from another one.
TEST_F(StartWindows, ALifeIsNeverAskedForItsPace) {
  App::Data()->SetUserMode(-1);
  dynamic_cast<UIStart&>(Open("UIStart")).OnBtnStart();
  EXPECT_TRUE(Shows("UIGame"));
  EXPECT_FALSE(Shows("UIGameMode"));
}

}  // namespace
