/*
 * Finds ways through two kinds of maps: WorldPathFinder over roads with lengths, GridPathFinder
 * over cells where each step counts the same. Both remember for each point reached where it was
 * reached from, then walk back from the goal and reverse the result. The road search returns the
 * start as well, the cell search leaves it out.
 */
#include "game/world/path_finders.h"

#include <algorithm>
#include <limits>
#include <queue>

#include "framework/core/types.h"

// ---- between places ----

namespace {
struct Node {
  int place;
  float cost = 0;      // from the start
  float estimate = 0;  // to the goal
  int parent = -1;
  bool isClosed = false;
  // For a place not next to the goal the estimate is so large that adding an ordinary cost is lost
  // in rounding, so such places tie.
  float Total() const { return cost + estimate; }
};
}  // namespace

// A* with an estimate that knows only the goal's neighbours: all others are infinitely far, so they
// are tried in the order in which they were found.
std::vector<int> WorldPathFinder::FindPath(int from, int to) const {
  const auto estimate = [&, &roads = graph_.RoadsFrom(to)](int place) {
    if (place == to) return 0.0f;
    const auto road = std::ranges::find(roads, place, &IWorldGraph::Road::to);
    return road == roads.end() ? std::numeric_limits<float>::max() : road->distance;
  };
  // Nodes refer to each other by index, since push_back may move them in memory.
  std::vector<Node> nodes{{from, 0, estimate(from)}};
  std::vector<int> open{0};  // the lowest total first

  while (!open.empty()) {
    const int current = open.front();
    open.erase(open.begin());
    nodes[current].isClosed = true;
    if (nodes[current].place == to) {
      std::vector<int> path;
      // The start has parent -1 and ends the walk. If from and to are the same, the path is that
      // one place.
      for (int i = current; i >= 0; i = nodes[i].parent) path.push_back(nodes[i].place);
      std::ranges::reverse(path);
      return path;
    }
    for (const IWorldGraph::Road& road : graph_.RoadsFrom(nodes[current].place)) {
      const float cost = nodes[current].cost + road.distance;
      const auto known = std::ranges::find(nodes, road.to, &Node::place);
      if (known != nodes.end()) {
        if (known->isClosed || cost >= known->cost) continue;
        known->cost = cost;
        known->parent = current;
        continue;
      }
      nodes.push_back({road.to, cost, estimate(road.to), current});
      // Goes in before the first higher total and thus behind equal ones, which keeps ties in the
      // order of finding.
      const auto behind = std::ranges::find_if(
          open, [&](int other) { return nodes[other].Total() > nodes.back().Total(); });
      open.insert(behind, static_cast<int>(nodes.size()) - 1);
    }
  }
  return {};
}

// ---- between cells ----

std::vector<Cell> GridPathFinder::FindPath(Cell from, Cell to) {
  const Cell size = map_.MapSize();
  const auto isInside = [size](Cell cell) {
    return cell.x >= 0 && cell.y >= 0 && cell.x < size.x && cell.y < size.y;
  };
  if (from == to) {
    Log::Warning("curPos == destPos.");
    return {};
  }
  if (!isInside(from) || !isInside(to)) return {};

  constexpr int kUnknown = -1;
  // Rows lie one after the other: at a width of 10, cell (3, 2) has index 23, and cellAt gets back
  // 23 % 10 = 3 and 23 / 10 = 2.
  const auto indexOf = [size](Cell cell) { return cell.x + cell.y * size.x; };
  const auto cellAt = [size](int index) { return Cell{index % size.x, index / size.x}; };
  cameFrom_.assign(static_cast<size_t>(size.x) * static_cast<size_t>(size.y), kUnknown);
  // The start is its own predecessor, which marks it as visited, so the search never enters it
  // again.
  cameFrom_[indexOf(from)] = indexOf(from);
  std::queue<Cell> open({from});
  std::vector<Cell> neighbours;
  // Cells are taken in the order found, so the first way to reach the goal has the fewest steps,
  // and the search can stop as soon as the goal is marked.
  while (!open.empty() && cameFrom_[indexOf(to)] == kUnknown) {
    const Cell current = open.front();
    open.pop();
    neighbours.clear();
    map_.AddWalkable(current, neighbours);
    for (const Cell next : neighbours) {
      // The bounds are tested first, because a cell outside has no valid index in cameFrom_.
      if (!isInside(next) || cameFrom_[indexOf(next)] != kUnknown) continue;
      cameFrom_[indexOf(next)] = indexOf(current);
      open.push(next);
    }
  }
  if (cameFrom_[indexOf(to)] == kUnknown) return {};
  std::vector<Cell> path;
  for (int i = indexOf(to); i != indexOf(from); i = cameFrom_[i]) path.push_back(cellAt(i));
  std::ranges::reverse(path);
  return path;
}
