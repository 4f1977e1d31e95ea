/*
 * Two managers place things by cell. TilemapMgr paints the ground by the index of a tile, and
 * MapMgr puts copies of templates on the world map. MapMgr keeps no list of them: an object's name
 * holds its cell, and FindObj and ObjPos rely on that.
 */
#include "game/maps/tile_map.h"

#include "engine/core/register_geometry.h"
#include "framework/data/value_convert.h"

namespace {

const auto managerType =
    engine::Register<TilemapMgr, BaseScript>("TilemapMgr").Field("tiles", &TilemapMgr::tiles);
const auto mapType = engine::Register<MapMgr, BaseScript>("MapMgr")
                         .Field("cellSize", &MapMgr::cellSize)
                         .Field("templates", &MapMgr::templates)
                         .Field("parents", &MapMgr::parents);

}  // namespace

// ---- the ground ----

engine::Grid* TilemapMgr::GetGrid() const { return Owner()->Get<engine::Grid>(); }

engine::TileMap* TilemapMgr::Ground() const { return GetGrid() ? GetGrid()->Map(0) : nullptr; }

void TilemapMgr::SetTile(engine::Cell cell, size_t tile) {
  if (Ground()) Ground()->SetTile(cell, tile < tiles.size() ? tiles[tile] : nullptr);
}

// ---- the world map ----

std::string MapMgr::NameOf(engine::Cell cell) const {
  // On a map 10 wide, {3, 2} becomes "23". If mapSize.x changes later, objects already placed are
  // no longer found under their cells.
  return std::to_string(cell.x + cell.y * mapSize.x);
}

engine::Vec3 MapMgr::PosOf(engine::Cell cell) const {
  // The map is centred on the origin: with 10 columns, column 5 lies half a cell to the right of
  // it and column 4 half a cell to the left.
  const engine::Cell middle{mapSize.x / 2, mapSize.y / 2};
  return {cellSize.x * (static_cast<float>(cell.x - middle.x) + 0.5f),
          cellSize.y * (static_cast<float>(cell.y - middle.y) + 0.5f), 0};
}

void MapMgr::SetObjPos(engine::SceneObject& object, engine::Cell cell) const {
  object.SetLocalPosition(PosOf(cell));
  object.SetName(NameOf(cell));
}

engine::Cell MapMgr::ObjPos(const engine::SceneObject& object) const {
  const int index = ValueConvert::ToInt(object.Name());
  // The reverse of NameOf: "23" gives {3, 2} again.
  return mapSize.x < 1 ? engine::Cell() : engine::Cell{index % mapSize.x, index / mapSize.x};
}

engine::SceneObject* MapMgr::ParentOf(size_t kind) const {
  if (parents.empty()) return nullptr;
  // Kinds without a parent of their own share the first one, where FindObj can't tell them apart,
  // as it goes by name alone.
  return parents[kind < parents.size() ? kind : 0].get();
}

engine::SceneObject* MapMgr::AddObj(engine::Cell cell, size_t kind) const {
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
