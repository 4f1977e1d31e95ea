/*
 * Here whole frames are run by hand with RunFrame, or by the loop itself with Run, and the tests
 * check what happened in which order and how often. Scripts, tasks and steps write to the shared
 * story, which a test clears once its set-up is done. Steps added to the main loop are never
 * removed here, so their callbacks rest on static variables that outlive the test. The scene tests
 * open small templates, at once or over several frames, and look at what survives.
 */
#include "engine/scene/main_loop.h"

#include <thread>

#include "engine/core/main_queue.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/render/window.h"
#include "engine/scene/template.h"
#include "tests/engine/scene/test_scene.h"

namespace engine {
namespace {

class Frames : public SceneTest {};

void Note(const char* what) { story.push_back(what); }

// The number before each word is the place in the frame where it is expected, so a story in the
// right order reads as rising numbers.
class Noter : public Script {
 public:
  void Called() { Note("6 call"); }

 protected:
  void OnStarted() override { Note("5 started"); }
  void OnFixedStep() override { Note("2 fixed step"); }
  void OnFrame() override { Note("5 frame"); }
  void OnAfterFrame() override { Note("8 after frame"); }
  void OnDestroyed() override { Note("12 destroyed"); }
};
const auto noterType = Register<Noter, Script>("TestNoter").Methods<&Noter::Called>();

Task<> NoteEndOfFrame() {
  co_await NextFrame();
  Note("6 task");
  co_await EndOfFrame();
  Note("11 task");
}

TEST_F(Frames, EverythingHasItsPlaceInTheFrame) {
  Noter* noter = SceneObject::Create("it")->Add<Noter>();
  // The first frame gets OnStarted over with; the story is cleared before the frame that counts.
  MainLoop::RunFrame(0);
  // The steps stay in the loop after this test, so they must fall silent through a variable that
  // still exists then.
  static bool listening = false;
  listening = true;
  const auto add = [](MainLoop::Step step, const char* what) {
    MainLoop::Add(step, [what] {
      if (listening) Note(what);
    });
  };
  add(MainLoop::Step::Input, "1 input");
  add(MainLoop::Step::Pointer, "4 pointer");
  add(MainLoop::Step::Layout, "9 layout");
  add(MainLoop::Step::Draw, "10 drawing");
  story.clear();
  MainQueue::Post([] { Note("3 posted"); });
  // With a delay of 0 the call still comes in the next frame, after OnFrame.
  noter->CallLater("Called", 0);
  noter->StartTask(NoteEndOfFrame());
  Tween::Start(Count(0, 1, 0, [noter](float) {
    Note("7 tween");
    // The object is destroyed in the middle of the frame, but its script is told only at the end.
    // Until then it is silent: neither "8 after frame" nor the task's "11 task" turns up in the
    // story.
    noter->Owner()->Destroy();
  }));
  MainLoop::RunFrame(0.02f);
  EXPECT_EQ(story, (Story{"1 input", "2 fixed step", "3 posted", "4 pointer", "5 frame", "6 call",
                          "6 task", "7 tween", "9 layout", "10 drawing", "12 destroyed"}));
  listening = false;
}

TEST_F(Frames, ThePictureIsDrawnAgainOnlyWhenItChanged) {
  // Static, because the step that counts stays in the loop after the test.
  static int drawn = 0;
  MainLoop::Add(MainLoop::Step::Draw, [] { ++drawn; });
  SceneObject* object = SceneObject::Create("it");
  MainLoop::RunFrame();
  drawn = 0;
  MainLoop::RunFrames(3);
  EXPECT_EQ(drawn, 0);
  // One change asks for one drawing: the first of the three frames paints, the other two find
  // nothing new.
  object->SetLocalPosition({1, 0, 0});
  MainLoop::RunFrames(3);
  EXPECT_EQ(drawn, 1);
}

TEST_F(Frames, TimeScaleZeroStopsGameTimeOnly) {
  struct Watcher : Script {
    int frames = 0, steps = 0;
    void OnFrame() override { ++frames; }
    void OnFixedStep() override { ++steps; }
  };
  const Watcher* watcher = SceneObject::Create("it")->Add<Watcher>();
  MainLoop::RunFrame(0);
  Time::SetScale(0);
  // Three frames of 0.04 make 0.12 seconds, which is six fixed steps of 0.02 even while game time
  // stands still. The fourth frame in the count is the one before.
  MainLoop::RunFrames(3, 0.04f);
  EXPECT_EQ(Time::Delta(), 0);
  EXPECT_EQ(watcher->frames, 4);
  EXPECT_EQ(watcher->steps, 6);
}

TEST_F(Frames, TheWindowPausesTheScriptsAndEndsTheProgram) {
  struct Listener : Teller {
    void OnPaused(bool paused) override { Tell(paused ? "paused" : "resumed"); }
    void OnFocused(bool focused) override { Tell(focused ? "focused" : "unfocused"); }
    void OnQuitting() override { Tell("quitting"); }
  };
  SceneObject* a = SceneObject::Create("a");
  a->Add<Listener>();
  SceneObject::Create("b")->Add<Listener>();
  MainLoop::RunFrame();
  // An inactive object still hears of the window and of quitting. Its own "disabled" falls before
  // the story is cleared and doesn't come again at its end, unlike that of b.
  a->SetActive(false);
  story.clear();
  // The window is hidden twice, but the scripts are told only once that they are paused.
  for (const auto kind : {InputEvent::Kind::Unfocused, InputEvent::Kind::Hidden,
                          InputEvent::Kind::Hidden, InputEvent::Kind::Shown}) {
    Window::Inject({.kind = kind});
  }
  MainLoop::RunFrame();
  EXPECT_EQ(story, (Story{"a unfocused", "b unfocused", "a paused", "b paused", "a resumed",
                          "b resumed"}));
  story.clear();
  SceneManager::TellQuitting();
  SceneManager::Clear();
  EXPECT_EQ(story, (Story{"a quitting", "b quitting", "b disabled", "b destroyed", "a destroyed"}));
}

// ---- scenes ----

class Scenes : public SceneTest {
 protected:
  Scenes() {
    // The % becomes the name of the scene, and TestNoter is the name under which Noter is
    // registered, so each scene holds exactly one.
    const char* xml = "<Scene name='%'><Object name='a'/><TestNoter name='b'/></Scene>";
    for (const std::string name : {"first", "second"}) {
      SceneManager::AddScene(name, Template::Read(text::Replace(xml, "%", name), name));
    }
  }
};

TEST_F(Scenes, OnlyKeptObjectsSurviveAChangeOfScene) {
  EXPECT_TRUE(SceneManager::Open("first"));
  SceneObject::Create("kept")->KeepAcrossScenes();
  SceneObject* loose = SceneObject::Create("loose");
  // The weak handle can be asked after the object is gone, which the plain pointer can't.
  const Weak<SceneObject> looseHandle(loose);
  MainLoop::RunFrame();
  story.clear();

  EXPECT_TRUE(SceneManager::Open("second"));
  EXPECT_EQ(SceneManager::Current(), "second");
  EXPECT_EQ(story, (Story{"12 destroyed"}));  // the old scene ends before the new one begins
  EXPECT_EQ(SceneManager::FindAll<Noter>().size(), 1u);
  EXPECT_FALSE(looseHandle);
  EXPECT_TRUE(SceneObject::FindInScene("kept"));

  // A scene that doesn't exist must leave the open one as it was, with its objects.
  EXPECT_FALSE(SceneManager::Open("no such scene"));
  EXPECT_EQ(SceneManager::Current(), "second");
  EXPECT_TRUE(SceneManager::Find<Noter>());
}

TEST_F(Scenes, ASceneLoadsOverFramesAndWaitsToBeShown) {
  SceneManager::Open("first");
  const Ref<SceneLoad> load = SceneManager::OpenOverFrames("second");
  // While activation is held, loading goes up to 0.9 and waits there, and the old scene stays the
  // current one. Once it is let go, a single frame is enough to change over.
  load->HoldActivation(true);
  float last = 0;
  for (int i = 0; i < 10; ++i) {
    MainLoop::RunFrame(0.02f);
    // Progress may stand still but never goes back.
    EXPECT_GE(load->Progress(), last);
    last = load->Progress();
  }
  EXPECT_FLOAT_EQ(load->Progress(), 0.9f);
  EXPECT_EQ(SceneManager::Current(), "first");
  EXPECT_EQ(SceneManager::FindAll<Noter>().size(), 1u);

  load->HoldActivation(false);
  MainLoop::RunFrame(0.02f);
  EXPECT_TRUE(load->IsDone());
  EXPECT_EQ(load->Progress(), 1);
  EXPECT_EQ(SceneManager::Current(), "second");
  EXPECT_EQ(SceneManager::Root().ChildCount(), 1);

  const Ref<SceneLoad> missing = SceneManager::OpenOverFrames("no such scene");
  MainLoop::RunFrame(0.02f);
  EXPECT_TRUE(missing->IsDone() && missing->Failed());
}

Task<> WaitLong() { co_await Seconds(60); }

TEST_F(Frames, AnIdleLoopSleepsUntilSomethingHappens) {
  Window::Open({.width = 64, .height = 36, .offscreen = true});
  Script* patient = SceneObject::Create("patient")->Add<Script>();
  // A task and a call that are due in a minute must not keep the loop awake.
  patient->StartTask(WaitLong());
  patient->CallLater("RemoveScript", 60);
  MainLoop::RunFrames(2);
  std::thread poster([] {
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    // The post comes from another thread and must wake the sleeping loop; Quit itself then runs in
    // the loop.
    MainQueue::Post([] { MainLoop::Quit(); });
  });
  const int64_t before = Time::Frame();
  const double start = Time::Real();
  MainLoop::Run();
  EXPECT_GE(Time::Real() - start, 0.29);
  EXPECT_LE(Time::Real() - start, 2);
  // A loop that didn't sleep would run many more frames in the 0.3 seconds.
  EXPECT_LE(Time::Frame() - before, 5);
  // A thread that is still joinable when its object is destroyed ends the program.
  poster.join();
  Window::Close();
}

// Wants every frame for a second, and may draw in each.
class Runner : public Script {
 public:
  bool draws = false;
  int frames = 0;
  double seconds = 0;
  void OnFrame() override {
    ++frames;
    seconds += Time::Delta();
    if (draws) MainLoop::Redraw();
    // Real time decides the end, so a run takes about a second whatever the number of frames.
    if (Time::Real() - start_ > 1) MainLoop::Quit();
  }

 private:
  const double start_ = Time::Real();
};

TEST_F(Frames, WhatMovesGetsAllFramesAndWhatWaitsGetsItsTime) {
  Window::Open({.width = 64, .height = 36, .offscreen = true});
  for (const bool draws : {true, false}) {
    Runner* runner = SceneObject::Create("runner")->Add<Runner>();
    runner->draws = draws;
    MainLoop::Run();
    // A limit of 14 parts the two rates: a script that draws gets about 30 frames in the second,
    // one that only waits about 10.
    EXPECT_EQ(runner->frames > 14, draws) << runner->frames;  // of 30, and of 10
    // Fewer frames must be longer ones: ten of 0.1 seconds still add up to about one second of
    // game time.
    EXPECT_GT(runner->seconds, 0.8);
    // Otherwise the first runner would still be there in the second round and end it at once,
    // since its second is long over.
    runner->Owner()->Destroy();
  }
  Window::Close();
}

}  // namespace
}  // namespace engine
