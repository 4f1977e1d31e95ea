// What it costs to walk over a large map: every frame shows another part of it, with its figure and
// the dark around.
#include "benchmarks/figures.h"
#include "benchmarks/screen.h"
#include "engine/map/fog_of_war.h"
#include "engine/map/tile_map.h"
#include "engine/scene/camera.h"
#include "framework/core/types.h"

using engine::Cell;
using engine::SceneObject;

namespace {

constexpr int kSize = 200;

std::vector<Ref<engine::Tile>> Tiles() {
  std::vector<Ref<engine::Tile>> tiles;
  for (const char* name : {"floor-1", "floor-2", "floor-5", "wall-1", "wall-4", "way-1"}) {
    tiles.push_back(Make<engine::Tile>());
    tiles.back()->sprite =
        engine::Sprite::Load("skin/dungeon/monastery/" + std::string(name) + ".svg");
  }
  return tiles;
}

void ScrollMap(benchmark::State& state) {
  Screen screen;
  SceneObject* ground = SceneObject::Create("ground");
  ground->Add<engine::Grid>()->SetCellSize({1.2f, 1.2f});
  auto* map = ground->Add<engine::TileMap>();
  map->SetSize({kSize, kSize});
  const std::vector<Ref<engine::Tile>> tiles = Tiles();
  for (int y = 0; y < kSize; ++y) {
    for (int x = 0; x < kSize; ++x) {
      // A fixed mixture, the same in each run: one cell to the right takes the next of the six
      // tiles, one cell up or down moves on by three. Cell 1, 1 has 10 % 6 = 4, which is "wall-4".
      map->SetTile({x, y}, tiles[static_cast<size_t>(x * 7 + y * 3) % tiles.size()]);
    }
  }
  SceneObject* eye = SceneObject::Create("eye");
  eye->Add<engine::Camera>()->SetSize(4);
  // The camera and the target of the fog are one object, so moving it changes the view and the fog
  // together.
  eye->Add<engine::FogOfWar>()->SetTarget(eye);
  float way = 10;
  for (auto _ : state) {
    // About 1050 frames lead from 10 to 220, then it starts again. The map is 200 cells of 1.2, so
    // 240 wide, and the eye stays within it.
    way = way > 220 ? 10 : way + 0.2f;
    eye->SetWorldPosition({way, way * 0.9f, 0});
    engine::MainLoop::RunFrame();
  }
  // Neither was made in the screen's layer. They go here, before the end of the function closes
  // the window.
  ground->Destroy();
  eye->Destroy();
}
BENCHMARK(ScrollMap)->Name("map_scroll")->Unit(benchmark::kMillisecond);

}  // namespace
