/*
 * Turns the cells of a generated dungeon into tiles on the maps of a grid. Paint goes over the
 * cells once: PictureOf names the picture for a cell, Varied picks among its numbered versions,
 * and TileOf makes one tile per name and keeps it for the next cell that needs it. Pictures are
 * looked up through Find, which asks the look's own atlas before the shared one. The choice hangs
 * on the cell alone, so the same dungeon looks the same each time.
 */
#include "ui/screens/maps/dungeon_look.h"

#include <algorithm>

#include "game/maps/dungeon_generator.h"

using Kind = DungeonGenerator::Tile;

namespace {

constexpr const char* kFolder = "skin/dungeon";

bool IsOpen(int32_t tile) { return tile != Kind::Unused && tile != Kind::Wall; }

// Always the same for a cell, and nothing like that of its neighbours.
uint32_t Scatter(Cell cell) {
  uint32_t mixed =
      static_cast<uint32_t>(cell.x) * 0x9E3779B1u + static_cast<uint32_t>(cell.y) * 0x85EBCA77u;
  mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
  return mixed ^ mixed >> 13;
}

}  // namespace

DungeonLook::DungeonLook(const std::string& name)
    : own_(engine::SpriteAtlas::Load(std::string(kFolder) + "/" + name)),
      shared_(engine::SpriteAtlas::Load(kFolder)) {}

Ref<engine::Sprite> DungeonLook::Find(const std::string& picture) const {
  const Ref<engine::Sprite> own = own_ ? own_->Find(picture) : nullptr;
  return own || !shared_ ? own : shared_->Find(picture);
}

// "floor-1" and "floor-2" for most cells, those after them the more seldom the higher they count.
std::string DungeonLook::Varied(const std::string& name, Cell cell) const {
  constexpr uint32_t kShare = 100, kPlain = 82, kPlainOnes = 2;
  // Counting stops at the first missing number, so a gap hides the pictures after it. Own and
  // shared ones count together: "floor-1" in the look and "floor-1" to "floor-4" shared make four.
  uint32_t count = 0;
  while (Find(name + "-" + std::to_string(count + 1))) ++count;
  if (count == 0) return name;
  const uint32_t drawn = Scatter(cell), share = drawn % kShare;
  // Share and rest come from different digits, so they don't follow each other: 12382 gives share
  // 82 and rest 123.
  const uint32_t rest = drawn / kShare;
  uint32_t chosen = rest % std::min(count, kPlainOnes);
  if (share >= kPlain && count > kPlainOnes) {
    const uint32_t special = count - kPlainOnes;
    // The smaller of two draws favours low numbers. With five pictures special is 3; a rest of 7
    // draws 1 and 2, so chosen is 3 and the name ends in "-4".
    chosen = kPlainOnes + std::min(rest % special, rest / special % special);
  }
  return name + "-" + std::to_string(chosen + 1);
}

std::string DungeonLook::PictureOf(const DungeonGenerator& cells, Cell cell) const {
  const auto isOpen = [&](int x, int y) { return IsOpen(cells.Get({cell.x + x, cell.y + y})); };
  switch (cells.Get(cell)) {
    case Kind::Unused:
      return "";
    case Kind::Wall:  // seen from the front where one can stand before it, else from above
      return Varied(isOpen(0, -1) ? "wall" : "top", cell);
    case Kind::Corridor:
      return Varied("way", cell);
    case Kind::ClosedDoor:
    case Kind::OpenDoor:
      // Open ground to the left or right means that one passes sideways.
      return isOpen(-1, 0) || isOpen(1, 0) ? "gate" : "door";
    case Kind::UpStairs:
      return "up";
    case Kind::DownStairs:
      return "down";
    default:
      return Varied("floor", cell);
  }
}

Ref<engine::Tile> DungeonLook::TileOf(const std::string& picture) {
  Ref<engine::Tile>& tile = tiles_[picture];
  if (!tile) {
    tile = Make<engine::Tile>();
    tile->name = picture;
    // May be null; the tile is kept even so, and the name isn't looked up again.
    tile->sprite = Find(picture);
  }
  return tile;
}

void DungeonLook::Paint(const DungeonGenerator& cells, engine::Grid& grid) {
  constexpr struct {
    Cell way;
    const char *shade, *edge;
  } kSides[] = {{{0, 1}, "shade-up", "edge-up"},
                {{-1, 0}, "shade-left", "edge-left"},
                {{1, 0}, "shade-right", "edge-right"}};
  const std::vector<engine::TileMap*> maps = grid.Maps();
  for (engine::TileMap* map : maps) {
    map->ClearTiles();
    map->SetSize({cells.Width(), cells.Height()});
  }
  for (int y = 0; y < cells.Height(); ++y) {
    for (int x = 0; x < cells.Width(); ++x) {
      const std::string picture = PictureOf(cells, {x, y});
      if (picture.empty()) continue;
      maps[0]->SetTile({x, y}, TileOf(picture));
      const bool isOpen = IsOpen(cells.Get({x, y}));
      for (size_t side = 0; side < std::size(kSides) && side + 1 < maps.size(); ++side) {
        const auto& [way, shade, edge] = kSides[side];
        // Only where open meets closed is something drawn: floor at (3, 2) below a wall at (3, 3)
        // gets "shade-up" on map 1, a wall with floor to its left "edge-left" on map 2.
        if (IsOpen(cells.Get({x + way.x, y + way.y})) == isOpen || picture == "gate") continue;
        maps[side + 1]->SetTile({x, y}, TileOf(isOpen ? shade : edge));
      }
    }
  }
}
