/*
 * Drives a scroll view through whole frames with drags, the wheel and direct calls, and reads the
 * result as the distance the rows have moved up. The rows are 1000 high and the window 400, so
 * that distance runs from 0 at the top to 600 at the end. The normalized position runs the other
 * way, from 1 down to 0.
 */
#include "engine/ui/scroll_view.h"

#include "engine/ui/layout.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

// Ten rows of 100 behind a window of 400.
class ScrollViewTest : public ToolkitTest {
 protected:
  static std::string Rows() {
    std::string rows;
    for (int i = 0; i < 10; ++i) {
      rows += "<Group name='row" + std::to_string(i) + "' size='0 100'/>";
    }
    return rows;
  }
  SceneObject& made = Make("<Scroll name='view' size='300 400'><Column name='rows'>" + Rows() +
                           "</Column></Scroll>");
  ScrollView& view = Find<ScrollView>("view");

  // Presses in the middle of the view and moves in equal steps, but does not let go: a test that
  // wants the release passes hand to Release.
  void Drag(float way, int steps) {
    const Vec2 from = MiddleOf("view");
    hand = from + Vec2{0, way};
    Press(from);
    for (int i = 1; i <= steps; ++i) {
      Move(from + Vec2{0, way * static_cast<float>(i) / static_cast<float>(steps)});
    }
  }
  Vec2 hand;  // where the drag has ended
  float Top() { return RectOf("rows").CanvasArea().max.y - RectOf("view").CanvasArea().max.y; }
};

TEST_F(ScrollViewTest, StartsAtTheTopAndReadsItsPosition) {
  EXPECT_EQ(Top(), 0);
  EXPECT_EQ(view.NormalizedPosition(), (Vec2{0, 1}));
  view.SetNormalizedPosition({0, 0.25f});
  // (1 - 0.25) * 600 = 450.
  EXPECT_EQ(Top(), 450);
  EXPECT_FLOAT_EQ(view.NormalizedPosition().y, 0.25f);
  view.SetNormalizedPosition({0, 0});
  EXPECT_EQ(Top(), 600);
  view.ScrollTo(RectOf("row3"));
  // Three rows of 100 lie above row3, which now touches the upper edge.
  EXPECT_EQ(Top(), 300);
}

TEST_F(ScrollViewTest, FollowsTheHandAndGlidesToRest) {
  Drag(200, 10);
  EXPECT_EQ(Top(), 180);  // from where the drag began, a step after the press
  Release(hand);
  MainLoop::RunFrame();
  EXPECT_GT(Top(), 180);
  MainLoop::RunFrames(200);
  const float rest = Top();
  MainLoop::RunFrame();
  EXPECT_EQ(Top(), rest);
  EXPECT_LE(rest, 600);
}

TEST_F(ScrollViewTest, SpringsBackFromBeyondItsEnds) {
  Drag(-200, 4);
  EXPECT_LT(Top(), 0);
  // The first step of 50 only starts the drag. The other 150 would give -150 if the content
  // followed fully, but beyond its end it lags behind the hand.
  EXPECT_GT(Top(), -150);
  EXPECT_GT(view.NormalizedPosition().y, 1);
  Release(hand);
  MainLoop::RunFrames(60);
  EXPECT_EQ(Top(), 0);

  view.SetElastic(false);
  Drag(-200, 4);
  EXPECT_EQ(Top(), 0);
}

TEST_F(ScrollViewTest, TurnsWithTheWheelWithinItsEnds) {
  const auto turn = [this](float notches) {
    Give({.kind = InputEvent::Kind::Wheel, .position = MiddleOf("view"), .wheel = {0, notches}});
  };
  turn(-2);
  // Two notches make 120, so one is worth 60.
  EXPECT_EQ(Top(), 120);
  turn(50);
  EXPECT_EQ(Top(), 0);
}

TEST_F(ScrollViewTest, KeepsItsContentInViewWhenThatShrinks) {
  view.SetNormalizedPosition({0, 0});
  // Leaves row0 and row1, 200 high in a window of 400. With nothing left to scroll, the position
  // reads 0 although the content is at the top.
  for (int i = 9; i > 1; --i) layer->FindChild("row" + std::to_string(i), true)->Destroy();
  MainLoop::RunFrame();
  EXPECT_EQ(Top(), 0);
  EXPECT_EQ(view.NormalizedPosition(), (Vec2{0, 0}));
}

}  // namespace
}  // namespace engine
