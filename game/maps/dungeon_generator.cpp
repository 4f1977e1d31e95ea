/*
 * Rooms and corridors are cut into a grid that starts out wholly unused, each later one joined to
 * an older one through a cell of its wall. Generate resets everything, lets Build dig, then hands
 * the grid to isComplete, which can fill it through PlaceObject. Digging feeds rooms_ and exits_,
 * the strips of wall from which more can grow; doors and corridor cells are listed once it is
 * over. Placing uses these lists up, so the order in which things are placed matters.
 */
#include "game/maps/dungeon_generator.h"

#include <array>

#include "framework/core/app_util.h"
#include "game/core/saved.h"

namespace {

// From a wall back into what it belongs to, by the direction in which something grows out of it.
constexpr std::array<Cell, 4> kBehind{{{0, 1}, {0, -1}, {1, 0}, {-1, 0}}};

int Draw(int min, int max) { return AppUtil::RandomFrom(max - min, min); }  // below max
bool Toss() { return Draw(0, 2) == 0; }
bool IsFloor(int32_t tile) { return tile == DungeonGenerator::Floor; }

// Takes one out, in the order of the others.
template <class T>
T TakeAt(std::vector<T>& list, size_t i) {
  const T taken = list[i];
  list.erase(list.begin() + static_cast<ptrdiff_t>(i));
  return taken;
}

template <class T>
size_t DrawOf(const std::vector<T>& list) {
  // An empty list gives 0 as well, so callers have to make sure that there is something to take.
  return list.size() < 2 ? 0 : static_cast<size_t>(Draw(0, static_cast<int>(list.size())));
}

}  // namespace

// ---- its cells ----

size_t DungeonGenerator::IndexOf(Cell cell) const {
  // x needs its own check: in a grid 10 wide, {10, 0} would otherwise give index 10, which is the
  // cell {0, 1}.
  const bool isInside = cell.x >= 0 && cell.y >= 0 && cell.x < width_ && cell.y < height_;
  return isInside ? static_cast<size_t>(cell.x) + static_cast<size_t>(cell.y) * width_ : SIZE_MAX;
}

int32_t DungeonGenerator::Get(Cell cell) const {
  const size_t i = IndexOf(cell);
  return i < tiles_.size() ? tiles_[i] : Unused;
}

void DungeonGenerator::Set(Cell cell, int32_t tile) {
  const size_t i = IndexOf(cell);
  if (i < tiles_.size()) tiles_[i] = tile;
}

// ---- digging ----

bool DungeonGenerator::Generate(int32_t width, int32_t height, int32_t features) {
  width_ = width;
  height_ = height;
  tiles_.assign(static_cast<size_t>(width) * static_cast<size_t>(height), Unused);
  rooms_.clear();
  exits_.clear();
  doors_.clear();
  corridors_.clear();
  // There is no second try here: after a failure the grid stays as it is until the next call.
  return Build(features) && (!isComplete || isComplete(*this));
}

bool DungeonGenerator::Build(int32_t features) {
  // The middle cell plays the part of the wall, so the first room lies beside it, and no door is
  // cut there.
  if (!MakeRoom({width_ / 2, height_ / 2}, static_cast<Direction>(Draw(0, 4)))) {
    Log::Error("Unable to place the first room.");
    return false;
  }
  // The first room counts as one: 10 features are that room and up to nine more. Getting fewer is
  // no failure.
  for (int32_t i = 1; i < features; ++i) {
    if (CreateFeature()) continue;
    Log::Info("Unable to place more features (placed " + std::to_string(i) + ")");
    break;
  }
  CollectCells();
  return true;
}

bool DungeonGenerator::CreateFeature() {
  constexpr int kAttempts = 1000;
  for (int attempt = 0; attempt < kAttempts && !exits_.empty(); ++attempt) {
    const auto i = static_cast<size_t>(Draw(0, static_cast<int>(exits_.size())));
    const Rect& exit = exits_[i];
    const int x = Draw(exit.x, exit.x + exit.width);
    const Cell wall{x, Draw(exit.y, exit.y + exit.height)};
    for (const Direction direction : {North, South, West, East}) {
      if (!CreateFeatureAt(wall, direction)) continue;
      // The new feature has appended its own exits, which may have moved the list's storage, so
      // `exit` must not be read any more. Index i still names the strip that was used, and the
      // whole strip goes.
      TakeAt(exits_, i);
      return true;
    }
  }
  return false;
}

