// Windows of the game over a small running one (test_game.h), on a screen (test_screen.h).
#pragma once

#include "framework/core/app.h"
#include "framework/sound/sound_system.h"
#include "tests/engine/ui/test_screen.h"
#include "tests/support/test_game.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

// Runs a small game on a test screen, with the sound and window systems added to it. The game
// member is built before the constructor's body runs, so the application is there when the systems
// are added. Open and Shows each run one frame of 0.01 seconds, Open after it shows the window and
// Shows before it looks.
class GameWindows : public engine::UiTest {
 protected:
  explicit GameWindows(const TestApp::Tables& tables = {}) : game(tables) {
    App::Instance()->AddSystem<SoundSystem>();
    App::Instance()->AddSystem<UISystem>();
  }

  UIWindow& Open(const std::string& name, const Value& parameter = {}) {
    UIWindow* window = App::UI()->Show(name, parameter);
    engine::MainLoop::RunFrame(0.01f);
    return *window;
  }
  bool Shows(const std::string& window) {
    engine::MainLoop::RunFrame(0.01f);
    return App::UI()->IsShowing(window);
  }

  TestGame game;
};
