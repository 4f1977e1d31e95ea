/*
 * Runs the scene's ground for dungeons and lays out the world map by cells. TilemapMgr reaches the
 * grid, eye and fog through its own object at each call and keeps no pointers to them; where one
 * is lacking, that step is left out. MapMgr keeps no list of its objects: the cell is written into
 * an object's name, and both FindObj and ObjPos rely on it. So mapSize must be set before the
 * first object is placed and stay the same afterwards.
 */
#include "ui/screens/maps/tile_map.h"

#include "engine/core/register_geometry.h"
#include "engine/map/fog_of_war.h"
#include "engine/scene/camera.h"
#include "framework/data/value_convert.h"

namespace {

const auto managerType = engine::Register<TilemapMgr, BaseScript>("TilemapMgr")
                             .Fields<&TilemapMgr::cover, &TilemapMgr::sight>();
const auto mapType = engine::Register<MapMgr, BaseScript>("MapMgr")
                         .Field("cellSize", &MapMgr::cellSize)
                         .Field("templates", &MapMgr::templates)
                         .Field("parents", &MapMgr::parents);

}  // namespace

// ---- the ground ----

engine::Grid* TilemapMgr::GetGrid() const { return Owner()->Get<engine::Grid>(); }

engine::TileMap* TilemapMgr::Ground() const { return GetGrid() ? GetGrid()->Map(0) : nullptr; }

void TilemapMgr::Follow(engine::SceneObject* figure) {
  if (auto* eye = Owner()->GetBelow<engine::Follow>(true)) eye->target = figure;
  if (auto* fog = Owner()->GetBelow<engine::FogOfWar>(true)) {
    fog->SetTarget(figure);
    // After the target is set, so that the fog starts anew around the new figure.
    fog->Initialize();
  }
}

bool TilemapMgr::IsLit(engine::Vec3 place) const {
  constexpr float kDim = 0.4f;
  const auto* fog = Owner()->GetBelow<engine::FogOfWar>(true);
  // Without fog everything is lit.
  return !fog || fog->DarknessAt({place.x, place.y}) < kDim;
}

void TilemapMgr::Active() {
  if (Ground() && Ground()->Size() == engine::Cell()) Owner()->SetActive(false);  // nothing to show
}
void TilemapMgr::Enter() {
  if (auto* eye = Owner()->GetBelow<engine::Camera>(true)) eye->SetSize(sight);
  if (cover) cover->SetActive(false);
}
void TilemapMgr::Exit() {
  if (cover) cover->SetActive(true);
}

// ---- the world map ----

std::string MapMgr::NameOf(engine::Cell cell) const {
  // Row by row: on a map 10 wide, cell (3, 2) is "23". Only an x from 0 to 9 gives a name of its
  // own; (13, 1) would be "23" too.
  return std::to_string(cell.x + cell.y * mapSize.x);
}

engine::Vec3 MapMgr::PosOf(engine::Cell cell) const {
  const engine::Cell middle{mapSize.x / 2, mapSize.y / 2};
  // The half moves from a cell's corner to its centre. With 10 columns the middle is 5, so columns
  // 4 and 5 lie half a cell to either side of 0.
  return {cellSize.x * (static_cast<float>(cell.x - middle.x) + 0.5f),
          cellSize.y * (static_cast<float>(cell.y - middle.y) + 0.5f), 0};
}

void MapMgr::SetObjPos(engine::SceneObject& object, engine::Cell cell) const {
  object.SetLocalPosition(PosOf(cell));
  object.SetName(NameOf(cell));
}

engine::Cell MapMgr::ObjPos(const engine::SceneObject& object) const {
  const int index = ValueConvert::ToInt(object.Name());
  // The way back from NameOf: 23 on a width of 10 gives (3, 2). The check keeps an unset map from
  // dividing by zero.
  return mapSize.x < 1 ? engine::Cell() : engine::Cell{index % mapSize.x, index / mapSize.x};
}

engine::SceneObject* MapMgr::ParentOf(size_t kind) const {
  if (parents.empty()) return nullptr;
  // Kinds without a parent of their own share the first one, and there FindObj can't tell them
  // apart.
  return parents[kind < parents.size() ? kind : 0].get();
}

engine::SceneObject* MapMgr::AddObj(engine::Cell cell, size_t kind) const {
  // An unknown kind or a lost template gives null, which callers have to expect.
  if (kind >= templates.size() || !templates[kind]) return nullptr;
  engine::SceneObject* object = templates[kind]->Copy(ParentOf(kind));
  object->SetActive(true);
  SetObjPos(*object, cell);
  return object;
}

engine::SceneObject* MapMgr::FindObj(engine::Cell cell, size_t kind) const {
  const engine::SceneObject* parent = ParentOf(kind);
  return parent ? parent->FindChild(NameOf(cell)) : nullptr;
}
