// What the windows of a life cost in a world of some hundred people, drawn as players see them.
#include <chrono>
#include <thread>
#include <vector>

#include "benchmarks/figures.h"
#include "benchmarks/screen.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/sound/sound_system.h"
#include "game/core/player.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "tests/support/shipped_game.h"
#include "ui/framework/windows/ui_system.h"

namespace {

using engine::MainLoop;

// A game that has gone on for a while, with its main window open.
class Life {
 public:
  Life() {
    App::Instance()->AddSystem<SoundSystem>();
    App::Instance()->AddSystem<UISystem>();
    for (int round = 0; round < 10; ++round) game_.PlayRound();
    Role& player = Player::Get();
    for (const char* id : {"2001", "2003", "2011", "2021", "3001", "3003", "1101", "1103"}) {
      for (int i = 0; i < 8; ++i) player.things->Add(id);
    }
    App::UI()->Show("UIGame");
    MainLoop::RunFrames(30);
  }

  // Until it has been drawn: the show and its first two frames. The first time, which also makes it
  // from its template, counts as one of nine.
  double Open(const char* window) {
    std::vector<double> times;
    for (int i = 0; i < 9; ++i) {
      times.push_back(MillisecondsOf([window] {
        App::UI()->Show(window);
        MainLoop::RunFrames(2);
      }));
      App::UI()->Hide(window);
      MainLoop::RunFrames(20);
    }
    return Median(times);
  }

  // All of the home page, as after a round.
  double RefreshHome() {
    std::vector<double> times;
    for (int i = 0; i < 21; ++i) {
      AppUtil::EmitEvent("next_round");
      times.push_back(MillisecondsOf([] { MainLoop::RunFrame(); }));
      MainLoop::RunFrames(3);
    }
    return Median(times);
  }

  // From the press to the news of the round, at the pace of a real window.
  double PlayRound() {
    std::vector<double> times;
    for (int i = 0; i < 15; ++i) {
      game_.SparePlayer();
      times.push_back(MillisecondsOf([this] {
        App::UI()->Show("UIUpdateRound", Game().PlaceId());
        while (App::UI()->IsShowing("UIUpdateRound")) RunFrameInTime();
        RunFrameInTime();
      }));
      MainLoop::RunFrames(30);
    }
    return Median(times);
  }

 private:
  void RunFrameInTime() {
    const auto end = std::chrono::steady_clock::now() +
                     std::chrono::microseconds(1'000'000 / MainLoop::FrameRate());
    game_.Frame();
    std::this_thread::sleep_until(end);
  }

  Screen screen_;
  ShippedGame game_;
};

}  // namespace

FIGURE(round_seen, "ms") { return Life().PlayRound(); }
FIGURE(window_home, "ms") { return Life().RefreshHome(); }
FIGURE(window_role, "ms") { return Life().Open("UIRole"); }
FIGURE(window_bag, "ms") { return Life().Open("UIBag"); }
