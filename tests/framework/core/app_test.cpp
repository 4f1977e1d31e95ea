/*
 * Launches an App on an object that holds its systems, and drives it frame by frame through
 * preparation, the start scene and later scene changes. Reset builds an unlaunched program, a test
 * adds systems and settings to it, and Launch activates the root and starts it. Results are read
 * from the current scene, from the log lines that the fixture's hook collects, and from the story
 * that SlowSystem writes. Failures are read from the StartFault object, whose label shows the
 * reason.
 */
#include "framework/core/app.h"

#include "engine/core/register.h"
#include "engine/scene/template.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "framework/core/app_util.h"
#include "framework/core/publish_ctrl.h"
#include "framework/core/start_fault.h"
#include "tests/engine/scene/test_scene.h"

namespace {

using engine::MainLoop;
using engine::SceneManager;
using engine::SceneObject;
using engine::Story;
using engine::story;
using engine::Template;

// A system that takes some frames to prepare.
class SlowSystem : public SystemBase {
 public:
  int frames = 0;
  bool fails = false;
  Task<> Prepare() override {
    story.push_back("prepare " + Name());
    for (int i = 0; i < frames; ++i) co_await NextFrame();
    // Ending without SetPrepared is the quiet way to fail: nothing is thrown, yet the start stops
    // here.
    if (!fails) SetPrepared();
  }
  void Unprepare() override {
    SystemBase::Unprepare();
    story.push_back("unprepare " + Name());
  }
};
class QuickSystem : public SystemBase {};
class BrokenSystem : public SystemBase {  // fails before there is a task
 public:
  Task<> Prepare() override { throw std::runtime_error("the bell has no rope"); }
};
const auto slowType = engine::Register<SlowSystem, SystemBase>("SlowSystem");
const auto quickType = engine::Register<QuickSystem, SystemBase>("QuickSystem");

class AppTest : public engine::SceneTest {
 protected:
  AppTest() {
    hook_ = Log::AddHook([this](const engine::LogLine& line) {
      // Keeps the lines of the app and the "prepare ok" lines, cut before " in ", so the expected
      // lists need not hold what follows. A line without " in " stays whole, as find then gives
      // npos.
      if (line.text.starts_with("app ") || line.text.find(" prepare ok") != line.text.npos) {
        log_.push_back(line.text.substr(0, line.text.find(" in ")));
      }
    });
    Reset();
  }
  ~AppTest() override {
    // The hook writes to log_ through this, so it must be gone before the members are destroyed.
    Log::RemoveHook(hook_);
    App::Shutdown();
    EventBus::Global().Clear();
  }

  // An empty program that is not launched yet.
  void Reset() {
    // Ends the App of an earlier round first, as the test of the delay calls Reset once for each
    // of its cases.
    App::Shutdown();
    SceneManager::Clear();
    for (const char* name : {"start", "update", "other", "loading"}) {
      SceneManager::AddScene(name, Template::Read("<Object name=\"floor\"/>", name));
    }
    // Made inactive, so that a test can add systems and set fields before Launch activates it.
    object_ = SceneObject::Create("root", nullptr, false);
    app_ = object_->Add<App>();
    app_->startSceneName = "start";
  }

  void Launch() {
    object_->SetActive(true);
    ASSERT_EQ(App::Launch(*object_), app_);
  }
  // Seconds of game time until a scene opens.
  double SecondsUntilScene() {
    const double start = engine::Time::Now();
    // The limit of 200 frames of 0.1 seconds ends the wait after 20 seconds of game time if no
    // scene opens.
    for (int i = 0; i < 200 && SceneManager::Current().empty(); ++i) MainLoop::RunFrame(0.1f);
    return engine::Time::Now() - start;
  }

  SceneObject* object_;
  App* app_;
  Story log_;

