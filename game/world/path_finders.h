// Two searches for a way: over the roads between places, and over the cells of a dungeon.
#pragma once

#include <vector>

#include "engine/map/cell.h"

using engine::Cell;

// Numbered places and the roads between them.
class IWorldGraph {
 public:
  struct Road {
    int to = 0;
    float distance = 0;
  };

  virtual ~IWorldGraph() = default;
  virtual const std::vector<Road>& RoadsFrom(int place) const = 0;
};

class WorldPathFinder {
 public:
  explicit WorldPathFinder(const IWorldGraph& graph) : graph_(graph) {}

  // From the first to the last place, both included; empty: no way leads there.
  std::vector<int> FindPath(int from, int to) const;

 private:
  const IWorldGraph& graph_;
};

// The cells of a map, and where one can go from each.
class IMapStep {
 public:
  virtual ~IMapStep() = default;
  virtual Cell MapSize() const = 0;  // width and height
  virtual void AddWalkable(Cell from, std::vector<Cell>& neighbours) const = 0;
};

class GridPathFinder {
 public:
  explicit GridPathFinder(const IMapStep& map) : map_(map) {}

  // The cells after the first one, up to the last; empty: no way leads there.
  std::vector<Cell> FindPath(Cell from, Cell to);

 private:
  const IMapStep& map_;
  std::vector<int> cameFrom_;
};
