/*
 * Checks that files are written whole or not at all, that remains of a killed writer are cleared,
 * and that folders and outside paths follow strict rules. Each test works in its own temporary
 * folder. The hard cases are brought about by a full disk, a killed child process and a link that
 * leads out of the folder.
 */
#include "engine/platform/files.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "tests/support/eventually.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

using engine::Files;

TEST(Files, WrittenContentComesBackByteForByte) {
  const TempFolder folder;
  // The length is given because the text holds a null character.
  const std::string text("a\0b\r\n\xff", 6);
  Files::Write(folder / "x", text);
  EXPECT_EQ(Files::ReadText(folder / "x"), text);
  Files::Write(folder / "x", "");
  EXPECT_EQ(Files::ReadBytes(folder / "x"), engine::Bytes());
}

TEST(Files, AFullDiskLeavesTheOldFileAndNoRemains) {
  const TempFolder folder;
  Files::Write(folder / "save", "old");
  {
    // The disk is full only within this block.
    const FullDisk full;
    EXPECT_THROW(Files::Write(folder / "save", std::string(100000, 'n')), std::exception);
  }
  EXPECT_EQ(Files::ReadText(folder / "save"), "old");
  EXPECT_EQ(Files::List(folder.Path()), std::vector<std::string>{"save"});
}

// A child is killed while it writes.
TEST(Files, WhatWasHalfWrittenGoesAtTheNextStart) {
  const TempFolder folder;
  const auto isHalfWritten = [&folder] { return Files::List(folder.Path()).size() > 0; };
  const pid_t child = fork();
  if (child == 0) {
    // Big enough that the parent can catch the child in the middle.
    Files::Write(folder / "save", engine::Bytes(200'000'000));
    // Leaves without running the exit handlers copied from the parent.
    _exit(0);
  }
  EXPECT_TRUE(Eventually(isHalfWritten));
  kill(child, SIGKILL);
  waitpid(child, nullptr, 0);
  ASSERT_TRUE(isHalfWritten());
  // The real name must not appear before the content is complete.
  ASSERT_FALSE(Files::Exists(folder / "save"));
  Files::Write(folder / "other", "x");
  // Clears the remains, keeps the finished file and leaves a lock file.
  EXPECT_TRUE(Files::TakeFolder(folder.Path()));
  EXPECT_EQ(Files::List(folder.Path()), (std::vector<std::string>{"lock", "other"}));
}

TEST(Files, ErrorsNameThePath) {
  const TempFolder folder;
  try {
    Files::ReadText(folder / "missing.txt");
    FAIL() << "reading a missing file must fail";
  } catch (const std::exception& error) {
    EXPECT_NE(std::string(error.what()).find("missing.txt"), std::string::npos);
  }
  EXPECT_THROW(Files::ReadText(folder.Path()), std::exception);
  EXPECT_THROW(Files::Write(folder / "no/such/folder", "x"), std::exception);
}

TEST(Files, FoldersAreMadeWithParentsAndDeletedOnRequestOnly) {
  const TempFolder folder;
  Files::MakeFolder(folder / "a/b");
  Files::MakeFolder(folder / "a/b");
  Files::Write(folder / "a/b/x", "x");
  EXPECT_THROW(Files::DeleteFolder(folder / "a", false), std::exception);
  EXPECT_TRUE(Files::Exists(folder / "a/b/x"));
  Files::DeleteFolder(folder / "a", true);
  EXPECT_FALSE(Files::FolderExists(folder / "a"));
  // Deleting what is not there is no error.
  Files::DeleteFolder(folder / "a", true);
  Files::Delete(folder / "x");
}

TEST(Files, PathsFromOutsideMustStayInTheirFolder) {
  const TempFolder folder;
  const std::string cache = folder / "cache";
  Files::MakeFolder(cache);
  std::filesystem::create_directory_symlink("/etc", cache + "/link");
  // The path is judged after its dots and links are resolved: x/../a.ab stays in, link/passwd ends
  // in /etc. The folder itself does not count as inside, which rules out . and x/.. as well.
  const std::pair<std::string, bool> cases[] = {
      {"a.ab", true},
      {"new/folder/a.ab", true},
      {"x/../a.ab", true},
      {cache + "/a.ab", true},
      {"..a", true},
      {"../a.ab", false},
      {"x/../../a.ab", false},
      {"/etc/passwd", false},
      {cache + "2/a.ab", false},  // merely begins with the same text
      {"link/passwd", false},
      {"", false},
      {".", false},
      {"x/..", false},
      {std::string("a\0/../../b", 10), false},
  };
  for (const auto& [path, inside] : cases) {
    EXPECT_EQ(Files::IsInside(cache, path), inside) << path;
    EXPECT_EQ(Files::IsInside(cache + "/", path), inside) << path;
  }
}
