#include "engine/core/task.h"

#include <algorithm>
#include <limits>

#include "engine/core/log.h"
#include "engine/core/time.h"

namespace engine {
namespace {

struct Waiting {
  Ref<TaskState> task;
  Wait* wait;  // lies in the coroutine, so it is gone when the task is done
};

struct Queues {
  std::vector<Waiting> nextFrame;
  std::vector<Waiting> endOfFrame;
};

Queues& AllWaiting() {
  static Queues* queues = new Queues;  // never destroyed: owners may outlive every static object
  return *queues;
}

// Frame times are floats: ten frames of a tenth may add up to a hair less than a second.
constexpr double kTimeTolerance = 1e-6;

}  // namespace

// ---- the running task ----

TaskState::~TaskState() {
  if (coroutine_) coroutine_.destroy();
}

void TaskState::Resume() {
  const Ref<TaskState> keep(this);
  running_ = true;
  coroutine_.resume();
  running_ = false;
  if (stopping_ || coroutine_.done()) Finish();
}

void TaskState::Stop() {
  if (done_ || stopping_) return;
  const Ref<TaskState> keep(this);
  stopping_ = true;
  LeaveOwner();
  if (inner_) inner_->Stop();
  // The inner task may refer to this one's locals, so it ends first.
  const bool innerRuns = inner_ && !inner_->done_;
  if (!running_ && !innerRuns) Finish();
}

void TaskState::Finish() {
  if (done_) return;
  const Ref<TaskState> keep(this);
  if (const Ref<TaskState> inner = std::exchange(inner_, nullptr)) {
    inner->outer_ = nullptr;
    inner->Stop();
  }
  done_ = true;
  outer_ = nullptr;
  LeaveOwner();
  std::exchange(coroutine_, nullptr).destroy();
  for (const auto& next : std::exchange(waiting_, {})) Guarded("after a task", next);
}

void TaskState::LeaveOwner() {
  if (TaskOwner* owner = std::exchange(owner_, nullptr)) {
    std::erase_if(owner->tasks_, [this](const Ref<TaskState>& task) { return task == this; });
  }
}

void TaskState::WhenDone(std::function<void()> next) {
  if (done_) {
    Guarded("after a task", next);
  } else {
    waiting_.push_back(std::move(next));
  }
}

bool TaskState::WaitFor(const Ref<TaskState>& other) {
  if (stopping_) return true;
  if (!other) {
    TaskScheduler::Add(*this, nullptr);
    return true;
  }
  if (!other->started_) {
    other->started_ = true;
    other->outer_ = this;
    inner_ = other;
    other->Resume();
  }
  if (other->done_) {
    inner_ = nullptr;
    return stopping_;
  }
  other->WhenDone([self = Ref<TaskState>(this), other = other.get()] { self->GoOnAfter(*other); });
  return true;
}

void TaskState::GoOnAfter(const TaskState& other) {
  inner_ = nullptr;
  if (done_) return;
  if (stopping_) {
    if (!running_) Finish();
  } else if (other.stopping_) {
    // Whoever stops a task is in the middle of something, often of tearing a window down.
    TaskScheduler::Add(*this, nullptr);
  } else {
    Resume();
  }
}

void TaskPromiseBase::unhandled_exception() {
  if (state->keepsError_) {
    state->error = std::current_exception();
  } else {
    Log::CurrentException(state->name_.empty() ? "task" : "task " + state->name_);
  }
}

Ref<TaskState> TaskPromiseBase::MakeState(std::coroutine_handle<> coroutine, bool keepsError) {
  const Ref<TaskState> made = Make<TaskState>();
  made->coroutine_ = coroutine;
  made->keepsError_ = keepsError;
  state = made.get();
  return made;
}

// ---- owners ----

TaskOwner::~TaskOwner() {
  ending_ = true;
  StopTasks();
}

void TaskOwner::Start(const Ref<TaskState>& state, std::string name) {
  if (!name.empty()) StopTask(name);
  if (!state || state->started_) return;
  state->started_ = true;
  state->name_ = std::move(name);
  if (ending_ || !CanRunTasks()) {
    state->Stop();
    return;
  }
  state->owner_ = this;
  tasks_.push_back(state);
  state->Resume();
}

void TaskOwner::StopTask(std::string_view name) {
  for (const Ref<TaskState>& task : std::vector(tasks_)) {
    if (task->name_ == name) task->Stop();
  }
}

void TaskOwner::StopTasks() {
  for (const Ref<TaskState>& task : std::vector(tasks_)) task->Stop();
}

bool TaskOwner::HasTask(std::string_view name) const {
  return std::any_of(tasks_.begin(), tasks_.end(),
                     [name](const Ref<TaskState>& task) { return task->name_ == name; });
}

// ---- waits ----

bool Wait::Begin(TaskState& task) {
  if (task.stopping_) return true;
  due = seconds + (kind == Kind::RealSeconds ? Time::RealNow() : Time::Now()) - kTimeTolerance;
  if (kind == Kind::Until && IsOver()) return false;
  if (kind == Kind::Callback) {
    called = std::make_shared<std::atomic<bool>>(false);
    try {
      begin([called = called] { *called = true; });
    } catch (...) {
      error = std::current_exception();
    }
    if (IsOver()) return false;
  }
  if (task.stopping_) return true;  // the condition or the beginning stopped it
  TaskScheduler::Add(task, this);
  return true;
}

bool Wait::IsOver() {
  switch (kind) {
    case Kind::NextFrame:
    case Kind::EndOfFrame:
      return true;
    case Kind::Seconds:
      return Time::Now() >= due;
    case Kind::RealSeconds:
      return Time::RealNow() >= due;
    case Kind::Callback:
      return error || *called;
    case Kind::Until:
      try {
        return condition();
      } catch (...) {
        error = std::current_exception();
        return true;
      }
  }
  return true;
}

// ---- the frame loop's part ----

void TaskScheduler::Add(TaskState& task, Wait* wait) {
  const bool endOfFrame = wait && wait->kind == Wait::Kind::EndOfFrame;
  auto& queue = endOfFrame ? AllWaiting().endOfFrame : AllWaiting().nextFrame;
  queue.push_back({Ref<TaskState>(&task), wait});
}

void TaskScheduler::Run(bool endOfFrame) {
  auto& queue = endOfFrame ? AllWaiting().endOfFrame : AllWaiting().nextFrame;
  // Whatever begins to wait from here on waits for a later frame.
  for (Waiting& waiting : std::exchange(queue, {})) {
    TaskState& task = *waiting.task;
    if (task.done_) continue;
    task.running_ = true;  // a condition that stops its own task must return first
    const bool isOver = !waiting.wait || waiting.wait->IsOver();
    task.running_ = false;
    if (task.stopping_) {
      task.Finish();
    } else if (isOver) {
      task.Resume();
    } else {
      queue.push_back(std::move(waiting));
    }
  }
}

void TaskScheduler::RunNextFrame() { Run(false); }

// Once, and again for those who wait for spare time. Where somebody needs a new frame first, all
// wait for it: the order in which they wait stays the order in which they go on.
void TaskScheduler::RunEndOfFrame() {
  const double start = Time::Real();
  const auto goesOn = [&start](const Waiting& waiting) {
    return waiting.task->IsDone() || (waiting.wait && Time::Real() - start < waiting.wait->seconds);
  };
  do {
    Run(true);
  } while (!AllWaiting().endOfFrame.empty() &&
           std::ranges::all_of(AllWaiting().endOfFrame, goesOn));
}

bool TaskScheduler::IsIdle() {
  const auto isDone = [](const Waiting& waiting) { return waiting.task->IsDone(); };
  const Queues& all = AllWaiting();
  return std::all_of(all.nextFrame.begin(), all.nextFrame.end(), isDone) &&
         std::all_of(all.endOfFrame.begin(), all.endOfFrame.end(), isDone);
}

double TaskScheduler::SecondsUntilDue() {
  constexpr double kNever = std::numeric_limits<double>::infinity();
  double seconds = kNever;
  for (const Waiting& waiting : AllWaiting().nextFrame) {
    if (waiting.task->IsDone()) continue;
    const Wait* wait = waiting.wait;
    if (wait && wait->kind == Wait::Kind::RealSeconds) {
      seconds = std::min(seconds, wait->due - Time::RealNow());
    } else if (wait && wait->kind == Wait::Kind::Seconds) {
      const bool runs = Time::Scale() > 0;
      seconds = std::min(seconds, runs ? (wait->due - Time::Now()) / Time::Scale() : kNever);
    } else {
      return 0;
    }
  }
  return AllWaiting().endOfFrame.empty() ? std::max(seconds, 0.0) : 0;
}

void TaskScheduler::StopAll() {
  for (auto* queue : {&AllWaiting().nextFrame, &AllWaiting().endOfFrame}) {
    while (!queue->empty()) {
      Ref<TaskState> task = std::move(queue->back().task);
      queue->pop_back();
      while (task->outer_) task = Ref<TaskState>(task->outer_);
      task->Stop();
    }
  }
}

}  // namespace engine
