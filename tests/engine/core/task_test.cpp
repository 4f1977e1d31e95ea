/*
 * Checks coroutine tasks from their first step to a result, an error or a stop, by comparing the
 * steps they write down. A frame moves the clock, resumes what waits for the next frame, writes
 * "|" and then does the work for the end of the frame, so an entry's place around the bar tells
 * what resumed it. Tasks are started through an owner, which can stop them all. The scheduler is
 * shared by the tests, so each one must leave it idle.
 */
#include "engine/core/task.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/core/log.h"
#include "engine/core/spare_time.h"
#include "engine/core/time.h"

namespace engine {
namespace {

using Steps = std::vector<std::string>;

// Notes when it is destroyed: exactly once for each guard that was made.
class Guard {
 public:
  Guard(Steps& steps, std::string name) : steps_(steps), name_(std::move(name)) {}
  Guard(const Guard&) = delete;
  // As a local of a coroutine this runs when the body ends or when the suspended task is
  // destroyed, so "~" entries show when a task's locals went.
  ~Guard() { steps_.push_back("~" + name_); }

 private:
  Steps& steps_;
  std::string name_;
};

class TaskTest : public testing::Test {
 protected:
  void SetUp() override { Time::Reset(); }
  void TearDown() override {
    owner_.StopTasks();
    // Tasks of the fixture's owner are stopped by now, so anything still scheduled was left behind
    // by the test. StopAll then keeps it out of the next one.
    EXPECT_TRUE(TaskScheduler::IsIdle());
    TaskScheduler::StopAll();
  }

  void Frame(float seconds = 0.125f) {
    Time::BeginFrame(seconds);
    TaskScheduler::RunNextFrame();
    steps_.push_back("|");
    TaskScheduler::RunEndOfFrame();
  }

  Task<> Note(std::string name) {
    steps_.push_back(name);
    co_return;
  }
  // The name is taken by value because the coroutine goes on after the caller's argument is gone.
  Task<> NoteLater(std::string name, int frames = 1) {
    const Guard guard(steps_, name);
    for (int i = 0; i < frames; ++i) co_await NextFrame();
    steps_.push_back(name);
  }
  Task<int> Add(int a, int b, bool late) {
    if (late) co_await NextFrame();
    if (a < 0) throw std::runtime_error("negative");
    co_return a + b;
  }

