/*
 * Checks the queue that brings actions to the main loop and the one that runs them in the
 * background. A frame moves the clock first and drains the queue second, because delays are
 * measured in game time; the "|" it then writes shows which frame an action ran in. Queue and
 * clock are shared by the whole process, so the fixture resets both.
 */
#include "engine/core/main_queue.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <stdexcept>
#include <thread>

#include "engine/core/time.h"
#include "tests/support/eventually.h"

using engine::MainQueue;
using engine::Time;

class MainQueueTest : public testing::Test {
 protected:
  MainQueueTest() {
    // The shutdown drops what an earlier test left waiting, and the restart lets posts in again.
    MainQueue::Shutdown();
    MainQueue::Restart();
    Time::Reset();
  }
  ~MainQueueTest() override { Time::Reset(); }

  std::function<void()> Note(std::string name) {
    return [this, name] { done += name; };
  }
  void Frame(float seconds = 0.25f) {
    Time::BeginFrame(seconds);
    MainQueue::Drain();
    done += "|";
  }

  std::string done;
};

TEST_F(MainQueueTest, ActionsRunInOrderAndTheirPostsInTheNextFrame) {
  // Joining the thread before the next post fixes the order a, b, c. Delays of 0 and -1 count as
  // none, but whatever a posts still waits for the next frame.
  std::thread([this] {
    MainQueue::Post([this] {
      done += "a";
      MainQueue::Post(Note("d"));
      MainQueue::Post(Note("e"), -1);
    });
    MainQueue::Post(Note("b"));
  }).join();
  MainQueue::Post(Note("c"), 0);
  Frame();
  Frame();
  EXPECT_EQ(done, "abc|de|");
}

TEST_F(MainQueueTest, DelayedActionsFollowGameTimeAndComeAfterImmediateOnes) {
  MainQueue::Post(Note("d"), 0.5f);
  std::thread([this] { MainQueue::Post(Note("t"), 0.5f); }).join();
  // Game time is 0.25 after this frame, stays there while the scale is 0, then reaches 0.5 and
  // 0.75. At 0.5 both i and d run, i first although it was posted later.
  Frame();
  Time::SetScale(0);
  Frame(10);
  Time::SetScale(1);
  MainQueue::Post(Note("i"));
  Frame();
  Frame();
  EXPECT_EQ(done, "||id|t|");  // the thread's delay counts from the frame that took it over
}

TEST_F(MainQueueTest, AFailingActionLosesNoOther) {
  MainQueue::Post([] { throw std::runtime_error("expected by this test"); });
  MainQueue::Post(Note("b"));
  MainQueue::Post(Note("c"), -1);
  Frame();
  EXPECT_EQ(done, "bc|");
}

TEST_F(MainQueueTest, TellsHowLongTheLoopMaySleep) {
  EXPECT_TRUE(std::isinf(MainQueue::SecondsUntilDue()));
  MainQueue::Post(Note("d"), 3);
  EXPECT_EQ(MainQueue::SecondsUntilDue(), 3);
  // With game time standing still the delayed action never comes due, so there is nothing to wake
  // up for.
  Time::SetScale(0);
  EXPECT_TRUE(std::isinf(MainQueue::SecondsUntilDue()));

  static std::atomic<int> wakeUps = 0;
  MainQueue::SetWakeUp([] { ++wakeUps; });
  std::thread([this] { MainQueue::Post(Note("a")); }).join();
  MainQueue::SetWakeUp(nullptr);
  EXPECT_EQ(wakeUps, 1);
  EXPECT_EQ(MainQueue::SecondsUntilDue(), 0);
}

TEST_F(MainQueueTest, EightAsyncActionsRunAtOnceAndTheNinthWaitsForOne) {
  std::atomic<int> running = 0;
  std::atomic<int> finished = 0;
  std::atomic<bool> go = false;
  for (int i = 0; i < 9; ++i) {
    MainQueue::RunAsync([&] {
      ++running;
      while (!go) std::this_thread::yield();
      ++finished;
      throw std::runtime_error("expected by this test");
    });
  }
  EXPECT_TRUE(Eventually([&] { return running == 8; }));
  // Gives a ninth action time to start by mistake; the count might otherwise be read just before
  // it does.
  std::this_thread::sleep_for(std::chrono::milliseconds(30));
  EXPECT_EQ(running, 8);
  go = true;
  // The ninth can only finish if an action that throws gives its place back. The wait also keeps
  // the counters alive while the actions use them.
  EXPECT_TRUE(Eventually([&] { return finished == 9; }));
}

TEST_F(MainQueueTest, PostsDuringShutdownAreDropped) {
  MainQueue::Post(Note("a"));
  MainQueue::Shutdown();
  MainQueue::Post(Note("b"));
  MainQueue::RunAsync([] { FAIL() << "must not run"; });
  MainQueue::Restart();
  MainQueue::Post(Note("c"));
  Frame();
  EXPECT_EQ(done, "c|");
}
