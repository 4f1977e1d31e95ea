/*
 * Tries both path finders on small hand-made maps. WorldPathFinder weighs the length of roads
 * between numbered places and names the start in its answer, whereas GridPathFinder goes cell by
 * cell and leaves the start out. Roads and Cells stand in for the game's map behind the two
 * interfaces, and an empty answer means that there is no way, or on the grid also that one is
 * there already.
 */
#include "game/world/path_finders.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

namespace {

struct Roads : IWorldGraph {
  std::map<int, std::vector<Road>> roads;
  // A road is entered at both ends, so it can be walked either way at the same length.
  void Add(int a, int b, float distance) {
    roads[a].push_back({b, distance});
    roads[b].push_back({a, distance});
  }
  const std::vector<Road>& RoadsFrom(int place) const override {
    // The interface returns a reference, so the empty list for a place without roads has to
    // outlive the call.
    static const std::vector<Road> none;
    const auto found = roads.find(place);
    return found == roads.end() ? none : found->second;
  }
};

struct Cells : IMapStep {
  std::vector<std::string> rows;  // '#' is a wall
  explicit Cells(std::vector<std::string> map) : rows(std::move(map)) {}
  Cell MapSize() const override {
    // The width is read from the first row, so a map needs at least one row, and all rows have to
    // be equally long.
    return {static_cast<int>(rows[0].size()), static_cast<int>(rows.size())};
  }
  void AddWalkable(Cell from, std::vector<Cell>& neighbours) const override {
    const auto [x, y] = from;
    for (const Cell next : {Cell{x, y - 1}, Cell{x + 1, y}, Cell{x, y + 1}, Cell{x - 1, y}}) {
      const Cell size = MapSize();
      const bool isInside = next.x >= 0 && next.y >= 0 && next.x < size.x && next.y < size.y;
      // Cells beyond the edge are offered on purpose, to show that the finder itself drops them.
      // The row is read only for cells inside, thanks to the short circuit.
      if (!isInside || rows[next.y][next.x] != '#') neighbours.push_back(next);  // also outside
    }
  }
};

}  // namespace

TEST(WorldPathFinder, GoesFromPlaceToPlace) {
  Roads roads;
  roads.Add(1, 2, 30);
  roads.Add(2, 3, 30);
  roads.Add(1, 4, 10);
  roads.Add(4, 3, 10);
  roads.Add(3, 5, 50);
  roads.Add(8, 9, 5);
  const WorldPathFinder finder(roads);
  // Through 4 it is 10 + 10 = 20, through 2 it is 30 + 30 = 60; both have the same number of
  // stops, so only length decides.
  EXPECT_EQ(finder.FindPath(1, 3), (std::vector{1, 4, 3}));  // the shorter of two ways
  EXPECT_EQ(finder.FindPath(5, 1), (std::vector{5, 3, 4, 1}));
  EXPECT_EQ(finder.FindPath(2, 2), (std::vector{2}));
  // 8 and 9 are joined to each other but to nothing else.
  EXPECT_EQ(finder.FindPath(1, 9), std::vector<int>());
}

TEST(GridPathFinder, GoesRoundWallsAndNeverLeavesTheMap) {
  const Cells cells({"..#.",  //
                     ".##.",  //
                     "...."});
  GridPathFinder finder(cells);
  // Walls close the way to the right and down from {1, 0}, so the path first goes back to the left
  // edge, round the bottom and up again: eight steps, with the target as the last.
  EXPECT_EQ(finder.FindPath({1, 0}, {3, 0}),
            (std::vector<Cell>{{0, 0}, {0, 1}, {0, 2}, {1, 2}, {2, 2}, {3, 2}, {3, 1}, {3, 0}}));
  EXPECT_EQ(finder.FindPath({0, 0}, {0, 1}), (std::vector<Cell>{{0, 1}}));
  EXPECT_EQ(finder.FindPath({0, 0}, {2, 1}), std::vector<Cell>());   // into a wall
  EXPECT_EQ(finder.FindPath({0, 0}, {0, -1}), std::vector<Cell>());  // off the map
  EXPECT_EQ(finder.FindPath({0, 0}, {0, 0}), std::vector<Cell>());

  const Cells split({".#."});
  EXPECT_EQ(GridPathFinder(split).FindPath({0, 0}, {2, 0}), std::vector<Cell>());
}
