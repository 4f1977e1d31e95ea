// For what other threads bring: runs posted actions until the condition holds.
#pragma once

#include <chrono>
#include <functional>
#include <thread>

#include "engine/core/main_queue.h"

inline bool Eventually(const std::function<bool()>& condition, double seconds = 10) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    engine::MainQueue::Drain();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return true;
}
