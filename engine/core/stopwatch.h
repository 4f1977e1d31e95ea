// Stopwatches for finding out where time goes. A named one is made stopped at zero when it is first
// asked for, and stays for the life of the program.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Stopwatch {
 public:
  void Start();  // a stopped one goes on from where it stood
  void Stop();
  void Reset();  // stopped, at zero
  bool IsRunning() const { return startedAt_ >= 0; }
  double Milliseconds() const;

  static Stopwatch& Named(std::string_view name);
  static std::vector<std::string> Names();  // in the order in which they were made

 private:
  double total_ = 0;       // seconds of the finished runs
  double startedAt_ = -1;  // negative: stopped
};

}  // namespace engine
