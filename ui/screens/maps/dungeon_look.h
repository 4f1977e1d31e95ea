// What a dungeon's cells look like: the pictures of its look, chosen by what a cell is and by what
// it borders on. Common ones stand for most cells, rare ones surprise.
#pragma once

#include <map>
#include <string>

#include "engine/map/tile_map.h"
#include "engine/render/sprite.h"
#include "framework/core/types.h"
#include "game/world/path_finders.h"

class DungeonGenerator;

class DungeonLook {
 public:
  explicit DungeonLook(const std::string& name);  // of a folder below skin/dungeon

  // On the first map of the grid the cells, on the others the edges and shadows of walls: those
  // towards the upper, the left and the right neighbour.
  void Paint(const DungeonGenerator& cells, engine::Grid& grid);

  // Pictures of the look, "wall-2", and those that all looks share. Null: there is none.
  Ref<engine::Sprite> Find(const std::string& picture) const;

 private:
  std::string PictureOf(const DungeonGenerator& cells, Cell cell) const;
  std::string Varied(const std::string& name, Cell cell) const;
  Ref<engine::Tile> TileOf(const std::string& picture);

  engine::SpriteAtlas* own_;
  engine::SpriteAtlas* shared_;
  std::map<std::string, Ref<engine::Tile>> tiles_;
};
