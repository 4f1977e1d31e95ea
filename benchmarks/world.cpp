// A world that is left to itself, and what a round costs at any age.
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "benchmarks/figures.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/places/place_system.h"
#include "game/relations/loyalty.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_system.h"
#include "tests/support/shipped_game.h"

namespace {

double MillisecondsOf(const std::function<void()>& work) {
  const auto begin = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin)
      .count();
}

double Median(std::vector<double> values) {
  std::ranges::sort(values);
  return values.at(values.size() / 2);
}

uint32_t SeedOfRun() {
  const char* seed = std::getenv("SEED");
  return seed ? static_cast<uint32_t>(std::strtoul(seed, nullptr, 10)) : 1;
}

void PlayUntil(ShippedGame& game, int32_t round) {
  while (game->Round() < round) game.PlayRound();
  if (!game.errors.empty()) throw std::runtime_error(game.errors[0]);
}

}  // namespace
