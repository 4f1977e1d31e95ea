// Digs a dungeon: a first room in the middle, then rooms and corridors out of the walls of what is
// there, and last the things that lie in them.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/world/path_finders.h"

class Saved;

class DungeonGenerator : public Object {
 public:
  enum Tile : int32_t {
    Unused,
    Floor,
    Corridor,
    Wall,
    ClosedDoor,
    OpenDoor,
    UpStairs,
    DownStairs,
    Object = 100  // and on: the template of what lies there, plus 100
  };
  enum class Area { Room, Door, Corridor };
  using Test = std::function<bool(int32_t tile)>;

  // Puts in what belongs there; false: it doesn't fit.
  std::function<bool(DungeonGenerator&)> isComplete;

  bool Generate(int32_t width, int32_t height, int32_t features);

  int32_t Width() const { return width_; }
  int32_t Height() const { return height_; }
  int32_t Get(Cell cell) const;  // Unused outside
  void Set(Cell cell, int32_t tile);

  // Into the first of the areas that has room for it: on plain floor, unless a test says where.
  bool PlaceObject(int32_t value, const std::vector<Area>& areas, const Test& test = {},
                   bool removeRoom = false);

  std::string Text() const;  // a picture of it, the top row first

  void Fields(Saved& saved);

 private:
  enum Direction { North, South, West, East };
  struct Rect {
    int32_t x = 0, y = 0, width = 0, height = 0;
  };

  size_t IndexOf(Cell cell) const;  // beyond all tiles: outside
  bool Build(int32_t features);
  bool CreateFeature();
  bool CreateFeatureAt(Cell wall, Direction direction);
  bool MakeRoom(Cell wall, Direction direction);
  bool MakeCorridor(Cell wall, Direction direction);
  bool PlaceRect(const Rect& rect, Tile tile);
  void CollectCells();
  bool PlaceInCells(std::vector<Cell>& cells, int32_t value, const Test& test);
  bool PlaceInRoom(int32_t value, const Test& test, bool removeRoom);
  bool PlaceInRect(const Rect& rect, int32_t value, const Test& test);

  int32_t width_ = 0, height_ = 0;
  std::vector<int32_t> tiles_;  // row by row from the bottom

  // not saved
  std::vector<Rect> rooms_, exits_;  // exits: walls from which it can grow
  std::vector<Cell> doors_, corridors_;
};
