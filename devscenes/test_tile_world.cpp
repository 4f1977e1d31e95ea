// The valley on a grid, in a life that goes on below it, with some free ground to found places on.
#include "engine/core/register.h"
#include "framework/core/app.h"
#include "game/core/game_base.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/screens/maps/ui_world_map_tiles.h"

namespace {

class TestTileWorld : public engine::Script {
 protected:
  void OnStarted() override { StartTask(Run()); }

 private:
  static Task<> Run() {
    Task<> start = App::WaitStart();
    co_await start;
    GameBase& game = *GameBase::Running();
    if (game.Over()) {
      game.SetStartParam("", "1");
      game.StartGame();
    }
    UIWorldMapTiles::freeCells = {{5, 2}, {33, 10}, {45, 30}};
    App::UI()->Show("UIWorldMapTiles");
  }
};
const auto type = engine::Register<TestTileWorld, engine::Script>("TestTileWorld");

}  // namespace
