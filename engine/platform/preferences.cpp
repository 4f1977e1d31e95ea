#include "engine/platform/preferences.h"

#include <sqlite3.h>

#include <ctime>
#include <filesystem>
#include <map>
#include <optional>
#include <stdexcept>
#include <utility>

#include "engine/core/log.h"
#include "engine/platform/files.h"

namespace engine {
namespace {

constexpr int kOpenWait = 1000;  // milliseconds that another program may hold the store
constexpr int kFlushWait = 300;  // as long as a frame may stumble
constexpr int kClosingWait = 3000;

class StoreError : public std::runtime_error {
 public:
  StoreError(int code, const std::string& text) : std::runtime_error(text), code_(code & 0xff) {}
  bool IsDamage() const { return code_ == SQLITE_CORRUPT || code_ == SQLITE_NOTADB; }
  bool IsFullDisk() const { return code_ == SQLITE_FULL || code_ == SQLITE_IOERR; }

 private:
  int code_;
};

class Database;

class Statement {
 public:
  Statement(Database& database, const char* sql);
  ~Statement() { sqlite3_finalize(handle_); }
  Statement(const Statement&) = delete;
  Statement& operator=(const Statement&) = delete;

  Statement& Bind(int place, std::string_view bytes);
  bool Step();  // whether there is a row
  std::string Column(int place) const;
  void Reset() { sqlite3_reset(handle_); }

 private:
  Database& database_;
  sqlite3_stmt* handle_ = nullptr;
};

class Database {
 public:
  explicit Database(const std::string& file) {
    const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
    const int result = sqlite3_open_v2(file.c_str(), &handle_, flags, nullptr);
    if (result == SQLITE_OK) return;
    const StoreError error(result, sqlite3_errmsg(handle_));
    sqlite3_close(handle_);
    throw error;
  }
  ~Database() { sqlite3_close(handle_); }
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  void Wait(int milliseconds) { sqlite3_busy_timeout(handle_, milliseconds); }
  void Run(const char* sql) { Check(sqlite3_exec(handle_, sql, nullptr, nullptr, nullptr)); }
  void Check(int result) const {
    if (result != SQLITE_OK) throw StoreError(result, sqlite3_errmsg(handle_));
  }

 private:
  friend class Statement;
  sqlite3* handle_ = nullptr;
};

Statement::Statement(Database& database, const char* sql) : database_(database) {
  database.Check(sqlite3_prepare_v2(database.handle_, sql, -1, &handle_, nullptr));
}

Statement& Statement::Bind(int place, std::string_view bytes) {
  const char* start = bytes.empty() ? "" : bytes.data();  // a null pointer would bind nothing
  database_.Check(sqlite3_bind_blob64(handle_, place, start, bytes.size(), SQLITE_STATIC));
  return *this;
}

bool Statement::Step() {
  const int result = sqlite3_step(handle_);
  if (result != SQLITE_ROW && result != SQLITE_DONE) database_.Check(result);
  return result == SQLITE_ROW;
}

std::string Statement::Column(int place) const {
  const void* bytes = sqlite3_column_blob(handle_, place);
  const int length = sqlite3_column_bytes(handle_, place);
  return bytes ? std::string(static_cast<const char*>(bytes), static_cast<std::size_t>(length))
               : std::string();
}

std::unique_ptr<Database> OpenDatabase(const std::string& file, bool alone = false) try {
  auto database = std::make_unique<Database>(file);
  database->Wait(kOpenWait);
  if (alone) database->Run("PRAGMA locking_mode = EXCLUSIVE");
  // Saved games are megabytes long: large pages. The log keeps the old state until the new one is
  // whole, and FULL has it on the disk when a flush ends.
  database->Run(
      "PRAGMA page_size = 16384; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL;"
      "CREATE TABLE IF NOT EXISTS preferences (key BLOB PRIMARY KEY, value BLOB)");
  database->Wait(kFlushWait);
  return database;
} catch (const StoreError& error) {
  // Sharing the store takes a little room on the disk. Who has it alone can read it without.
  if (alone || !error.IsFullDisk()) throw;
  return OpenDatabase(file, true);
}

std::string TimeStamp() {
  const std::time_t now = std::time(nullptr);
  std::tm parts = {};
  localtime_r(&now, &parts);
  char text[32];
  std::strftime(text, sizeof text, "%Y%m%d-%H%M%S", &parts);
  return text;
}

// Renames the store together with its log, which holds the newest values.
std::string SetAside(const std::string& file) {
  const std::string stem = file + ".damaged-" + TimeStamp();
  std::string aside = stem;
  for (int i = 2; Files::Exists(aside); ++i) aside = stem + "-" + std::to_string(i);
  for (const char* part : {"", "-wal", "-shm"}) {
    if (Files::Exists(file + part)) std::filesystem::rename(file + part, aside + part);
  }
  return aside;
}

using Values = std::map<std::string, std::string, std::less<>>;

// Reads from both ends of a damaged store towards the damage.
Values Salvage(const std::string& file) {
  Values found;
  for (const char* order : {"SELECT key, value FROM preferences ORDER BY rowid",
                            "SELECT key, value FROM preferences ORDER BY rowid DESC"}) {
    try {
      Database database(file);
      for (Statement rows(database, order); rows.Step();) {
        found.emplace(rows.Column(0), rows.Column(1));
      }
      return found;
    } catch (const StoreError&) {  // as far as it goes
    }
  }
  return found;
}

}  // namespace

struct Preferences::Store {
  struct Entry {
    std::optional<std::string> value;  // none: known to be absent
    bool changed = false;
  };

