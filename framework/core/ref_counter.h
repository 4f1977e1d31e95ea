// Counts how many want something at once: a window, a page, silence. Active while anybody does.
#pragma once

#include <cstdint>
#include <string>

class RefCounter {
 public:
  RefCounter& Increment() {
    ++count_;
    return *this;
  }
  RefCounter& Decrement() {  // below zero as well: it then takes one more to be active again
    --count_;
    return *this;
  }
  void Reset() { count_ = 0; }

  bool IsActive() const { return count_ > 0; }
  explicit operator bool() const { return IsActive(); }
  std::string ToText() const { return std::to_string(count_); }

 private:
  int32_t count_ = 0;
};
