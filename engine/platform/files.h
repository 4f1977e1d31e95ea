// Files and folders of the program. Whatever fails throws std::filesystem::filesystem_error, with
// the path in its text.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/bytes.h"

namespace engine {

class Files {
 public:
  // The four folders. Each ends in "/".
  struct Folders {
    std::string data;        // the installed program
    std::string shipped;     // read-only files that come with it: tables, pictures, sounds
    std::string persistent;  // saves and settings
    std::string cache;       // may be emptied whenever the program does not run
  };
  static const std::string& DataFolder() { return All().data; }
  static const std::string& ShippedFolder() { return All().shipped; }
  static const std::string& PersistentFolder() { return All().persistent; }
  static const std::string& CacheFolder() { return All().cache; }

  // Names other folders; an empty one keeps its present place. Missing folders that the program
  // writes to are made. Before the first call the folders are the usual ones of the desktop.
  static void SetFolders(const Folders& folders);

  // Whole files. A written file replaces the old one completely or, when anything fails, not at
  // all; its folder must exist.
  static Bytes ReadBytes(const std::string& path);
  static std::string ReadText(const std::string& path);
  static void Write(const std::string& path, BytesView bytes);
  static void Write(const std::string& path, std::string_view text) { Write(path, AsBytes(text)); }

  static bool Exists(const std::string& path);  // a file, not a folder
  static void Delete(const std::string& path);  // a missing file is fine

  // Folders. Making one makes its missing parents too; deleting a missing one is fine.
  static bool FolderExists(const std::string& path);
  static void MakeFolder(const std::string& path);
  static void MakePrivateFolder(const std::string& path);  // that nobody else may look into
  static void DeleteFolder(const std::string& path, bool withContents);
  static std::vector<std::string> List(const std::string& folder);  // names, sorted

  // Takes a folder for this program alone, until it ends. False when another one has it. What a
  // program that was killed has left half-written there goes.
  static bool TakeFolder(const std::string& folder);

  // Whether a path that came from outside (a download list, a server) stays below `folder` once
  // "..", links and the like are followed. A relative path is meant from the folder.
  static bool IsInside(const std::string& folder, const std::string& path);

 private:
  static const Folders& All();
};

}  // namespace engine
