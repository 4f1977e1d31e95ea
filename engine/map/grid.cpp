/*
 * Converts between cells and positions, and finds the tile maps that share the grid.
 */
#include "engine/map/grid.h"

#include "engine/core/numbers.h"
#include "engine/core/register_geometry.h"
#include "engine/map/tile_map.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"

namespace engine {

static const auto type =
    Register<Grid, Script>("Grid").Property("cellSize", &Grid::CellSize, &Grid::SetCellSize);

void Grid::SetCellSize(Vec2 size) {
  cellSize_ = size;
  MainLoop::Redraw();
}

Vec3 Grid::CellCenterLocal(Cell cell) const {
  return {(static_cast<float>(cell.x) + 0.5f) * cellSize_.x,
          (static_cast<float>(cell.y) + 0.5f) * cellSize_.y, 0};
}

Vec3 Grid::CellCenterWorld(Cell cell) const { return Owner()->ToWorld(CellCenterLocal(cell)); }

Cell Grid::CellAt(Vec3 world) const {
  const Vec3 from = world - Owner()->WorldPosition();
  const Vec3 scale = Owner()->WorldScale();
  // Rounding down rather than towards zero puts a point just left of the object in column -1. At
  // scale 2 and cell size 1, a point 5 to the right is at 2.5, so in column 2.
  return {Floor(from.x / (scale.x * cellSize_.x)), Floor(from.y / (scale.y * cellSize_.y))};
}

std::vector<TileMap*> Grid::Maps() const { return Owner()->GetAll<TileMap>(true); }

TileMap* Grid::Map(int index) const {
  // The list is gathered anew on each call, so a loop over many indices does better with Maps().
  const std::vector<TileMap*> maps = Maps();
  return index >= 0 && index < static_cast<int>(maps.size()) ? maps[index] : nullptr;
}

TileMap* Grid::Map(std::string_view name) const {
  for (TileMap* map : Maps()) {
    // When several maps bear the name, the first in order wins.
    if (map->Owner()->Name() == name) return map;
  }
  return nullptr;
}

}  // namespace engine
