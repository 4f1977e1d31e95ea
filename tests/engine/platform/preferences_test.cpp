/*
 * Checks that a store of keys and values, kept in an SQLite file, holds on to its data when things
 * go wrong around it. The tests change values with Set and Remove, write them with Flush or by
 * ending the store, and then open a second store on the same file to see what reached the disk.
 * Trouble is made by killing forked children, damaging or removing the file, filling the disk,
 * taking away permissions and locking the database. Each test has its own temporary folder, so no
 * file is shared between them.
 */
#include "engine/platform/preferences.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <optional>

#include "engine/platform/files.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

using engine::Files;
using engine::Preferences;

namespace {

// Opens a store of its own, so it sees what is in the file and not what the store under test holds
// in memory. "absent" tells a missing key from an empty value.
std::string Read(const std::string& file, const std::string& key) {
  return Preferences(file).Get(key, "absent");
}

std::string Key(int i) { return "key" + std::to_string(i); }

}  // namespace

TEST(Preferences, ValuesAreThereAtOnceAndInTheNextRun) {
  const TempFolder folder;
  // The length is given because the text contains a zero byte, where a plain C string would end.
  // The last byte is not valid UTF-8 either.
  const std::string odd("a\0b\xff", 4);
  {
    Preferences store(folder / "p");
    EXPECT_EQ(store.Get("name", "nobody"), "nobody");
    store.Set("name", "Li");
    store.Set("odd", odd);
    store.Set("gone", "x");
    store.Set("empty", "");
    EXPECT_EQ(store.Get("name"), "Li");
    // The removal and the "Name" below come after this flush, so they reach the file only if the
    // end of the store writes too.
    EXPECT_TRUE(store.Flush());
    store.Remove("gone");
    EXPECT_FALSE(store.Has("gone"));
    store.Set("Name", "other");  // written by the end of the store
  }
  Preferences store(folder / "p");
  EXPECT_EQ(store.Get("name"), "Li");
  // Keys that differ only in case are two keys.
  EXPECT_EQ(store.Get("Name"), "other");
  EXPECT_EQ(store.Get("odd"), odd);
  EXPECT_FALSE(store.Has("gone"));
  EXPECT_TRUE(store.Has("empty"));
  // A stored empty value counts as present, so the fallback must not replace it.
  EXPECT_EQ(store.Get("empty", "fallback"), "");
}

// A child writes a thousand values again and again and is killed in the middle.
TEST(Preferences, AKilledProgramLeavesAWholeFlush) {
  const TempFolder folder;
  constexpr int kCount = 1000;
  int lastRun = 0;
  // Each round goes on with the file of the round before. The child starts at lastRun + 1, so new
  // values can be told from old ones.
  for (int round = 0; round < 5; ++round) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t child = fork();
    // The child never leaves this block by itself unless a step fails, and then with _exit, so it
    // doesn't run on into the rest of the test.
    if (child == 0) {
      Preferences store(folder / "p");
      for (int run = lastRun + 1;; ++run) {
        for (int i = 0; i < kCount; ++i) store.Set(Key(i), std::to_string(run));
        if (!store.Flush() || write(ready[1], "x", 1) != 1) _exit(1);
      }
    }
    char signal = 0;
    ASSERT_EQ(read(ready[0], &signal, 1), 1);  // one flush is through
    // The pause grows from 1 ms in the first round to 15.8 ms in the fifth, so that the kill hits
    // different moments of the writing.
    usleep(1000 + 3700 * round);
    kill(child, SIGKILL);
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status)) << "the child must die of the signal, not by itself";
    close(ready[0]);
    close(ready[1]);

    Preferences store(folder / "p");
    const std::string run = store.Get(Key(0), "0");
    EXPECT_GT(std::stoi(run), lastRun);
    // Every key must hold the number of the same run. A mixture would mean that a flush was
    // written in part.
    for (int i = 0; i < kCount; ++i) ASSERT_EQ(store.Get(Key(i)), run) << Key(i);
    lastRun = std::stoi(run);
  }
}

