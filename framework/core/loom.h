// The hand-over from sockets, web requests and the device's services, which answer on threads of
// their own, to the game, which has only one.
#pragma once

#include "engine/core/main_queue.h"

class Loom {
 public:
  using Action = engine::MainQueue::Action;

  // Any thread: runs the action on the main one, in posting order. Delays are seconds of game time.
  static void QueueOnMainThread(Action action) { engine::MainQueue::Post(std::move(action)); }
  static void QueueOnMainThread(Action action, float time) {
    engine::MainQueue::Post(std::move(action), time);
  }

  // Runs the action beside the game. What it throws is logged. At most 8 run at once, so never wait
  // in one for another; the caller goes on at once.
  static void RunAsync(Action action) { engine::MainQueue::RunAsync(std::move(action)); }
};
