/*
 * Checks the life of scene objects and their scripts: the order of hooks, activation, destruction,
 * searches, sibling order, parents, copies and calls by name. Most hook tests add Teller scripts,
 * change the tree, run frames and compare the shared story with the expected lines. Creation and
 * enabling happen inside the call that activates an object, while the start hook and the end of
 * destroyed objects wait for a frame. Lamp and Clock are registered during static initialisation,
 * so that copying and timed calls can reach their members by the time a test runs.
 */
#include "engine/scene/scene_object.h"

#include "engine/core/register.h"
#include "tests/engine/scene/test_scene.h"

namespace engine {
namespace {

class Scene : public SceneTest {};

TEST_F(Scene, AWholeSubtreeExistsBeforeItsFirstScriptIsCreated) {
  struct Looker : Teller {
    // Runs once for each of the three scripts. Find has to give the one on top, and the path below
    // it must already be complete.
    void OnCreated() override {
      Teller::OnCreated();
      EXPECT_TRUE(SceneManager::Find<Looker>()->Owner()->FindPath("child/grandchild"));
    }
  };
  SceneObject* top = SceneObject::Create("top", nullptr, false);
  SceneObject* child = SceneObject::Create("child", top);
  SceneObject* grandchild = SceneObject::Create("grandchild", child);
  // Added from the bottom up, so the order in the story can't come from the order of adding.
  grandchild->Add<Looker>();
  child->Add<Looker>();
  top->Add<Looker>();
  EXPECT_TRUE(story.empty());

  top->SetActive(true);
  // Two passes over the tree, parents first: the whole subtree is created before its first script
  // is enabled.
  EXPECT_EQ(story, (Story{"top created", "child created", "grandchild created", "top enabled",
                          "child enabled", "grandchild enabled"}));

  story.clear();
  MainLoop::RunFrames(2);
  // Two frames ran, but a script starts once.
  EXPECT_EQ(story, (Story{"top started", "child started", "grandchild started"}));
}

TEST_F(Scene, HooksFollowTheEffectiveState) {
  SceneObject* top = SceneObject::Create("top");
  SceneObject* child = SceneObject::Create("child", top, false);
  child->Add<Teller>();
  EXPECT_TRUE(story.empty());  // inactive objects wait for their first activation

  child->SetActive(true);
  top->SetActive(false);
  child->SetActive(false);  // changes nothing that counts
  top->SetActive(true);
  child->SetActive(true);
  child->Get<Teller>()->SetEnabled(false);
  // Creation happens once, at the first activation. Switching top on at the end brings nothing,
  // because child was itself switched off meanwhile; its own activation then gives the second
  // "enabled".
  EXPECT_EQ(story, (Story{"child created", "child enabled", "child disabled", "child enabled",
                          "child disabled"}));
}

TEST_F(Scene, AHookMayChangeTheTreeThatIsBeingActivated) {
  struct Closer : Teller {
    // Doesn't call Teller's hook, so "top created" is missing from the story. The child is
    // switched off before its turn comes and gets neither of its hooks.
    void OnCreated() override { Owner()->Child(0)->SetActive(false); }
  };
  SceneObject* top = SceneObject::Create("top", nullptr, false);
  top->Add<Closer>();
  SceneObject::Create("child", top)->Add<Teller>();
  top->SetActive(true);
  EXPECT_EQ(story, (Story{"top enabled"}));
}

TEST_F(Scene, DestroyedObjectsAreGoneAtOnceButEndWithTheFrame) {
  struct Walker : Teller {
    void OnDestroyed() override {
      Teller::OnDestroyed();
      // Two are the Walker itself and the child's Teller, which is inactive by then.
      EXPECT_EQ(Owner()->GetAll<Teller>(true).size(), 2u);  // the subtree can still be walked
    }
  };
  SceneObject* top = SceneObject::Create("top");
  top->Add<Walker>();
  SceneObject* child = SceneObject::Create("child", top);
  child->Add<Teller>();
  SceneObject::Create("never active", top, false)->Add<Script>();
  MainLoop::RunFrame();
  // Gets "child disabled" over with before the story is cleared, so destruction mustn't tell it a
  // second time.
  child->SetActive(false);
  story.clear();

  const Weak<SceneObject> handle(child);
  const Weak<Script> script(child->Get<Teller>());
  top->Destroy();
  // Weak handles empty as soon as Destroy is called on the parent, for the child and its script
  // too. The hooks haven't run yet at this point.
  EXPECT_FALSE(handle);
  EXPECT_FALSE(script);
  EXPECT_FALSE(SceneObject::FindInScene("top"));
  EXPECT_EQ(child->Name(), "child");  // the memory is there until the frame ends
  EXPECT_TRUE(story.empty());

  MainLoop::RunFrames(2);
  EXPECT_EQ(story, (Story{"top disabled", "top destroyed", "child destroyed"}));
}

TEST_F(Scene, ScriptsCanBeRemovedWhileTheyRun) {
  struct Quitter : Teller {
    void OnFrame() override {
      // The script has to stay usable until its hook returns, as the next line still reads its
      // owner's name. It is disabled and destroyed after that, so the later frames tell nothing.
      RemoveScript();
      Tell("still here");
    }
  };
  SceneObject* object = SceneObject::Create("it");
  object->Add<Quitter>();
  MainLoop::RunFrames(3);
  EXPECT_EQ(story, (Story{"it created", "it enabled", "it started", "it still here", "it disabled",
                          "it destroyed"}));
  EXPECT_FALSE(object->Get<Quitter>());
}

TEST_F(Scene, AFaultyHookEndsAlone) {
  struct Faulty : Teller {
    void OnFrame() override { throw std::runtime_error("broken"); }
  };
  struct Counter : Script {
    int frames = 0;
    void OnFrame() override { ++frames; }
  };
  SceneObject::Create("faulty")->Add<Faulty>();
  const Counter* counter = SceneObject::Create("counter")->Add<Counter>();
  MainLoop::RunFrames(2);
  EXPECT_EQ(counter->frames, 2);
  // One error per frame: a script that throws isn't switched off, and the counter made after it
  // still gets both frames.
  ASSERT_EQ(errors.size(), 2u);
  EXPECT_NE(errors[0].find("OnFrame of faulty"), std::string::npos) << errors[0];
}

TEST_F(Scene, SearchesGoDepthFirstByPresentNames) {
  SceneObject* top = SceneObject::Create("top");
  SceneObject* a = SceneObject::Create("a", top);
  // Inactive, which hides it from FindInScene but not from FindChild or FindPath.
  SceneObject* deep = SceneObject::Create("x", a, false);
  SceneObject* shallow = SceneObject::Create("x", top);

  EXPECT_EQ(top->FindChild("x"), shallow);
  // The deep search enters a before it looks at the next sibling, so a/x comes ahead of top's own
  // x.
  EXPECT_EQ(top->FindChild("x", true), deep);
  EXPECT_EQ(top->FindPath("a/x"), deep);
  EXPECT_EQ(SceneObject::FindInScene("x"), shallow);  // active ones only
  EXPECT_EQ(deep->Path(), "top/a/x");

  // Searches must follow a new name at once, so an index kept by name would have to be updated
  // here.
  deep->SetName("y");
  EXPECT_EQ(top->FindChild("x", true), shallow);
  EXPECT_FALSE(top->FindPath("a/x"));
}

TEST_F(Scene, SiblingsAreOrderedAndMoved) {
  SceneObject* top = SceneObject::Create("top");
  for (const char* name : {"a", "b", "c", "d"}) SceneObject::Create(name, top);
  const auto names = [top] {
    std::string names;
    for (const SceneObject* child : top->Children()) names += child->Name();
    return names;
  };
  // The front is the end of the list: "abcd" becomes "bcda".
  top->Child(0)->MoveToFront();
  EXPECT_EQ(names(), "bcda");
  top->FindChild("d")->SetSiblingIndex(0);
  EXPECT_EQ(names(), "dbca");
  // The index counts without the moved child: "dbca" without d is "bca", and d put in at 2 gives
  // "bcda".
  top->FindChild("d")->SetSiblingIndex(2);
  EXPECT_EQ(names(), "bcda");
  // An index past the end is taken as the last place.
  top->FindChild("c")->SetSiblingIndex(99);
  EXPECT_EQ(names(), "bdac");
  top->FindChild("d")->Destroy();
  EXPECT_EQ(names(), "bac");
}

TEST_F(Scene, ReparentingCanKeepThePlaceInTheWorld) {
  SceneObject* turned = SceneObject::Create("turned");
  turned->SetLocalPosition({10, 0, 0});
  turned->SetRotation(90);
  turned->SetLocalScale({2, 2, 1});
  SceneObject* object = SceneObject::Create("object", turned);
  object->SetLocalPosition({1, 0, 5});
  // The parent's scale turns (1, 0) into (2, 0), its 90 degrees turn that into (0, 2), and its
  // position moves it to (10, 2).
  EXPECT_NEAR(object->WorldPosition().x, 10, 1e-4);
  EXPECT_NEAR(object->WorldPosition().y, 2, 1e-4);

  // With true the local values are recalculated. Directly under the root they equal the former
  // world values, including the parent's scale and rotation.
  object->SetParent(nullptr, true);
  EXPECT_NEAR(object->LocalPosition().x, 10, 1e-4);
  EXPECT_NEAR(object->LocalPosition().y, 2, 1e-4);
  EXPECT_EQ(object->LocalScale().x, 2);
  EXPECT_EQ(object->Rotation(), 90);

  // Without the flag the local values stay, so the object jumps in the world.
  object->SetParent(turned);  // keeps what it has
  EXPECT_NEAR(object->LocalPosition().x, 10, 1e-4);
  // Refused with one error; turned stays under the root, where objects created without a parent
  // live.
  turned->SetParent(object);  // would make a ring
  EXPECT_EQ(turned->Parent(), &SceneManager::Root());
  EXPECT_EQ(errors.size(), 1u);
}

// ---- copies ----

class Lamp : public Script {
 public:
  int light = 1;
  Weak<SceneObject> hook;
  Weak<Lamp> next;
  std::vector<Weak<Lamp>> all;
  std::string Label() const { return label_; }
  void SetLabel(std::string label) { label_ = std::move(label); }