TEST(Preferences, ADamagedFileIsSetAsideAndWhatCanBeReadIsKept) {
  const TempFolder folder;
  {
    Preferences store(folder / "p");
    for (int i = 0; i < 200; ++i) store.Set(Key(i), std::string(1000, 'v'));
  }
  std::string content = Files::ReadText(folder / "p");
  constexpr std::size_t kPage = 16384;
  // Rounds the middle down to a multiple of kPage. With 250000 bytes it is 125000 / 16384 = 7,
  // times 16384 = 114688. Thus one whole aligned block is spoilt, not parts of two.
  const std::size_t middle = content.size() / 2 / kPage * kPage;
  content.replace(middle, kPage, std::string(kPage, '\x77'));
  Files::Write(folder / "p", content);

  Preferences store(folder / "p");
  int kept = 0;
  for (int i = 0; i < 200; ++i) kept += store.Get(Key(i)) == std::string(1000, 'v');
  // More than half of the values must survive, but not all of them, or the damage would have hit
  // nothing.
  EXPECT_GT(kept, 100);
  EXPECT_LT(kept, 200);
  bool setAside = false;
  for (const std::string& name : Files::List(folder.Path())) {
    // The file set aside must equal the damaged one byte for byte, so that nothing is lost by the
    // recovery itself.
    setAside |= name.starts_with("p.damaged-") && Files::ReadText(folder / name) == content;
  }
  EXPECT_TRUE(setAside);

  // The recovered store must take new values as well, not only give back old ones.
  store.Set("new", "value");
  EXPECT_TRUE(store.Flush());
}

TEST(Preferences, OfAFileThatWasCutShortTheRestIsKept) {
  const TempFolder folder;
  {
    Preferences store(folder / "p");
    for (int i = 0; i < 200; ++i) store.Set(Key(i), std::string(1000, 'v'));
  }
  const std::string content = Files::ReadText(folder / "p");
  // Drops the last quarter of the file.
  Files::Write(folder / "p", content.substr(0, content.size() * 3 / 4));

  Preferences store(folder / "p");
  int kept = 0;
  for (int i = 0; i < 200; ++i) kept += store.Get(Key(i)) == std::string(1000, 'v');
  EXPECT_GT(kept, 100);
}

// A child recovers a damaged store and is killed on the way, earlier or later.
TEST(Preferences, AKilledRecoveryLosesNothing) {
  const TempFolder folder;
  {
    Preferences store(folder / "p");
    for (int i = 0; i < 200; ++i) store.Set(Key(i), std::string(1000, 'v'));
  }
  std::string damaged = Files::ReadText(folder / "p");
  damaged.resize(damaged.size() - 16384);
  // Opening the store recovers it if need be, so this counts the keys that are left after a
  // recovery.
  const auto count = [&folder] {
    Preferences store(folder / "p");
    int kept = 0;
    for (int i = 0; i < 200; ++i) kept += store.Has(Key(i));
    return kept;
  };
  Files::Write(folder / "p", damaged);
  // What a recovery without interruption saves: the measure for all the interrupted ones.
  const int whole = count();
  ASSERT_GT(whole, 100);
  for (int moment = 0; moment < 16; ++moment) {
    // These are SQLite's side files for its write-ahead log. Left over from the last round, they
    // could be applied to the damaged file that is put in place anew.
    Files::Delete(folder / "p-wal");
    Files::Delete(folder / "p-shm");
    Files::Write(folder / "p", damaged);
    const pid_t child = fork();
    if (child == 0) {
      Preferences store(folder / "p");
      _exit(0);
    }
    usleep(1500 * moment);
    // The child may have ended by now. Until waitpid collects it, its process number stays taken,
    // so the signal can't reach another process.
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    // This second recovery starts from whatever the killed one left, and must still find every key
    // that the undisturbed one found.
    ASSERT_EQ(count(), whole) << moment;
  }
}

TEST(Preferences, AFileThatIsNoStoreIsSetAside) {
  const TempFolder folder;
  // Doesn't begin with the header of an SQLite database, so there is nothing to recover.
  Files::Write(folder / "p", std::string(5000, '?'));
  {
    Preferences store(folder / "p");
    EXPECT_FALSE(store.Has("key"));
    store.Set("key", "value");
  }
  EXPECT_EQ(Read(folder / "p", "key"), "value");
}

