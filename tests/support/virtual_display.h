// A display that nobody looks at, for tests of real windows.
#pragma once

#include <signal.h>

#include <cstdio>
#include <string>

class VirtualDisplay {
 public:
  VirtualDisplay() {
    out_ = popen(
        "command -v Xvfb >/dev/null || exit; Xvfb -displayfd 1 -screen 0 1600x1000x24 2>/dev/null "
        "& echo $!; wait",
        "r");
    if (fscanf(out_, "%d %d", &server_, &number_) != 2) number_ = -1;
  }
  ~VirtualDisplay() {
    End();
    pclose(out_);
  }
  VirtualDisplay(const VirtualDisplay&) = delete;
  VirtualDisplay& operator=(const VirtualDisplay&) = delete;

  explicit operator bool() const { return number_ >= 0; }  // false where there is no Xvfb
  std::string Name() const { return ":" + std::to_string(number_); }
  void End() const {
    if (server_ > 0) kill(server_, SIGTERM);
  }

 private:
  FILE* out_ = nullptr;
  pid_t server_ = 0;
  int number_ = -1;
};