 private:
  // Private, so a copy can get it only through the registered getter and setter.
  std::string label_;
};

const auto lampType = Register<Lamp, Script>("TestLamp")
                          .Fields<&Lamp::light, &Lamp::hook, &Lamp::next, &Lamp::all>()
                          .Property<&Lamp::Label, &Lamp::SetLabel>();

TEST_F(Scene, ReferencesWithinACopyPointIntoTheCopy) {
  SceneObject* outside = SceneObject::Create("outside");
  SceneObject* hall = SceneObject::Create("hall", nullptr, false);
  Lamp* first = SceneObject::Create("first", hall)->Add<Lamp>();
  Lamp* second = SceneObject::Create("second", hall)->Add<Lamp>();
  first->light = 7;
  first->SetLabel("red");
  // The two lamps point at each other and first also at itself, so references can't be settled in
  // one pass that copies and links as it goes.
  first->next = second;
  first->all = {first, second};
  second->hook = outside;
  second->next = first;

  SceneObject* copy = hall->Copy();
  EXPECT_FALSE(copy->IsActive());  // as the original
  Lamp* copiedFirst = copy->FindChild("first")->Get<Lamp>();
  Lamp* copiedSecond = copy->FindChild("second")->Get<Lamp>();
  EXPECT_EQ(copiedFirst->light, 7);
  EXPECT_EQ(copiedFirst->Label(), "red");
  EXPECT_EQ(copiedFirst->next.get(), copiedSecond);
  EXPECT_EQ(copiedFirst->all[1].get(), copiedSecond);
  EXPECT_EQ(copiedSecond->next.get(), copiedFirst);
  // A target outside the copied subtree is kept as it is.
  EXPECT_EQ(copiedSecond->hook.get(), outside);
}

// ---- timed calls ----

class Clock : public Script {
 public:
  int ticks = 0;
  void Tick() { ++ticks; }
  // Cancels by name, which takes the repeating call with it.
  void Stop() { CancelCalls("Tick"); }
};
// CallLater and CallRepeatedly look methods up by these registered names.
const auto clockType = Register<Clock, Script>("TestClock").Methods<&Clock::Tick, &Clock::Stop>();

TEST_F(Scene, TimedCallsRunByNameUntilCancelled) {
  SceneObject* object = SceneObject::Create("clock");
  Clock* clock = object->Add<Clock>();
  clock->CallLater("Tick", 1);
  clock->CallRepeatedly("Tick", 0.5f, 0.25f);
  MainLoop::RunFrames(4, 0.25f);  // after 1 second: 0.5, 0.75, 1 and the single one
  EXPECT_EQ(clock->ticks, 4);

  object->SetActive(false);  // doesn't cancel them
  MainLoop::RunFrame(0.25f);
  EXPECT_EQ(clock->ticks, 5);

  clock->CallLater("Stop", 0.25f);
  EXPECT_TRUE(clock->IsCallPending("Tick"));
  MainLoop::RunFrames(4, 0.25f);
  // Stop and the next Tick are both due at 1.5 seconds. Which of them runs first isn't fixed here,
  // so 5 and 6 are both accepted.
  EXPECT_LE(clock->ticks, 6);
  EXPECT_FALSE(clock->IsCallPending("Tick"));

  clock->CallLater("Typo", 1);
  // A name that isn't registered is reported when the call is asked for, not when it falls due.
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(Scene, TimedCallsStandStillWithGameTimeUnlessTheyAreInRealTime) {
  Clock* game = SceneObject::Create("game")->Add<Clock>();
  Clock* real = SceneObject::Create("real")->Add<Clock>();
  game->CallLater("Tick", 0.1f);
  real->CallLater("Tick", 0.1f, true);
  // A scale of 0 stops game time, while the call made with true goes on counting real seconds.
  Time::SetScale(0);
  MainLoop::RunFrames(3, 0.1f);
  EXPECT_EQ(game->ticks, 0);
  EXPECT_EQ(real->ticks, 1);
  Time::SetScale(1);
  MainLoop::RunFrame(0.1f);
  // The call wasn't lost during the pause: the first 0.1 seconds of game time complete it.
  EXPECT_EQ(game->ticks, 1);
}

TEST_F(Scene, ObjectsCanBeDestroyedLater) {
  const Weak<SceneObject> object(SceneObject::Create("brief"));
  object->Destroy(0.5f);
  MainLoop::RunFrame(0.4f);
  EXPECT_TRUE(object);
  // 0.4 and 0.1 seconds make up the full delay, so this frame must destroy the object.
  MainLoop::RunFrame(0.1f);
  EXPECT_FALSE(object);
}

}  // namespace
}  // namespace engine