  Steps steps_;
  TaskOwner owner_;
};

TEST_F(TaskTest, FirstStepRunsInTheStartCallAndTheNextOneInTheNextFrame) {
  owner_.StartTask(NoteLater("a"));
  steps_.push_back("started");
  Frame();
  EXPECT_EQ(steps_, (Steps{"started", "a", "~a", "|"}));
}

Task<> WaitsOfAllKinds(Steps& steps, bool& open) {
  co_await EndOfFrame();
  steps.push_back("end");
  co_await Seconds(0.25);
  steps.push_back("seconds");
  co_await Until([&open] { return open; });
  steps.push_back("open");
  co_await Until([&open] { return open; });  // costs nothing
  co_await Task<>();                         // costs a frame
  steps.push_back("none");
}

TEST_F(TaskTest, EachWaitEndsInItsOwnPlaceOfTheFrame) {
  bool open = false;
  // The first frame ends at 0.125 seconds, where the wait of 0.25 begins, so it is over at 0.375,
  // in the third frame. The condition is still false in the fourth and lets the task go on in the
  // fifth.
  owner_.StartTask(WaitsOfAllKinds(steps_, open));
  for (int i = 0; i < 4; ++i) Frame();
  open = true;
  Frame();
  Frame();
  EXPECT_EQ(steps_, (Steps{"|", "end", "|", "seconds", "|", "|", "open", "|", "none", "|"}));
}

Task<> Pieces(Steps& steps, std::string name, int count, int milliseconds) {
  for (int i = 0; i < count; ++i) {
    co_await SpareTime();
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    steps.push_back(name);
  }
}
Task<> PieceThatNeedsAFrame(Steps& steps) {
  co_await SpareTime();
  steps.push_back("drawn?");
  co_await EndOfFrame();
  steps.push_back("drawn");
}

// The pieces come after the bar, at the end of the frame. The two tasks take turns until both have
// finished, all in one frame.
TEST_F(TaskTest, PiecesOfWorkFollowEachOtherInAFrameThatHasTime) {
  owner_.StartTask(Pieces(steps_, "a", 3, 0));
  owner_.StartTask(Pieces(steps_, "b", 2, 0));
  Frame();
  EXPECT_EQ(steps_, (Steps{"|", "a", "b", "a", "b", "a"}));
}

TEST_F(TaskTest, PiecesOfWorkWaitForTheNextFrameWhenThisOneIsLongOrSomebodyNeedsIt) {
  // A piece of 20 milliseconds uses up the frame's spare time, so the second one is put off.
  owner_.StartTask(Pieces(steps_, "slow", 2, 20));
  for (int i = 0; i < 2; ++i) Frame();
  EXPECT_EQ(steps_, (Steps{"|", "slow", "|", "slow"}));

  steps_.clear();
  // Once this task waits for the end of a frame, the other one still does its first piece but
  // leaves the second to the next frame.
  owner_.StartTask(PieceThatNeedsAFrame(steps_));
  owner_.StartTask(Pieces(steps_, "a", 2, 0));
  for (int i = 0; i < 2; ++i) Frame();
  EXPECT_EQ(steps_, (Steps{"|", "drawn?", "a", "|", "drawn", "a"}));
}

Task<> TwoClocks(Steps& steps) {
  co_await RealSeconds(0.25);
  steps.push_back("real");
  co_await Seconds(0.25);
  steps.push_back("game");
}

TEST_F(TaskTest, APausedGameHoldsGameTimeOnly) {
  Time::SetScale(0);
  owner_.StartTask(TwoClocks(steps_));
  for (int i = 0; i < 5; ++i) Frame();
  EXPECT_EQ(steps_, (Steps{"|", "real", "|", "|", "|", "|"}));
  Time::SetScale(1);
  Frame();
  Frame();
  // Six entries were there before the scale went back to 1. The first frame of 0.125 seconds adds
  // a bar, and the second completes the 0.25 that the task waits for.
  EXPECT_EQ(steps_.at(7), "game");
}

Task<> Calls(Steps& steps, std::function<void()>& answer) {
  // The callback is called before the request returns, so the task goes straight on and "at once"
  // stands before the first bar.
  co_await Completion([](std::function<void()> done) { done(); });
  steps.push_back("at once");
  co_await Completion([&answer](std::function<void()> done) { answer = std::move(done); });
  steps.push_back("answered");
}

TEST_F(TaskTest, ACompletionMayComeFromAnotherThread) {
  std::function<void()> answer;
  owner_.StartTask(Calls(steps_, answer));
  Frame();
  // Joining the thread makes sure that the answer is there before the next frame starts.
  std::thread([&answer] { answer(); }).join();
  Frame();
  EXPECT_EQ(steps_, (Steps{"at once", "|", "answered", "|"}));
  answer();  // late answers are harmless
}

TEST_F(TaskTest, NestedTasksThatNeverWaitCostNoFrameAndNoStack) {
  // Static functions get all they need as parameters, which the coroutine keeps. The captures of a
  // lambda would go with the lambda object.
  struct Local {
    static Task<int> One() { co_return 1; }
    static Task<> Sum(int& sum) {
      // If each finished task resumed this loop by one more nested call, 100000 rounds would
      // exhaust the stack.
      for (int i = 0; i < 100000; ++i) sum += co_await One();
    }
  };
  int sum = 0;
  owner_.StartTask(Local::Sum(sum));
  EXPECT_EQ(sum, 100000);
}

TEST_F(TaskTest, ATaskGoesOnInTheStepThatEndsTheNestedOne) {
  struct Local {
    static Task<> Outer(TaskTest* test, Steps& steps, Task<> first, Task<int> second) {
      co_await first;
      steps.push_back("after first");
      steps.push_back(std::to_string(co_await second));
    }
  };
  // Both tasks are made here, but neither runs until it is awaited. Add starts its wait only after
  // the first has ended, which is why "3" comes a frame later.
  owner_.StartTask(Local::Outer(this, steps_, NoteLater("first"), Add(1, 2, true)));
  Frame();
  Frame();
  EXPECT_EQ(steps_, (Steps{"first", "~first", "after first", "|", "3", "|"}));
}

TEST_F(TaskTest, WaitingForAStartedTask) {
  struct Local {
    static Task<> Waiter(Task<> started, Steps& steps, std::string name) {
      co_await started;
      steps.push_back(name);
    }
  };
  const Task<> first = owner_.StartTask(NoteLater("x"));
  const Task<> waiter = owner_.StartTask(Local::Waiter(first, steps_, "a"));
  owner_.StartTask(Local::Waiter(first, steps_, "b"));
  owner_.StartTask(Local::Waiter(waiter, steps_, "c"));
  Frame();
  owner_.StartTask(Local::Waiter(first, steps_, "late"));
  // The end of x releases a, whose own end releases c before b gets its turn. The last task waits
  // for one that is already done, so it goes on inside StartTask.
  EXPECT_EQ(steps_, (Steps{"x", "~x", "a", "c", "b", "|", "late"}));
}

// ---- failures ----

class LogLines {
 public:
  LogLines() : hook_(Log::AddHook([this](const LogLine& line) { texts.push_back(line.text); })) {
    Log::SetConsoleLevel(static_cast<LogLevel>(100));
  }
  // The hook writes into this object, so it has to be removed before texts is destroyed.
  ~LogLines() {
    Log::RemoveHook(hook_);
    Log::SetConsoleLevel(LogLevel::Info);
  }
  // Declared before hook_, and so already constructed when the hook is added.
  std::vector<std::string> texts;

