#include "engine/platform/preferences.h"

#include <sqlite3.h>

#include <ctime>
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <stdexcept>
#include <utility>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/platform/files.h"

namespace engine {
namespace {

constexpr int kOpenWait = 1000;  // milliseconds that another program may hold the store
constexpr int kFlushWait = 300;  // as long as a frame may stumble
constexpr int kClosingWait = 3000;

// Saved games are megabytes long: large pages.
constexpr const char* kMakeTable =
    "PRAGMA page_size = 16384;"
    "CREATE TABLE IF NOT EXISTS preferences (key BLOB PRIMARY KEY, value BLOB)";

class StoreError : public std::runtime_error {
 public:
  StoreError(int code, const std::string& text) : std::runtime_error(text), code_(code & 0xff) {}
  bool IsDamage() const { return code_ == SQLITE_CORRUPT || code_ == SQLITE_NOTADB; }
  bool IsLocked() const { return code_ == SQLITE_BUSY; }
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
  Statement& Bind(int place, int64_t number);
  bool Step();  // whether there is a row
  std::string Column(int place) const;
  int64_t Number(int place) const { return sqlite3_column_int64(handle_, place); }
  void Reset() { sqlite3_reset(handle_); }

 private:
  Database& database_;
  sqlite3_stmt* handle_ = nullptr;
};

class Database {
 public:
  explicit Database(const std::string& file,
                    int mode = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE) {
    const int flags = mode | SQLITE_OPEN_NOMUTEX;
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
  // Leaves the file and its log untouched, where closing would else merge them.
  void KeepLog() { sqlite3_db_config(handle_, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr); }
  // Somebody has deleted the file or put it elsewhere: what is written reaches nobody any more.
  bool HasMoved() const {
    int moved = 0;
    sqlite3_file_control(handle_, "main", SQLITE_FCNTL_HAS_MOVED, &moved);
    return moved != 0;
  }
  // SQLite opens a file that may only be read without a word.
  bool IsReadOnly() const { return sqlite3_db_readonly(handle_, "main") == 1; }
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

Statement& Statement::Bind(int place, int64_t number) {
  database_.Check(sqlite3_bind_int64(handle_, place, number));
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
  if (database->IsReadOnly()) throw StoreError(SQLITE_READONLY, "it may only be read");
  database->Wait(kOpenWait);
  if (alone) database->Run("PRAGMA locking_mode = EXCLUSIVE");
  // The log keeps the old state until the new one is whole, and FULL has it on the disk when a
  // flush ends.
  database->Run(kMakeTable);
  // Each saved game adds to it, so it is merged into the store after some megabytes.
  database->Run("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL");
  database->Run("PRAGMA wal_autocheckpoint = 128");
  database->Wait(kFlushWait);
  return database;
} catch (const StoreError& error) {
  // Sharing the store takes a little room on the disk. Who has it alone can read it without.
  if (alone || !error.IsFullDisk()) throw;
  return OpenDatabase(file, true);
}

// For who may not write there. The last way takes the file as it is, without its log.
std::unique_ptr<Database> OpenReadOnly(const std::string& file) {
  std::string address = text::Replace(file, "%", "%25");
  address = text::Replace(text::Replace(address, "?", "%3f"), "#", "%23");
  for (const std::string& name : {file, "file:" + address + "?immutable=1"}) {
    try {
      auto database = std::make_unique<Database>(name, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI);
      Statement(*database, "SELECT key FROM preferences").Step();
      return database;
    } catch (const StoreError& error) {
      if (error.IsLocked()) break;  // it changes, so it can't be taken as it is
    }
  }
  return nullptr;
}

std::string TimeStamp() {
  const std::time_t now = std::time(nullptr);
  std::tm parts = {};
  localtime_r(&now, &parts);
  char text[32];
  std::strftime(text, sizeof text, "%Y%m%d-%H%M%S", &parts);
  return text;
}

// A store has a log beside it, which holds the newest values, and an index of that.
void RenameStore(const std::string& from, const std::string& to) {
  for (const char* part : {"-shm", "-wal", ""}) {
    if (Files::Exists(from + part)) std::filesystem::rename(from + part, to + part);
  }
}

// A disk that was full from the start leaves a file without a byte.
bool IsEmpty(const std::string& file) {
  std::error_code missing;
  const auto size = std::filesystem::file_size(file, missing);
  return missing || size == 0;
}

using Values = std::map<std::string, std::string, std::less<>>;

// Reads a store row by row. Where it is broken, ever larger steps lead over the gap.
Values Salvage(Database& database) {
  constexpr int64_t kLargestStep = 1 << 24;
  Values found;
  int64_t next = 0;
  for (int64_t step = 1; step <= kLargestStep; step *= 2) {
    try {
      Statement rows(database, "SELECT rowid, key, value FROM preferences WHERE rowid >= ?");
      for (rows.Bind(1, next); rows.Step(); step = 1) {
        found.insert_or_assign(rows.Column(1), rows.Column(2));
        next = rows.Number(0) + 1;
      }
      return found;
    } catch (const StoreError&) {
      next += step;
    }
  }
  return found;
}

Values Salvage(const std::string& file) try {
  Database database(file);
  database.KeepLog();
  database.Run("PRAGMA writable_schema = ON");  // or it refuses a file that was cut short
  return Salvage(database);
} catch (const StoreError&) {  // it is no store at all
  return {};
}

// What was saved from a damaged store lies here, whole, until it takes the store's place.
std::string RecoveredName(const std::string& file) { return file + ".recovered"; }

// Sets the damaged store aside under another name. The end of a recovery, also of one in which the
// program was killed. Returns that name; empty: there was nothing to finish, or to set aside.
std::string FinishRecovery(const std::string& file) {
  if (!Files::Exists(RecoveredName(file))) return {};
  std::string aside;
  if (Files::Exists(file)) {
    const std::string stem = file + ".damaged-" + TimeStamp();
    aside = stem;
    for (int i = 2; Files::Exists(aside); ++i) aside = stem + "-" + std::to_string(i);
    RenameStore(file, aside);
    Log::Error("preferences: " + file + " was damaged; it is now " + aside);
  } else {
    for (const char* part : {"-shm", "-wal"}) Files::Delete(file + part);  // of one that is gone
  }
  std::filesystem::rename(RecoveredName(file), file);
  return aside;
}

}  // namespace

struct Preferences::Store {
  struct Entry {
    std::optional<std::string> value;  // none: known to be absent
    bool changed = false;
  };

