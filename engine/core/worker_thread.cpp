#include "engine/core/worker_thread.h"

#include <pthread.h>
#include <signal.h>

#include <utility>

#include "engine/core/log.h"

namespace engine {
namespace {

// All but those that a fault raises in the thread itself.
sigset_t OutsideSignals() {
  sigset_t set;
  sigfillset(&set);
  for (int fault : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGTRAP}) sigdelset(&set, fault);
  return set;
}

}  // namespace

std::thread StartThread(std::function<void()> body) {
  // A new thread inherits the mask, so there is no moment in which it could take a signal.
  const sigset_t blocked = OutsideSignals();
  sigset_t before;
  pthread_sigmask(SIG_BLOCK, &blocked, &before);
  struct Restore {
    const sigset_t& mask;
    ~Restore() { pthread_sigmask(SIG_SETMASK, &mask, nullptr); }
  } restore{before};
  return std::thread([body = std::move(body)] { Guarded("thread", body); });
}

}  // namespace engine
