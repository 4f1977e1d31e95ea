/*
 * Checks the pictures that dungeons are drawn with, and the view that draws them. The first test
 * goes through the "map" table and looks up a fixed set of pictures for each entry's look. The
 * second shows a dungeon on a tile map, walks the player's figure one cell and then takes the view
 * down.
 */
#include "ui/screens/maps/dungeon_view.h"

#include <gtest/gtest.h>

#include <optional>

#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "game/maps/dungeon.h"
#include "game/maps/map_object.h"
#include "game/maps/map_system.h"
#include "tests/support/test_game.h"
#include "ui/screens/maps/dungeon_look.h"
#include "ui/screens/maps/map_figure.h"
#include "ui/screens/maps/tile_map.h"

namespace {

TEST(DungeonLook, EveryShippedLevelHasPicturesForAllItsCells) {
  TestGame game;
  for (const auto& [id, value] : *App::Config()->GetJson("map")) {
    const std::string name = value.As<JsonObject>()->Text("look");
    const DungeonLook look(name);
    for (const char* picture : {"floor-1", "way-1", "wall-1", "wall-3", "wall-4", "top-1", "door",
                                "gate", "up", "down", "edge-up", "shade-left"}) {
      EXPECT_TRUE(look.Find(picture)) << name << " " << picture;
    }
  }
}

// A ground to draw on, as the scene of the game has it.
engine::TileMap& AddGround() {
  engine::SceneObject* grid = engine::SceneObject::Create("grid");
  grid->Add<engine::Grid>();
  grid->Add<TilemapMgr>();
  return *engine::SceneObject::Create("dungeon", grid)->Add<engine::TileMap>();
}

TEST(DungeonView, ShowsFiguresWhereTheyStand) {
  TestGame game;
  engine::TileMap& ground = AddGround();
  game.Frames(1);
  Dungeon& dungeon = *Maps().Show("1");
  MapObject& player = *dungeon.FindPlayer();
  // Held in an optional so that the view can be ended in the middle of the test, while the ground
  // lives on to be examined.
  std::optional<DungeonView> view(dungeon);
  const Cell start = player.Pos();
  EXPECT_TRUE(ground.GetTile({start.x, start.y}));
  EXPECT_FALSE(ground.GetTile({0, 0}));
  EXPECT_EQ(static_cast<size_t>(ground.Owner()->ChildCount()), dungeon.Objects().Count());
  MapFigure* figure = DungeonView::Find(player);
  ASSERT_TRUE(figure);
  const auto isAt = [&](Cell cell) {
    return figure->Owner()->WorldPosition() == ground.GetGrid()->CellCenterWorld({cell.x, cell.y});
  };
  EXPECT_TRUE(isAt(start));

  std::vector<int> arrivals;
  const Cell next{start.x + 1, start.y};
  figure->MoveTo(next, [&arrivals] { arrivals.push_back(1); });
  // The second order comes while the figure is on its way, so it is dropped together with its
  // callback: only 1 arrives.
  figure->MoveTo(start, [&arrivals] { arrivals.push_back(2); });  // too early
  // The dungeon's own position changes on arrival, not when the move is ordered.
  EXPECT_EQ(player.Pos(), start);
  // The limit of 100 frames keeps a figure that never arrives from hanging the test.
  for (int frame = 0; frame < 100 && figure->IsMoving(); ++frame) game.Frames(1);
  EXPECT_EQ(arrivals, std::vector{1});
  EXPECT_EQ(player.Pos(), next);
  EXPECT_TRUE(isAt(next));

  view.reset();
  game.Frames(1);
  EXPECT_EQ(ground.Owner()->ChildCount(), 0);
  ground.Owner()->Parent()->Destroy();
}

}  // namespace
