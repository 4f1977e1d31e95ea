/*
 * Keeps one set of frame times that BeginFrame and Skip advance, so readers between two such calls
 * get the same numbers. Real and UtcSeconds ask the system's clocks directly instead.
 */
#include "engine/core/time.h"

#include <chrono>

namespace engine {
namespace {

struct Clock {
  double now = 0;
  double realNow = 0;
  float delta = 0;
  float realDelta = 0;
  float scale = 1;
  int64_t frame = 0;
};
Clock clock;

const auto start = std::chrono::steady_clock::now();

}  // namespace

double Time::Now() { return clock.now; }
float Time::Delta() { return clock.delta; }
float Time::RealDelta() { return clock.realDelta; }
double Time::RealNow() { return clock.realNow; }
int64_t Time::Frame() { return clock.frame; }
float Time::Scale() { return clock.scale; }
// A negative or NaN scale fails the comparison and is stored as 0.
void Time::SetScale(float scale) { clock.scale = scale > 0 ? scale : 0; }

double Time::Real() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

int64_t Time::UtcSeconds() {
  using namespace std::chrono;
  return duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
}

void Time::BeginFrame(float seconds) {
  clock.realDelta = seconds > 0 ? seconds : 0;
  // At scale 0.5 a frame of 0.04 seconds adds 0.04 to real time but 0.02 to game time.
  clock.delta = clock.realDelta * clock.scale;
  clock.realNow += clock.realDelta;
  clock.now += clock.delta;
  ++clock.frame;
}

// Moves both totals but leaves the deltas and the frame number as they were.
void Time::Skip(float seconds) {
  clock.realNow += seconds;
  clock.now += seconds * clock.scale;
}

void Time::Reset() { clock = Clock(); }

}  // namespace engine
