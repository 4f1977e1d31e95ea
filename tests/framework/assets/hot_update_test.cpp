// Updates from a server that is not always in good health.
#include "tests/framework/assets/assets_test.h"
#include "tests/support/full_disk.h"

namespace {

using Update = std::pair<UpdateResult, std::string>;

// Plays both sides of an update. Publish puts a file and the list that names it on the server,
// RunUpdate fetches what has changed and returns how it ended, and Restart prepares the system
// again, so a test can see what outlives the running program. TakeCalls then tells which requests
// were really made.
class HotUpdateTest : public AssetsTest {
 protected:
  HotUpdateTest() { Restart(); }

  // Reads the lists of files as the next start would.
  void Restart() {
    // What is already loaded has to go first, or a later Load could be answered from memory
    // instead of from the files.
    assets.UnloadAllAssets();
    assets.useFileCache = true;
    Await(assets.Prepare());
  }

  // Starts an update and runs frames until its end is announced. The pair holds the result and the
  // text that comes with it, which is the name of the file when a download fails.
  Update RunUpdate() {
    std::optional<Update> end;
    const EventCallback hear([&end](const Args& args) {
      end = {static_cast<UpdateResult>(engine::ToInt(args[0])), engine::ToText(args[1])};
    });
    assets.OnEvent(AssetSystem::EVENT_UPDATE_END, hear);
    assets.UpdateAsset();
    if (assets.UpdatingAsset()) assets.UpdateAsset();  // changes nothing
    EXPECT_TRUE(Eventually([&end] {
      engine::MainLoop::RunFrame();
      return end.has_value();
    }));
    // The callback writes to the local variable end, so it must be taken off before this function
    // returns.
    assets.OffEvent(AssetSystem::EVENT_UPDATE_END, hear);
    EXPECT_FALSE(assets.UpdatingAsset());
    return end.value_or(Update());
  }

  // The server has this file, and lists it.
  void Publish(const std::string& name, const std::string& content) {
    Serve(name, {content});
    listed_.Add(name, name, engine::AsBytes(content));
    ServeList();
  }
  // The server gets a finished text, so this has to be called again after each change to listed_.
  void ServeList() { Serve("__data.txt", {listed_.Serialize()}); }

  std::string Load(const std::string& name, const std::string& asset) {
    return TextOf(Await(assets.FetchCached(name, asset)).object);
  }
  std::string Folder() const { return PathUtil::TempRoot() + "Cache/"; }

