/*
 * Adds up real time over several runs: Stop() moves the current run into the total, and
 * Milliseconds() counts a run still going without ending it. Named watches share one list,
 * searched from the front.
 */
#include "engine/core/stopwatch.h"

#include <deque>

#include "engine/core/time.h"

namespace engine {
namespace {

struct NamedWatch {
  std::string name;
  Stopwatch watch;
};
std::deque<NamedWatch> all;  // a deque, since its elements never move

}  // namespace

void Stopwatch::Start() {
  // Starting a running watch again must not move its beginning, or the time since then would be
  // lost.
  if (!IsRunning()) startedAt_ = Time::Real();
}

void Stopwatch::Stop() {
  if (IsRunning()) total_ += Time::Real() - startedAt_;
  startedAt_ = -1;
}

void Stopwatch::Reset() { *this = Stopwatch(); }

double Stopwatch::Milliseconds() const {
  return 1000 * (total_ + (IsRunning() ? Time::Real() - startedAt_ : 0));
}

Stopwatch& Stopwatch::Named(std::string_view name) {
  for (NamedWatch& each : all) {
    if (each.name == name) return each.watch;
  }
  return all.emplace_back(std::string(name), Stopwatch()).watch;
}

std::vector<std::string> Stopwatch::Names() {
  std::vector<std::string> names;
  for (const NamedWatch& each : all) names.push_back(each.name);
  return names;
}

}  // namespace engine
