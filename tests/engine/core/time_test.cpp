/*
 * Checks the frame clock, whose scale slows game time but not real time, and the stopwatches,
 * which are shared by name.
 */
#include "engine/core/time.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/core/stopwatch.h"

namespace engine {
namespace {

TEST(Time, TheScaleHoldsGameTimeOnly) {
  Time::Reset();
  Time::BeginFrame(0.5f);
  Time::SetScale(0);
  // With scale 0 this frame adds half a second to real time and nothing to game time.
  Time::BeginFrame(0.5f);
  EXPECT_EQ(Time::Now(), 0.5);
  EXPECT_EQ(Time::Delta(), 0);
  EXPECT_EQ(Time::RealDelta(), 0.5f);
  EXPECT_EQ(Time::RealNow(), 1);
  EXPECT_EQ(Time::Frame(), 2);
  Time::Reset();
}

TEST(Stopwatch, AddsUpItsRuns) {
  const auto run = [](Stopwatch& watch) {
    watch.Start();
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    watch.Stop();
  };
  Stopwatch& watch = Stopwatch::Named("test");
  run(watch);
  const double once = watch.Milliseconds();
  EXPECT_GE(once, 10);
  // The same name gives the same watch, so this run adds to the first.
  run(Stopwatch::Named("test"));
  EXPECT_GE(watch.Milliseconds(), once + 10);
  watch.Reset();
  EXPECT_EQ(watch.Milliseconds(), 0);
  EXPECT_EQ(Stopwatch::Names().back(), "test");
}

}  // namespace
}  // namespace engine
