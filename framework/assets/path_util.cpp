#include "framework/assets/path_util.h"

#include <filesystem>

#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "framework/assets/asset_request.h"
#include "framework/core/app_util.h"

using engine::Bytes;
using engine::BytesView;
using engine::Files;

namespace {

constexpr std::string_view kSchemeMark = "://";

}  // namespace

const std::string& PathUtil::DataRoot() { return Files::DataFolder(); }

const std::string& PathUtil::StreamingRoot() { return Files::ShippedFolder(); }

const std::string& PathUtil::PersistentRoot() { return Files::PersistentFolder(); }

const std::string& PathUtil::TempRoot() { return Files::CacheFolder(); }

void PathUtil::Init() { DataRoot(); }

std::string PathUtil::SchemeRoot(std::string_view url) {
  if (url.find(kSchemeMark) == url.npos) return {};
  switch (url.front()) {
    case 'd':
      return DataRoot();
    case 's':
      return StreamingRoot();
    case 'p':
      return PersistentRoot();
    case 't':
      return TempRoot();
    default:
      return {};
  }
}

std::string PathUtil::ExpandPlaceholder(std::string_view url) {
  return engine::text::Replace(std::string(url), "{p}", AppUtil::Platform);
}

std::string PathUtil::Resolve(std::string_view url, bool addFilePrefix) {
  std::string path = ExpandPlaceholder(url);
  const std::string root = SchemeRoot(path);
  if (!root.empty()) path = root + path.substr(path.find(kSchemeMark) + kSchemeMark.size());
  if (addFilePrefix && path.find(kSchemeMark) == path.npos) path = "file://" + path;
  return path;
}

std::string PathUtil::Combine(std::string_view a, std::string_view b) {
  return (std::filesystem::path(a) / b).string();
}

std::string PathUtil::DirectoryName(std::string_view path) {
  return std::filesystem::path(path).parent_path().string();
}

PathUtil::AssetPath PathUtil::SplitAssetPath(std::string_view name, std::string_view directory) {
  if (directory.ends_with('/')) {
    return {ExpandPlaceholder(std::string(directory) + std::string(name)), {}};
  }
  return {ExpandPlaceholder(directory), std::string(name)};
}

void PathUtil::EnsureDirectory(const std::string& directory) {
  if (!directory.empty()) Files::MakeFolder(directory);
}

void PathUtil::DeleteDirectory(const std::string& directory, bool recursive) {
  Files::DeleteFolder(directory, recursive);
}

bool PathUtil::FileExists(const std::string& path) { return Files::Exists(path); }

Bytes PathUtil::ReadBytes(const std::string& path) { return Files::ReadBytes(path); }

void PathUtil::WriteBytes(const std::string& path, BytesView bytes) { Files::Write(path, bytes); }

void PathUtil::WriteFile(const std::string& path, BytesView bytes) {
  EnsureDirectory(DirectoryName(path));
  WriteBytes(path, bytes);
}

void PathUtil::DeleteFile(const std::string& path) { Files::Delete(path); }

Task<> PathUtil::ReadFileAsync(std::string path, BytesCallback callback) {
  const Ref<LoadWWW> request = Make<LoadWWW>(path);
  Task<> load = request->Load();
  co_await load;
  if (callback) callback(request->Bytes());
}
