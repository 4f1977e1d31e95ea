/*
 * Checks how short addresses become real paths, how a template name and its place are joined into
 * one address, and how files are written, read and deleted with their folders. The expected paths
 * are built from the roots that PathUtil itself reports, so they hold wherever those folders lie.
 * The last test works in a temporary folder of its own.
 */
#include "framework/assets/path_util.h"

#include <gtest/gtest.h>

#include "tests/support/temp_folder.h"

namespace {

TEST(PathUtil, ShortAddressesStandForTheProgramsFolders) {
  const std::string shipped = PathUtil::StreamingRoot();
  EXPECT_EQ(PathUtil::Resolve("s://Cache/__data.txt"), shipped + "Cache/__data.txt");
  EXPECT_EQ(PathUtil::Resolve("stream://a"), shipped + "a") << "only the first letter counts";
  EXPECT_EQ(PathUtil::Resolve("tcp://a"), PathUtil::TempRoot() + "a");
  EXPECT_EQ(PathUtil::Resolve("p://{p}/{p}.ab"), PathUtil::PersistentRoot() + "Android/Android.ab");
  EXPECT_EQ(PathUtil::Resolve("s://a", true), "file://" + shipped + "a");
  EXPECT_EQ(PathUtil::Resolve("/tmp/a", true), "file:///tmp/a");
  for (const char* url : {"https://x.org/a", "file:///a", "res://UI/Main"}) {
    EXPECT_EQ(PathUtil::Resolve(url, true), url);
  }
}

TEST(PathUtil, TemplatesLieInAFolderOrInABundle) {
  const auto inFolder = PathUtil::SplitAssetPath("Main", "res://UI/");
  EXPECT_EQ(inFolder.url, "res://UI/Main");
  EXPECT_FALSE(inFolder.assetName);
  const auto inBundle = PathUtil::SplitAssetPath("Main", "s://AB/{p}/ui.ab");
  EXPECT_EQ(inBundle.url, "s://AB/Android/ui.ab");
  EXPECT_EQ(inBundle.assetName, "Main");
}

TEST(PathUtil, FilesAreWrittenWithTheirFolders) {
  const TempFolder home;
  const std::string folder = home / "new";
  const std::string file = PathUtil::Combine(folder, "deep/er/a.txt");
  // WriteBytes doesn't make the folders deep/er and throws without them; WriteFile makes them
  // first.
  EXPECT_THROW(PathUtil::WriteBytes(file, engine::AsBytes("x")), std::exception);
  PathUtil::WriteFile(file, engine::AsBytes("x"));
  EXPECT_EQ(PathUtil::ReadBytes(file), engine::Bytes{'x'});
  EXPECT_THROW(PathUtil::DeleteDirectory(folder), std::exception) << "it isn't empty";
  PathUtil::DeleteDirectory(folder, true);
  // The folder is already gone, which must not throw.
  PathUtil::DeleteDirectory(folder);
  EXPECT_FALSE(PathUtil::FileExists(file));
  EXPECT_THROW(PathUtil::ReadBytes(file), std::exception);
}

}  // namespace
