/*
 * Times a whole round of saving and loading in a folder of its own, so that the saves in the usual
 * one stay as they are. Each pass writes the record, closes the shared preferences and compares
 * what it reads back, all within the measured time. Afterwards the usual folder is set again and
 * the other deleted.
 */
#include "engine/platform/preferences.h"

#include <algorithm>
#include <chrono>
#include <stdexcept>

#include "benchmarks/figures.h"
#include "benchmarks/save_record.h"
#include "engine/platform/files.h"
#include "framework/storage/secure_prefs.h"

// A long saved game, written to the disk and read again by the next start. The best of ten.
FIGURE(prefs_5mb, "ms") {
  const std::string before = engine::Files::PersistentFolder();
  // The usual folder has to end with a slash for this to lie inside it.
  const std::string folder = before + "bench/";
  engine::Files::SetFolders({.persistent = folder});
  const std::string& game = SaveRecord();
  double best = 1e9;
  for (int i = 0; i < 10; ++i) {
    const auto begin = std::chrono::steady_clock::now();
    SecurePrefs::SetString("rec0", game);
    SecurePrefs::Save();
    // Makes the read below begin with closed preferences, as a new start does.
    engine::Preferences::CloseShared();
    const bool same = SecurePrefs::GetString("rec0") == game;
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
    if (!same) throw std::runtime_error("the game comes back changed");
    best = std::min(best, time.count());
  }
  // The last read has opened them again; they are closed before their folder changes and is
  // deleted.
  engine::Preferences::CloseShared();
  engine::Files::SetFolders({.persistent = before});
  engine::Files::DeleteFolder(folder, true);
  return best;
}
