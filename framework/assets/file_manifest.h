// A list of files with their digests and sizes, under one version. The program ships with one,
// keeps one beside the files that it has downloaded, and compares it with the server's.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/core/bytes.h"
#include "framework/data/serializable.h"

class FileEntry : public Object {
 public:
  std::string path;  // "t://Cache/a.ab" once downloaded; a shipped file has no "://"
  std::string hash;  // MD5, 32 lower-case digits
  int32_t size = 0;

  static Ref<FileEntry> Of(std::string path, engine::BytesView bytes);
  bool Matches(engine::BytesView bytes) const;  // digest and size
};

class FileManifest : public SerializableMap<Ref<FileEntry>> {
 public:
  static constexpr std::string_view FileName = "__data.txt";

  explicit FileManifest(std::string cacheDir = {}) : CacheDir(std::move(cacheDir)) {}

  std::string Version = "0";  // numbers parted by "."
  std::string CacheDir;       // of the list and the downloaded files
  bool Loaded = false;
  bool RemoveStale = false;  // Diff also removes what the other list doesn't have

  // Reads the list over frames, by itself from its place in CacheDir. What is missing or damaged
  // leaves it as it was, and not loaded.
  Task<> Load(std::string path = {}, bool checkExist = false);
  void OnData(engine::BytesView bytes);
  void Save(std::string path = {});

  // {"version": "1.2", "files": {"a.ab": {"path": ..., "hash": ..., "size": ...}}}
  std::string Serialize() override;
  void Deserialize(const std::string& text) override;

  void Add(std::string_view name, std::string path, engine::BytesView bytes);
  std::string PathOf(std::string_view name) const;  // empty without an entry
  void RemoveFile(std::string_view name);           // and the file itself when it was downloaded
  void Clear();                                     // and all downloaded files

  // What has to be downloaded to have all of `remote`. Entries with another digest are gone from
  // this list, which is saved.
  Ref<FileManifest> Diff(const FileManifest& remote);

  // Below, at or above 0: 1.10 comes after 1.9, and 1.2 is 1.2.0. Throws for what is no number.
  int32_t CompareVersion(const FileManifest& other, char separator = '.') const;
  bool SameFiles(const FileManifest& other) const;
  int64_t TotalSize() const;
  size_t Count() const { return Entries().Count(); }

 private:
  std::string PathOrOwn(std::string path) const;
};