bool DungeonGenerator::CreateFeatureAt(Cell wall, Direction direction) {
  const Cell step = kBehind[direction];
  // North grows towards smaller y, so what it grows out of lies at y + 1. This check also sorts
  // out the directions that don't fit the wall.
  const int32_t behind = Get({wall.x + step.x, wall.y + step.y});
  if (behind != Floor && behind != Corridor) return false;
  const bool isRoom = Draw(0, 100) < 50;
  if (!(isRoom ? MakeRoom(wall, direction) : MakeCorridor(wall, direction))) return false;
  // Only now, because PlaceRect draws its border over this very cell and would wall up a door set
  // earlier.
  Set(wall, isRoom || behind == Floor ? ClosedDoor : Corridor);  // no doors within corridors
  return true;
}

bool DungeonGenerator::MakeRoom(Cell wall, Direction direction) {
  const auto [x, y] = wall;
  const int width = Draw(3, 6), height = Draw(3, 6);
  // One corner for each Direction, in the order of the enum. A wall at {10, 10}, North, with width
  // 4 and height 3 gives the corner {8, 7}: the room covers x 8 to 11 and y 7 to 9, right up
  // against the wall.
  const std::array<Cell, 4> corners{{{x - width / 2, y - height},
                                     {x - width / 2, y + 1},
                                     {x - width, y - height / 2},
                                     {x + 1, y - height / 2}}};
  const Rect room{corners[direction].x, corners[direction].y, width, height};
  if (!PlaceRect(room, Floor)) return false;
  rooms_.push_back(room);
  // The side it was entered by gets no exits: a room dug South has its entrance at y - 1, so that
  // strip is left out.
  if (direction != South) exits_.push_back({room.x, room.y - 1, width, 1});
  if (direction != North) exits_.push_back({room.x, room.y + height, width, 1});
  if (direction != East) exits_.push_back({room.x - 1, room.y, 1, height});
  if (direction != West) exits_.push_back({room.x + width, room.y, 1, height});
  return true;
}

bool DungeonGenerator::MakeCorridor(Cell wall, Direction direction) {
  const auto [x, y] = wall;
  const bool isUpright = !Toss();
  const int length = Draw(3, 6);
  Rect corridor{x, y, isUpright ? 1 : length, isUpright ? length : 1};
  // It leads away from the wall, or along it to either side.
  const auto drawn = [length](int from) { return Toss() ? from + 1 - length : from; };
  switch (direction) {
    case North:
      corridor.y = y - corridor.height;
      // With x = 10 and length 4 it covers 10 to 13 or 7 to 10; either way it touches the cell
      // where it is joined.
      if (!isUpright) corridor.x = drawn(x);
      break;
    case South:
      corridor.y = y + 1;
      if (!isUpright) corridor.x = drawn(x);
      break;
    case West:
      corridor.x = x - corridor.width;
      if (isUpright) corridor.y = drawn(y);
      break;
    case East:
      corridor.x = x + 1;
      if (isUpright) corridor.y = drawn(y);
      break;
  }
  if (!PlaceRect(corridor, Corridor)) return false;
  const auto& [left, top, width, height] = corridor;
  // A strip of one cell is the narrow end of a corridor; growth goes on from its long sides only.
  if (direction != South && width != 1) exits_.push_back({left, top - 1, width, 1});
  if (direction != North && width != 1) exits_.push_back({left, top + height, width, 1});
  if (direction != East && height != 1) exits_.push_back({left - 1, top, 1, height});
  if (direction != West && height != 1) exits_.push_back({left + width, top, 1, height});
  return true;
}

// With walls around it, which neighbours share.
bool DungeonGenerator::PlaceRect(const Rect& rect, Tile tile) {
  const int right = rect.x + rect.width, top = rect.y + rect.height;
  // The border must fit in as well: in a grid 20 wide the last column for floor is 18, with the
  // wall at 19.
  if (rect.x <= 0 || rect.y <= 0 || right > width_ - 1 || top > height_ - 1) return false;
  for (int y = rect.y; y < top; ++y) {
    for (int x = rect.x; x < right; ++x) {
      // Everything is checked before anything is written, so a failed attempt leaves the grid
      // untouched and the caller can try elsewhere.
      if (Get({x, y}) != Unused) return false;
    }
  }
  // What was dug before is ringed by walls, so a cell that was still unused doesn't touch its
  // floor, and this border can't cut into it.
  for (int y = rect.y - 1; y <= top; ++y) {
    for (int x = rect.x - 1; x <= right; ++x) {
      const bool isBorder = x < rect.x || y < rect.y || x == right || y == top;
      Set({x, y}, isBorder ? Wall : tile);
    }
  }
  return true;
}

