// Paths and files. Short addresses stand for the program's folders: "d://" the installed program,
// "s://" what was shipped with it, "p://" what it keeps, "t://" what it may lose.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/bytes.h"
#include "framework/core/types.h"

class PathUtil {
 public:
  // The folders, each with a "/" at its end.
  static const std::string& DataRoot();
  static const std::string& StreamingRoot();
  static const std::string& PersistentRoot();
  static const std::string& TempRoot();
  static void Init();  // fixes them on the main thread

  // The folder of a short address; only its first letter counts. Empty for all others.
  static std::string SchemeRoot(std::string_view url);
  // Fills in "{p}", the platform's name.
  static std::string ExpandPlaceholder(std::string_view url);
  // A real path, with "file://" before it when asked. Web and resource addresses stay as they are.
  static std::string Resolve(std::string_view url, bool addFilePrefix = false);

  static std::string Combine(std::string_view a, std::string_view b);  // an absolute `b` wins
  static std::string DirectoryName(std::string_view path);

  // Where a template lies: in a folder (ending in "/") as a file of its own, else in a bundle.
  struct AssetPath {
    std::string url;
    std::optional<std::string> assetName;  // within the bundle
  };
  static AssetPath SplitAssetPath(std::string_view name, std::string_view directory);

  // Files and folders; what fails throws. Writing replaces a file completely or not at all.
  static void EnsureDirectory(const std::string& directory);
  static void DeleteDirectory(const std::string& directory, bool recursive = false);
  static bool FileExists(const std::string& path);
  static engine::Bytes ReadBytes(const std::string& path);
  static void WriteBytes(const std::string& path, engine::BytesView bytes);
  static void WriteFile(const std::string& path, engine::BytesView bytes);  // makes its folder
  static void DeleteFile(const std::string& path);

  // Reads over frames; the callback gets no bytes when the file could not be read.
  using BytesCallback = std::function<void(engine::BytesView)>;
  static Task<> ReadFileAsync(std::string path, BytesCallback callback);
};
