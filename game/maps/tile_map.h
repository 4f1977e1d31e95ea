// The ground on which levels are drawn, and the cells by which the world map is laid out.
#pragma once

#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/map/tile_map.h"
#include "framework/core/base_script.h"

// The tile maps of the scene. The first one shows dungeons.
class TilemapMgr : public SingletonScript<TilemapMgr> {
 public:
  Weak<engine::Grid> grid;                      // taken from this object when none is set
  std::vector<Weak<engine::TileMap>> tilemaps;  // likewise those below it
  std::vector<Ref<engine::Tile>> tiles;         // by the values of DungeonGenerator::Tile

  engine::TileMap* Tilemap(size_t index) const;  // null: there is none
  engine::TileMap* Tilemap(std::string_view name) const;
  int32_t TilemapIndex(std::string_view name) const;  // -1: there is none
  void SetTile(engine::Cell cell, size_t tile, size_t tilemap = 0);

  engine::Vec3 CellCenterWorld(engine::Cell cell) const;
  engine::Vec3 CellCenterLocal(engine::Cell cell) const;
  engine::Cell CellAt(engine::Vec3 position) const;

  void Init() override;
};

// Lays objects out by cells, and finds them again by their names.
class MapMgr : public BaseScript {
 public:
  engine::Cell mapSize;
  engine::Vec2 cellSize;
  std::vector<Weak<engine::SceneObject>> templates, parents;  // by kind

  engine::Vec3 PosOf(engine::Cell cell) const;  // the middle of the map is 0
  void SetObjPos(engine::SceneObject& object, engine::Cell cell) const;
  engine::Cell ObjPos(const engine::SceneObject& object) const;
  engine::SceneObject* AddObj(engine::Cell cell, size_t kind) const;
  engine::SceneObject* FindObj(engine::Cell cell, size_t kind) const;

 private:
  engine::SceneObject* ParentOf(size_t kind) const;
};