TEST(Preferences, AFullDiskKeepsTheOldValuesAndTakesTheNewOnesLater) {
  const TempFolder folder;
  Preferences store(folder / "p");
  store.Set("save", "old");
  ASSERT_TRUE(store.Flush());
  {
    const FullDisk full(50000);
    // Ten times the number given to FullDisk, so this value can't fit.
    store.Set("save", std::string(500000, 'n'));
    store.Set("other", "new");
    EXPECT_FALSE(store.Flush());
    EXPECT_EQ(store.Get("save").size(), 500000u);
    EXPECT_EQ(Read(folder / "p", "save"), "old");
    // "other" alone is tiny, yet it must be absent too: a flush writes all changes or none.
    EXPECT_EQ(Read(folder / "p", "other"), "absent");
  }
  // Nothing was set since the failure, so the refused changes must still be waiting in the store.
  EXPECT_TRUE(store.Flush());
  EXPECT_EQ(Read(folder / "p", "save").size(), 500000u);
}

TEST(Preferences, AFullDiskCanStillBeReadAndWrittenOnceThereIsRoom) {
  const TempFolder folder;
  {
    Preferences store(folder / "p");
    store.Set("save", "old");
  }
  {
    // Held in an optional so that reset can end the shortage while the store stays open.
    std::optional<FullDisk> full(16);
    Preferences store(folder / "p");
    EXPECT_EQ(store.Get("save"), "old");
    store.Set("save", "new");
    EXPECT_FALSE(store.Flush());
    full.reset();
    EXPECT_TRUE(store.Flush());
  }
  EXPECT_EQ(Read(folder / "p", "save"), "new");
}

TEST(Preferences, ADiskThatWasFullFromTheStartIsWrittenOnceThereIsRoom) {
  const TempFolder folder;
  {
    // Unlike in the test above, no file exists yet when the disk is full.
    std::optional<FullDisk> full(16);
    Preferences store(folder / "p");
    store.Set("save", "first");
    EXPECT_FALSE(store.Flush());
    full.reset();
    EXPECT_TRUE(store.Flush());
  }
  EXPECT_EQ(Read(folder / "p", "save"), "first");
}

// Somebody tidies up while the game runs. All comes back, also what this run has never asked for.
TEST(Preferences, AStoreThatGoesAwayIsWrittenAnew) {
  namespace fs = std::filesystem;
  const std::function<void(const fs::path&)> ways[] = {
      [](const fs::path& file) { fs::remove(file); },
      [](const fs::path& file) { fs::rename(file, file.string() + ".old"); },
      [](const fs::path& file) { fs::remove_all(file.parent_path()); },
      [](const fs::path& file) {  // another one lies there now
        fs::rename(file, file.string() + ".old");
        // The temporary store writes when it ends with this statement, which leaves a valid store
        // with another "save" in the old place.
        Preferences(file).Set("save", "another");
      },
  };
  for (const auto& goAway : ways) {
    const TempFolder folder;
    const std::string file = folder / "saves/p";
    Files::MakeFolder(folder / "saves");
    // Written by a store that is gone again. The one below never asks for this key, but must bring
    // it back all the same.
    Preferences(file).Set("account", "7");
    Preferences store(file);
    store.Set("save", "old");
    ASSERT_TRUE(store.Flush());
    goAway(file);
    EXPECT_TRUE(store.Flush()) << "nothing new is needed for it";
    EXPECT_EQ(Read(file, "account"), "7");
    // In the last of the four ways "another" lies in the file at first, and the value of the
    // running store has to win.
    EXPECT_EQ(Read(file, "save"), "old");
    store.Set("save", "new");
    EXPECT_TRUE(store.Flush());
    EXPECT_EQ(Read(file, "save"), "new");
  }
}

TEST(Preferences, AStoreThatGoesAwayFromAFullDiskIsWrittenOnceThereIsRoom) {
  const TempFolder folder;
  Preferences(folder / "p").Set("account", "7");
  Preferences store(folder / "p");
  Files::Delete(folder / "p");
  {
    const FullDisk full;
    EXPECT_FALSE(store.Flush());
  }
  // The value must still be there although its file is gone and couldn't be written anew.
  EXPECT_EQ(store.Get("account"), "7");
  EXPECT_TRUE(store.Flush());
  EXPECT_EQ(Read(folder / "p", "account"), "7");
}

