/*
 * Tests the base class for systems that load their templates by name from a folder or a bundle. A
 * small system of text assets notes what it is told of, and the tests compare three ways to a
 * template: at once, over frames, and as a wish made before the preparation.
 */
#include "framework/assets/asset_based_system.h"

#include "tests/framework/assets/assets_test.h"

namespace {

using engine::TextAsset;

class Letters : public AssetBasedSystem<TextAsset> {
 public:
  // SetPrepared comes last, so the templates wished for earlier are loaded by the time the system
  // counts as prepared.
  Task<> Prepare() override {
    Task<> pending = LoadPendingRoutine();
    co_await pending;
    SetPrepared();
  }
  std::vector<std::string> loaded;

 protected:
  void OnTemplateLoaded(TextAsset& letter) override { loaded.push_back(letter.text); }
};

class AssetBasedSystemTest : public AssetsTest {
 protected:
  AssetBasedSystemTest() {
    Write("letters/a.txt", "letter a");
    Write("letters/b.txt", "letter b");
    // Set before a test asks for anything: a name such as "a" is looked up behind it, without the
    // .txt of the file.
    letters.templateDir = "res://letters/";
  }
  static std::string Text(const Ref<TextAsset>& letter) { return TextOf(letter); }

  Letters& letters = *App::Instance()->Owner()->Add<Letters>();
};

TEST_F(AssetBasedSystemTest, WhatWasLoadedOverFramesIsKept) {
  EXPECT_EQ(Text(letters.GetTemplate("a", true)), "letter a");
  // With false, GetTemplate loads nothing and returns only what is kept already.
  EXPECT_EQ(letters.GetTemplate("a", false), nullptr) << "loaded at once, it is not kept";

  const Ref<TextAsset> a = Await(letters.GetTemplateAsync("a"));
  EXPECT_EQ(Text(a), "letter a");
  EXPECT_EQ(letters.GetTemplate("a", false), a);
  EXPECT_EQ(Await(letters.GetTemplateAsync("a")), a);
  EXPECT_EQ(letters.loaded, engine::Story{"letter a"}) << "told of once";
  EXPECT_EQ(letters.GetTemplate("z", true), nullptr);
  EXPECT_EQ(Await(letters.GetTemplateAsync("z")), nullptr);
}

TEST_F(AssetBasedSystemTest, TemplatesOfTheSameFrameKeepTheirNames) {
  // Both tasks start before a frame is run, so they overlap, and each result has to end up under
  // its own name.
  const auto a = letters.StartTask(letters.GetTemplateAsync("a"));
  const auto b = letters.StartTask(letters.GetTemplateAsync("b"));
  EXPECT_TRUE(Eventually([&] {
    engine::MainLoop::RunFrame();
    return a.IsDone() && b.IsDone();
  }));
  EXPECT_EQ(Text(letters.GetTemplate("a", false)), "letter a");
  EXPECT_EQ(Text(letters.GetTemplate("b", false)), "letter b");
  EXPECT_EQ(letters.loaded.size(), 2u);
}

TEST_F(AssetBasedSystemTest, EarlyWishesWaitForThePreparation) {
  Await(letters.PreloadTemplateAsync("b"));
  // The wish is only noted so far. Prepare loads it, and a wish made after that is loaded without
  // another Prepare.
  EXPECT_EQ(letters.GetTemplate("b", false), nullptr);
  Await(letters.Prepare());
  EXPECT_EQ(Text(letters.GetTemplate("b", false)), "letter b");
  Await(letters.PreloadTemplateAsync("a"));
  EXPECT_EQ(letters.loaded, (engine::Story{"letter b", "letter a"}));
}

TEST_F(AssetBasedSystemTest, ABundleCanHoldThemAll) {
  Write("ab/letters.ab", BundleOf("a", "bundled a"));
  letters.templateDir = "s://ab/letters.ab";
  EXPECT_EQ(Text(letters.GetTemplate("a", true)), "bundled a");
  // The fixture has written letters/b.txt, but with a bundle as templateDir the loose files are
  // not looked at.
  EXPECT_EQ(Await(letters.GetTemplateAsync("b")), nullptr);
}

}  // namespace
