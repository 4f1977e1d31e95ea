// The ground on which levels are drawn, and the cells by which the world map is laid out.
#pragma once

#include <vector>

#include "engine/core/geometry.h"
#include "engine/map/tile_map.h"
#include "framework/core/base_script.h"

// Sits on the scene's grid. Its first tile map shows dungeons; their figures lie below it.
class TilemapMgr : public SingletonScript<TilemapMgr> {
 public:
  std::vector<Ref<engine::Tile>> tiles;  // by the values of DungeonGenerator::Tile

  engine::Grid* GetGrid() const;
  engine::TileMap* Ground() const;  // null: the scene has none
  void SetTile(engine::Cell cell, size_t tile);
};

// Lays objects out by cells, and finds them again by their names.
class MapMgr : public BaseScript {
 public:
  engine::Cell mapSize;
  engine::Vec2 cellSize;
  std::vector<Weak<engine::SceneObject>> templates, parents;  // by kind

  engine::Vec3 PosOf(engine::Cell cell) const;  // 0 is the middle of the map
  void SetObjPos(engine::SceneObject& object, engine::Cell cell) const;
  engine::Cell ObjPos(const engine::SceneObject& object) const;
  engine::SceneObject* AddObj(engine::Cell cell, size_t kind) const;
  engine::SceneObject* FindObj(engine::Cell cell, size_t kind) const;

 private:
  std::string NameOf(engine::Cell cell) const;
  engine::SceneObject* ParentOf(size_t kind) const;
};
