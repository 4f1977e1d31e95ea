/*
 * Writes values through SecurePrefs and looks at them through its getters and in the raw store of
 * Preferences, also after the store was closed, damaged or deleted or its writer was killed. A
 * value lies under the MD5 of its key. Preferences keeps one shared store open, so it is closed
 * before a test moves or deletes it or forks over it. Some entries also have a copy outside the
 * store, from which TakeMissing refills what is missing or damaged.
 */
#include "framework/storage/secure_prefs.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "engine/platform/crypto.h"
#include "engine/platform/files.h"
#include "engine/platform/preferences.h"
#include "framework/data/settings.h"
#include "framework/storage/crypto_util.h"
#include "tests/support/temp_folder.h"

namespace {

using engine::Bytes;
using engine::Preferences;

class SecurePrefsTest : public testing::Test {
 protected:
  void SetUp() override {
    Preferences::CloseShared();
    engine::Files::SetFolders({.persistent = folder_ + "/"});
    Settings::SetFile(SOURCE_DIR "/assets/settings.json");
  }
  void TearDown() override { Preferences::CloseShared(); }

  // What lies in the store under a key's digest.
  static std::string Stored(const std::string& digest) {
    return Preferences::Shared().Get(digest, "nothing");
  }

  // Comes first because folder_ is built from it. A test can delete folder_ while this one stays.
  const TempFolder home_;
  const std::string folder_ = home_ / "store";
  const std::string x_ = "9dd4e461268c8034f5c8564e155c67a6";  // MD5 of "x"
};

TEST_F(SecurePrefsTest, ValuesComeBackAsTheyWereWritten) {
  EXPECT_EQ(SecurePrefs::GetInt("x", 7), 7);
  SecurePrefs::SetInt("x", 12);
  EXPECT_EQ(SecurePrefs::GetInt("x", 7), 12);
  // A number is kept as text, so the other getters can read it too.
  EXPECT_EQ(SecurePrefs::GetLong("x"), 12);
  EXPECT_EQ(SecurePrefs::GetString("x"), "12");
  EXPECT_EQ(SecurePrefs::GetInt("X", 7), 7) << "case counts";

  SecurePrefs::SetFloat("x", 0.1f);
  EXPECT_EQ(SecurePrefs::GetFloat("x", 1), 0.1f);
  // The default is for a missing key. 0.1 is there, so the result is 0 and not 7.
  EXPECT_EQ(SecurePrefs::GetInt("x", 7), 0) << "no whole number";

  SecurePrefs::SetString("x", "");
  // An empty text is a value of its own and does not bring the default.
  EXPECT_EQ(SecurePrefs::GetString("x", "default"), "");

  const std::string record(5'000'000, 'r');
  SecurePrefs::SetString("x", record);
  EXPECT_EQ(SecurePrefs::GetString("x"), record);
}

TEST_F(SecurePrefsTest, NothingReadableLiesInTheStore) {
  SecurePrefs::SetInt("x", 12);
  EXPECT_EQ(Stored("x"), "nothing");
  EXPECT_EQ(Stored(x_), "m43tfmu7zWisap9xABaJ8g==") << "what players have must stay readable";
  SecurePrefs::SetString("x", "sixteen letters!");
  EXPECT_EQ(engine::FromBase64(Stored(x_)).size(), 16u) << "a full block is not padded";
  SecurePrefs::SetString("x", "seventeen letters");
  EXPECT_EQ(engine::FromBase64(Stored(x_)).size(), 32u);
}

TEST_F(SecurePrefsTest, BytesAreKeptAsTheyAre) {
  EXPECT_FALSE(SecurePrefs::GetBytes("x"));
  SecurePrefs::SetBytes("x", Bytes{1, 2, 3});
  // Bytes are only turned into Base64 and not enciphered; 1, 2, 3 is AQID.
  EXPECT_EQ(Stored(x_), "AQID");
  EXPECT_EQ(SecurePrefs::GetBytes("x"), (Bytes{1, 2, 3}));
  SecurePrefs::SetBytes("x", std::nullopt);
  EXPECT_FALSE(SecurePrefs::GetBytes("x"));
}

TEST_F(SecurePrefsTest, ADamagedEntryIsAnErrorAndNoOtherValue) {
  SecurePrefs::SetInt("x", 12);
  // Read once before the damage, so that a remembered value would be caught hiding it.
  EXPECT_EQ(SecurePrefs::GetInt("x"), 12);
  Preferences::Shared().Set(x_, "no base 64");
  EXPECT_THROW(SecurePrefs::GetInt("x"), engine::CryptoError);
  Preferences::Shared().Set(x_, "AQID");  // 3 bytes are no block
  EXPECT_THROW(SecurePrefs::GetInt("x"), engine::CryptoError);
}

TEST_F(SecurePrefsTest, ANewStoreKnowsNothingOfTheOld) {
  SecurePrefs::SetInt("x", 12);
  Preferences::CloseShared();
  EXPECT_EQ(SecurePrefs::GetInt("x", 7), 12);
  Preferences::CloseShared();
  std::filesystem::remove_all(folder_);
  engine::Files::SetFolders({.persistent = folder_ + "/"});
  EXPECT_EQ(SecurePrefs::GetInt("x", 7), 7);
}

// The program is killed, and then somebody deletes the store, or the disk bites into it.
TEST_F(SecurePrefsTest, WhatOutlivesALifeHasACopy) {
  const std::string achievements(10'000, 'a');
  // The parent has no store open at the fork, so the child opens its own. SIGKILL lets no cleanup
  // run, and only what was written before it is left.
  const pid_t child = fork();
  if (child == 0) {
    SecurePrefs::SetString("acc_rid", "10007");
    SecurePrefs::SetString("acc_pwd", "a digest");
    SecurePrefs::SetString("name", "");  // that he has none is known, too
    SecurePrefs::SetInt("guide", 301);
    SecurePrefs::SetString("achieve", achievements);
    SecurePrefs::SetString("rec0", "a life");
    SecurePrefs::Save();
    kill(getpid(), SIGKILL);
  }
  waitpid(child, nullptr, 0);
  SecurePrefs::TakeMissing();
  SecurePrefs::SetString("acc_rid", "10008");
  Preferences::Shared().Set(CryptoUtil::Md5Hex("achieve"), "damaged!");
  std::string password = Stored(CryptoUtil::Md5Hex("acc_pwd"));
  // The new letter differs in either case and is still valid Base64, so decoding alone does not
  // show the damage.
  password[3] = password[3] == 'A' ? 'B' : 'A';
  Preferences::Shared().Set(CryptoUtil::Md5Hex("acc_pwd"), password);
  SecurePrefs::TakeMissing();
  EXPECT_EQ(SecurePrefs::GetString("acc_pwd"), "a digest") << "a single wrong letter";
  EXPECT_EQ(SecurePrefs::GetString("acc_rid"), "10008") << "the store comes first";
  EXPECT_EQ(SecurePrefs::GetString("achieve"), achievements);

  Preferences::CloseShared();
  for (const std::string& name : engine::Files::List(folder_)) {
    const std::string file = folder_ + "/" + name;
    EXPECT_EQ(engine::Files::ReadText(file).find("10007"), std::string::npos) << name;
    // This also takes files beside the store whose names start the same, but leaves the copy.
    if (name.starts_with("preferences.db")) engine::Files::Delete(file);
  }
  SecurePrefs::TakeMissing();
  // 10008 was set without a Save, so the copy still has 10007.
  EXPECT_EQ(SecurePrefs::GetString("acc_rid"), "10007");
  EXPECT_EQ(SecurePrefs::GetString("acc_pwd"), "a digest");
  EXPECT_EQ(SecurePrefs::GetString("name", "nobody"), "");
  EXPECT_EQ(SecurePrefs::GetInt("guide"), 301) << "nobody introduces himself twice";
  EXPECT_EQ(SecurePrefs::GetString("achieve"), achievements);
  // A running game is not among the entries with a copy.
  EXPECT_EQ(SecurePrefs::GetString("rec0"), "");
}

TEST_F(SecurePrefsTest, OnlyWhatIsNoTextIsForgotten) {
  // The three bytes are the valid UTF-8 form of U+FFFD, while FF occurs in no UTF-8 text.
  const std::string strange = "Yun \xEF\xBF\xBD";  // as a name from elsewhere may come
  SecurePrefs::SetString("story", strange);
  SecurePrefs::SetString("name", "Yun \xFF");
  SecurePrefs::ForgetDamaged();
  EXPECT_EQ(SecurePrefs::GetString("story"), strange);
  EXPECT_EQ(SecurePrefs::GetString("name"), "");
}

// A process is killed at some point of a thousand saves of a game.
TEST_F(SecurePrefsTest, AKillLeavesTheOldOrTheNewValue) {
  const auto gameOf = [](int number) { return std::string(100'000, 'g') + std::to_string(number); };
  SecurePrefs::SetString("rec0", gameOf(0));
  int saved = 0;
  for (int round = 0; round < 5; ++round) {
    // Parent and child must not share an open store across the fork.
    Preferences::CloseShared();
    int progress[2];
    ASSERT_EQ(pipe(progress), 0);
    const pid_t child = fork();
    if (child == 0) {
      for (int i = saved + 1; i <= saved + 1000; ++i) {
        SecurePrefs::SetString("rec0", gameOf(i));
        SecurePrefs::SetInt("round", i);
        SecurePrefs::Save();
        // Written only after Save has returned, so each number the parent reads stands for a
        // finished save.
        if (write(progress[1], &i, sizeof i) != sizeof i) break;
      }
      // Leaves without the cleanup of the test program, which belongs to the parent.
      _exit(1);
    }
    // Waits for 3 to 7 saves, then up to 2800 microseconds more, so that the kill falls at a
    // different point each round.
    for (int i = 0; i < 3 + round; ++i) {
      ASSERT_EQ(read(progress[0], &saved, sizeof saved), static_cast<ssize_t>(sizeof saved));
    }
    usleep(700 * round);
    kill(child, SIGKILL);
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status)) << "the child must not end by itself";
    // While the parent holds this end open, the read below would wait forever instead of meeting
    // the end of the pipe.
    close(progress[1]);
    while (read(progress[0], &saved, sizeof saved) > 0) {
    }  // saves that ended before the kill
    close(progress[0]);

    const int found = SecurePrefs::GetInt("round");
    // A kill between Save and the write to the pipe leaves one save more than was told.
    EXPECT_TRUE(found == saved || found == saved + 1) << found << " after " << saved;
    EXPECT_TRUE(SecurePrefs::GetString("rec0") == gameOf(found)) << "the two belong together";
    // The next child goes on from what the store holds, so the numbers keep rising.
    saved = found;
  }
}

}  // namespace
