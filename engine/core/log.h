// The log: one line an entry, to the console and to whoever listens (debug console, error reports).
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class LogLevel { Info, Warning, Assertion, Error, Exception };

struct LogLine {
  std::string text;
  std::string stack;  // where it was logged; for exceptions type and message
  LogLevel level = LogLevel::Info;
};

// Any thread may log. Never log passwords, keys or the values of preferences.
class Log {
 public:
  static void Info(std::string_view text) { Write(LogLevel::Info, text); }
  static void Warning(std::string_view text) { Write(LogLevel::Warning, text); }
  static void Assertion(std::string_view text) { Write(LogLevel::Assertion, text); }
  static void Error(std::string_view text) { Write(LogLevel::Error, text); }

  // Logs the exception that is being handled now; `where` says what was interrupted.
  static void CurrentException(std::string_view where);

  static void Write(LogLevel level, std::string_view text, std::string_view stack = {});

  // Hooks run on the thread that logged, with no lock held. Returns the number to remove it with.
  using Hook = std::function<void(const LogLine&)>;
  static int AddHook(Hook hook);
  static void RemoveHook(int id);

  // Lines below this level don't reach the console (hooks get them all).
  static void SetConsoleLevel(LogLevel level);
};

// Runs `body` and logs what it throws, so that one failing call never ends the frame.
template <class Body>
bool Guarded(std::string_view where, Body&& body) {
  try {
    body();
    return true;
  } catch (...) {
    Log::CurrentException(where);
    return false;
  }
}

}  // namespace engine
