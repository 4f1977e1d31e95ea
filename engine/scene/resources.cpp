/*
 * Turns resource paths into assets and keeps them in a cache under the lower-case path without its
 * scheme. Load asks the cache, lets FileOf search the folders for the real file, and hands that to
 * the kind registered for its ending. A kind with load reads the file itself, one with decode gets
 * the bytes, and content without a decoder becomes a TextAsset. LoadOverFrames does the same but
 * fetches the bytes in the background and decodes after the wait. A kind has to be registered
 * before the first load that needs it.
 */
#include "engine/scene/resources.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <unordered_map>

#include "engine/core/log.h"
#include "engine/core/main_queue.h"
#include "engine/core/text.h"
#include "engine/platform/files.h"

namespace engine {
namespace {

std::map<std::string, Resources::Kind, std::less<>>& Kinds() {
  // Built at the first call, so static initialisers in other files can register kinds in any
  // order.
  static std::map<std::string, Resources::Kind, std::less<>> kinds;
  return kinds;
}

std::unordered_map<std::string, Ref<Object>>& Cache() {
  // Never deleted, so that no asset is destroyed at exit, after static objects it may need.
  static auto* cache = new std::unordered_map<std::string, Ref<Object>>;
  return *cache;
}

std::string EndingOf(const std::string& name) {
  return text::Lower(std::filesystem::path(name).extension().string());
}

const Resources::Kind* KindOf(const std::string& file) {
  // A folder gets the empty ending even when its name has a dot, as in "icons.old".
  const std::string ending = Files::FolderExists(file) ? "" : EndingOf(file);
  const auto kind = Kinds().find(ending);
  return kind == Kinds().end() ? nullptr : &kind->second;
}

std::string_view WithoutScheme(std::string_view path) {
  if (path.starts_with(Resources::Scheme)) path.remove_prefix(Resources::Scheme.size());
  return path;
}

std::string KeyOf(std::string_view path) { return text::Lower(WithoutScheme(path)); }

// The entry of a folder that a part of a path means: the exact name goes before one without its
// ending, a file before a folder. Empty when there is none.
std::string Match(const std::string& folder, const std::string& wanted, bool isLast) {
  std::string match;
  // For a last part "bell", a file named just "Bell" gets 3, "Bell.png" 2 and a folder "bell" 1.
  // Parts before the last need the whole name.
  int best = 0;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    const std::string name = entry.path().filename().string();
    const bool isFolder = entry.is_directory();
    int grade = 0;
    if (text::Lower(name) == wanted) {
      grade = isLast && isFolder ? 1 : 3;
    } else if (isLast && !isFolder && text::Lower(entry.path().stem().string()) == wanted) {
      grade = 2;
    }
    // Among equals the smaller name wins, "bell.ogg" before "bell.png", so the result doesn't hang
    // on the order in which the system lists a folder.
    if (grade > best || (grade > 0 && grade == best && name < match)) {
      best = grade;
      match = name;
    }
  }
  return match;
}

// Assets are known by their path below the shipped folder.
std::string NameOf(const std::string& file) { return file.substr(Files::ShippedFolder().size()); }

Ref<Object> LoadFile(const std::string& file) {
  const Resources::Kind* kind = KindOf(file);
  if (kind && kind->load) return kind->load(NameOf(file));
  return Resources::Decode(NameOf(file), Files::ReadBytes(file));
}

}  // namespace

std::string Resources::FileOf(std::string_view path) {
  if (KeyOf(path).empty()) return {};
  std::string file = Files::ShippedFolder();
  const std::vector<std::string> parts = text::Split(KeyOf(path), '/');
  for (size_t i = 0; i < parts.size(); ++i) {
    // Doubled or leading slashes don't matter: "ui//bell" means "ui/bell".
    if (parts[i].empty()) continue;
    // Checked before Match, whose directory iterator throws when it is given something that isn't
    // a folder.
    if (parts[i] == ".." || !Files::FolderExists(file)) return {};
    if (!file.ends_with('/')) file += '/';
    const std::string match = Match(file, parts[i], i + 1 == parts.size());
    if (match.empty()) return {};
    file += match;
  }
  return file;
}

bool Resources::Exists(std::string_view path) {
  return Cache().contains(KeyOf(path)) || !FileOf(path).empty();
}

Ref<Object> Resources::Load(std::string_view path) {
  const std::string key = KeyOf(path);
  const auto known = Cache().find(key);
  if (known != Cache().end()) return known->second;
  Ref<Object> asset;
  Guarded("loading " + std::string(path), [&] {
    const std::string file = FileOf(path);
    if (file.empty()) return Log::Error("there is no resource " + std::string(path));
    asset = LoadFile(file);
  });
  // A failure isn't remembered, so the next call looks for the file again.
  if (asset) Cache()[key] = asset;
  return asset;
}

Task<Ref<Object>> Resources::LoadOverFrames(std::string path) {
  const std::string file = Cache().contains(KeyOf(path)) ? std::string() : FileOf(path);
  const Kind* kind = file.empty() ? nullptr : KindOf(file);
  // An empty file means cached or missing; Load answers both, the second with its log line. A kind
  // with load reads files its own way, so there are no bytes to fetch ahead.
  if (file.empty() || (kind && kind->load)) co_return Load(path);  // nothing to wait for

  struct Read {
    Bytes content;
    std::string fault;
  };
  // Shared with the background call, so the result has a place to go even if this task is dropped
  // while the file is being read.
  const auto read = std::make_shared<Read>();
  const std::function<void(std::function<void()>)> begin = [file,
                                                            read](std::function<void()> done) {
    MainQueue::RunAsync([file, read, done] {
      try {
        read->content = Files::ReadBytes(file);
      } catch (const std::exception& error) {
        // Kept as text and logged after the wait, since an exception can't cross over to the
        // waiting task.
        read->fault = error.what();
      }
      done();
    });
  };
  Wait reading = Completion(begin);
  co_await reading;
  if (!read->fault.empty()) Log::Error("loading " + path + ": " + read->fault);
  if (!read->fault.empty()) co_return nullptr;
  const Ref<Object> asset = Decode(NameOf(file), std::move(read->content));
  if (asset) Cache()[KeyOf(path)] = asset;
  co_return asset;
}

void Resources::Unload(const Object* asset) {
  // Compares all entries, as one asset may be cached under several paths. Whoever else holds it
  // keeps it.
  std::erase_if(Cache(), [asset](const auto& entry) { return entry.second.get() == asset; });
}

void Resources::ReleaseUnused() {
  // An asset held by another one that goes here may have to wait for the next call.
  std::erase_if(Cache(), [](const auto& entry) { return !entry.second->IsShared(); });
}

void Resources::Register(std::vector<std::string> endings, Kind kind) {
  // A later registration of the same ending replaces the earlier one.
  for (const std::string& ending : endings) Kinds()[ending] = kind;
}

Ref<Object> Resources::Decode(const std::string& name, Bytes content) {
  const auto kind = Kinds().find(EndingOf(name));
  if (kind != Kinds().end() && kind->second.decode) {
    return kind->second.decode(name, std::move(content));
  }
  return Make<TextAsset>(std::string(AsText(content)));
}

}  // namespace engine
