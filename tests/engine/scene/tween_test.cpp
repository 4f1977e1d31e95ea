/*
 * Checks tweens, which change a value over the seconds passed to RunFrame, and the Animator, which
 * plays named states on an object. A test starts a tween, runs frames of chosen lengths and
 * compares the value with the point it should have reached. The fixture's end callback counts
 * completions, which tells a tween that ran out from one that was stopped or lost its object.
 * IsIdle then shows that nothing is left running.
 */
#include "engine/scene/tween.h"

#include "engine/scene/animation.h"
#include "tests/engine/scene/test_scene.h"

namespace engine {
namespace {

class Tweens : public SceneTest {
 protected:
  SceneObject* object = SceneObject::Create("it");
  int ends = 0;
  VoidCallback end = [this] { ++ends; };
};

TEST_F(Tweens, AChangeStartsAtThePresentValueAndEndsInALaterFrame) {
  object->SetLocalPosition({10, 0, 7});
  // A two-dimensional target leaves z alone, so the 7 survives.
  Tween::Start(MoveTo(object, Vec2{20, 0}, 1).Then(end));
  MainLoop::RunFrame(0.5f);
  EXPECT_FLOAT_EQ(object->LocalPosition().x, 15);
  // Together 1.1 seconds, past the end: the value must land on the target exactly and not
  // overshoot.
  MainLoop::RunFrame(0.6f);
  EXPECT_EQ(object->LocalPosition(), (Vec3{20, 0, 7}));
  EXPECT_EQ(ends, 1);

  // Takes no time, yet the callback waits for the next frame instead of running inside Start.
  Tween::Start(Call(end));
  EXPECT_EQ(ends, 1);
  MainLoop::RunFrame();
  EXPECT_EQ(ends, 2);
  EXPECT_TRUE(Tween::IsIdle());
}

TEST_F(Tweens, ALaterChangeOfTheSamePropertyWinsAndOthersGoOn) {
  Tween::Start(Together({MoveToX(object, 100, 1), MoveToY(object, 100, 1)}).Then(end));
  Tween::Start(ScaleTo(object, 3, 1).Then(end));
  MainLoop::RunFrame(0.5f);
  // Takes x over at 50 and brings it to 0, while the older tween keeps moving y to 100.
  Tween::Start(MoveToX(object, 0, 0.5f));
  MainLoop::RunFrame(0.5f);
  EXPECT_EQ(object->LocalPosition(), (Vec3{0, 100, 0}));
  EXPECT_EQ(object->LocalScale().x, 3);
  // Losing x to another tween doesn't keep the group from completing: it counts once and the
  // scaling once.
  EXPECT_EQ(ends, 2);
}

TEST_F(Tweens, SequencesKeepTheTimeExactly) {
  std::vector<float> counted;
  Tween::Start(
      InSequence({MoveToX(object, 10, 0.3f), Hold(0.3f), Call(end), MoveToX(object, 0, 0.4f),
                  Count(1, 2, 0, [&](float value) { counted.push_back(value); })}));
  MainLoop::RunFrame(0.5f);
  EXPECT_EQ(object->LocalPosition().x, 10);
  EXPECT_EQ(ends, 0);
  MainLoop::RunFrame(0.3f);  // 0.8 s: half of the way back
  EXPECT_EQ(ends, 1);
  EXPECT_NEAR(object->LocalPosition().x, 5, 1e-4);
  MainLoop::RunFrame(0.3f);
  // A count without duration reports its final value once and skips the start.
  EXPECT_EQ(counted, std::vector<float>{2});
  EXPECT_TRUE(Tween::IsIdle());
}

TEST_F(Tweens, LoopsRunUntilTheyAreStoppedByTheirId) {
  Tween::Start(InSequence({ScaleTo(object, 2, 0.5f), ScaleTo(object, 1, 0.5f)})
                   .Forever()
                   .Named("pulse")
                   .Then(end));
  MainLoop::RunFrames(5, 0.5f);
  // Five half seconds go up, down, up, down, up. Stopping then leaves the scale at 2 and doesn't
  // call end.
  EXPECT_EQ(object->LocalScale().x, 2);
  EXPECT_TRUE(Tween::IsAnyRunning("pulse"));
  Tween::StopAll("pulse");
  MainLoop::RunFrames(2, 0.5f);
  EXPECT_EQ(object->LocalScale().x, 2);
  EXPECT_EQ(ends, 0);
  EXPECT_TRUE(Tween::IsIdle());

  Tween::Start(InSequence({}).Forever());  // takes no time, but doesn't hang
  Tween::Start(MoveToX(object, 10, 0.1f).Times(3).Then(end));
  MainLoop::RunFrame(0.25f);
  // After 0.25 seconds the third round is half done. Rounds start again from 0, not from the 10
  // that the last one reached.
  EXPECT_NEAR(object->LocalPosition().x, 5, 1e-4);
  MainLoop::RunFrame(0.1f);
  EXPECT_EQ(ends, 1);
}

TEST_F(Tweens, PauseStopsThoseOnGameTime) {
  Time::SetScale(0);
  Tween::Start(MoveToX(object, 10, 1));
  Tween::Start(MoveToY(object, 10, 1).InRealTime());
  MainLoop::RunFrames(2, 0.5f);
  // With game time at a standstill, just the tween in real time moves.
  EXPECT_EQ(object->LocalPosition(), (Vec3{0, 10, 0}));
}

TEST_F(Tweens, DeathAndStoppingCallNobody) {
  SceneObject* other = SceneObject::Create("other");
  const Script* script = other->Add<Script>();
  Tween::Start(MoveToX(object, 10, 1).Then(end));
  // After its hold this takes x from the tween above, which must then end without its callback.
  Tween::Start(InSequence({Hold(0.1f), MoveToX(object, 10, 1)}).Then(end));
  Tween::Start(InSequence({MoveToY(object, 10, 0.1f), Hold(1), Call(end)}));
  float number = 0;
  // Bound to a script instead of an object. The cast is needed because the pointer is const and
  // the owner is passed as non-const.
  Tween::Start(ChangeTo(
                   const_cast<Script*>(script), "number", [&] { return number; },
                   [&](float value) { number = value; }, 10, 1)
                   .Then(end));
  MainLoop::RunFrame(0.5f);
  EXPECT_EQ(number, 5);
  object->Destroy();
  // Stopping by object includes tweens bound to its scripts, so number stays at 5.
  Tween::StopAll(*other);
  MainLoop::RunFrames(3, 0.5f);
  EXPECT_EQ(number, 5);
  EXPECT_EQ(ends, 0);
  EXPECT_TRUE(Tween::IsIdle());
}

TEST_F(Tweens, ACallbackCanStopItsOwnTween) {
  // The callback removes the tween that is running it. Although it was the last step, the stop
  // counts and end isn't called.
  Tween::Start(InSequence({Call([] { Tween::StopAll("it"); })}).Named("it").Then(end));
  MainLoop::RunFrames(2);
  EXPECT_EQ(ends, 0);
  EXPECT_TRUE(Tween::IsIdle());
}

// ---- animations ----

class Animations : public SceneTest {};

TEST_F(Animations, StatesArePlayedByNameAndThroughParameters) {
  Animation::Add(
      "test",
      {{{"open",
         {.seconds = 1, .tracks = {{.property = "scale", .from = 0.8f, .ease = Ease::Linear}}}},
        {"slide", {.seconds = 0.5f, .when = "out", .tracks = {{.property = "x", .to = 40}}}},
        {"back",
         {.seconds = 0.5f, .when = "!out", .tracks = {{.property = "rotation", .to = 90}}}}}});
  SceneObject* object = SceneObject::Create("window");
  object->SetLocalPosition({5, 0, 0});
  Animator* animator = object->Add<Animator>();
  EXPECT_TRUE(animator->IsFinished());
  EXPECT_FALSE(animator->HasState("slide"));
  animator->SetAnimationName("test");
  ASSERT_TRUE(animator->HasState("open"));

  Time::SetScale(0);  // windows open while the game is paused
  animator->Play("open");
  // Play applies the start value at once, before a frame runs, so the window never shows at full
  // size first.
  EXPECT_FLOAT_EQ(object->LocalScale().x, 0.8f);
  MainLoop::RunFrame(0.5f);
  EXPECT_FLOAT_EQ(object->LocalScale().x, 0.9f);
  EXPECT_FLOAT_EQ(animator->NormalizedTime(), 0.5f);
  MainLoop::RunFrame(0.5f);
  EXPECT_EQ(object->LocalScale().x, 1);
  // Once finished, the time reads more than 1, not exactly 1.
  EXPECT_GT(animator->NormalizedTime(), 1);
  EXPECT_EQ(animator->State(), "open");

  animator->SetBool("out", true);
  MainLoop::RunFrame(0.5f);
  // The track's 40 is added to the 5 where the object stood.
  EXPECT_EQ(object->LocalPosition().x, 45);
  animator->SetBool("out", false);
  // The parameter switches the state within the call, without waiting for a frame.
  EXPECT_EQ(animator->State(), "back");
  // An unknown name ends the state that was playing.
  animator->Play("no such state");
  EXPECT_TRUE(animator->IsFinished());
  EXPECT_TRUE(Animator::IsIdle());
}

TEST_F(Animations, DeactivatingEndsAnAnimationWhereItWouldHaveEnded) {
  Animation::Add("test",
                 {{{"open", {.seconds = 1, .tracks = {{.property = "scale", .from = 0.8f}}}}}});
  SceneObject* object = SceneObject::Create("window");
  Animator* animator = object->Add<Animator>();
  animator->SetAnimationName("test");
  animator->Play("open");
  object->SetActive(false);
  EXPECT_TRUE(animator->IsFinished());
  // The scale must not stay near 0.8, or the window would be too small when shown again.
  EXPECT_EQ(object->LocalScale().x, 1);
}

}  // namespace
}  // namespace engine
