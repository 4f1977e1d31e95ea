#include "framework/assets/file_manifest.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "framework/assets/path_util.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/storage/crypto_util.h"

using engine::BytesView;
using engine::Files;

namespace {

const auto type = engine::Register<FileEntry>("FileEntry")
                      .Fields<&FileEntry::path, &FileEntry::hash, &FileEntry::size>();

std::vector<int64_t> NumbersOf(const std::string& version, char separator) {
  std::vector<int64_t> numbers;
  for (const std::string& part : engine::text::Split(version, separator)) {
    const std::optional<int64_t> number = engine::ParseLong(part);
    if (!number) throw std::invalid_argument("no version number: " + version);
    numbers.push_back(*number);
  }
  return numbers;
}

}  // namespace

Ref<FileEntry> FileEntry::Of(std::string path, BytesView bytes) {
  const Ref<FileEntry> entry = Make<FileEntry>();
  entry->path = std::move(path);
  entry->hash = CryptoUtil::Md5Hex(bytes);
  entry->size = engine::Saturate(static_cast<int64_t>(bytes.size()));
  return entry;
}

bool FileEntry::Matches(BytesView bytes) const {
  return std::cmp_equal(size, bytes.size()) && hash == CryptoUtil::Md5Hex(bytes);
}

// ---- the file of the list ----

std::string FileManifest::PathOrOwn(std::string path) const {
  return path.empty() ? PathUtil::Combine(CacheDir, FileName) : path;
}

Task<> FileManifest::Load(std::string path, bool checkExist) {
  const Ref<FileManifest> keep(this);
  Loaded = false;
  path = PathOrOwn(path);
  if (checkExist && !PathUtil::FileExists(path)) co_return;
  const PathUtil::BytesCallback take = [this](BytesView bytes) { OnData(bytes); };
  Task<> reading = PathUtil::ReadFileAsync(path, take);
  co_await reading;
}

void FileManifest::OnData(BytesView bytes) {
  if (bytes.empty()) return;
  try {
    Deserialize(App::Config()->DecryptFile(bytes, {}));
    CompareVersion(*this);  // throws for a version that can't be compared
    Loaded = true;
  } catch (const std::exception& fault) {
    Log::Warning(std::string("FileCache: a list of files is damaged: ") + fault.what());
  }
}

void FileManifest::Save(std::string path) {
  path = PathOrOwn(path);
  PathUtil::EnsureDirectory(PathUtil::DirectoryName(path));
  App::Config()->EncryptFile(Serialize(), path);
}

std::string FileManifest::Serialize() {
  const Ref<JsonObject> json = Make<JsonObject>();
  json->SetItem("version", Version);
  json->SetItem("files", ToJsonValue());
  return JsonParser::ToJson(json);
}

void FileManifest::Deserialize(const std::string& text) {
  const Ref<JsonObject> json = JsonParser::ParseAs<JsonObject>(text);
  if (!json) throw std::invalid_argument("a list of files is an object");
  FromJsonValue(json->Item("files"));
  Version = json->Text("version");
}

// ---- entries ----

void FileManifest::Add(std::string_view name, std::string path, BytesView bytes) {
  Set(name, FileEntry::Of(std::move(path), bytes));
}

std::string FileManifest::PathOf(std::string_view name) const {
  const Ref<FileEntry> entry = Get(name);
  return entry ? entry->path : std::string();
}

void FileManifest::RemoveFile(std::string_view name) {
  const Ref<FileEntry> entry = Get(name);
  if (!entry) return;
  const std::string file = PathUtil::Resolve(entry->path);
  if (Files::IsInside(CacheDir, file)) PathUtil::DeleteFile(file);
  Remove(name);
}

void FileManifest::Clear() {
  SerializableMap::Clear();
  // The folder's name is a setting: a wrong one must not cost the player's saves.
  if (Files::IsInside(PathUtil::TempRoot(), CacheDir)) {
    PathUtil::DeleteDirectory(CacheDir, true);
  } else {
    Log::Error("FileCache: [" + CacheDir + "] is no folder for downloads and stays.");
  }
}

// ---- comparing ----

Ref<FileManifest> FileManifest::Diff(const FileManifest& remote) {
  const Ref<FileManifest> missing = Make<FileManifest>(CacheDir);
  bool changed = false;
  for (const auto& [name, entry] : remote.Entries()) {
    const Ref<FileEntry> own = Get(name);
    if (own && own->hash == entry->hash) continue;
    missing->Set(name, entry);
    if (!own) continue;
    Remove(name);  // the file stays until the new one replaces it
    changed = true;
  }

  std::vector<std::string> stale;
  for (const auto& [name, entry] : Entries()) {
    if (!remote.Get(name)) stale.push_back(name);
  }
  if (stale.empty() && !changed) return missing;
  if (RemoveStale) {
    for (const std::string& name : stale) RemoveFile(name);
  }
  Save();
  return missing;
}

int32_t FileManifest::CompareVersion(const FileManifest& other, char separator) const {
  std::vector<int64_t> own = NumbersOf(Version, separator);
  std::vector<int64_t> theirs = NumbersOf(other.Version, separator);
  const size_t length = std::max(own.size(), theirs.size());
  own.resize(length);
  theirs.resize(length);
  const auto order = own <=> theirs;
  return order < 0 ? -1 : order > 0 ? 1 : 0;
}

bool FileManifest::SameFiles(const FileManifest& other) const {
  return Count() == other.Count() && std::ranges::all_of(Entries(), [&](const auto& file) {
           const Ref<FileEntry> theirs = other.Get(file.key);
           return theirs && theirs->hash == file.value->hash;
         });
}

int64_t FileManifest::TotalSize() const {
  int64_t size = 0;
  for (const auto& [name, entry] : Entries()) size += entry->size;
  return size;
}
