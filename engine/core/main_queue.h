// The hand-over from other threads: actions posted here run on the main thread, in posting order.
#pragma once

#include <functional>

namespace engine {

class MainQueue {
 public:
  using Action = std::function<void()>;

  // Any thread may post. An action posted by a running action runs in the next frame. A delay of
  // exactly 0 is immediate; any other, negative too, joins the delayed ones (seconds of game time).
  static void Post(Action action);
  static void Post(Action action, float delay);

  // Runs the action on a pool thread. At most 8 run at once: the ninth waits, not its caller.
  static void RunAsync(Action action);

  // The main thread's part of a frame: immediate actions, then the delayed ones that are due.
  static void Drain();

  // For a main loop that sleeps while nothing happens: how long it may (0 when an action waits,
  // infinity when none does), and what to call after each post, on the posting thread.
  static double SecondsUntilDue();
  static void SetWakeUp(void (*wakeUp)());

  // Drops what waits and ignores later posts; for the end of the program and between tests. Pool
  // actions that run now are waited for.
  static void Shutdown();
  static void Restart();
};

}  // namespace engine
