// The ground on which levels are drawn, and the cells by which the world map is laid out.
#pragma once

#include <vector>

#include "engine/core/geometry.h"
#include "engine/map/tile_map.h"
#include "framework/core/base_script.h"

// Sits on the scene's grid, with all that belongs to a dungeon below it: the maps of its cells, the
// figures on the first of them, the eye through which they are seen, and the dark. Active while a
// dungeon shows.
class TilemapMgr : public SingletonScript<TilemapMgr> {
 public:
  Weak<engine::SceneObject> cover;  // lies over it while none shows
  float sight = 3.6f;               // half the height of what is seen, in world units

  engine::Grid* GetGrid() const;
  engine::TileMap* Ground() const;  // null: the scene has none

  // The eye goes with a figure, and the dark lifts around it. What was seen before is forgotten.
  // Null: it rests.
  void Follow(engine::SceneObject* figure);
  bool IsLit(engine::Vec3 place) const;

  void Active() override;
  void Enter() override;
  void Exit() override;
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
