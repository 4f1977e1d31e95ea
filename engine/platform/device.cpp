/*
 * Answers questions about the machine from the system's own sources: uname, files below /proc,
 * /sys and /etc, the environment and SDL. Most answers are read afresh on each call and fall back
 * to a plainer value when a source is missing. The program's facts, the chosen resolution and the
 * device id are kept in static variables without a lock. The id is tied to a file in the
 * persistent folder, and web addresses are handed to the desktop's opener as a separate process.
 */
#include "engine/platform/device.h"

#include <SDL.h>
#include <fcntl.h>
#include <spawn.h>
#include <strings.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <string_view>

#include "engine/core/log.h"
#include "engine/core/worker_thread.h"
#include "engine/platform/crypto.h"
#include "engine/platform/files.h"

// POSIX leaves it to the program to declare this; Launch passes it on so that the child gets the
// same environment.
extern char** environ;

namespace engine {
namespace {

constexpr float kUsualDpi = 160;
constexpr std::size_t kIdLength = 32;

Device::Program program;
float chosenDpi = 0;

// A missing or unreadable file gives an empty line, which Model takes as unknown.
std::string FirstLine(const char* file) {
  std::string line;
  std::getline(std::ifstream(file), line);
  return line;
}

utsname SystemNames() {
  // Zeroed first, so that the names read as empty texts if uname fails.
  utsname names = {};
  uname(&names);
  return names;
}

bool IsHexadecimal(std::string_view text) {
  // An empty text passes as well; ReadOrMakeId checks the length separately.
  return text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

std::string NewId() {
  std::string id;
  // Each byte gives two digits, so 16 random bytes make the 32 digits: 0xa7 becomes "a7".
  for (const std::uint8_t byte : SecureRandomBytes(kIdLength / 2)) {
    constexpr char kDigits[] = "0123456789abcdef";
    id += {kDigits[byte >> 4], kDigits[byte & 15]};
  }
  return id;
}

std::string ReadOrMakeId(const std::string& file) {
  if (Files::Exists(file)) {
    const std::string id = Files::ReadText(file);
    // The match is exact: a line break at the end makes 33 characters, and the file is then
    // replaced with a new id.
    if (id.size() == kIdLength && IsHexadecimal(id)) return id;
    Log::Warning("device: " + file + " is damaged; this device gets a new id");
  }
  const std::string id = NewId();
  Files::Write(file, id);
  return id;
}

// http or https, and nothing that a browser's command line could take for more than one address.
bool IsWebAddress(const std::string& url) {
  // The cast matters where char is signed: bytes of UTF-8 text would be negative there and count
  // as blanks.
  const auto isOdd = [](char c) { return static_cast<unsigned char>(c) <= ' ' || c == 0x7f; };
  return (strncasecmp(url.c_str(), "http://", 7) == 0 ||
          strncasecmp(url.c_str(), "https://", 8) == 0) &&
         std::none_of(url.begin(), url.end(), isOdd);
}

// Starts a program of the desktop that lives on by itself. Its output is nobody's business here.
pid_t Launch(const char* name, const std::string& argument) {
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  for (int output : {STDOUT_FILENO, STDERR_FILENO}) {
    posix_spawn_file_actions_addopen(&files, output, "/dev/null", O_WRONLY, 0);
  }
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  // A session of its own keeps the child apart from the terminal of the game, whose signals would
  // otherwise reach it too.
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);

  // The argument list wants writable text, hence the copies. No shell is involved, so the argument
  // arrives as one piece whatever characters it holds.
  std::string program = name;
  std::string copy = argument;
  char* const arguments[] = {program.data(), copy.data(), nullptr};
  pid_t child = -1;
  const int result = posix_spawnp(&child, name, &files, &attributes, arguments, environ);
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&files);
  return result == 0 ? child : -1;
}

}  // namespace

const Device::Program& Device::GetProgram() { return program; }

void Device::SetProgram(Program facts) { program = std::move(facts); }

std::string Device::Platform() { return SystemNames().sysname; }

std::string Device::Model() {
  const std::string name = FirstLine("/sys/devices/virtual/dmi/id/product_name");
  return name.empty() ? SystemNames().machine : name;
}

std::string Device::Name() { return SystemNames().nodename; }

std::string Device::OperatingSystem() {
  constexpr std::string_view kKey = "PRETTY_NAME=";
  std::ifstream file("/etc/os-release");
  for (std::string line; std::getline(file, line);) {
    if (!line.starts_with(kKey)) continue;
    line.erase(0, kKey.size());
    std::erase(line, '"');
    return line;
  }
  return Platform() + " " + SystemNames().release;
}

std::int64_t Device::AllocatedMemory() {
  std::int64_t whole = 0;
  std::int64_t resident = 0;
  // The file counts in pages: 5000 resident pages of 4096 bytes are 20480000 bytes.
  std::ifstream("/proc/self/statm") >> whole >> resident;
  return resident * sysconf(_SC_PAGESIZE);
}

std::string Device::UniqueId() {
  static std::string known;
  static std::string knownFile;
  const std::string file = Files::PersistentFolder() + "device_id";
  // The id is remembered together with its file, so it is read again when Files::SetFolders has
  // moved the persistent folder.
  if (file == knownFile) return known;
  try {
    known = ReadOrMakeId(file);
  } catch (const std::exception& error) {
    Log::Warning("device: its id lasts until the program ends: " + std::string(error.what()));
    known = NewId();
  }
  // This is set after a failure as well; otherwise the next call would make yet another id.
  knownFile = file;
  return known;
}

int Device::Language() {
  // The first variable that is set and not empty decides, in the order of precedence that POSIX
  // gives them. "zh_TW" gives 6, "zh_CN.UTF-8" gives 40, and "de_DE" ends the search with 10.
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = getenv(name);
    if (!value || !*value) continue;
    const std::string_view language = value;
    if (!language.starts_with("zh")) break;
    const bool isSimplified = language.starts_with("zh_CN") || language.starts_with("zh_SG");
    return isSimplified ? 40 : 6;
  }
  return 10;
}

float Device::Dpi() {
  // A chosen value is taken as it is; the range of 40 to 1000 applies to what SDL reports.
  if (chosenDpi > 0) return chosenDpi;
  float dpi = 0;
  const bool isKnown =
      SDL_WasInit(SDL_INIT_VIDEO) && SDL_GetDisplayDPI(0, &dpi, nullptr, nullptr) == 0;
  return isKnown && dpi >= 40 && dpi <= 1000 ? dpi : kUsualDpi;
}

void Device::SetDpi(float dpi) { chosenDpi = dpi; }

bool Device::OpenUrl(const std::string& url) {
  if (!IsWebAddress(url)) {
    Log::Warning("device: only http and https addresses are opened");
    return false;
  }
  const pid_t browser = Launch("xdg-open", url);
  if (browser < 0) {
    Log::Warning("device: there is no browser to open a web address with");
    return false;
  }
  // Somebody has to collect the child's exit status, or it stays behind as a zombie. A thread of
  // its own does so without holding up the caller. True therefore means that the opener was
  // started, not that a page appeared.
  StartThread([browser] { waitpid(browser, nullptr, 0); }).detach();
  return true;
}

}  // namespace engine
