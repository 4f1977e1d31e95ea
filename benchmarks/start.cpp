#include <spawn.h>
#include <sys/wait.h>

#include <chrono>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "benchmarks/figures.h"

extern char** environ;

// From the start of the program to the end of its first frame, without a display. The best of five:
// the others waited for the machine.
FIGURE(start, "ms") {
  namespace fs = std::filesystem;
  const std::string program = fs::read_symlink("/proc/self/exe").parent_path() / "quillmere";
  const std::string data = fs::temp_directory_path() / "quillmere-bench";
  const char* const arguments[] = {program.c_str(), "--offscreen", "--frames", "1",
                                   "--data",        data.c_str(),  nullptr};
  double best = 1e9;
  for (int i = 0; i < 5; ++i) {
    const auto begin = std::chrono::steady_clock::now();
    pid_t child = 0;
    int status = 0;
    if (posix_spawn(&child, program.c_str(), nullptr, nullptr, const_cast<char* const*>(arguments),
                    environ) != 0 ||
        waitpid(child, &status, 0) != child || status != 0) {
      throw std::runtime_error("the program doesn't run");
    }
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
    best = std::min(best, time.count());
  }
  fs::remove_all(data);
  return best;
}
