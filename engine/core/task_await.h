// The end of task.h: how tasks are made, and how one waits for another.
#pragma once

#include "engine/core/task.h"

namespace engine {

template <class T>
Task<T> TaskPromise<T>::get_return_object() {
  return Task<T>(MakeState(std::coroutine_handle<TaskPromise>::from_promise(*this), true), result);
}

inline Task<void> TaskPromise<void>::get_return_object() {
  return Task<void>(MakeState(std::coroutine_handle<TaskPromise>::from_promise(*this), false));
}

struct TaskAwaiterBase {
  // False when the awaited task has ended already or ends in its first step.
  static bool Begin(TaskState& waiting, const Ref<TaskState>& awaited) {
    return waiting.WaitFor(awaited);
  }
};

// Holds the awaited task itself, since the variable it was read from may change meanwhile.
template <class T>
struct TaskAwaiter : TaskAwaiterBase {
  explicit TaskAwaiter(const Task<T>& task) : task(task) {}

  bool await_ready() const noexcept { return false; }
  template <class Promise>
  bool await_suspend(std::coroutine_handle<Promise> coroutine) {
    return Begin(*coroutine.promise().state, task.State());
  }
  T await_resume() const {
    if constexpr (!std::is_void_v<T>) return task.Result();
  }

  Task<T> task;
};

template <class T>
TaskAwaiter<T> operator co_await(const Task<T>& task) {
  return TaskAwaiter<T>(task);
}

}  // namespace engine
