// Cells on the plane: a level's ground plan. Row 0 is at the bottom, y grows upwards.
#pragma once

#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/map/cell.h"
#include "engine/scene/script.h"

namespace engine {

class TileMap;

// From a cell to its neighbours: 0 down, 1 right, 2 up, 3 left.
inline constexpr Cell Steps[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};

// The tile maps below it share its cells. The corner of cell (0, 0) is where the object is.
class Grid : public Script {
 public:
  Vec2 CellSize() const { return cellSize_; }  // in local units
  void SetCellSize(Vec2 size);

  Vec3 CellCenterLocal(Cell cell) const;
  Vec3 CellCenterWorld(Cell cell) const;
  Cell CellAt(Vec3 world) const;

  // In hierarchy order; null for what there is not.
  std::vector<TileMap*> Maps() const;
  TileMap* Map(int index) const;
  TileMap* Map(std::string_view name) const;

 private:
  Vec2 cellSize_{1, 1};
};

}  // namespace engine
