// The clocks: game time follows the time scale, real time doesn't.
#pragma once

#include <cstdint>

namespace engine {

class Time {
 public:
  static double Now();       // game time in seconds since the start
  static float Delta();      // game time of this frame; 0 while paused
  static float RealDelta();  // real time of this frame
  static double RealNow();   // real time up to this frame: what waits and animations follow
  static double Real();      // the running clock, in seconds; monotonic, readable on every thread
  static int64_t Frame();    // frame number

  static float Scale();  // 1 = running, 0 = paused
  static void SetScale(float scale);

  static int64_t UtcSeconds();  // seconds since 1970

  // The main loop's part: begins a frame that comes `seconds` after the last. Tests step by hand.
  static void BeginFrame(float seconds);
  static void Skip(float seconds);  // in which there were no frames
  static void Reset();
};

}  // namespace engine
