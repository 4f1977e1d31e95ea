/*
 * Keeps a list of waiting calls and runs those whose time has come. Add gives a call its due time,
 * on the real or the scaled clock, and a serial. RunDue first collects the serials that are due
 * and then looks each one up again, because a callback may add or cancel calls and so move the
 * entries.
 */
#include "engine/scene/timed_calls.h"

#include <algorithm>
#include <vector>

#include "engine/core/log.h"
#include "engine/core/time.h"

namespace engine {
namespace {

struct Pending {
  TimedCalls::Call call;
  double due;
  uint64_t serial;
};

std::vector<Pending>& AllPending() {
  static auto* pending = new std::vector<Pending>;  // scripts may outlive every static object
  return *pending;
}

// Frame times are floats: ten frames of a tenth may add up to a hair less than a second.
constexpr double kTolerance = 1e-6;

double Clock(const TimedCalls::Call& call) { return call.realTime ? Time::RealNow() : Time::Now(); }

// The serials of the calls that are due, in the order in which they fell due.
std::vector<uint64_t> DueNow() {
  // Sorted by lateness and not by due time, so calls of both clocks fit into one order. At time 2
  // a call due at 1 has -1 and one due at 1.5 has -0.5, so the first runs first. Equal ones go by
  // serial.
  std::vector<std::pair<double, uint64_t>> due;
  for (const Pending& pending : AllPending()) {
    const double late = Clock(pending.call) + kTolerance - pending.due;
    if (late >= 0) due.emplace_back(-late, pending.serial);
  }
  std::sort(due.begin(), due.end());
  std::vector<uint64_t> serials;
  for (const auto& entry : due) serials.push_back(entry.second);
  return serials;
}

}  // namespace

void TimedCalls::Add(Call call) {
  static uint64_t lastSerial = 0;
  // Worked out first, as the next line moves the call away.
  const double due = Clock(call) + call.after;
  AllPending().push_back({std::move(call), due, ++lastSerial});
}

bool TimedCalls::IsPending(const Object& target, std::string_view name) {
  return std::any_of(AllPending().begin(), AllPending().end(), [&](const Pending& pending) {
    return pending.call.target == &target && pending.call.name == name;
  });
}

void TimedCalls::Cancel(const Object& target, std::string_view name) {
  std::erase_if(AllPending(), [&](const Pending& pending) {
    return pending.call.target == &target && pending.call.name == name;
  });
}

void TimedCalls::Cancel(const Object& target) {
  std::erase_if(AllPending(),
                [&](const Pending& pending) { return pending.call.target == &target; });
}

void TimedCalls::Clear() { AllPending().clear(); }

void TimedCalls::RunDue() {
  std::vector<Pending>& all = AllPending();
  std::erase_if(all, [](const Pending& pending) { return !pending.call.target; });
  for (const uint64_t serial : DueNow()) {
    // An earlier call may have cancelled this one.
    const auto found = std::find_if(all.begin(), all.end(),
                                    [&](const Pending& entry) { return entry.serial == serial; });
    if (found == all.end() || !found->call.target) continue;
    // Copied before the entry is erased or the callback changes the list. The reference keeps the
    // target alive during the call.
    const Ref<Object> target(found->call.target.get());
    const std::function<void()> run = found->call.run;
    const std::string name = found->call.name;
    if (found->call.every < 0) {
      all.erase(found);
    } else {
      // Due at 2, repeating every 1 and run at 4.5: the next is due at 4.5, not 3.
      found->due = std::max(found->due + found->call.every, Clock(found->call));
    }
    Guarded("timed call " + name, run);
  }
}

std::optional<double> TimedCalls::UntilNext() {
  std::optional<double> next;
  for (const Pending& pending : AllPending()) {
    double wait = pending.due - Clock(pending.call);
    if (!pending.call.realTime) {
      // Scaled time stands still, so this call can't come due. Otherwise 3 scaled seconds at scale
      // 0.5 are 6 real ones.
      if (Time::Scale() == 0) continue;
      wait /= Time::Scale();
    }
    next = next ? std::min(*next, wait) : wait;
  }
  return next;
}

}  // namespace engine
