/*
 * Stores a rectangle of cells that grows when a tile is set outside it, and draws the part that is
 * in view. Each cell keeps the sprite its tile gave when it was set or last refreshed, so drawing
 * doesn't ask the tile. Enabled maps enter themselves in a shared list; the static drawing call
 * sorts them, converts the visible area to each map's local units and lets the map draw its own
 * cells.
 */
#include "engine/map/tile_map.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/render/draw_list.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"

namespace engine {

static const auto tileType = Register<Tile>("Tile").Fields<&Tile::name, &Tile::sprite>();
static const auto type = Register<TileMap, Script>("TileMap");

constexpr int64_t kMostCells = 4'000'000;  // a larger map is a mistake or a damaged save

static std::vector<TileMap*>& Shown() {
  static auto* shown = new std::vector<TileMap*>;
  return *shown;
}

void TileMap::OnEnabled() { Shown().push_back(this); }
void TileMap::OnDisabled() { std::erase(Shown(), this); }

void TileMap::CopyFrom(const Script& original) {
  const TileMap& map = static_cast<const TileMap&>(original);
  // Origin, size and cells belong together, since the place of a cell in the vector follows from
  // the other two. Sprites come along as they are, without asking the tiles again.
  origin_ = map.origin_;
  size_ = map.size_;
  cells_ = map.cells_;
}

Grid* TileMap::GetGrid() const { return Owner() ? Owner()->GetAbove<Grid>() : nullptr; }

// ---- cells ----

const TileMap::Content* TileMap::Find(Cell cell) const {
  const Cell at = cell - origin_;
  const bool isInside = at.x >= 0 && at.y >= 0 && at.x < size_.x && at.y < size_.y;
  // With origin (-2, 0) and 5 columns, cell (1, 2) is at (3, 2) and has index 2 * 5 + 3 = 13. The
  // pointer holds until the bounds change, which replaces the vector.
  return isInside ? &cells_[static_cast<size_t>(at.y) * size_.x + at.x] : nullptr;
}

Tile* TileMap::GetTile(Cell cell) const {
  const Content* content = Find(cell);
  return content ? content->tile.get() : nullptr;
}

void TileMap::SetTile(Cell cell, Ref<Tile> tile) {
  if (!Find(cell)) {
    if (!tile) return;
    const Cell end = origin_ + size_;
    const Cell from{std::min(origin_.x, cell.x), std::min(origin_.y, cell.y)};
    // Bounds only grow here: a 4 x 3 map at (0, 0) that gets a tile at (-1, 5) becomes 5 x 6 with
    // origin (-1, 0).
    SetBounds(from, Cell{std::max(end.x, cell.x + 1), std::max(end.y, cell.y + 1)} - from);
  }
  Content* content = const_cast<Content*>(Find(cell));
  // Still missing when the larger size was refused; the map then stays as it was and the tile is
  // not set.
  if (!content) return;
  content->tile = std::move(tile);
  RefreshTile(cell);
}

void TileMap::RefreshTile(Cell cell) {
  Content* content = const_cast<Content*>(Find(cell));
  if (!content) return;
  // Only this cell's sprite is renewed. A tile whose picture depends on neighbouring cells needs a
  // refresh for each of those too.
  content->sprite = content->tile ? content->tile->GetSprite(cell) : nullptr;
  MainLoop::Redraw();
}

void TileMap::ClearTiles() {
  std::fill(cells_.begin(), cells_.end(), Content());
  MainLoop::Redraw();
}

void TileMap::SetBounds(Cell origin, Cell size) {
  size = {std::max(size.x, 0), std::max(size.y, 0)};
  // Multiplied in 64 bits, as 100000 x 100000 would overflow an int.
  if (int64_t{size.x} * size.y > kMostCells) {
    Log::Error("A tile map of " + std::to_string(size.x) + " x " + std::to_string(size.y) +
               " cells is too large");
    return;
  }
  std::vector<Content> cells(static_cast<size_t>(size.x) * size.y);
  for (int y = 0; y < size.y; ++y) {
    for (int x = 0; x < size.x; ++x) {
      // Find still works with the old origin, size and cells, so all three may be replaced only
      // after this loop. Old cells outside the new bounds are dropped.
      if (const Content* old = Find(origin + Cell{x, y})) {
        cells[static_cast<size_t>(y) * size.x + x] = *old;
      }
    }
  }
  cells_ = std::move(cells);
  origin_ = origin;
  size_ = size;
  MainLoop::Redraw();
}

// ---- drawing ----

// `visible` is in the map's local units.
void TileMap::Draw(DrawList& list, Area visible) const {
  // Needs a grid; DrawAll leaves out maps that have none.
  const Vec2 cell = GetGrid()->CellSize();
  if (cell.x <= 0 || cell.y <= 0) return;
  const Cell end = origin_ + size_;
  // Clamped to the map, so Find below can't give null. The end is exclusive: with cells 1 wide, a
  // view from 2.3 to 7.1 covers columns 2 to 7.
  const Cell from{std::max(origin_.x, Floor(visible.min.x / cell.x)),
                  std::max(origin_.y, Floor(visible.min.y / cell.y))};
  const Cell to{std::min(end.x, Ceil(visible.max.x / cell.x)),
                std::min(end.y, Ceil(visible.max.y / cell.y))};
  for (int y = from.y; y < to.y; ++y) {
    for (int x = from.x; x < to.x; ++x) {
      const Content& content = *Find({x, y});
      if (!content.sprite) continue;
      const Vec2 corner = Vec2{static_cast<float>(x), static_cast<float>(y)} * cell;
      list.Draw(*content.sprite, {corner, corner + cell});
    }
  }
}

void TileMap::DrawAll(DrawList& list, Area visible) {
  struct Entry {
    float z;
    std::vector<int> place;  // in the tree: later ones lie above
    const TileMap* map;
  };
  std::vector<Entry> maps;
  for (const TileMap* map : Shown()) {
    if (!map->IsAlive() || !map->GetGrid()) continue;
    Entry entry{map->Owner()->WorldPosition().z, {}, map};
    for (const SceneObject* at = map->Owner(); at; at = at->Parent()) {
      // Filled from the front, so the path starts at the root. Compared element by element, {0, 2}
      // comes before its child {0, 2, 1}, and both come before {0, 3}.
      entry.place.insert(entry.place.begin(), at->SiblingIndex());
    }
    maps.push_back(std::move(entry));
  }
  std::sort(maps.begin(), maps.end(), [](const Entry& a, const Entry& b) {
    return a.z != b.z ? a.z > b.z : a.place < b.place;
  });

  for (const Entry& entry : maps) {
    const SceneObject& object = *entry.map->Owner();
    const Vec3 place = object.WorldPosition(), scale = object.WorldScale();
    // A zero scale can't be inverted, and such a map covers no area.
    if (scale.x == 0 || scale.y == 0) continue;
    const Transform toWorld = Transform::Of({place.x, place.y}, 0, {scale.x, scale.y});
    const Transform toLocal = toWorld.Inverse();
    const Vec2 a = toLocal(visible.min), b = toLocal(visible.max);
    list.PushTransform(toWorld, true);
    // A negative scale swaps the corners, so the smaller and greater coordinates are picked again.
    entry.map->Draw(
        list, {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}});
    list.PopTransform();
  }
}

}  // namespace engine
