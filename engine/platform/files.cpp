/*
 * Finds the program's four folders and reads, replaces, lists and deletes files through POSIX
 * calls and std::filesystem. The folder names live in one static record behind Present(), which
 * starts with the desktop's places and which SetFolders overwrites; the public getters go through
 * All(), which also tries once to make the writable folders. Writing goes to a temporary name that
 * is renamed at the end, and TakeFolder clears away such names that were left behind. The folder
 * record has no lock, so SetFolders belongs before other threads use it.
 */
#include "engine/platform/files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <system_error>
#include <utility>

namespace engine {
namespace {

namespace fs = std::filesystem;

constexpr const char* kFolderName = "quillmere/";
// TakeFolder finds leftovers by this ending, so the names that Write makes must end in it.
constexpr const char* kHalfWritten = ".part";

// The default argument is evaluated at the call, so errno is picked up before the work in here can
// change it.
[[noreturn]] void Fail(const char* what, const std::string& path, int error = errno) {
  throw fs::filesystem_error(what, path, std::error_code(error, std::generic_category()));
}

// Owns one file descriptor and closes it at the end of the scope. A negative number stands for a
// failed open and is left alone.
class FileHandle {
 public:
  explicit FileHandle(int number) : number_(number) {}
  ~FileHandle() {
    if (number_ >= 0) close(number_);
  }
  FileHandle(const FileHandle&) = delete;
  FileHandle& operator=(const FileHandle&) = delete;
  operator int() const { return number_; }
  // The number is given up before its result is known, so the destructor can't close it a second
  // time, when it might already belong to another file.
  bool Close() { return close(std::exchange(number_, -1)) == 0; }

 private:
  int number_;
};

std::string WithSlash(std::string path) {
  if (!path.ends_with('/')) path += '/';
  return path;
}

// Falls back from HOME to the user database, and to /tmp for a user without an entry.
std::string Home() {
  if (const char* home = getenv("HOME"); home && *home) return WithSlash(home);
  const passwd* user = getpwuid(getuid());
  return WithSlash(user ? user->pw_dir : "/tmp");
}

// The variable of the desktop's folder rules, which count only when absolute.
std::string DesktopFolder(const char* variable, const char* below) {
  // XDG_DATA_HOME=/data gives "/data/quillmere/"; unset, and with a home of /home/a, it is
  // "/home/a/.local/share/quillmere/".
  const char* set = getenv(variable);
  return (set && *set == '/' ? WithSlash(set) : Home() + below) + kFolderName;
}

Files::Folders DesktopFolders() {
  std::error_code ignored;
  const std::string program = WithSlash(fs::read_symlink("/proc/self/exe", ignored).parent_path());
  return {program, program + "assets/", DesktopFolder("XDG_DATA_HOME", ".local/share/"),
          DesktopFolder("XDG_CACHE_HOME", ".cache/")};
}

// Gives the names without touching the disk. SetFolders uses this rather than All(), which would
// first make the usual folders.
Files::Folders& Present() {
  static Files::Folders folders = DesktopFolders();
  return folders;
}

template <class Container>
Container ReadWhole(const std::string& path) {
  const FileHandle file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  struct stat facts = {};
  if (file < 0 || fstat(file, &facts) != 0) Fail("can't open", path);
  // Opening a folder for reading succeeds on Linux, so it has to be sorted out here.
  if (S_ISDIR(facts.st_mode)) Fail("can't read a folder", path, EISDIR);

  Container content;
  // One byte more than expected shows the end; files that don't tell their size grow in steps.
  content.resize(static_cast<std::size_t>(std::max<off_t>(facts.st_size, 0)) + 1);
  std::size_t length = 0;
  while (true) {
    const ssize_t got = read(file, content.data() + length, content.size() - length);
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) Fail("can't read", path);
    if (got == 0) break;
    length += static_cast<std::size_t>(got);
    // The buffer must have room before each read, because a read of 0 bytes returns 0 and would
    // look like the end. A file that reports size 0 starts with 1 byte and goes on with 4098.
    if (length == content.size()) content.resize(content.size() * 2 + 4096);
  }
  content.resize(length);
  return content;
}

void WriteAll(int file, BytesView bytes, const std::string& path) {
  // A write may take fewer bytes than offered; the loop goes on with what is left.
  while (!bytes.empty()) {
    const ssize_t put = write(file, bytes.data(), bytes.size());
    if (put < 0 && errno == EINTR) continue;
    if (put < 0) Fail("can't write", path);
    bytes = bytes.subspan(static_cast<std::size_t>(put));
  }
}

// The new name of a file is only safe on disk once its folder is.
void SyncFolderOf(const std::string& path) {
  const fs::path folder = fs::path(path).parent_path();
  const FileHandle handle(open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_CLOEXEC));
  // Failure is passed over: the file has already been replaced by then.
  if (handle >= 0) fsync(handle);
}

// What somebody plays is nobody else's business.
void TryToMakePrivate(const fs::path& path, std::error_code& error) {
  const bool isNew = !fs::exists(path, error);
  fs::create_directories(path, error);
  std::error_code ignored;  // some disks know no owners
  if (isNew) fs::permissions(path, fs::perms::owner_all, ignored);
}

}  // namespace

