// Digs a dungeon and shows its ground plan; beside it a map of five by five cells with one tile.
#include "engine/core/register.h"
#include "engine/map/tile_map.h"
#include "framework/core/app_util.h"
#include "framework/core/base_script.h"
#include "game/maps/dungeon_generator.h"

namespace {

// A null sprite still gives a tile, only with an empty name, so the places of the tiles in a list
// built from sprites don't shift.
Ref<engine::Tile> MakeTile(const Ref<engine::Sprite>& sprite) {
  const Ref<engine::Tile> tile = Make<engine::Tile>();
  tile->sprite = sprite;
  tile->name = sprite ? sprite->Name() : "";
  return tile;
}

class TestMap : public BaseScript {
 public:
  Weak<engine::TileMap> tilemap;
  std::vector<Ref<engine::Sprite>> tiles;  // by the value of a cell

  // Cells turn into tiles by position: a cell with the value 2 gets the third sprite of `tiles`.
  // The list must reach up to the highest value that the generator leaves in a cell, since at()
  // throws for one that has no entry.
  void Init() override {
    BaseScript::Init();
    constexpr int kSize = 20, kFeatures = 10;
    AppUtil::StartWatch("");
    const bool isMade = dungeon_->Generate(kSize, kSize, kFeatures);
    Log::Info(
        AppUtil::Format("create dungeon: {0} in {1} ms.", {isMade, AppUtil::StopWatch("", true)}));
    // Leaves before the tilemap is touched, so after a failure it keeps what it had.
    if (!isMade) return;
    Log::Info(dungeon_->Text());
    std::vector<Ref<engine::Tile>> kinds;
    // One tile is made for each sprite, and cells of the same value share it.
    for (const Ref<engine::Sprite>& sprite : tiles) kinds.push_back(MakeTile(sprite));
    tilemap->SetSize({kSize, kSize});
    for (int y = 0; y < kSize; ++y) {
      for (int x = 0; x < kSize; ++x) {
        tilemap->SetTile({x, y}, kinds.at(static_cast<size_t>(dungeon_->Get({x, y}))));
      }
    }
  }

 private:
  Ref<DungeonGenerator> dungeon_ = Make<DungeonGenerator>();
};
const auto mapType =
    engine::Register<TestMap, BaseScript>("TestMap").Fields<&TestMap::tilemap, &TestMap::tiles>();

class test : public engine::Script {
 public:
  Weak<engine::TileMap> tilemap;
  Ref<engine::Sprite> tile;

 protected:
  void OnStarted() override {
    tilemap->ClearTiles();
    tilemap->SetSize({5, 5});
    tilemap->SetTile({0, 0}, MakeTile(tile));
    tilemap->RefreshTile({0, 0});
    const engine::Cell size = tilemap->Size();
    Log::Info("size:" + AppUtil::Format("({0}, {1}, 1)", {size.x, size.y}));
    // The name is read back through the map, so the log shows what the cell holds and not merely
    // what was passed in.
    Log::Info("tile:" + tilemap->GetTile({0, 0})->name);
  }
};
const auto testType =
    engine::Register<test, engine::Script>("test").Fields<&test::tilemap, &test::tile>();

}  // namespace
