/*
 * Drags, taps and slides over scroll views, buttons and images, and compares what the window and
 * its view model were told. Both write to one story, which the fixture empties before each test.
 * Open shows the window and runs a frame before any finger goes down. Several cases also break a
 * gesture off halfway by hiding things under the finger, where the usual release does not come in
 * time to tidy up.
 */
#include "engine/core/register.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/lists/drag_ctrl.h"
#include "ui/framework/lists/scroll_rect_ctrl.h"
#include "ui/framework/lists/slide_ctrl.h"
#include "ui/framework/windows/screen_adapt.h"

namespace {

using engine::Vec2;
using Story = std::vector<std::string>;
Story story;

class VMPull : public ViewModelBase {
 public:
  void CmdMore(bool end) { story.push_back(end ? "end" : "start"); }
};
const auto pullType = engine::Register<VMPull, ViewModelBase>("VMPull").Methods<&VMPull::CmdMore>();

class GestureWindow : public UIWindow {
 public:
  void OnBtn() { story.push_back("click"); }
  void OnSlide(int direction) {
    story.push_back(std::string(ScreenAdapt::DirectionNames[direction]));
  }
  void OnDouble() { story.push_back("double"); }
  // The answer is given during the call: SetDropped with false sends the dragged object back, with
  // true it stays where it was dropped.
  void OnDropped(engine::SceneObject* object) {
    story.push_back("dropped " + object->Name());
    object->Get<DragCtrl>()->SetDropped(accepts);
  }
  bool accepts = false;
};
const auto windowType = engine::Register<GestureWindow, UIWindow>("GestureWindow")
                            .Methods<&GestureWindow::OnBtn, &GestureWindow::OnSlide,
                                     &GestureWindow::OnDouble, &GestureWindow::OnDropped>();

class GestureTest : public WindowTest {
 protected:
  GestureTest() { story.clear(); }
  GestureWindow& Open(const std::string& content) {
    AddWindow("UIGesture", "script='GestureWindow VMPull'", content);
    GestureWindow* window = dynamic_cast<GestureWindow*>(ui->Show("UIGesture"));
    Frames(1);
    return *window;
  }
  // The stop halfway gives the control two moves in one drag, so anything told per move instead of
  // per drag would appear twice.
  void Drag(Vec2 from, Vec2 to) {
    Press(from);
    Move((from + to) * 0.5f);
    Move(to);
    Release(to);
  }
};

TEST_F(GestureTest, PullingPastAnEndIsToldOnceADrag) {
  GestureWindow& window = Open(
      "<Scroll name='view' anchor='center' size='400 300' overBound='{CmdMore}'>"
      "<Column> <Group size='0 900'/> </Column> </Scroll>");
  ScrollRectCtrl& view = *window.Owner()->GetBelow<ScrollRectCtrl>();
  // The view opens at its start, so both moves of this drag pull past it and still tell only once.
  // The next drag may tell again.
  Drag({640, 400}, {640, 300});
  EXPECT_EQ(story, Story{"start"});
  Drag({640, 400}, {640, 300});
  EXPECT_EQ(story, (Story{"start", "start"}));
  story.clear();
  // Halfway down 900 units of content in a view of 300, twenty units reach neither end.
  view.SetNormalizedPosition({0, 0.5f});
  Drag({640, 400}, {640, 380});
  EXPECT_EQ(story, Story());
  view.SetNormalizedPosition({0, 0});
  Drag({640, 300}, {640, 400});
  EXPECT_EQ(story, Story{"end"});
  window.Close();
  Frames(1);
  EXPECT_EQ(faults, Story());
}

TEST_F(GestureTest, AButtonThatIsMovedIsNotClicked) {
  GestureWindow& window = Open(
      "<Button name='Btn' anchor='center' size='100 50' script='Framework.DragCtrl' "
      "soundId='0'/>");
  engine::Button& button = *window.Owner()->GetBelow<engine::Button>();
  Press({640, 360});
  Release({640, 360});
  EXPECT_EQ(story, Story{"click"});
  // This listener sits on the toolkit's own button, past the window's method. The button follows
  // the finger, so the release lands on it, and still neither of the two may hear a click.
  button.onClick.Add({[](const Args&) { story.push_back("toolkit click"); }});
  Drag({640, 360}, {700, 400});
  EXPECT_EQ(button.Owner()->GetRect()->WorldArea().Center(), (Vec2{700, 400}));
  EXPECT_EQ(story, Story{"click"});
  EXPECT_TRUE(button.IsInteractable());

  // Its window closes under the finger.
  Press({700, 400});
  Move({600, 300});
  // No release comes before this, so the button has to be usable again without one.
  button.Owner()->SetActive(false);
  button.Owner()->SetActive(true);
  EXPECT_TRUE(button.IsInteractable());
}

TEST_F(GestureTest, WhatIsNotAcceptedGoesBackToItsPlace) {
  GestureWindow& window = Open(
      "<Image name='seat' anchor='center' margin='300 0 0 0' size='100 100' script='DragCtrl' "
      "onDrop='OnDropped'/>"
      "<Image name='figure' anchor='center' size='100 100' script='DragCtrl'/>");
  // The figure must take hits to be picked up, and the seat to be found under the finger.
  for (engine::Image* image : window.Owner()->GetAll<engine::Image>()) image->SetTakesHits(true);
  // A reference, so later reads give the current place, while seat and home are copies from before
  // the first drag.
  const engine::Rect& figure = *window.Owner()->FindChild("figure")->GetRect();
  const Vec2 seat = window.Owner()->FindChild("seat")->GetRect()->WorldArea().Center();
  const Vec2 home = figure.WorldArea().Center();
  // Nothing lies under this point, so the figure returns without anyone being asked.
  Drag(home, {200, 200});
  EXPECT_EQ(figure.WorldArea().Center(), home);
  Drag(home, seat);
  EXPECT_EQ(story, Story{"dropped figure"});
  EXPECT_EQ(figure.WorldArea().Center(), home);

  // Its window closes under the finger.
  Press(home);
  Move({200, 200});
  // The drag is cut off while the figure is away from home. The same window comes back afterwards,
  // so its objects must have been put right.
  window.Hide();
  Release({200, 200});
  ui->Show("UIGesture");
  EXPECT_EQ(figure.WorldArea().Center(), home);
  window.accepts = true;
  Drag(home, seat);
  EXPECT_EQ(figure.WorldArea().Center(), seat);
}

TEST_F(GestureTest, SlidesAndDoubleTaps) {
  Open(
      "<Image name='pad' anchor='fill' script='SlideCtrl' onSlide='OnSlide' "
      "onDoubleClick='OnDouble'/>")
      .Owner()
      ->GetBelow<engine::Image>()
      ->SetTakesHits(true);
  struct Case {
    Vec2 way;
    const char* slide;
  };
  // Ten units are the least that counts, so 9 tells nothing. The longer part of the way decides,
  // as in {-3, 20}, which is up, and equal parts as in {10, -10} count as sideways.
  for (const Case& one : {Case{{9, 0}, ""}, Case{{10, 0}, "right"}, Case{{10, -10}, "right"},
                          Case{{-10, 0}, "left"}, Case{{0, -12}, "down"}, Case{{-3, 20}, "up"}}) {
    story.clear();
    Press({640, 360});
    Release(Vec2{640, 360} + one.way);
    EXPECT_EQ(story, one.slide[0] ? Story{one.slide} : Story());
    // Lets enough time pass that the next press does not make a double tap with this one.
    Frames(15);
  }
  story.clear();
  Press({640, 360});
  Release({640, 360});
  Press({640, 360});
  // The second tap ends 60 units to the right, which alone would be a slide, but it is told as a
  // double tap only.
  Release({700, 360});
  EXPECT_EQ(story, Story{"double"});
  Frames(15);
  Press({640, 360});
  Release({640, 360});
  Frames(15);
  Press({640, 360});
  Release({640, 360});
  // Still the one from before: the two taps since then were fifteen frames apart.
  EXPECT_EQ(story, Story{"double"});
}

}  // namespace
