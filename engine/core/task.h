// Frame tasks: coroutines that a script owns and that the frame loop goes on with.
//
//   Task<> FadeOut(Ref<Image> image) {
//     while (image->Alpha() > 0) {
//       image->SetAlpha(image->Alpha() - Time::Delta());
//       co_await NextFrame();
//     }
//   }
//   StartTask(FadeOut(image));  // runs up to the first wait
//
// A task ends early when it is stopped, or when its owner is deactivated or destroyed: the
// destructors of its locals run, and whoever waits for it goes on. What a task throws is logged and
// ends that task only.
//
// Take parameters by value: the caller's frame is long gone when the task goes on. GCC 12 is wrong
// about some forms: never make a capturing lambda a task, and write no co_await inside a braced
// list or a throw, nor a braced list or a lambda that copies objects inside a co_await; give them
// names.
#pragma once

#include <atomic>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "engine/core/object.h"

namespace engine {

class TaskOwner;

// The running side of a task, shared by its handles and the scheduler.
class TaskState : public Object {
 public:
  ~TaskState() override;

  bool IsDone() const { return done_; }

  // Ends it now. A task that stops itself, or is stopped by what it is waiting for, runs on to its
  // next wait and ends there.
  void Stop();

  // Calls `next` when the task ends, at once when it has ended.
  void WhenDone(std::function<void()> next);

  // What a task with a result threw, raised when the result is read.
  std::exception_ptr error;

 private:
  friend class TaskOwner;
  friend class TaskScheduler;
  friend class TaskPromiseBase;
  friend struct TaskAwaiterBase;
  friend struct Wait;

  void Resume();
  void Finish();
  void LeaveOwner();
  bool WaitFor(const Ref<TaskState>& other);
  void GoOnAfter(const TaskState& other);

  std::coroutine_handle<> coroutine_;
  std::string name_;
  TaskOwner* owner_ = nullptr;
  Ref<TaskState> inner_;  // the nested task it waits for: stopped with it
  TaskState* outer_ = nullptr;
  bool started_ = false;
  bool running_ = false;
  bool stopping_ = false;
  bool done_ = false;
  bool keepsError_ = false;
  std::vector<std::function<void()>> waiting_;
};

class TaskPromiseBase {
 public:
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void unhandled_exception();

  TaskState* state = nullptr;  // owns the coroutine, so it is there for as long as the promise

 protected:
  Ref<TaskState> MakeState(std::coroutine_handle<> coroutine, bool keepsError);
};

template <class T>
class Task;

template <class T>
class TaskPromise : public TaskPromiseBase {
 public:
  Task<T> get_return_object();
  void return_value(T value) { result->emplace(std::move(value)); }
  std::shared_ptr<std::optional<T>> result = std::make_shared<std::optional<T>>();
};

template <>
class TaskPromise<void> : public TaskPromiseBase {
 public:
  Task<void> get_return_object();
  void return_void() {}
};

// A task as its function returns it: not yet begun. Awaited inside another task it runs as part of
// that one, and costs no frame when it never waits. An empty Task stands for "no task": awaiting it
// costs one frame.
template <class T = void>
class Task {
 public:
  using promise_type = TaskPromise<T>;

  Task() = default;
  explicit Task(Ref<TaskState> state) : state_(std::move(state)) {}
  Task(Ref<TaskState> state, std::shared_ptr<std::optional<T>> result) requires(!std::is_void_v<T>)
      : state_(std::move(state)), result_(std::move(result)) {}

  explicit operator bool() const { return static_cast<bool>(state_); }
  bool IsDone() const { return !state_ || state_->IsDone(); }
  void Stop() {
    if (state_) state_->Stop();
  }
  const Ref<TaskState>& State() const { return state_; }

  // The result of a task that has ended; raises what it threw. Throws for a stopped task.
  T Result() const requires(!std::is_void_v<T>) {
    if (state_ && state_->error) std::rethrow_exception(state_->error);
    if (!result_ || !*result_) throw std::runtime_error("the task was stopped before its result");
    return **result_;
  }

