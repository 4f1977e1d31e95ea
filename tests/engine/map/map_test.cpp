/*
 * Checks the grid that turns cells into places, the tile maps on it, their drawing and the fog of
 * war. Plain map tests use a scene with a grid on the parent and a tile map on its child; picture
 * tests paint into a draw list and read pixels back. Scene objects are built through
 * SceneObject::Create and are not deleted by the tests, which keep bare pointers to them.
 */
#include "engine/map/fog_of_war.h"
#include "engine/map/tile_map.h"
#include "engine/render/draw_list.h"
#include "tests/engine/render/painting_test.h"
#include "tests/engine/scene/test_scene.h"

namespace engine {

class MapTest : public SceneTest {
 protected:
  MapTest() {
    SceneObject* const level = SceneObject::Create("level");
    grid = level->Add<Grid>();
    map = SceneObject::Create("ground", level)->Add<TileMap>();
  }

  static Ref<Tile> MakeTile(const std::string& name) {
    const Ref<Tile> tile = Make<Tile>();
    tile->name = name;
    return tile;
  }

  Grid* grid;
  TileMap* map;
};

TEST_F(MapTest, CellsAndPlacesAgreeAlsoBelowZero) {
  grid->SetCellSize({0.5f, 0.25f});
  grid->Owner()->SetLocalScale({2, 2, 1});
  for (const Cell cell : {Cell{0, 0}, Cell{3, 7}, Cell{-1, -1}, Cell{-20, 5}}) {
    EXPECT_EQ(grid->CellAt(grid->CellCenterWorld(cell)), cell);
  }
  EXPECT_EQ(grid->CellCenterWorld({0, 0}), (Vec3{0.5f, 0.25f, 0}));
  // A cell measures 0.5 by 0.25 times the scale 2, so 1 by 0.5. Rounding toward zero would put
  // -0.01 into cell 0.
  EXPECT_EQ(grid->CellAt({-0.01f, 0.49f, 0}), (Cell{-1, 0}));
}

TEST_F(MapTest, FindsItsMapsByIndexAndName) {
  TileMap* const second = SceneObject::Create("roofs", grid->Owner())->Add<TileMap>();
  EXPECT_EQ(grid->Map(1), second);
  EXPECT_EQ(grid->Map("ground"), map);
  EXPECT_EQ(grid->Map(2), nullptr);
  EXPECT_EQ(grid->Map("sky"), nullptr);
}

TEST_F(MapTest, GrowsToTheCellsThatAreSetAndIsCutToItsSize) {
  const Ref<Tile> floor = MakeTile("floor");
  map->SetSize({5, 5});
  map->SetTile({2, 2}, floor);
  map->SetTile({-1, 6}, floor);
  // Columns now run from -1 to 4 and rows from 0 to 6, which makes 6 by 7.
  EXPECT_EQ(map->Origin(), (Cell{-1, 0}));
  EXPECT_EQ(map->Size(), (Cell{6, 7}));
  EXPECT_EQ(map->GetTile({2, 2}), floor);
  map->SetSize({3, 3});
  // The origin stays at -1, so three columns end at 1 and cell 2 falls away.
  EXPECT_EQ(map->GetTile({2, 2}), nullptr);
  EXPECT_EQ(map->GetTile({100, 100}), nullptr);
  map->SetTile({1 << 30, 1 << 30}, floor);  // a damaged level
  EXPECT_EQ(map->Size(), (Cell{3, 3}));
  EXPECT_EQ(errors.size(), 1u);
}

class MapPictureTest : public PaintingTest {
 protected:
  // Empties the scene before the base class is torn down.
  ~MapPictureTest() override { SceneManager::Clear(); }
};

// 100 pixels a unit, the world's origin in the bottom-left corner.
TEST_F(MapPictureTest, ShowsItsTilesInAFewBatches) {
  SceneObject* const level = SceneObject::Create("level");
  level->Add<Grid>();
  TileMap* const map = level->Add<TileMap>();
  const Ref<Tile> red = Make<Tile>(), blue = Make<Tile>();
  red->sprite = Svg(64, 64, R"(<rect width="64" height="64" fill="#f00"/>)");
  blue->sprite = Svg(64, 64, R"(<rect width="64" height="64" fill="#00f"/>)");
  for (int y = 0; y < 50; ++y) {
    for (int x = 0; x < 50; ++x) map->SetTile({x, y}, (x + y) % 2 ? red : blue);
  }
  map->SetTile({1, 1}, nullptr);
  level->SetLocalScale({0.333f, 0.333f, 1});

  list.PushTransform(Transform::Of({0, 0}, 0, {100, 100}), true);
  TileMap::DrawAll(list, {{0, 0}, {12.8f, 7.2f}});
  EXPECT_LE(list.Batches().size(), 2u);
  EXPECT_EQ(At(10, 10), kBlue);
  EXPECT_EQ(At(40, 10), kRed);
  EXPECT_EQ(At(50, 50), kBlack);
  for (int border = 1; border < 38; ++border) {
    // A tile is 33.3 pixels wide, so its edges fall between pixels, where a gap would show the
    // black ground.
    const int x = static_cast<int>(static_cast<float>(border) * 33.3f);
    for (int near = x - 1; near <= x + 1; ++near) EXPECT_NE(At(near, 100), kBlack) << near;
  }
}

TEST_F(MapPictureTest, FogLiftsAroundTheFigureAndStaysThinWhereItWas) {
  SceneObject* const figure = SceneObject::Create("figure");
  FogOfWar* const fog = SceneObject::Create("fog")->Add<FogOfWar>();
  EXPECT_EQ(fog->DarknessAt({0, 0}), 1);
  fog->SetTarget(figure);
  // The fog lifts at once here, whereas after a move the test runs a frame first.
  EXPECT_EQ(fog->DarknessAt({0, 0}), 0);
  EXPECT_EQ(fog->DarknessAt({fog->sight + 1, 0}), 1);

  figure->SetLocalPosition({20, 0, 0});
  MainLoop::RunFrame();
  EXPECT_EQ(fog->DarknessAt({20, 0}), 0);
  EXPECT_FLOAT_EQ(fog->DarknessAt({0, 0}), fog->thinFog);
  fog->SetTarget(nullptr);
  EXPECT_FLOAT_EQ(fog->DarknessAt({20, 0}), fog->thinFog);
  // Forgets what was seen, so thin fog turns into full darkness again.
  fog->Initialize();
  EXPECT_EQ(fog->DarknessAt({20, 0}), 1);
}

}  // namespace engine
