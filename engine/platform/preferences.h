// What the program remembers between runs: texts by key, from a sound switch to a whole saved game.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Main thread only. A written value can be read at once, and lies safely on disk after the next
// Flush: all values of a flush together or none. A crash at any moment leaves the state of a flush.
class Preferences {
 public:
  // The store of the program, in the persistent folder; opened at the first use.
  static Preferences& Shared();
  static void FlushShared();  // when it is open
  static void CloseShared();  // flushes; the next use opens it again

  // Opens the store in this file or makes it. A damaged file is set aside under another name and
  // what can still be read of it is taken over. Where nothing can be written (a full disk, somebody
  // else's folder), values are remembered, and each flush tries again. A store that another program
  // keeps locked is left untouched to the end. When somebody deletes or moves the file meanwhile,
  // the next Flush writes all of it anew.
  explicit Preferences(std::string file);
  ~Preferences();  // flushes
  Preferences(const Preferences&) = delete;
  Preferences& operator=(const Preferences&) = delete;

  // Reading is a look-up in memory after the first time.
  std::string Get(std::string_view key, std::string_view fallback = {});
  bool Has(std::string_view key) { return Find(key) != nullptr; }
  const std::string* Find(std::string_view key);  // null when absent; valid until the next write
  std::vector<std::string> Keys();

  void Set(std::string_view key, std::string value);
  void Remove(std::string_view key);

  // False when the disk refused (full, locked): the file keeps what it held, and the new values
  // stay in memory for the next attempt.
  bool Flush();

  // False while this run's values can't be kept.
  bool IsPersistent() const;

  // The damaged store that was set aside in this run; empty: none was.
  const std::string& SetAside() const;

  // Hears of each refused flush, the how manieth it is since the last one that succeeded.
  static inline std::function<void(int inARow)> onRefusal;

 private:
  struct Store;
  std::unique_ptr<Store> store_;
};

}  // namespace engine
