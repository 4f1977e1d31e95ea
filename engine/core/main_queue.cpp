/*
 * Runs two queues of actions. Post fills one, which Drain empties on the main thread; RunAsync
 * fills the other, which pool threads work off. Each has its own lock, and actions run with
 * neither held, so they may post more. Shutdown closes both queues and ends the threads, and what
 * is posted from then on is dropped until Restart.
 */
#include "engine/core/main_queue.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <limits>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/core/log.h"
#include "engine/core/time.h"
#include "engine/core/worker_thread.h"

namespace engine {
namespace {

using Action = MainQueue::Action;

constexpr std::size_t kPoolSize = 8;

struct DelayedAction {
  double due;  // game time
  Action action;
};

// Never destroyed: other threads may post until the very end.
struct Posted {
  std::mutex lock;
  bool open = true;
  std::vector<Action> actions;
  std::vector<DelayedAction> delayed;
};

Posted& Queue() {
  static Posted* queue = new Posted;
  return *queue;
}

struct WorkerPool {
  std::mutex lock;
  std::condition_variable changed;
  bool open = true;
  std::deque<Action> waiting;
  std::size_t idle = 0;
  std::vector<std::thread> threads;
};

WorkerPool& Pool() {
  static WorkerPool* pool = new WorkerPool;
  return *pool;
}

// Set while the program's statics are initialised, which is taken to happen on the main thread.
const std::thread::id mainThread = std::this_thread::get_id();
std::atomic<void (*)()> wakeMainLoop = nullptr;

void WakeMainLoop() {
  if (void (*wakeUp)() = wakeMainLoop) wakeUp();
}

void WorkInPool() {
  WorkerPool& pool = Pool();
  std::unique_lock guard(pool.lock);
  while (true) {
    ++pool.idle;
    // The condition is tested before sleeping too, so an action queued while this thread was busy
    // is not missed.
    pool.changed.wait(guard, [&pool] { return !pool.open || !pool.waiting.empty(); });
    --pool.idle;
    if (!pool.open) return;
    Action action = std::move(pool.waiting.front());
    pool.waiting.pop_front();
    guard.unlock();
    Guarded("pool action", action);
    action = nullptr;  // what it holds goes here, not under the lock
    guard.lock();
  }
}

void StopPool() {
  WorkerPool& pool = Pool();
  std::deque<Action> dropped;
  std::vector<std::thread> threads;
  {
    const std::lock_guard guard(pool.lock);
    pool.open = false;
    // Taken out, so that the threads are joined without the lock: a worker needs it once more
    // after its action, and joining under it would never end.
    dropped.swap(pool.waiting);
    threads.swap(pool.threads);
  }
  pool.changed.notify_all();
  for (std::thread& thread : threads) thread.join();
}

}  // namespace

void MainQueue::Post(Action action) {
  {
    const std::lock_guard guard(Queue().lock);
    if (Queue().open) Queue().actions.push_back(std::move(action));
  }
  WakeMainLoop();
}

void MainQueue::Post(Action action, float delay) {
  if (delay == 0) return Post(std::move(action));
  if (std::this_thread::get_id() != mainThread) {
    // Game time belongs to the main thread: the delay counts from there.
    return Post([action = std::move(action), delay] { Post(action, delay); });
  }
  {
    const std::lock_guard guard(Queue().lock);
    if (Queue().open) Queue().delayed.push_back({Time::Now() + delay, std::move(action)});
  }
  WakeMainLoop();
}

void MainQueue::RunAsync(Action action) {
  WorkerPool& pool = Pool();
  {
    const std::lock_guard guard(pool.lock);
    if (!pool.open) return;
    pool.waiting.push_back(std::move(action));
    // With 1 thread idle and 2 actions waiting, another thread starts. A thread that was notified
    // but has not woken counts as idle, and its action as waiting, so the two still balance.
    if (pool.waiting.size() > pool.idle && pool.threads.size() < kPoolSize) {
      pool.threads.push_back(StartThread(WorkInPool));
    }
  }
  pool.changed.notify_one();
}

void MainQueue::Drain() {
  std::vector<Action> actions;
  std::vector<DelayedAction> due;
  {
    const std::lock_guard guard(Queue().lock);
    actions.swap(Queue().actions);
    // Due actions keep their posting order: when both are due in one frame, a delay of 0.5 posted
    // first runs before one of 0.1 posted later.
    std::erase_if(Queue().delayed, [&due](DelayedAction& entry) {
      if (entry.due > Time::Now()) return false;
      due.push_back(std::move(entry));
      return true;
    });
  }
  for (const Action& action : actions) Guarded("posted action", action);
  for (const DelayedAction& entry : due) Guarded("delayed action", entry.action);
}

double MainQueue::SecondsUntilDue() {
  const std::lock_guard guard(Queue().lock);
  if (!Queue().actions.empty()) return 0;
  double due = std::numeric_limits<double>::infinity();
  for (const DelayedAction& entry : Queue().delayed) due = std::min(due, entry.due);
  if (due <= Time::Now()) return 0;
  // Turns game time into real time: at scale 2, an action due in 3 seconds lets the loop sleep for
  // 1.5.
  return (due - Time::Now()) / Time::Scale();  // while paused: for ever
}

void MainQueue::SetWakeUp(void (*wakeUp)()) { wakeMainLoop = wakeUp; }

// Must not be called from a pool action, which would wait for its own thread. The dropped actions
// are destroyed on return, with no lock held.
void MainQueue::Shutdown() {
  std::vector<Action> actions;
  std::vector<DelayedAction> delayed;
  {
    const std::lock_guard guard(Queue().lock);
    Queue().open = false;
    actions.swap(Queue().actions);
    delayed.swap(Queue().delayed);
  }
  StopPool();
}

void MainQueue::Restart() {
  {
    const std::lock_guard guard(Queue().lock);
    Queue().open = true;
  }
  const std::lock_guard guard(Pool().lock);
  // Starts no threads: the next RunAsync finds none and makes the first.
  Pool().open = true;
}

}  // namespace engine
