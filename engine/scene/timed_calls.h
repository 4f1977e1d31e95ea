// Calls that wait for their time. They end with their target.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/object.h"

namespace engine {

class TimedCalls {
 public:
  struct Call {
    Weak<Object> target;
    std::string name;  // to find and cancel it by
    std::function<void()> run;
    float after = 0;
    float every = -1;  // negative: once. A late call is not made up for.
    bool realTime = false;
  };
  static void Add(Call call);
  static bool IsPending(const Object& target, std::string_view name);
  static void Cancel(const Object& target, std::string_view name);
  static void Cancel(const Object& target);
  static void Clear();

  // ---- the frame loop's part ----
  static void RunDue();
  static std::optional<double> UntilNext();  // real seconds; empty when nothing waits
};

}  // namespace engine
