// How long a traveller needs to find his way through a world of a hundred places.
#include "benchmarks/figures.h"
#include "game/world/path_finders.h"

namespace {

// Ten rows of ten places, each joined to its neighbours.
class Square : public IWorldGraph {
 public:
  static constexpr int kSide = 10;

  Square() : roads_(kSide * kSide) {
    for (int place = 0; place < kSide * kSide; ++place) {
      if (place % kSide > 0) Join(place, place - 1);
      if (place >= kSide) Join(place, place - kSide);
    }
  }
  const std::vector<Road>& RoadsFrom(int place) const override {
    return roads_.at(static_cast<size_t>(place));
  }

 private:
  void Join(int a, int b) {
    const auto length = static_cast<float>(30 + a * 7 % 40);
    roads_[static_cast<size_t>(a)].push_back({b, length});
    roads_[static_cast<size_t>(b)].push_back({a, length});
  }

  std::vector<std::vector<Road>> roads_;
};

void FindWay(benchmark::State& state) {
  const Square world;
  const WorldPathFinder finder(world);
  for (auto _ : state) {
    benchmark::DoNotOptimize(finder.FindPath(0, Square::kSide * Square::kSide - 1));
  }
}
BENCHMARK(FindWay)->Name("world_path")->Unit(benchmark::kMillisecond);

}  // namespace