const Files::Folders& Files::All() {
  // The static makes this run once, even when several threads ask first at the same time.
  [[maybe_unused]] static const bool made = [] {
    std::error_code ignored;  // whoever writes there gets a clear error
    TryToMakePrivate(Present().persistent, ignored);
    fs::create_directories(Present().cache, ignored);
    return true;
  }();
  return Present();
}

void Files::SetFolders(const Folders& folders) {
  const auto take = [](std::string& present, const std::string& wanted) {
    // Relative names are fixed against the working directory now, so a later change of it does no
    // harm. From /games, "saves/../data" becomes "/games/data/".
    if (!wanted.empty()) present = WithSlash(fs::absolute(wanted).lexically_normal());
  };
  take(Present().data, folders.data);
  take(Present().shipped, folders.shipped);
  take(Present().persistent, folders.persistent);
  take(Present().cache, folders.cache);
  MakePrivateFolder(Present().persistent);
  MakeFolder(Present().cache);
}

Bytes Files::ReadBytes(const std::string& path) { return ReadWhole<Bytes>(path); }

std::string Files::ReadText(const std::string& path) { return ReadWhole<std::string>(path); }

void Files::Write(const std::string& path, BytesView bytes) {
  static std::atomic<int> count = 0;  // two threads may write the same file
  // For save.json this is a name like "save.json.4711-0.part". It lies in the same folder because
  // rename can't move a file between file systems.
  const std::string fresh =
      path + "." + std::to_string(getpid()) + "-" + std::to_string(count++) + kHalfWritten;
  FileHandle file(open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666));
  if (file < 0) Fail("can't write", path);
  try {
    WriteAll(file, bytes, path);
    // The contents must be on disk before the rename, or a power cut could leave the final name on
    // an incomplete file. Closing is checked too, as some file systems report write errors only
    // there.
    if (fsync(file) != 0 || !file.Close()) Fail("can't write", path);
    if (rename(fresh.c_str(), path.c_str()) != 0) Fail("can't replace", path);
  } catch (...) {
    unlink(fresh.c_str());
    throw;
  }
  SyncFolderOf(path);
}

bool Files::Exists(const std::string& path) {
  std::error_code ignored;
  const fs::file_status status = fs::status(path, ignored);
  // Links are followed, so a link whose target is gone counts as missing.
  return fs::exists(status) && !fs::is_directory(status);
}

void Files::Delete(const std::string& path) {
  if (unlink(path.c_str()) != 0 && errno != ENOENT) Fail("can't delete", path);
}

bool Files::FolderExists(const std::string& path) {
  std::error_code ignored;
  return fs::is_directory(path, ignored);
}

void Files::MakeFolder(const std::string& path) { fs::create_directories(path); }

void Files::MakePrivateFolder(const std::string& path) {
  std::error_code error;
  TryToMakePrivate(path, error);
  if (error) throw fs::filesystem_error("can't make", path, error);
}

// The system lets go of the lock with the program, however that ends.
bool Files::TakeFolder(const std::string& folder) {
  // On success the descriptor stays open, since closing it would drop the lock. O_CLOEXEC keeps it
  // from programs started by this one, which would otherwise hold the lock beyond its end.
  const int lock = open((folder + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
  if (lock < 0) return true;  // then nobody else can write there either
  // Only a lock held elsewhere counts as taken. Other errors, as from a disk without locks, let
  // the program go on.
  const bool isTaken = flock(lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
  if (isTaken) {
    close(lock);
    return false;
  }
  std::error_code ignored;
  // This has to come after the lock: before it, the temporary files could belong to a program that
  // is still writing them.
  for (const auto& entry : fs::directory_iterator(folder, ignored)) {
    if (entry.path().extension() == kHalfWritten) fs::remove(entry.path(), ignored);
  }
  return true;
}

void Files::DeleteFolder(const std::string& path, bool withContents) {
  if (!FolderExists(path)) return;
  if (withContents) {
    fs::remove_all(path);
  } else {
    // This removes an empty folder only; one that still has contents makes it throw.
    fs::remove(path);
  }
}

std::vector<std::string> Files::List(const std::string& folder) {
  std::vector<std::string> names;
  for (const auto& entry : fs::directory_iterator(folder)) names.push_back(entry.path().filename());
  // The directory iterator promises no order.
  std::sort(names.begin(), names.end());
  return names;
}

bool Files::IsInside(const std::string& folder, const std::string& path) {
  // A zero byte would end the path early in system calls, so the path opened would differ from the
  // one checked here.
  if (folder.empty() || path.empty() || path.find('\0') != std::string::npos) return false;
  std::error_code error;
  const fs::path root = fs::weakly_canonical(fs::absolute(WithSlash(folder) + "."), error);
  if (error) return false;
  // An absolute `path` replaces the root in this join, so it passes only if it leads below the
  // folder by itself.
  const fs::path target = fs::weakly_canonical(root / path, error);
  if (error) return false;
  const fs::path way = target.lexically_relative(root);
  // With the folder /d, "a/../../x" leads to /x, which is "../x" from the root and is refused. The
  // first part is compared as a whole, so a file named "..x" is still allowed. The folder itself
  // gives "." and does not count as inside.
  return !way.empty() && way != "." && *way.begin() != "..";
}

}  // namespace engine
