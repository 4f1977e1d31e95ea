// A small random generator whose whole state is four 32-bit words (128-bit xorshift), so that a
// saved game goes on drawing where it stopped.
#pragma once

#include <array>
#include <cstdint>

namespace engine {

class Random {
 public:
  using State = std::array<uint32_t, 4>;

  explicit Random(uint32_t seed = 1) { Seed(seed); }
  void Seed(uint32_t seed);

  const State& GetState() const { return state_; }
  void SetState(const State& state);  // all zero would never leave zero: it seeds instead

  uint32_t Next();
  int32_t Range(int32_t min, int32_t max);  // [min, max); min when max is not above min
  float Range(float min, float max);        // both ends possible

  // The one generator that all game rules draw from, and the one for what a saved game needn't
  // repeat. Animation uses neither.
  static Random& Game();
  static Random& Shuffles();

  // For a game that begins: from the clock, or what the program was told to repeat.
  static uint32_t NewSeed();
  // From now on all draws are the same in each run that is told this number.
  static void Repeat(uint32_t seed);

 private:
  State state_;
};

}  // namespace engine