 private:
  int hook_;
};

Task<> Fail(Steps& steps, bool late) {
  const Guard guard(steps, "failing");
  if (late) co_await NextFrame();
  throw std::runtime_error("out of ink");
}

Task<> WaitFor(Task<> task, Steps& steps) {
  const Guard guard(steps, "waiter");
  // An error in a Task without a result doesn't come out here: it is logged and the wait just
  // ends. A Task with a result throws it at this point, as CatchAll shows.
  co_await task;
  steps.push_back("released");
}

TEST_F(TaskTest, AnExceptionIsLoggedAndReleasesTheWaiter) {
  for (const bool late : {false, true}) {
    const LogLines log;
    steps_.clear();
    const Task<> task = owner_.StartTask(WaitFor(Fail(steps_, late), steps_));
    if (late) Frame();
    EXPECT_TRUE(task.IsDone());
    ASSERT_EQ(log.texts.size(), 1u);
    EXPECT_NE(log.texts[0].find("out of ink"), std::string::npos);
    // Entry 0 is "~failing": the failed task's locals are gone before its waiter goes on.
    EXPECT_EQ(steps_[1], "released");
  }
}

// All three errors appear at the co_await itself, so ordinary catch blocks get them and nothing is
// logged. The second and third waits fail at once and cost no frame.
Task<> CatchAll(Task<int> failing, Steps& steps) {
  try {
    co_await failing;
  } catch (const std::exception& e) {
    steps.push_back(e.what());
  }
  try {
    co_await Until([]() -> bool { throw std::runtime_error("condition"); });
  } catch (const std::exception& e) {
    steps.push_back(e.what());
  }
  try {
    co_await Completion([](auto) { throw std::runtime_error("request"); });
  } catch (const std::exception& e) {
    steps.push_back(e.what());
  }
}

TEST_F(TaskTest, WhatATaskWaitsForRaisesItsErrorInsideTheTask) {
  const LogLines log;
  owner_.StartTask(CatchAll(Add(-1, 0, true), steps_));
  Frame();
  EXPECT_EQ(steps_, (Steps{"negative", "condition", "request", "|"}));
  EXPECT_TRUE(log.texts.empty());
}

// An error in a task with a result is kept for Result to throw and isn't logged. A stopped task
// has no result to give, so reading it throws too.
TEST_F(TaskTest, AResultIsKeptUntilItIsRead) {
  const LogLines log;
  const Task<int> good = owner_.StartTask(Add(1, 2, true));
  const Task<int> bad = owner_.StartTask(Add(-1, 2, true));
  const Task<int> stopped = owner_.StartTask(Add(1, 2, true));
  stopped.State()->Stop();
  Frame();
  EXPECT_EQ(good.Result(), 3);
  EXPECT_THROW(bad.Result(), std::runtime_error);
  EXPECT_THROW(stopped.Result(), std::runtime_error);
  EXPECT_TRUE(log.texts.empty());
}

// ---- stopping ----

TEST_F(TaskTest, StoppingEndsNestedTasksInnermostFirst) {
  Task<> task = owner_.StartTask(WaitFor(NoteLater("inner"), steps_));
  task.Stop();
  EXPECT_TRUE(task.IsDone());
  Frame();
  EXPECT_EQ(steps_, (Steps{"~inner", "~waiter", "|"}));
}

// Stopping a task still releases its waiter, but not from inside Stop: "stopped" is written before
// "released".
TEST_F(TaskTest, WhoeverWaitsForAStoppedTaskGoesOnInTheNextFrame) {
  Task<> task = owner_.StartTask(NoteLater("x"));
  owner_.StartTask(WaitFor(task, steps_));
  task.Stop();
  steps_.push_back("stopped");
  Frame();
  EXPECT_EQ(steps_, (Steps{"~x", "stopped", "released", "~waiter", "|"}));
}

TEST_F(TaskTest, ATaskNeverStartedStillDestroysItsParameters) {
  const Ref<Object> parameter = Make<Object>();
  const Weak<Object> seen(parameter);
  struct Local {
    static Task<> Hold(Ref<Object> object) { co_await NextFrame(); }
  };
  {
    Ref<Object> object = Make<Object>();
    // The move below makes the coroutine the only owner, so this handle expires only if dropping
    // the task also destroys parameters whose body never ran.
    const Weak<Object> handle(object);
    { const Task<> dropped = Local::Hold(std::move(object)); }
    EXPECT_TRUE(handle.Expired());
  }
  // The object that was not handed over is still alive, which shows that a handle doesn't read as
  // null for other reasons.
  EXPECT_TRUE(seen);
}

// The old run ends inside the second StartTask with that name, before the new one takes its first
// step. The task without a name is left alone, and the name is free again once its task is done.
TEST_F(TaskTest, StartingANameAgainStopsTheOldRun) {
  owner_.StartTask(NoteLater("old"), "blink");
  owner_.StartTask(NoteLater("other"));
  owner_.StartTask(NoteLater("new"), "blink");
  EXPECT_TRUE(owner_.HasTask("blink"));
  Frame();
  EXPECT_FALSE(owner_.HasTask("blink"));
  EXPECT_EQ(steps_, (Steps{"~old", "other", "~other", "new", "~new", "|"}));
}

Task<> StopOwnerWithin(TaskOwner* owner, Steps& steps, bool late) {
  const Guard guard(steps, "within");
  if (late) co_await NextFrame();
  // The task is running, so its frame can't be destroyed yet. It goes on to its next co_await and
  // ends there.
  owner->StopTasks();
  steps.push_back("still here");
  co_await NextFrame();
  steps.push_back("never");
}

TEST_F(TaskTest, ATaskThatStopsItsOwnerRunsOnToItsNextWait) {
  for (const bool late : {false, true}) {
    for (const bool nested : {false, true}) {
      steps_.clear();
      Task<> task = StopOwnerWithin(&owner_, steps_, late);
      // Now the owner started only the outer task, while the call to stop comes from the inner
      // one. Both have to end, the inner first.
      if (nested) task = WaitFor(task, steps_);
      owner_.StartTask(task);
      if (late) Frame();
      EXPECT_TRUE(task.IsDone());
      Steps expected = {"still here", "~within"};
      if (nested) expected.push_back("~waiter");
      if (late) expected.push_back("|");
      EXPECT_EQ(steps_, expected);
    }
  }
}

Task<> DeleteOwner(std::unique_ptr<TaskOwner>* owner, Steps& steps) {
  const Guard guard(steps, "task");
  co_await NextFrame();
  // Destroying the owner stops its tasks, this one included, so the code after it must not use the
  // owner.
  owner->reset();
  steps.push_back("still here");
  // The condition is already true and would normally cost no wait, but a stopped task ends here
  // all the same.
  co_await Until([] { return true; });
  steps.push_back("never");
}

TEST_F(TaskTest, TheOwnerMayBeDestroyedWhileItsTaskRuns) {
  auto owner = std::make_unique<TaskOwner>();
  const Task<> task = owner->StartTask(DeleteOwner(&owner, steps_));
  Frame();
  EXPECT_TRUE(task.IsDone());
  EXPECT_EQ(steps_, (Steps{"still here", "~task", "|"}));
}

TEST_F(TaskTest, AConditionMayStopItsOwnTask) {
  struct Local {
    static Task<> Run(TaskOwner* owner, Steps& steps) {
      const Guard guard(steps, "task");
      int asked = 0;
      co_await Until([&asked, owner] {
        // The first question comes when the wait begins, the second in the next frame. The lambda
        // reads asked after the stop, so the coroutine's locals must last until it returns, and
        // its true must not resume the task.
        if (++asked == 2) owner->StopTasks();
        return asked == 2;
      });
      steps.push_back("never");
    }
  };
  owner_.StartTask(Local::Run(&owner_, steps_));
  Frame();
  EXPECT_EQ(steps_, (Steps{"~task", "|"}));
}

// The owner refuses, so the task is done without its first step and "never" isn't written.
TEST_F(TaskTest, AnInactiveOwnerEndsNewTasksAtOnce) {
  class Inactive : public TaskOwner {
    bool CanRunTasks() const override { return false; }
  } inactive;
  const Task<> task = inactive.StartTask(Note("never"));
  EXPECT_TRUE(task.IsDone());
  EXPECT_TRUE(steps_.empty());
}

// The outer task waits for another task rather than for a frame, and StopAll has to reach it as
// well, after the inner one.
TEST_F(TaskTest, StoppingAllEndsOuterTasksToo) {
  owner_.StartTask(WaitFor(NoteLater("inner"), steps_));
  TaskScheduler::StopAll();
  EXPECT_EQ(steps_, (Steps{"~inner", "~waiter"}));
}

}  // namespace
}  // namespace engine