void DungeonGenerator::CollectCells() {
  for (int y = 0; y < height_; ++y) {
    for (int x = 0; x < width_; ++x) {
      if (Get({x, y}) == Corridor) corridors_.push_back({x, y});
      if (Get({x, y}) == ClosedDoor) doors_.push_back({x, y});
    }
  }
}

// ---- filling it ----

bool DungeonGenerator::PlaceObject(int32_t value, const std::vector<Area>& areas, const Test& test,
                                   bool removeRoom) {
  // Cells that still hold a door or a corridor are no plain floor, so those areas need a test of
  // their own; without one they are used up for nothing.
  const Test& fits = test ? test : Test(IsFloor);
  for (const Area area : areas) {
    const bool isPlaced = area == Area::Room   ? PlaceInRoom(value, fits, removeRoom)
                          : area == Area::Door ? PlaceInCells(doors_, value, fits)
                                               : PlaceInCells(corridors_, value, fits);
    if (isPlaced) return true;
  }
  return false;
}

// Cells are tried once, whatever comes of it.
bool DungeonGenerator::PlaceInCells(std::vector<Cell>& cells, int32_t value, const Test& test) {
  while (!cells.empty()) {
    const Cell cell = TakeAt(cells, DrawOf(cells));
    if (!test(Get(cell))) continue;
    Set(cell, value);
    return true;
  }
  return false;
}

bool DungeonGenerator::PlaceInRoom(int32_t value, const Test& test, bool removeRoom) {
  while (!rooms_.empty()) {
    const size_t i = static_cast<size_t>(Draw(0, static_cast<int>(rooms_.size())));
    const Rect room = rooms_[i];
    // Away from the walls, so that no door is blocked.
    const Rect inside{room.x + 1, room.y + 1, room.width - 2, room.height - 2};
    // A room of 3 by 3 offers just its middle cell, one of 5 by 4 offers 3 by 2.
    const bool isPlaced = PlaceInRect(inside, value, test);
    // A room that fails is dropped for later calls too, even if their test differs; this also ends
    // the loop. With removeRoom, a room that took something gets nothing more.
    if (!isPlaced || removeRoom) TakeAt(rooms_, i);
    if (isPlaced) return true;
  }
  return false;
}

// At a drawn cell, or the next one after it that will do.
bool DungeonGenerator::PlaceInRect(const Rect& rect, int32_t value, const Test& test) {
  const int count = rect.width * rect.height;
  if (count < 1) return false;
  const int column = Draw(0, rect.width);
  const int first = column + Draw(0, rect.height) * rect.width;
  for (int i = 0; i < count; ++i) {
    // It wraps round, so each cell is tried once: in 3 by 2 with column 1 and row 1 it starts at 4
    // and goes on with 5, 0, 1, 2, 3.
    const int k = (first + i) % count;
    const Cell cell{rect.x + k % rect.width, rect.y + k / rect.width};
    if (!test(Get(cell))) continue;
    Set(cell, value);
    return true;
  }
  return false;
}

// ---- looking at it ----

std::string DungeonGenerator::Text() const {
  constexpr std::string_view kLetters = " .=#-+<>";
  std::string text;
  for (int y = height_ - 1; y >= 0; --y) {
    for (int x = 0; x < width_; ++x) {
      // The letters stand in the order of Tile, so a new tile needs its letter at the same place.
      // Objects, from 100 on, become '*', as do negative values.
      const auto tile = static_cast<size_t>(Get({x, y}));
      text += tile < kLetters.size() ? kLetters[tile] : '*';
    }
    text += '\n';
  }
  return text;
}

// A loaded level has its tiles but no lists of rooms, doors or corridors, so PlaceObject finds no
// place in it until Generate has run.
void DungeonGenerator::Fields(Saved& saved) {
  saved("width", width_);
  saved("height", height_);
  saved("tiles", tiles_);
}
