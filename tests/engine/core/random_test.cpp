/*
 * Checks the generator's saved state, its zero state and the ends of its ranges. Seeds are fixed,
 * so the statistical bounds give the same result in each run.
 */
#include "engine/core/random.h"

#include <gtest/gtest.h>

#include <climits>

namespace engine {
namespace {

TEST(Random, GoesOnWhereASavedStateStopped) {
  Random random(42);
  for (int i = 0; i < 10; ++i) random.Next();
  Random restored;
  restored.SetState(random.GetState());
  for (int i = 0; i < 100; ++i) EXPECT_EQ(restored.Next(), random.Next());
}

TEST(Random, NeverGetsStuckOnZero) {
  Random seeded(0);
  // A single zero is a fair draw, so only three in a row count as stuck.
  EXPECT_NE(seeded.Next() | seeded.Next() | seeded.Next(), 0u);
  seeded.SetState({});
  EXPECT_NE(seeded.Next() | seeded.Next() | seeded.Next(), 0u);
}

TEST(Random, IntegersExcludeTheTopAndAreEven) {
  Random random(7);
  int counts[6] = {};
  // Adding 3 maps -3 to 2 onto the places 0 to 5. Each should get 60000 / 6 = 10000 draws, give or
  // take 5 percent.
  for (int i = 0; i < 60000; ++i) ++counts[random.Range(-3, 3) + 3];
  for (const int count : counts) EXPECT_NEAR(count, 10000, 500);
  bool low = false, high = false;
  // This range is wider than an int can count, so its width must not overflow.
  for (int i = 0; i < 100; ++i) (random.Range(INT_MIN, INT_MAX) < 0 ? low : high) = true;
  EXPECT_TRUE(low && high);
}

TEST(Random, AnEmptyRangeGivesItsStartAndDrawsNothing) {
  Random random(7);
  const Random::State before = random.GetState();
  EXPECT_EQ(random.Range(5, 5), 5);
  EXPECT_EQ(random.Range(5, 2), 5);
  EXPECT_EQ(random.GetState(), before);
}

TEST(Random, FloatsStayBetweenTheEnds) {
  Random random(7);
  // Both start outside their side of the range, so the first draw replaces them.
  float lowest = 10, highest = 0;
  for (int i = 0; i < 100000; ++i) {
    const float drawn = random.Range(1.1f, 2.3f);
    lowest = std::min(lowest, drawn);
    highest = std::max(highest, drawn);
  }
  EXPECT_GE(lowest, 1.1f);
  EXPECT_LE(highest, 2.3f);
  EXPECT_LT(lowest, 1.101f);
  EXPECT_GT(highest, 2.299f);
}

}  // namespace
}  // namespace engine