  void Open() {
    try {
      WithDamageCare([this] { database = OpenDatabase(file); });
    } catch (const std::exception& error) {
      Log::Error("preferences: " + file + " can't be opened (" + error.what() +
                 "); changes last until the program ends");
    }
  }

  // Starts a new file from what is left of the damaged one.
  void Recover() {
    database.reset();
    const std::string aside = SetAside(file);
    Values values = Salvage(aside);
    Log::Error("preferences: " + file + " is damaged; it is now " + aside + ", and " +
               std::to_string(values.size()) + " entries of it could be read");
    for (auto& [key, value] : values) entries.try_emplace(key, Entry{std::move(value)});
    for (auto& [key, entry] : entries) entry.changed = true;
    anyChange = true;
    database = OpenDatabase(file);
    WriteChanges();
  }

  // Runs `work`, once more on the recovered store when it meets damage.
  template <class Work>
  void WithDamageCare(Work work) {
    try {
      work();
    } catch (const StoreError& error) {
      if (!error.IsDamage()) throw;
      Recover();
      work();
    }
  }

  std::optional<std::string> Read(std::string_view key) {
    if (!database) return {};
    std::optional<std::string> value;
    WithDamageCare([&] {
      Statement row(*database, "SELECT value FROM preferences WHERE key = ?");
      if (row.Bind(1, key).Step()) value = row.Column(0);
    });
    return value;
  }

  void WriteChanges() {
    database->Run("BEGIN IMMEDIATE");
    try {
      Statement put(*database, "INSERT OR REPLACE INTO preferences (key, value) VALUES (?, ?)");
      Statement drop(*database, "DELETE FROM preferences WHERE key = ?");
      for (const auto& [key, entry] : entries) {
        if (!entry.changed) continue;
        Statement& statement = entry.value ? put.Bind(2, *entry.value) : drop;
        statement.Bind(1, key).Step();
        statement.Reset();
      }
      database->Run("COMMIT");
    } catch (...) {
      RollBack();
      throw;
    }
    for (auto& [key, entry] : entries) entry.changed = false;
    anyChange = false;
  }

  void RollBack() {
    try {
      database->Run("ROLLBACK");
    } catch (const StoreError&) {  // some errors have rolled back already
    }
  }

  std::string file;
  std::unique_ptr<Database> database;  // none: values are only remembered
  std::map<std::string, Entry, std::less<>> entries;
  bool anyChange = false;
  std::string lastError;  // logged once, not at every flush
};

namespace {

std::unique_ptr<Preferences>& SharedStore() {
  static std::unique_ptr<Preferences> store;
  return store;
}

}  // namespace

Preferences& Preferences::Shared() {
  std::unique_ptr<Preferences>& store = SharedStore();
  if (!store) store = std::make_unique<Preferences>(Files::PersistentFolder() + "preferences.db");
  return *store;
}

void Preferences::FlushShared() {
  if (SharedStore()) SharedStore()->Flush();
}

void Preferences::CloseShared() { SharedStore().reset(); }

Preferences::Preferences(std::string file) : store_(std::make_unique<Store>()) {
  store_->file = std::move(file);
  store_->Open();
}

Preferences::~Preferences() {
  if (store_->database) store_->database->Wait(kClosingWait);
  Flush();
}

const std::string* Preferences::Find(std::string_view key) {
  auto found = store_->entries.find(key);
  if (found == store_->entries.end()) {
    std::optional<std::string> value = store_->Read(key);
    found =
        store_->entries.insert_or_assign(std::string(key), Store::Entry{std::move(value)}).first;
  }
  return found->second.value ? &*found->second.value : nullptr;
}

std::string Preferences::Get(std::string_view key, std::string_view fallback) {
  const std::string* value = Find(key);
  return value ? *value : std::string(fallback);
}

void Preferences::Set(std::string_view key, std::string value) {
  store_->entries.insert_or_assign(std::string(key), Store::Entry{std::move(value), true});
  store_->anyChange = true;
}

void Preferences::Remove(std::string_view key) {
  store_->entries.insert_or_assign(std::string(key), Store::Entry{{}, true});
  store_->anyChange = true;
}

bool Preferences::Flush() {
  if (!store_->anyChange) return true;
  if (!store_->database) return false;
  try {
    store_->WithDamageCare([this] { store_->WriteChanges(); });
    store_->lastError.clear();
    return true;
  } catch (const std::exception& error) {
    if (store_->lastError != error.what()) {
      Log::Error("preferences: not written, the next attempt will follow: " +
                 std::string(error.what()));
    }
    store_->lastError = error.what();
    return false;
  }
}

bool Preferences::IsPersistent() const { return store_->database != nullptr; }

}  // namespace engine