 private:
  Ref<TaskState> state_;
  std::shared_ptr<std::conditional_t<std::is_void_v<T>, std::monostate, std::optional<T>>> result_;
};

// Starts tasks and ends them with itself. Scripts are owners; so is the program for its own tasks.
//
// Members go before the base: an owner whose tasks use its members calls StopTasks() in its own
// destructor.
class TaskOwner {
 public:
  TaskOwner() = default;
  TaskOwner(const TaskOwner&) = delete;
  TaskOwner& operator=(const TaskOwner&) = delete;
  virtual ~TaskOwner();

  // The first step runs inside the call. A task started under a name stops the running one of that
  // name.
  template <class T>
  Task<T> StartTask(Task<T> task, std::string name = {}) {
    Start(task.State(), std::move(name));
    return task;
  }
  void StopTask(std::string_view name);
  void StopTasks();
  bool HasTask(std::string_view name) const;

 protected:
  // False refuses new tasks (an inactive script); they end at once.
  virtual bool CanRunTasks() const { return true; }

 private:
  friend class TaskState;
  void Start(const Ref<TaskState>& state, std::string name);

  std::vector<Ref<TaskState>> tasks_;
  bool ending_ = false;
};

// ---- what a task can wait for: co_await one of these ----

struct Wait {
  enum class Kind { NextFrame, EndOfFrame, Seconds, RealSeconds, Until, Callback };
  Kind kind = Kind::NextFrame;
  double seconds = 0;
  std::function<bool()> condition;
  // Is given a function that lets the task go on; any thread may call it, once.
  std::function<void(std::function<void()>)> begin;

  // The awaiter's side.
  bool await_ready() const noexcept { return false; }
  template <class Promise>
  bool await_suspend(std::coroutine_handle<Promise> coroutine) {
    return Begin(*coroutine.promise().state);
  }
  void await_resume() const {
    if (error) std::rethrow_exception(error);
  }
  bool Begin(TaskState& task);  // false when the task need not wait
  bool IsOver();                // asked once a frame

  double due = 0;
  std::shared_ptr<std::atomic<bool>> called;
  std::exception_ptr error;  // what the condition threw: raised inside the task
};

inline Wait NextFrame() { return {}; }
inline Wait EndOfFrame() { return {.kind = Wait::Kind::EndOfFrame}; }
inline Wait Seconds(double seconds) { return {Wait::Kind::Seconds, seconds}; }  // of game time
inline Wait RealSeconds(double seconds) { return {Wait::Kind::RealSeconds, seconds}; }

// GCC 12 destroys what a lambda copied twice when the lambda is written inside a co_await: capture
// by reference (the task's locals and parameters stay where they are), or give it a name first.
template <class Body>
concept SafeWithinAwait =
    std::is_lvalue_reference_v<Body> || std::is_trivially_destructible_v<Body>;

// Asked now and then once a frame until it holds; costs no frame when it holds already.
template <class Condition>
requires std::is_invocable_r_v<bool, Condition&> Wait Until(Condition&& condition) {
  static_assert(SafeWithinAwait<Condition>, "capture by reference, or name the condition first");
  return {.kind = Wait::Kind::Until, .condition = std::forward<Condition>(condition)};
}

// Calls `begin` with a function that lets the task go on.
template <class Begin>
requires std::is_invocable_v<Begin&, std::function<void()>> Wait Completion(Begin&& begin) {
  static_assert(SafeWithinAwait<Begin>, "capture by reference, or name the beginning first");
  return {.kind = Wait::Kind::Callback, .begin = std::forward<Begin>(begin)};
}

// The frame loop's part.
class TaskScheduler {
 public:
  static void RunNextFrame();   // tasks that wait for the next frame, for time or for a condition
  static void RunEndOfFrame();  // tasks that wait for the end of this frame
  static bool IsIdle();         // nothing waits
  // How long a loop may sleep for the tasks' sake: 0 unless all of them wait for a time to pass.
  static double SecondsUntilDue();
  static void StopAll();

 private:
  friend class TaskState;
  friend struct Wait;
  static void Add(TaskState& task, Wait* wait);  // no wait: goes on in the next frame
  static void Run(bool endOfFrame);
};

}  // namespace engine

#include "engine/core/task_await.h"