 private:
  int hook_;
};

TEST_F(AppTest, SystemsArePreparedOneAfterAnother) {
  object_->Add<QuickSystem>();
  SlowSystem* slow = object_->Add<SlowSystem>();
  slow->frames = 5;
  SceneObject::Create("below", object_)->Add<QuickSystem>();
  Launch();
  EXPECT_EQ(app_->GetSystem("SlowSystem"), slow);
  EXPECT_EQ(app_->GetSystem("DataSystem"), nullptr);
  EXPECT_FALSE(App::Started());

  MainLoop::RunFrames(10);
  EXPECT_TRUE(App::Started());
  // Systems come in the order they were added to the root, then those on objects below it. The
  // five frames of SlowSystem hold back the second QuickSystem, so its line comes last.
  EXPECT_EQ(log_, (Story{"app inited.", "QuickSystem prepare ok", "SlowSystem prepare ok",
                         "QuickSystem prepare ok", "app started."}));
  EXPECT_EQ(SceneManager::Current(), "start");
  EXPECT_TRUE(object_->IsAlive()) << "the root survives the scene";
}

TEST_F(AppTest, TheStartSceneWaitsForTheDelayAndForThePreparation) {
  // The later of the two moments decides. With a delay of 3, ten frames take only 1 second and the
  // scene opens at 3; fifty frames take 5 seconds, so it opens at 5. Without a delay the 1 second
  // of preparation remains.
  struct {
    float delay;
    int frames;  // of 0.1 seconds
    double opens;
  } const cases[] = {{3, 10, 3}, {3, 50, 5}, {0, 10, 1}};
  for (const auto& [delay, frames, opens] : cases) {
    Reset();
    app_->waitStartSec = delay;
    object_->Add<SlowSystem>()->frames = frames;
    Launch();
    EXPECT_NEAR(SecondsUntilScene(), opens, 0.25) << delay << " " << frames;
  }
}

TEST_F(AppTest, AnUpdateSceneComesFirstAndDecidesWhenToGoOn) {
  app_->updateSceneName = "update";
  Launch();
  EXPECT_EQ(SceneManager::Current(), "update");
  MainLoop::RunFrames(5);
  EXPECT_TRUE(App::Started());
  EXPECT_EQ(SceneManager::Current(), "update");
  // Preparation alone doesn't leave the update scene, as the check above shows; this call opens
  // the start scene, at once and without another frame.
  App::AddStartSceneCount();
  EXPECT_EQ(SceneManager::Current(), "start");
}

TEST_F(AppTest, ADeveloperMayOpenScenesAlone) {
  app_->testOpenScene = true;
  Launch();
  MainLoop::RunFrames(5);
  EXPECT_TRUE(App::Started());
  EXPECT_EQ(SceneManager::Current(), "");
}

TEST_F(AppTest, AFailedSystemStopsTheStartAndSaysWhy) {
  object_->Add<SlowSystem>()->fails = true;
  object_->Add<QuickSystem>();
  Launch();
  MainLoop::RunFrames(5);
  EXPECT_FALSE(App::Started());
  // The QuickSystem behind the failed one isn't prepared any more, so no "prepare ok" line
  // follows.
  EXPECT_EQ(log_, Story{"app inited."});
  EXPECT_NE(SceneObject::FindInScene("StartFault"), nullptr);
}

TEST_F(AppTest, WhatPrepareThrowsIsOnTheScreen) {
  object_->Add<BrokenSystem>();
  Launch();
  MainLoop::RunFrames(5);
  EXPECT_TRUE(App::StartFailed());
  const SceneObject* screen = SceneObject::FindInScene("StartFault");
  ASSERT_NE(screen, nullptr);
  EXPECT_NE(screen->GetBelow<engine::Label>()->Text().find("the bell has no rope"),
            std::string::npos);
}

// The settings are read while the root is made, before the start that fails for them.
TEST_F(AppTest, TheReasonOfAFailureMayLieBeforeTheStart) {
  // Has to live before the error is logged, since the screen must end with that line although the
  // exception of BrokenSystem comes later.
  const FirstError launch;
  Log::Error("the settings are no object");
  object_->Add<BrokenSystem>();
  Launch();
  MainLoop::RunFrames(5);
  const SceneObject* screen = SceneObject::FindInScene("StartFault");
  ASSERT_NE(screen, nullptr);
  EXPECT_TRUE(screen->GetBelow<engine::Label>()->Text().ends_with("the settings are no object"));
}

TEST_F(AppTest, LateSystemsArePreparedAtOnceAndLeaveUnprepared) {
  Launch();
  MainLoop::RunFrames(3);
  SlowSystem* late = app_->AddSystem<SlowSystem>("late");
  // With frames at 0 Prepare never waits, so the system is ready when AddSystem returns, without
  // another frame.
  EXPECT_TRUE(late->Prepared());
  app_->RemoveSystem(*late);
  EXPECT_EQ(story, (Story{"prepare late", "unprepare late"}));
  EXPECT_EQ(app_->GetSystem("late"), nullptr);
  EXPECT_EQ(object_->Get<SlowSystem>(), nullptr);
}

TEST_F(AppTest, FramesBecomeEvents) {
  int frames = 0;
  // The handler holds a local by reference and stays on the bus until the fixture's destructor
  // clears it.
  AppUtil::OnEvent("update", EventCallback([&frames](const Args&) { ++frames; }));
  Launch();
  MainLoop::RunFrames(3);
  EXPECT_EQ(frames, 3);
}

TEST_F(AppTest, AChangeToThePendingSceneIsRefused) {
  Launch();
  MainLoop::RunFrames(3);
  // No frame runs before the next change, so this one is still pending and the second request for
  // the same scene is refused with a log line.
  app_->StartTask(App::ChangeSceneAsync("other"));
  std::string refusal;
  const int hook = Log::AddHook([&](const engine::LogLine& line) { refusal = line.text; });
  App::ChangeScene("other");
  Log::RemoveHook(hook);
  EXPECT_EQ(refusal, "the scene [other] has been changed before.");
  MainLoop::RunFrames(10);
  EXPECT_EQ(SceneManager::Current(), "other");

  // A task that ends on its way leaves nothing pending.
  Task<> stopped = app_->StartTask(App::ChangeSceneAsync("start"));
  stopped.Stop();
  // This would be refused like the one above if the stopped task still held the name.
  App::ChangeScene("start");
  EXPECT_EQ(SceneManager::Current(), "start");
}

TEST_F(AppTest, TheLoadingSceneHandsOver) {
  // Takes the place of the empty loading scene from Reset. The progressbar attribute names the
  // image that shows the progress.
  SceneManager::AddScene("loading",
                         Template::Read("<LoadingScene name=\"loading\" progressbar=\"bar\">"
                                        "<Image name=\"bar\"/></LoadingScene>",
                                        "loading"));
  Launch();
  MainLoop::RunFrames(3);
  App::ChangeScene("other", true);
  EXPECT_EQ(SceneManager::Current(), "loading");
  // Held by a Ref, so that the last fill amount can be read after the loading scene has given way
  // to "other".
  const Ref<engine::Image> bar = SceneManager::Find<engine::Image>();
  ASSERT_TRUE(bar);
  for (int i = 0; i < 100 && SceneManager::Current() == "loading"; ++i) MainLoop::RunFrame();
  EXPECT_EQ(SceneManager::Current(), "other");
  EXPECT_EQ(bar->FillAmount(), 1);
}

TEST_F(AppTest, ASwitchShowsThePublishedLayout) {
  for (const bool enabled : {true, false}) {
    // The objects begin in the debug layout: an enabled switch must turn both round, a disabled
    // one must leave them. The scene stays inactive until the switch has its lists.
    SceneObject* scene = SceneObject::Create("scene", nullptr, false);
    SceneObject* debug = SceneObject::Create("debug", scene);
    SceneObject* published = SceneObject::Create("published", scene, false);
    PublishCtrl* ctrl = scene->Add<PublishCtrl>();
    ctrl->debugShowObjects = {debug};
    ctrl->publishShowObjects = {published};
    ctrl->SetEnabled(enabled);
    scene->SetActive(true);
    EXPECT_EQ(debug->IsActive(), !enabled);
    EXPECT_EQ(published->IsActive(), enabled);
  }
}

}  // namespace
