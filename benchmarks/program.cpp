// Figures of the program as a whole.
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <time.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "benchmarks/figures.h"

extern char** environ;

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

namespace {

// The running program, without a display and with saves of its own.
class Program {
 public:
  explicit Program(const std::vector<std::string>& options = {}) {
    const std::string program = fs::read_symlink("/proc/self/exe").parent_path() / "quillmere";
    std::vector<std::string> words{program, "--offscreen", "--data", data_};
    words.insert(words.end(), options.begin(), options.end());
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    if (posix_spawn(&process_, program.c_str(), nullptr, nullptr, arguments.data(), environ) != 0) {
      throw std::runtime_error("the program doesn't start");
    }
  }
  ~Program() {
    if (process_ != 0) {
      kill(process_, SIGTERM);
      waitpid(process_, nullptr, 0);
    }
    fs::remove_all(data_);
  }
  Program(const Program&) = delete;
  Program& operator=(const Program&) = delete;

  void WaitForEnd() {
    int status = 0;
    waitpid(std::exchange(process_, 0), &status, 0);
    if (status != 0) throw std::runtime_error("the program failed");
  }

  // Seconds that processors have worked for it so far.
  double Work() const {
    clockid_t clock;
    timespec time;
    if (clock_getcpuclockid(process_, &clock) != 0 || clock_gettime(clock, &time) != 0) {
      throw std::runtime_error("the program has ended");
    }
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
  }

 private:
  const std::string data_ = fs::temp_directory_path() / "quillmere-bench";
  pid_t process_ = 0;
};

}  // namespace

// From the start of the program to the end of its first frame. The best of five: the others waited
// for the machine.
FIGURE(start, "ms") {
  double best = 1e9;
  for (int i = 0; i < 5; ++i) {
    const auto begin = Clock::now();
    Program program({"--frames", "1"});
    program.WaitForEnd();
    best = std::min(best, std::chrono::duration<double, std::milli>(Clock::now() - begin).count());
  }
  return best;
}

// What a window costs in which nothing happens, as a share of one core.
FIGURE(idle_cpu, "%") {
  const Program program;
  std::this_thread::sleep_for(std::chrono::seconds(3));  // until it has opened
  const double before = program.Work();
  constexpr int kSeconds = 4;
  std::this_thread::sleep_for(std::chrono::seconds(kSeconds));
  return (program.Work() - before) / kSeconds * 100;
}
