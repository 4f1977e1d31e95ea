/*
 * Checks how a rectangle gets its place: from anchors and offsets, from moves of its object, from
 * matching another rectangle and from named places such as "top". The fixture hangs a rectangle in
 * a parent below the layer, and the tests compare areas on the canvas or, after a resize of the
 * window, on the screen. Y grows upwards, so min is the lower left corner.
 */
#include "tests/engine/ui/test_screen.h"

namespace engine {

static std::ostream& operator<<(std::ostream& out, Vec2 v) { return out << v.x << " " << v.y; }
static std::ostream& operator<<(std::ostream& out, const Area& area) {
  return out << "[" << area.min << " - " << area.max << "]";
}

namespace {

// A rectangle in the middle of a parent of 400 x 200.
class RectTest : public ToolkitTest {
 protected:
  RectTest() {
    parent.SetSize({400, 200});
    rect.SetSize({100, 50});
  }
  // Declared before rect, whose initializer needs the owner of this one.
  Rect& parent = Rect::Of(*SceneObject::Create("parent", layer));
  Rect& rect = Rect::Of(*SceneObject::Create("rect", parent.Owner()));
};

TEST_F(RectTest, FollowsItsParentByItsAnchors) {
  struct Case {
    Vec2 anchorMin, anchorMax, offsetMin, offsetMax;
    Area area;  // within a parent of 400 x 200
  };
  const Case cases[] = {
      {{0, 0}, {0, 0}, {10, 20}, {40, 60}, {{10, 20}, {40, 60}}},
      {{1, 1}, {1, 1}, {-50, -30}, {-10, -5}, {{350, 170}, {390, 195}}},
      {{0, 0}, {1, 1}, {0, 0}, {0, 0}, {{0, 0}, {400, 200}}},
      {{0.25f, 0}, {0.75f, 0.5f}, {5, 5}, {-5, -5}, {{105, 5}, {295, 95}}},
  };
  // The first case is placed while the parent is 4 x 2 and read at 400 x 200, so its area has to
  // follow from the anchors, not from the size at the time of placing.
  parent.SetSize({4, 2});
  for (const Case& one : cases) {
    rect.Place(one.anchorMin, one.anchorMax, one.offsetMin, one.offsetMax);
    parent.SetSize({400, 200});
    const Vec2 corner = parent.CanvasArea().min;
    EXPECT_EQ(rect.CanvasArea(), (Area{one.area.min + corner, one.area.max + corner}));
    EXPECT_EQ(rect.OffsetMin(), one.offsetMin);
    EXPECT_EQ(rect.OffsetMax(), one.offsetMax);
  }
}

TEST_F(RectTest, IsMovedByItsObject) {
  rect.Owner()->SetLocalPosition({30, -10, 0});
  EXPECT_EQ(rect.AnchoredPosition(), (Vec2{30, -10}));
  EXPECT_EQ(rect.CanvasArea().Center(), parent.CanvasArea().Center() + (Vec2{30, -10}));

  rect.SetAnchors({1, 0.5f}, {1, 0.5f});  // 200 to the right, with the same distance to the anchor
  EXPECT_EQ(rect.Owner()->LocalPosition(), (Vec3{230, -10, 0}));
}

TEST_F(RectTest, MeasuresTheWorldInScreenPixels) {
  Window::Resize(640, 360);
  MainLoop::RunFrame();
  EXPECT_EQ(layer->GetRect()->Size(), (Vec2{1280, 720}));
  // The window is half as wide as the 1280 units of the layer, so a unit is half a pixel: 100 x 50
  // becomes 50 x 25 around the middle at 320, 180.
  EXPECT_EQ(rect.WorldArea(), (Area{{295, 167.5f}, {345, 192.5f}}));
  EXPECT_TRUE(rect.Contains({300, 180}));
  EXPECT_FALSE(rect.Contains({290, 180}));
  EXPECT_EQ(*rect.ToLocal({320, 190}), (Vec2{0, 20}));

  // A scale of zero cannot be turned back, so there is no local point to give.
  rect.Owner()->SetLocalScale({0, 0, 0});
  EXPECT_FALSE(rect.ToLocal({320, 190}));
}

TEST_F(RectTest, MatchesAnotherRectangleAnywhere) {
  Rect& mark = Rect::Of(*SceneObject::Create("mark", layer));
  parent.Owner()->SetLocalScale({2, 2, 1});
  mark.Match(rect);
  EXPECT_EQ(mark.WorldArea(), rect.WorldArea());
  EXPECT_EQ(mark.Size(), (Vec2{200, 100}));
}

TEST_F(RectTest, HangsWhereATemplateSays) {
  struct Case {
    const char* place;
    Edges margin;
    Vec2 size;
    Area area;
  };
  // Margins run left, top, right, bottom. "fill" spans 10 to 400 - 30 = 370 and 40 to 200 - 20 =
  // 180. A size of 0 along a stretched side leaves the length to the margins.
  const Case cases[] = {
      {"fill", {10, 20, 30, 40}, {}, {{10, 40}, {370, 180}}},
      {"top", {10, 20, 30, 0}, {0, 50}, {{10, 130}, {370, 180}}},
      {"top", {0, 20, 0, 0}, {100, 50}, {{150, 130}, {250, 180}}},
      {"left", {10, 20, 0, 40}, {60, 0}, {{10, 40}, {70, 180}}},
      {"bottom-right", {0, 0, 5, 6}, {60, 30}, {{335, 6}, {395, 36}}},
      {"center", {}, {60, 30}, {{170, 85}, {230, 115}}},
  };
  const Vec2 corner = parent.CanvasArea().min;
  for (const Case& one : cases) {
    rect.Hang(one.place, one.margin, one.size);
    EXPECT_EQ(rect.CanvasArea(), (Area{one.area.min + corner, one.area.max + corner})) << one.place;
  }
  parent.SetInset({0, 46, 0, 0});  // a title bar
  rect.Hang("fill", {});
  EXPECT_EQ(rect.Size(), (Vec2{400, 154}));
}

}  // namespace
}  // namespace engine