TEST(Preferences, AStoreWhoseFolderCantBeMadeAgainIsNeverCalledWritten) {
  const TempFolder folder;
  Files::MakeFolder(folder / "saves");
  Preferences store(folder / "saves/p");
  store.Set("account", "7");
  ASSERT_TRUE(store.Flush());
  std::filesystem::remove_all(folder / "saves");
  // A plain file now has the folder's name, so the folder can't be made.
  Files::Write(folder / "saves", "a file in its way");
  EXPECT_FALSE(store.Flush());
  // Asked twice, because a failed flush must not make the next one believe that all is written.
  EXPECT_FALSE(store.Flush());
  Files::Delete(folder / "saves");
  EXPECT_TRUE(store.Flush());
  EXPECT_EQ(Read(folder / "saves/p", "account"), "7");
}

// A long evening of saved games needs no more room than a short one.
TEST(Preferences, ManyFlushesTakeLittleRoom) {
  const TempFolder folder;
  Preferences store(folder / "p");
  for (char save = 'a'; save <= 'z'; ++save) {
    store.Set("save", std::string(500'000, save));
    ASSERT_TRUE(store.Flush());
  }
  // The 26 flushes write 13,000,000 bytes of values in all, so the log stays below this bound only
  // if its room is used again.
  EXPECT_LT(std::filesystem::file_size(folder / "p-wal"), 4'000'000u);
}

class ReadOnlyStore : public testing::TestWithParam<mode_t> {};  // in a folder of that mode

// With 0555 no file can be created in the folder, with 0777 only the store's file itself refuses
// writing.
TEST_P(ReadOnlyStore, IsReadAndWrittenOnceItMayBe) {
  const TempFolder folder;
  {
    Preferences store(folder / "p");
    store.Set("save", "old");
  }
  chmod(folder.Path().c_str(), GetParam());
  chmod((folder / "p").c_str(), 0444);
  const uid_t user = geteuid();
  if (user == 0) {
    // Changes only the effective user, so the test can become root again below.
    ASSERT_EQ(seteuid(65534), 0);  // root may write anywhere
  }
  int refusals = 0;
  // The hook is static and refers to a local variable, so it is cleared before the test ends.
  Preferences::onRefusal = [&refusals](int inARow) { refusals = inARow; };
  Preferences store(folder / "p");
  EXPECT_FALSE(store.IsPersistent());
  EXPECT_EQ(store.Get("save"), "old");
  store.Set("save", "new");
  EXPECT_FALSE(store.Flush());
  EXPECT_FALSE(store.Flush());
  EXPECT_EQ(refusals, 2);

  if (user == 0) {
    // Must come before the chmod calls: the files belong to root, and another user may not change
    // their modes.
    ASSERT_EQ(seteuid(0), 0);
  }
  chmod(folder.Path().c_str(), 0755);
  chmod((folder / "p").c_str(), 0644);
  // The same store object, opened while writing was forbidden, has to become persistent without
  // being opened again.
  EXPECT_TRUE(store.Flush());
  EXPECT_TRUE(store.IsPersistent());
  EXPECT_EQ(Read(folder / "p", "save"), "new");
  Preferences::onRefusal = {};
}
INSTANTIATE_TEST_SUITE_P(Preferences, ReadOnlyStore, testing::Values(0555, 0777));

TEST(Preferences, AStoreThatAnotherProgramLocksIsLeftAlone) {
  const TempFolder folder;
  {
    Preferences store(folder / "p");
    store.Set("money", "1000000");
  }
  sqlite3* other = nullptr;
  ASSERT_EQ(sqlite3_open((folder / "p").c_str(), &other), SQLITE_OK);
  // In exclusive locking mode SQLite keeps its lock after the COMMIT, until the connection closes.
  // The UPDATE changes no value and is there to take the lock.
  const char* lock =
      "PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE; "
      "UPDATE preferences SET key = key; COMMIT";
  ASSERT_EQ(sqlite3_exec(other, lock, nullptr, nullptr, nullptr), SQLITE_OK);
  {
    Preferences store(folder / "p");
    EXPECT_FALSE(store.IsPersistent());
    store.Set("money", "0");  // a game that found nothing starts anew
    EXPECT_EQ(store.Get("money"), "0");
    EXPECT_FALSE(store.Flush());
    // The lock goes before the store does, so the store could write at its end. It must not, or
    // the "0" would replace the money it was unable to read.
    sqlite3_close(other);
  }
  EXPECT_EQ(Read(folder / "p", "money"), "1000000");
}
