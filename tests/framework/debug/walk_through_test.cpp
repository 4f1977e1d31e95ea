/*
 * Writes short scripts, lets WalkThrough play them against a small page and compares what it
 * prints on stderr with the expected complaint. Tests may add steps of their own, which a script
 * calls by name like the built-in ones, to listen to the scene or to change it during the walk.
 * The working folder is a temporary one because the script and the pictures have relative paths.
 */
#include "framework/debug/walk_through.h"

#include <filesystem>
#include <fstream>
#include <optional>

#include "engine/render/window.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "tests/engine/scene/test_scene.h"
#include "tests/support/test_app.h"

namespace {

using engine::SceneManager;
using engine::SceneObject;

// The curtain comes after the panel and so lies above it once it is active; until then it stops no
// tap.
constexpr const char* Page = R"(
  <Canvas name="ground" script="CanvasScaler">
    <Panel name="page" size="600 500">
      <Column anchor="fill">
        <Button name="BtnRing" text="Ring"/>
        <Button name="BtnOff" text="Off" enabled="false"/>
        <Check name="loud" text="Loud"/>
        <Input name="who" size="0 44"/>
        <Text name="said" text="&lt;color=red&gt;Nobody&lt;/color&gt; came."/>
      </Column>
    </Panel>
    <Image name="curtain" active="false" takesHits="true"/>
  </Canvas>)";

class WalkThroughTest : public engine::SceneTest {
 protected:
  WalkThroughTest() {
    WalkThrough::patience = 0;
    engine::Window::Open({.offscreen = true});
    SceneManager::AddScene("page", engine::Template::Read(Page, "page"));
    app_.emplace(TestApp::Setup{.systems = "EventSystem", .shipped = true, .scene = "page"});
    std::filesystem::current_path(folder_.Path());  // where its pictures go
  }
  // The working folder is put back before folder_ is destroyed, and the app ends before its window
  // closes.
  ~WalkThroughTest() override {
    std::filesystem::current_path(before_);
    app_.reset();
    engine::Window::Close();
  }

  // What the walk says, empty when it passes.
  std::string Walk(const std::string& steps) {
    // The unnamed stream closes at the end of the statement, so the file is complete when Run
    // reads it.
    std::ofstream("walk.txt") << steps;
    testing::internal::CaptureStderr();
    const bool passed = WalkThrough::Run("walk.txt");
    const std::string output = testing::internal::GetCapturedStderr();
    // A failed walk must print a complaint with the script's name, and a passed one must not.
    EXPECT_EQ(passed, output.find("walk.txt:") == output.npos) << output;
    return output;
  }
  static bool Says(const std::string& output, const std::string& part) {
    return output.find(part) != output.npos;
  }

  // Optional because the scene must be added before the app starts with it.
  std::optional<TestApp> app_;
  const std::filesystem::path before_ = std::filesystem::current_path();
  TempFolder folder_;
};

TEST_F(WalkThroughTest, ItPressesTypesAndReads) {
  int rings = 0;
  const EventCallback ring([&rings](const Args&) { ++rings; });
  WalkThrough::AddStep("listen", [&](WalkThrough& walk, const WalkThrough::Words&) {
    walk.Find("page/BtnRing").Get<engine::Button>()->onClick.Add(ring);
  });
  // Quotes make one word of several, # starts a comment and * stands for any characters. The tap
  // on who has to come before type and key, which name no field themselves.
  EXPECT_EQ(Walk("listen\n"
                 "tap page/BtnRing\n"
                 "expect-state page/BtnOff disabled\n"
                 "expect-state loud off\n"
                 "tap loud\n"
                 "expect-state loud on\n"
                 "tap who\n"
                 "type \"Old Oak\"\n"
                 "key Backspace\n"
                 "expect who \"Old Oa\"\n"
                 "expect page/said \"Nobody came.\"  # without its colours\n"
                 "expect page/said \"Nobody*.\"\n"),
            "");
  EXPECT_EQ(rings, 1);
}

TEST_F(WalkThroughTest, AFailureNamesTheLineAndWhatWasThere) {
  // All cases run on the same page, so none may change what a later one reads. The empty first
  // line counts, hence the 2 in the first complaint. No*one. fails because the text does not end
  // in "one.".
  const std::pair<const char*, const char*> cases[] = {
      {"\ntap nothing", "walk.txt:2: tap nothing\n  expected nothing, found nothing of that name"},
      {"expect page/said Somebody", "expected \"Somebody\", found \"Nobody came.\""},
      {"expect page/said No*one.", "expected \"No*one.\", found \"Nobody came.\""},
      {"expect-state loud on", "expected on, found off"},
      {"gone page", "expected nothing named page, found it"},
      {"fly away", "expected a step, found \"fly\""},
      {"tap", "expected more words, found the end of the line"},
  };
  for (const auto& [steps, complaint] : cases) EXPECT_TRUE(Says(Walk(steps), complaint)) << steps;
  EXPECT_TRUE(std::filesystem::exists("pictures/walk-failed.png"));
}

TEST_F(WalkThroughTest, WhatIsCoveredCanNotBePressed) {
  WalkThrough::AddStep("draw-curtain", [](WalkThrough&, const WalkThrough::Words&) {
    SceneManager::Root().FindChild("curtain", true)->SetActive(true);
  });
  EXPECT_TRUE(
      Says(Walk("wait page\ndraw-curtain\ntap page/BtnRing"), "found ground/curtain above it"));
}

TEST_F(WalkThroughTest, AnExceptionInTheProgramEndsTheWalk) {
  WalkThrough::AddStep("break", [](WalkThrough& walk, const WalkThrough::Words&) {
    // The name given to Guarded is what the complaint shows as found.
    engine::Guarded("breaking", [] { throw std::runtime_error("broken"); });
    walk.Wait(0.1);
  });
  EXPECT_TRUE(Says(Walk("break"), "expected no exception, found breaking"));
}

}  // namespace
