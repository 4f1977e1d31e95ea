// Threads beside the main one.
#pragma once

#include <functional>
#include <thread>

namespace engine {

// Starts a thread that takes no signals: SIGTERM and its like reach the main thread, and writing to
// a connection that the peer has closed is an ordinary error. An exception that leaves the body is
// logged.
std::thread StartThread(std::function<void()> body);

}  // namespace engine
