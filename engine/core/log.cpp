/*
 * Sends each entry to the console, if its level is high enough, and to the hooks. All entries pass
 * through Write; CurrentException only builds the text first. Write copies the hook list under its
 * lock and calls the hooks after releasing it, so that a hook can add or remove hooks without a
 * deadlock.
 */
#include "engine/core/log.h"

#include <cxxabi.h>
#include <execinfo.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <memory>
#include <mutex>
#include <vector>

namespace engine {
namespace {

struct Hooks {
  std::mutex lock;
  // Shared ownership keeps a hook alive that is removed while a thread is calling it.
  std::vector<std::pair<int, std::shared_ptr<Log::Hook>>> list;
  int nextId = 1;
};

Hooks& AllHooks() {
  static Hooks* hooks = new Hooks;  // never destroyed: threads may log until the very end
  return *hooks;
}

std::atomic<LogLevel> consoleLevel = LogLevel::Info;

const char* Label(LogLevel level) {
  switch (level) {
    case LogLevel::Info:
      return "";
    case LogLevel::Warning:
      return "warning: ";
    case LogLevel::Assertion:
      return "assertion: ";
    case LogLevel::Error:
      return "error: ";
    case LogLevel::Exception:
      return "exception: ";
  }
  return "";
}

std::string Demangled(const char* name) {
  int status = 0;
  std::unique_ptr<char, decltype(&std::free)> text(
      abi::__cxa_demangle(name, nullptr, nullptr, &status), &std::free);
  return status == 0 ? text.get() : name;
}

std::string StackText() {
  void* frames[24];
  const int count = backtrace(frames, 24);
  std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(frames, count), &std::free);
  std::string text;
  // Skips the first two frames, which belong to the logging itself. Without symbols the text stays
  // empty.
  for (int i = 2; names && i < count; ++i) text.append(names.get()[i]).append("\n");
  return text;
}

}  // namespace

void Log::Write(LogLevel level, std::string_view text, std::string_view stack) {
  if (level >= consoleLevel.load()) {
    std::string line = Label(level);
    line.append(text).append("\n");
    // The line goes out in a single call, so that lines of several threads don't mix.
    fwrite(line.data(), 1, line.size(), stderr);
  }
  std::vector<std::shared_ptr<Hook>> hooks;
  {
    const std::lock_guard guard(AllHooks().lock);
    for (const auto& [id, hook] : AllHooks().list) hooks.push_back(hook);
  }
  if (hooks.empty()) return;
  // Collecting a stack is slow, so it waits until a hook is there to receive it.
  const bool wantsStack = level >= LogLevel::Assertion && stack.empty();
  const LogLine line{std::string(text), wantsStack ? StackText() : std::string(stack), level};
  for (const auto& hook : hooks) (*hook)(line);
}

void Log::CurrentException(std::string_view where) {
  std::string what = "unknown exception";
  try {
    // Throws the current exception again to learn its type. Call this only while one is being
    // handled: otherwise this line ends the program.
    throw;
  } catch (const std::exception& e) {
    what = Demangled(typeid(e).name()) + ": " + e.what();
  } catch (...) {
  }
  // The last argument also keeps Write from collecting a stack, which would show the handler and
  // not the place of the throw.
  Write(LogLevel::Exception, std::string(where) + ": " + what, what);
}

int Log::AddHook(Hook hook) {
  const std::lock_guard guard(AllHooks().lock);
  const int id = AllHooks().nextId++;
  AllHooks().list.emplace_back(id, std::make_shared<Hook>(std::move(hook)));
  return id;
}

void Log::RemoveHook(int id) {
  const std::lock_guard guard(AllHooks().lock);
  std::erase_if(AllHooks().list, [id](const auto& entry) { return entry.first == id; });
}

void Log::SetConsoleLevel(LogLevel level) { consoleLevel = level; }

}  // namespace engine
