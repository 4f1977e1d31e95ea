// While it lives, no file can grow beyond a few bytes, as on a full disk.
#pragma once

#include <signal.h>
#include <sys/resource.h>

class FullDisk {
 public:
  explicit FullDisk(rlim_t bytes = 16) {
    before_ = signal(SIGXFSZ, SIG_IGN);  // a failed write, not the end of the program
    getrlimit(RLIMIT_FSIZE, &limit_);
    const rlimit small = {bytes, limit_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &limit_);
    signal(SIGXFSZ, before_);
  }
  FullDisk(const FullDisk&) = delete;
  FullDisk& operator=(const FullDisk&) = delete;

 private:
  rlimit limit_ = {};
  void (*before_)(int) = SIG_DFL;
};
