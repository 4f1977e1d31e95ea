// Measures durations; a stopped watch goes on from where it was.
#pragma once

#include <chrono>

class Stopwatch {
 public:
  void Start() {
    // A second Start on a running watch keeps the first moment, so the time since then still
    // counts.
    if (!running_) since_ = Clock::now();
    running_ = true;
  }
  void Stop() {
    // Elapsed adds the current run while running_ is still true, so the flag falls afterwards.
    elapsed_ = Elapsed();
    running_ = false;
  }
  void Reset() { *this = Stopwatch(); }
  double Milliseconds() const {
    return std::chrono::duration<double, std::milli>(Elapsed()).count();
  }

 private:
  using Clock = std::chrono::steady_clock;
  Clock::duration Elapsed() const {
    return running_ ? elapsed_ + (Clock::now() - since_) : elapsed_;
  }

  Clock::duration elapsed_{};
  Clock::time_point since_;
  bool running_ = false;
};