  void Open() {
    try {
      setAside = FinishRecovery(file);
      WithDamageCare([this] { database = OpenDatabase(file); });
      isWritable = true;
    } catch (const std::exception& error) {
      Log::Error("preferences: " + file + " can't be written (" + error.what() +
                 "); changes last until the program ends");
      if (!isSalvaged) database = OpenReadOnly(file);
      mayOpenLater = database || isSalvaged || IsEmpty(file);
    }
  }

  // Whatever kept the store from being written may be over.
  void OpenAgain() {
    if (isWritable) return;
    if (!mayOpenLater) throw std::runtime_error(file + " holds values that can't be read");
    if (isSalvaged) {
      Replace();
    } else {
      database = OpenDatabase(file);
    }
    isWritable = true;
  }

  void Recover() {
    database.reset();
    Log::Error("preferences: " + file + " is damaged");
    WriteAnew(Salvage(file));
  }

  // The open file still tells all that it held, wherever it lies by now.
  bool HasMoved() const { return isWritable && database->HasMoved(); }
  void ComeBack() {
    Log::Error("preferences: somebody has moved or deleted " + file);
    database->KeepLog();
    Values all = Salvage(*database);
    database.reset();
    WriteAnew(std::move(all));
  }

  void WriteAnew(Values found) {
    isWritable = false;
    for (auto& [key, value] : found) entries.try_emplace(key, Entry{std::move(value)});
    isSalvaged = mayOpenLater = true;
    Log::Error("preferences: " + std::to_string(entries.size()) + " entries are written anew");
    Replace();
    isWritable = true;
  }

  // Puts a new store in the place of the old one. Killed on the way, the next start still finds
  // one of them whole.
  void Replace() {
    for (auto& [key, entry] : entries) entry.changed = true;
    anyChange = true;
    Files::MakePrivateFolder(std::filesystem::absolute(file).parent_path());  // it may be gone, too
    const std::string fresh = file + ".new";
    Files::Delete(fresh);
    Files::Delete(fresh + "-journal");
    try {
      database = std::make_unique<Database>(fresh);
      database->Run(kMakeTable);
      WriteChanges();
      database.reset();
    } catch (...) {
      database.reset();
      throw;
    }
    std::filesystem::rename(fresh, RecoveredName(file));
    setAside = FinishRecovery(file);
    isSalvaged = false;
    database = OpenDatabase(file);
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
    try {
      WithDamageCare([&] {
        Statement row(*database, "SELECT value FROM preferences WHERE key = ?");
        if (row.Bind(1, key).Step()) value = row.Column(0);
      });
    } catch (const std::exception&) {
      if (!isSalvaged) throw;
      const auto left = entries.find(key);
      if (left != entries.end()) value = left->second.value;
    }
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
  std::string setAside;                // the damaged one's new name
  std::unique_ptr<Database> database;  // none: values are only remembered
  bool isWritable = false;
  bool isSalvaged = false;    // all that a damaged store held is in `entries`
  bool mayOpenLater = false;  // the file has no unread values, which ours would replace
  std::map<std::string, Entry, std::less<>> entries;
  bool anyChange = false;
  int refusals = 0;  // in a row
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

std::vector<std::string> Preferences::Keys() {
  std::set<std::string> keys;
  if (store_->database) {
    store_->WithDamageCare([this, &keys] {
      if (!store_->database) return;
      Statement rows(*store_->database, "SELECT key FROM preferences");
      while (rows.Step()) keys.insert(rows.Column(0));
    });
  }
  for (const auto& [key, entry] : store_->entries) {
    entry.value ? (void)keys.insert(key) : (void)keys.erase(key);
  }
  return {keys.begin(), keys.end()};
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
  if (!store_->anyChange && !store_->HasMoved()) return true;
  try {
    if (store_->HasMoved()) store_->ComeBack();
    store_->OpenAgain();
    store_->WithDamageCare([this] { store_->WriteChanges(); });
    store_->refusals = 0;
    return true;
  } catch (const std::exception& error) {
    if (++store_->refusals == 1) {
      Log::Error("preferences: not written, the next attempt will follow: " +
                 std::string(error.what()));
    }
    if (onRefusal) Guarded("preferences", [this] { onRefusal(store_->refusals); });
    return false;
  }
}

bool Preferences::IsPersistent() const { return store_->isWritable; }
const std::string& Preferences::SetAside() const { return store_->setAside; }

}  // namespace engine