  FileManifest listed_;
};

TEST_F(HotUpdateTest, OnlyWhatIsNewIsFetched) {
  Publish("a.ab", BundleOf("a", "old a"));
  Publish("deep/b.ab", BundleOf("b", "old b"));
  EXPECT_EQ(RunUpdate(), Update(UpdateResult::OK, ""));
  EXPECT_EQ(TakeCalls(), (engine::Story{"/app/__data.txt", "/app/a.ab", "/app/deep/b.ab"}));

  Publish("a.ab", BundleOf("a", "new a"));
  // Only a.ab differs from the copy on disk, so deep/b.ab is not requested again. With nothing
  // changed, the list is the only request.
  EXPECT_EQ(RunUpdate(), Update(UpdateResult::OK, ""));
  EXPECT_EQ(TakeCalls(), (engine::Story{"/app/__data.txt", "/app/a.ab"}));

  EXPECT_EQ(RunUpdate(), Update(UpdateResult::OK, ""));
  EXPECT_EQ(TakeCalls(), (engine::Story{"/app/__data.txt"}));

  Restart();
  EXPECT_EQ(Load("a.ab", "a"), "new a");
  EXPECT_EQ(Load("deep/b.ab", "b"), "old b");
  EXPECT_EQ(TakeCalls(), engine::Story()) << "they are here";
}

TEST_F(HotUpdateTest, AFailureNamesTheFileAndLeavesTheRest) {
  const std::string bundle = BundleOf("x", "x");
  struct {
    const char* name;
    HttpServer::Reply reply;
    const char* why;
  } const cases[] = {
      {"gone.ab", {.status = 404}, "the server has no such file"},
      {"cut.ab", {.body = bundle, .missing = 100}, "the server stops in the middle"},
      {"other.ab", {BundleOf("x", "y")}, "another content of the same length"},
      {"longer.ab", {bundle + "!"}, "another length"},
      {"../outside.ab", {bundle}, "a name that leaves the folder"},
      {"deep/../../outside.ab", {bundle}, "the same, hidden"},
      {"/outside.ab", {bundle}, "an absolute name"},
      {"file:///etc/hostname", {bundle}, "an address in place of a name"},
      {"plain.txt", {bundle}, "no bundle by its name"},
  };
  Publish("good.ab", BundleOf("good", "good"));
  for (const auto& [name, reply, why] : cases) {
    // Each case lists one bad file beside good.ab. The list is put back afterwards, or the bad
    // entry would spoil the next case too.
    const FileManifest before = listed_;
    listed_.Add(name, name, engine::AsBytes(bundle));
    ServeList();
    Serve(name, reply);
    EXPECT_EQ(RunUpdate(), Update(UpdateResult::DownloadFileFailed, name)) << why;
    EXPECT_EQ(assets.GetCacheUrl(name), "") << why;
    listed_ = before;
  }
  // No half-written file may stay in the folder, and the next line checks that nothing was written
  // beside it either.
  EXPECT_EQ(engine::Files::List(Folder()), (engine::Story{"__data.txt", "good.ab"}));
  EXPECT_EQ(engine::Files::List(PathUtil::TempRoot()), engine::Story{"Cache"});
  EXPECT_EQ(Load("good.ab", "good"), "good");
}

TEST_F(HotUpdateTest, WithoutASoundListNothingChanges) {
  Publish("a.ab", BundleOf("a", "a"));
  RunUpdate();
  const std::string list = listed_.Serialize();
  struct {
    HttpServer::Reply reply;
    UpdateResult result;
  } const cases[] = {
      {{.status = 500}, UpdateResult::FileCacheDataNotFound},
      {{.body = list.substr(0, 30), .missing = list.size() - 30},
       UpdateResult::FileCacheDataNotFound},
      {{list.substr(0, list.size() / 2)}, UpdateResult::Exception},
      {{"<html>Log in first</html>"}, UpdateResult::Exception},
      {{"[]"}, UpdateResult::Exception},
  };
  for (const auto& [reply, result] : cases) {
    Serve("__data.txt", reply);
    EXPECT_EQ(RunUpdate().first, result) << reply.body;
  }
  Restart();
  EXPECT_EQ(Load("a.ab", "a"), "a");
}

TEST_F(HotUpdateTest, AFullDiskIsToldOf) {
  Publish("a.ab", BundleOf("a", std::string(1000, 'a')));
  {
    // The disk is full only within this block. The same update then has to succeed, so the failed
    // one may leave nothing behind that blocks it.
    const FullDisk full(500);
    EXPECT_EQ(RunUpdate().first, UpdateResult::Exception);
  }
  EXPECT_EQ(RunUpdate().first, UpdateResult::OK);
}

TEST_F(HotUpdateTest, ANewerProgramForgetsOldDownloads) {
  struct {
    const char* shipped;
    bool stays;
  } const cases[] = {{"0", true}, {"0.0", true}, {"0.1", false}};
  for (const auto& [version, stays] : cases) {
    Publish("a.ab", BundleOf("a", "downloaded"));
    EXPECT_EQ(RunUpdate().first, UpdateResult::OK);
    Write("Cache/__data.txt", "{\"version\": \"" + std::string(version) +
                                  "\", \"files\": {\"b.ab\": {\"path\": \"b.ab\"}}}");
    Restart();
    EXPECT_EQ(assets.GetCacheUrl("a.ab"), stays ? "t://Cache/a.ab" : "") << version;
    // Not even the newer shipped list is in use yet: the start that drops the downloads does not
    // take it up, but the next one does.
    EXPECT_EQ(assets.GetCacheUrl("b.ab"), "") << version;
    EXPECT_EQ(engine::Files::Exists(Folder() + "a.ab"), stays);
  }
  Restart();
  EXPECT_EQ(assets.GetCacheUrl("b.ab"), "s://Cache/b.ab");
}

TEST_F(HotUpdateTest, ADamagedListIsNoReasonNotToStart) {
  // This list breaks off in the middle. The second one can be parsed, but its version is no
  // number, and the system falls back to version 0.
  PathUtil::WriteFile(Folder() + "__data.txt", engine::AsBytes("{\"version\": \"1\", \"fil"));
  Restart();
  EXPECT_TRUE(assets.Prepared());
  PathUtil::WriteFile(Folder() + "__data.txt", engine::AsBytes("{\"version\": \"new\"}"));
  Restart();
  EXPECT_TRUE(assets.Prepared());
  EXPECT_EQ(assets.FileCache().Version, "0");
}

TEST_F(HotUpdateTest, BundlesThatAreAskedForComeFromTheServerOnce) {
  Serve("late.ab", {BundleOf("late", "late")});
  EXPECT_EQ(Load("late.ab", "late"), "late");
  Restart();
  EXPECT_EQ(Load("late.ab", "late"), "late");
  // The file was in no list of the server, yet the copy is found again after the restart, so
  // fetching a bundle on demand records it as well.
  EXPECT_EQ(TakeCalls(), engine::Story{"/app/late.ab"});
  EXPECT_EQ(Load("../late.ab", "late"), "no text");
}

TEST_F(HotUpdateTest, ALostOrDamagedCopyIsFetchedAgain) {
  // The space is encoded in the address but stays a space in the name of the copy on disk.
  Serve("old%20bell.ab", {BundleOf("bell", "rings")});
  EXPECT_EQ(Load("old bell.ab", "bell"), "rings");
  const std::string copy = Folder() + "old bell.ab";
  for (const bool isLost : {true, false}) {
    isLost ? engine::Files::Delete(copy) : engine::Files::Write(copy, "no bell");
    Restart();
    // Drops the calls made so far, so the check below counts this round alone: the first Load
    // fetches the bundle and the second uses the new copy.
    TakeCalls();
    EXPECT_EQ(Load("old bell.ab", "bell"), "rings");
    EXPECT_EQ(Load("old bell.ab", "bell"), "rings");
    EXPECT_EQ(TakeCalls(), engine::Story{"/app/old%20bell.ab"});
  }
}

TEST(FileManifest, VersionsAreComparedNumberByNumber) {
  const auto compare = [](const char* a, const char* b) {
    FileManifest first, second;
    first.Version = a;
    second.Version = b;
    return first.CompareVersion(second);
  };
  // As numbers 10 is more than 9, though as text "1.10" would come before "1.9". Parts that are
  // absent count as 0, so 1.2 equals 1.2.0, and a part that is no number throws.
  EXPECT_GT(compare("1.10", "1.9"), 0);
  EXPECT_EQ(compare("1.2", "1.2.0"), 0);
  EXPECT_LT(compare("1.2", "1.2.1"), 0);
  EXPECT_THROW(compare("1.x", "1.2"), std::invalid_argument);
}

TEST_F(HotUpdateTest, OnlyDownloadedFilesAreEverDeleted) {
  const std::string save = app_ / "saves/game";
  Write("saves/game", "precious");
  FileManifest files(Folder());
  files.Add("save", save, {});
  // Leads out of the folder by "..", to a neighbour whose name also begins with "Cache". Comparing
  // the beginnings of the paths would not be enough to tell them apart.
  files.Add("near", "t://Cache/../Cachet/near", {});
  files.Add("own", "t://Cache/own.ab", {});
  PathUtil::WriteFile(Folder() + "own.ab", {});
  PathUtil::WriteFile(PathUtil::TempRoot() + "Cachet/near", {});
  for (const char* name : {"save", "near", "own"}) files.RemoveFile(name);
  // All three entries are gone from the list, but only own.ab, which lies in the folder of the
  // manifest, is deleted from disk.
  EXPECT_EQ(files.Count(), 0u);
  EXPECT_FALSE(PathUtil::FileExists(Folder() + "own.ab"));
  EXPECT_TRUE(PathUtil::FileExists(PathUtil::TempRoot() + "Cachet/near"));

  // Clear must not empty folders like these. The last one leads from the temporary folder back to
  // the one that holds the save.
  for (const std::string& folder : {std::string(), std::string("/"), PathUtil::TempRoot(),
                                    PathUtil::TempRoot() + "../saves/"}) {
    FileManifest(folder).Clear();
    EXPECT_TRUE(PathUtil::FileExists(save)) << folder;
  }
}

TEST_F(HotUpdateTest, StaleFilesGoWhenAskedTo) {
  Publish("a.ab", BundleOf("a", "a"));
  Publish("b.ab", BundleOf("b", "b"));
  RunUpdate();
  listed_.Remove("a.ab");
  ServeList();
  RunUpdate();
  // A file that the server no longer lists is kept by default. RemoveStale makes the next update
  // delete it together with its entry, which leaves just b.ab, as on the server.
  EXPECT_EQ(assets.GetCacheUrl("a.ab"), "t://Cache/a.ab");
  assets.FileCache().RemoveStale = true;
  RunUpdate();
  EXPECT_EQ(assets.GetCacheUrl("a.ab"), "");
  EXPECT_FALSE(PathUtil::FileExists(Folder() + "a.ab"));
  EXPECT_TRUE(assets.FileCache().SameFiles(listed_));
}

}  // namespace
