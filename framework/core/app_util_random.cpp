// Random draws of AppUtil. Every draw comes from the generator that is saved with a game, so their
// number and order are part of the rules.
#include <algorithm>
#include <numeric>

#include "engine/core/convert.h"
#include "engine/core/numbers.h"
#include "engine/core/random.h"
#include "framework/core/app_util.h"

using engine::Random;

namespace {

// Adds in 64 bits and clamps at the end, so large weights can't wrap around into a negative total.
// A `count` beyond the list is cut to its size.
int Sum(const std::vector<int>& weights, size_t count) {
  int64_t sum = 0;
  for (size_t i = 0; i < std::min(count, weights.size()); ++i) sum += weights[i];
  return engine::Saturate(sum);
}

std::vector<int> Indices(int count) {
  std::vector<int> indices(std::max(count, 0));
  std::iota(indices.begin(), indices.end(), 0);
  return indices;
}

// Indices past the end of the list weigh 0, so a weight list may be shorter than the number of
// choices.
int WeightOf(const std::vector<int>& weights, size_t index) {
  return index < weights.size() ? weights[index] : 0;
}

}  // namespace

int AppUtil::RandomFrom(int range, int start) {
  // The end is computed in 64 bits and clamped, since start + range could overflow an int.
  return Random::Game().Range(start, engine::Saturate(int64_t{start} + range));
}

float AppUtil::RandomFromF(float range, float start) {
  return Random::Game().Range(start, start + range);
}

// ChanceInt(3, 10) draws 0 to 9 and succeeds on 0, 1 and 2. The test against `b` comes first, so a
// = b = 0 counts as sure.
bool AppUtil::ChanceInt(int a, int b) {
  if (a >= b) return true;
  if (a < 1) return false;
  return RandomFrom(b) < a;
}

bool AppUtil::Chance(float a, float b) {
  if (a >= b) return true;
  if (a <= 0) return false;
  // Strictly greater, because the draw can hit both ends: a draw equal to `a` fails.
  return a > RandomFromF(b);
}

// Lays the weights end to end and finds the stretch that the draw falls into. With {2, 0, 3} the
// total is 5: 0 and 1 give index 0, while 2 to 4 give index 2. Fewer than two choices return 0
// without a draw.
int AppUtil::WeightedIndex(const std::vector<int>& weights, int total, int count) {
  if (count == -1) count = static_cast<int>(weights.size());
  if (count < 2) return 0;
  if (total == -1) total = Sum(weights, count);
  const int64_t drawn = RandomFrom(total);
  int64_t lower = 0;
  // The last index isn't tested; it takes whatever the earlier stretches don't cover.
  for (int i = 0; i < count - 1; ++i) {
    const int weight = WeightOf(weights, i);
    if (weight == 0) continue;
    if (drawn >= lower && drawn < lower + weight) return i;
    lower += weight;
  }
  return count - 1;
}

std::vector<int> AppUtil::DrawIndices(int count, int pick, const std::vector<int>& weights) {
  if (pick == -1) pick = count;
  std::vector<int> result;
  if (count < 1 || pick < 1) return result;
  result.reserve(pick);

  // The first `left` places of the pool hold the indices not yet drawn in this round. A drawn one
  // is swapped behind them, so 3 indices with 5 picks give three different ones and then two of a
  // new round.
  std::vector<int> pool = Indices(count);
  std::vector<int> poolWeights;
  int left = count;
  while (static_cast<int>(result.size()) < pick) {
    if (left < 1) left = count;  // all were drawn: they may come again
    int at = -1;
    if (!weights.empty()) {
      poolWeights.clear();
      // Rebuilt for each pick, because the swaps change which index stands at which place.
      for (int i = 0; i < left; ++i) poolWeights.push_back(WeightOf(weights, pool[i]));
      const int total = Sum(poolWeights, left);
      if (total > 0) at = WeightedIndex(poolWeights, total, left);
    }
    // Reached without weights, or when the remaining ones add up to 0; each remaining index is
    // then equally likely.
    if (at < 0) at = RandomFrom(left);
    result.push_back(pool[at]);
    std::swap(pool[at], pool[--left]);
  }
  return result;
}

std::vector<int> AppUtil::DrawIndicesWeighted(int count, int pick, std::vector<int>& weights) {
  std::vector<int> pool = Indices(count);
  std::vector<int> result;
  int total = Sum(weights, weights.size());
  // Ends when the pool is empty, so the result can be shorter than `pick`.
  for (int n = pick == -1 ? count : pick; n > 0 && !pool.empty(); --n) {
    const int left = static_cast<int>(pool.size());
    int at = 0;
    if (total != 0) {
      at = WeightedIndex(weights, total, left);
      total -= WeightOf(weights, at);
      if (at < static_cast<int>(weights.size())) {
        // Moves the later weights down one place to stay in step with the pool. The list keeps its
        // size, and its last value is left over at the end; the picks that follow look only at the
        // first `left` places.
        std::copy(weights.begin() + at + 1, weights.end(), weights.begin() + at);
      }
    } else {
      at = RandomFrom(left);
    }
    result.push_back(pool[at]);
    pool.erase(pool.begin() + at);
  }
  return result;
}

std::vector<int> AppUtil::DrawIndicesWeighted(int count, int pick) {
  // An empty list makes the total 0, so each pick is drawn evenly.
  std::vector<int> none;
  return DrawIndicesWeighted(count, pick, none);
}

std::vector<std::string> AppUtil::PickFromText(std::string_view text, bool weighted, int pick) {
  // Here `pick` and `weighted` have no effect, and nothing is drawn.
  if (text.find(';') == text.npos) return engine::text::Split(text, ',');

  std::vector<std::string> entries = engine::text::Split(text, ';');
  std::vector<int> weights;
  bool hasWeights = false;
  if (weighted) {
    for (std::string& entry : entries) {
      const std::vector<std::string> fields = engine::text::Split(entry, '-');
      hasWeights |= fields.size() > 1;
      // An entry without its own weight counts 1: "a;b-5" gives the weights 1 and 5.
      weights.push_back(fields.size() > 1 ? engine::ToInt(fields[1]) : 1);
      entry = fields.front();
    }
  }
  // When no entry names a weight, the list is dropped and DrawIndices takes its unweighted branch.
  if (!hasWeights) weights.clear();

  std::vector<std::string> picked;
  for (const int index : DrawIndices(static_cast<int>(entries.size()), pick, weights)) {
    picked.push_back(entries[index]);
  }
  return picked;
}
