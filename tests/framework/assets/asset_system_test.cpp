#include "framework/assets/asset_system.h"

#include "tests/framework/assets/assets_test.h"

namespace {

using engine::MainLoop;
using engine::SceneManager;
using engine::TextAsset;

class AssetSystemTest : public AssetsTest {};

TEST_F(AssetSystemTest, TheAddressTellsWhereAnAssetComesFrom) {
  Write("notes/hello.txt", "hello");
  Write("ab/letters.ab", BundleOf("a", "the letter a"));
  Serve("far.ab", {BundleOf("far", "from afar")});

  EXPECT_EQ(TextOf(assets.Load("res://notes/hello")), "hello");
  EXPECT_EQ(assets.Load<LoadWWW>("s://notes/hello.txt")->Text(), "hello");
  EXPECT_TRUE(assets.Load<engine::Bundle>("s://ab/letters.ab", ""));
  EXPECT_EQ(TextOf(assets.Load("s://ab/letters.ab", "a")), "the letter a");
  // An asset or a bundle that is not there gives null, while asking for an asset inside something
  // that is no bundle throws.
  EXPECT_EQ(assets.Load("s://ab/letters.ab", "z"), nullptr);
  EXPECT_EQ(assets.Load("s://ab/none.ab", "a"), nullptr);
  EXPECT_THROW(assets.Load("res://notes/hello", "a"), std::invalid_argument) << "it is no bundle";

  EXPECT_EQ(TextOf(Await(assets.Fetch("res://notes/hello")).object), "hello");
  EXPECT_EQ(TextOf(Await(assets.Fetch(server.Url("/app/far.ab"), "far")).object), "from afar");
  // Without the name of an asset a plain file has no object to give, and its content is read from
  // the request.
  const LoadedAsset file = Await(assets.Fetch("s://notes/hello.txt"));
  EXPECT_EQ(file.object, nullptr);
  EXPECT_EQ(dynamic_cast<LoadWWW&>(*file.request).Text(), "hello");
  // A failed download still brings a request, so the caller can ask it what happened.
  const LoadedAsset missing = Await(assets.Fetch(server.Url("/app/none.ab"), "far"));
  EXPECT_EQ(missing.object, nullptr);
  EXPECT_FALSE(missing.request->Ok());
}

TEST_F(AssetSystemTest, WhatIsLoadedStaysUntilItIsUnloaded) {
  EXPECT_EQ(assets.Load("res://notes/hello"), nullptr);
  Write("notes/hello.txt", "hello");
  // The failed first load is remembered. The file written since is found only after UnloadResource
  // has dropped that memory.
  EXPECT_EQ(assets.Load("res://notes/hello"), nullptr) << "nobody looks again";
  assets.UnloadResource("res://notes/hello");
  const Ref<Object> hello = assets.Load("res://notes/hello");
  EXPECT_EQ(TextOf(hello), "hello");

  Write("ab/letters.ab", BundleOf("a", "the letter a"));
  // The returned Ref ends with this statement, so from here on the letter lives only because the
  // system holds it.
  const Weak<Object> letter = assets.Load("s://ab/letters.ab", "a").get();
  const Task<LoadedAsset> again = assets.StartTask(assets.Fetch("s://ab/letters.ab", "a"));
  // An assertion that stops the test, because Result is read next and needs a finished task.
  ASSERT_TRUE(again.IsDone()) << "it costs no frame";
  EXPECT_EQ(again.Result().object, letter.get());

  assets.UnloadAssetBundle("s://ab/letters.ab", true);
  EXPECT_EQ(letter, nullptr);
  EXPECT_EQ(TextOf(assets.Load("s://ab/letters.ab", "a")), "the letter a");
  assets.UnloadAllAssets();
  // The old object is still held by hello, so a new one cannot take its address and the comparison
  // is sound.
  EXPECT_NE(assets.Load("res://notes/hello"), hello);
}

TEST_F(AssetSystemTest, OverlappingLoadsBringEachCallerItsOwn) {
  const engine::Bytes letters = engine::Bundle::Pack(
      {{"a.txt", engine::CopyBytes("letter a")}, {"b.txt", engine::CopyBytes("letter b")}});
  Serve("letters.ab", {std::string(engine::AsText(letters))});
  Serve("other.ab", {BundleOf("a", "another a")});
  const std::string url = server.Url("/app/letters.ab");
  const auto start = [&](const std::string& from, const char* name) {
    return assets.StartTask(assets.Fetch(from, name));
  };
  // Three loads share an address and two share the name "a". Results mixed up by name or by
  // address would show in the checks below.
  const Task<LoadedAsset> loads[] = {start(url, "a"), start(server.Url("/app/other.ab"), "a"),
                                     start(url, "z"), start(url, "b")};
  EXPECT_TRUE(Eventually([&] {
    MainLoop::RunFrame();
    return std::ranges::all_of(loads, [](const auto& load) { return load.IsDone(); });
  }));
  EXPECT_EQ(TextOf(loads[0].Result().object), "letter a");
  EXPECT_TRUE(loads[0].Result().request->Ok());
  EXPECT_EQ(TextOf(loads[1].Result().object), "another a");
  EXPECT_EQ(loads[2].Result().object, nullptr);
  // The download itself went well, as the first load shows. Only the request of the caller who
  // asked for the missing "z" reports a failure.
  EXPECT_FALSE(loads[2].Result().request->Ok());
  EXPECT_EQ(TextOf(loads[3].Result().object), "letter b");
  EXPECT_EQ(TakeCalls().size(), 2u) << "one request for each address";
}

TEST_F(AssetSystemTest, TheQueueHandsResultsOutAsTheyCome) {
  EXPECT_EQ(assets.LoadedObject(), nullptr);
  Write("notes/one.txt", "1");
  Write("notes/two.txt", "2");
  Await(assets.LoadAsync("res://notes/one"));
  Await(assets.LoadAsync("s://notes/two.txt"));
  Await(assets.LoadAsync("res://notes/one"));
  Await(assets.Fetch("res://notes/one"));  // has its own
  // LoadedObject and LoadedLoader both take the oldest entry out of the same queue: first "1",
  // then "2". The third, again "1", is dropped by ClearLoaded.
  EXPECT_EQ(TextOf(assets.LoadedObject()), "1");
  const Ref<AssetRequest> second = assets.LoadedLoader();
  EXPECT_EQ(dynamic_cast<LoadWWW&>(*second).Text(), "2");
  assets.ClearLoaded();
  EXPECT_EQ(assets.LoadedLoader(), nullptr);
}

TEST_F(AssetSystemTest, OnlyWhatNobodyUsesIsCleared) {
  Write("notes/used.txt", "used");
  Write("notes/kept.txt", "kept");
  Write("notes/idle.txt", "idle");
  // Three ways to be held: used by a Ref of the test, kept by the asset system, and idle by
  // nobody, since a Weak does not keep its object alive.
  const Ref<Object> used = engine::Resources::Load("notes/used");
  const Weak<Object> kept = assets.Load("res://notes/kept").get();
  const Weak<Object> idle = engine::Resources::Load("notes/idle").get();
  assets.ClearUnused();
  EXPECT_EQ(engine::Resources::Load("notes/used"), used);
  EXPECT_TRUE(kept) << "the system itself holds what was loaded through it";
  EXPECT_FALSE(idle);
}

TEST_F(AssetSystemTest, ABundleBringsScenes) {
  const engine::Bytes cave =
      engine::Bundle::Pack({{"scenes/cave.xml", engine::CopyBytes("<Object name=\"cave\"/>")}});
  // LoadSceneAsync gets only the name of the scene and finds its bundle in this folder below
  // remoteUrl.
  Serve("Android/cave.ab", {std::string(engine::AsText(cave))});
  EXPECT_FALSE(SceneManager::Exists("cave"));
  Await(assets.LoadSceneAsync("cave"));
  EXPECT_TRUE(SceneManager::Exists("cave"));
  assets.UnloadAllAssets();
  EXPECT_FALSE(SceneManager::Exists("cave"));
}

}  // namespace
