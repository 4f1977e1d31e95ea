/*
 * Draws numbers by moving four words along and mixing the oldest into the newest, then scales a
 * raw draw to an integer or float range. Two generators are shared by the whole program and made
 * on first use. Repeat fixes what NewSeed returns and reseeds both, so it has to come before the
 * draws that are to be repeated.
 */
#include "engine/core/random.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <optional>

namespace engine {

void Random::Seed(uint32_t seed) {
  state_[0] = seed;
  for (size_t i = 1; i < state_.size(); ++i) {
    const uint32_t last = state_[i - 1];
    // Adding the index keeps a seed of 0 from leaving all words zero: the second word becomes 1.
    state_[i] = 1812433253u * (last ^ (last >> 30)) + static_cast<uint32_t>(i);
  }
}

void Random::SetState(const State& state) {
  state_ = state;
  if (state == State{}) Seed(0);
}

uint32_t Random::Next() {
  uint32_t mixed = state_[0] ^ (state_[0] << 11);
  mixed ^= mixed >> 8;
  std::shift_left(state_.begin(), state_.end(), 1);
  // The shift leaves the last word in place as well, and this step needs it as the previous draw.
  state_[3] ^= (state_[3] >> 19) ^ mixed;
  return state_[3];
}

int32_t Random::Range(int32_t min, int32_t max) {
  if (max <= min) return min;
  // The difference can reach 2^32 - 1, too much for int32_t. The upper half of the product scales
  // the draw: 0x80000000 with a span of 10 gives 5.
  const uint64_t span = static_cast<uint64_t>(int64_t{max} - min);
  return static_cast<int32_t>(min + static_cast<int64_t>((Next() * span) >> 32));
}

float Random::Range(float min, float max) {
  // A float holds 24 bits exactly, so the largest draw divides to exactly 1.
  const float part = static_cast<float>(Next() >> 8) / 0xFFFFFF;
  return std::lerp(min, max, part);
}

Random& Random::Game() {
  static Random game;
  return game;
}

Random& Random::Shuffles() {
  static Random shuffles(NewSeed());
  return shuffles;
}

namespace {

std::optional<uint32_t> repeated;

}  // namespace

uint32_t Random::NewSeed() {
  if (repeated) return *repeated;
  return static_cast<uint32_t>(std::chrono::steady_clock::now().time_since_epoch().count());
}

void Random::Repeat(uint32_t seed) {
  repeated = seed;
  Game().Seed(seed);
  Shuffles().Seed(seed);
}

}  // namespace engine
