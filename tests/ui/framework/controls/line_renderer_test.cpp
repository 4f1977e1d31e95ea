/*
 * Checks the corners that a polyline builds from its points: width, caps, joints, separate lines
 * and points that follow objects. Corners rebuilds the mesh and returns its vertices, four to a
 * quad, which the tests compare or merely count. The last test is about LineCtrl, which stretches
 * and turns a road between two objects.
 */
#include "ui/framework/controls/line_renderer.h"

#include <cmath>

#include "tests/ui/framework/windows/test_windows.h"

namespace {

using engine::Vec2;
using Points = std::vector<Vec2>;

class LineTest : public WindowTest {
 protected:
  LineTest() : line(*Make("<Polyline size='100 100' lineWidth='10'/>").Get<UILineRenderer>()) {}
  Points Corners() {
    // The tests write fields such as lineCaps and lineJoin directly, so the mesh is marked for
    // rebuilding here.
    line.SetVerticesDirty();
    Points corners;
    for (const engine::Vertex& vertex : line.Vertices()) {
      // Points that coincide or turn straight back can lead to a division by zero, which would
      // show up here as an infinity or NaN.
      EXPECT_TRUE(std::isfinite(vertex.position.x) && std::isfinite(vertex.position.y));
      corners.push_back({std::round(vertex.position.x), std::round(vertex.position.y)});
    }
    return corners;
  }
  static Points Part(const Points& corners, size_t quad) {
    return {corners.begin() + quad * 4, corners.begin() + quad * 4 + 4};
  }
  UILineRenderer& line;
};

TEST_F(LineTest, ALineHasItsWidthAndSquareEndsOnRequest) {
  line.SetPointTexts("0 0, 100 0");
  // A width of 10 puts 5 on either side of the line.
  EXPECT_EQ(Corners(), (Points{{0, -5}, {0, 5}, {100, 5}, {100, -5}}));
  line.lineCaps = true;
  const Points corners = Corners();
  ASSERT_EQ(corners.size(), 20u);  // three pieces and two flat joints
  float left = 0, right = 0;
  for (const Vec2 corner : corners) {
    left = std::min(left, corner.x);
    right = std::max(right, corner.x);
  }
  // Each cap reaches out by half the width, so 0 becomes -5 and 100 becomes 105.
  EXPECT_EQ(left, -5);
  EXPECT_EQ(right, 105);
}

TEST_F(LineTest, CornersArePointedFilledOrLeftAlone) {
  line.SetPointTexts("0 0, 100 0, 100 100");
  line.lineJoin = UILineRenderer::LineJoinKind::Miter;
  // The two pieces share the corner points (95, 5) and (105, -5), so no joint is needed and 8
  // vertices are enough.
  EXPECT_EQ(Corners(), (Points{{0, -5},
                               {0, 5},
                               {95, 5},
                               {105, -5},  //
                               {105, -5},
                               {95, 5},
                               {95, 100},
                               {105, 100}}));
  line.lineJoin = UILineRenderer::LineJoinKind::Bevel;
  // The joint comes first in the mesh. It is a triangle stored as a quad, with (95, 5) given
  // twice.
  EXPECT_EQ(Part(Corners(), 0), (Points{{95, 5}, {100, -5}, {105, 0}, {95, 5}}));

  line.lineJoin = UILineRenderer::LineJoinKind::Miter;
  line.SetPointTexts("0 0, 100 0, 0 5");  // a needle would reach far out
  // 12 instead of the 8 of a pointed corner: two pieces and a joint between them.
  EXPECT_EQ(Corners().size(), 12u);
  line.SetPointTexts("0 0, 50 0, 50 0, 100 0");  // a point that is there twice
  EXPECT_EQ(Corners().size(), 12u);
  line.SetPointTexts("0 0, 100 0, 0 0");  // and back the same way
  EXPECT_EQ(Corners().size(), 12u);
}

TEST_F(LineTest, AListOfLinesLeavesOutALastPoint) {
  line.lineList = true;
  line.SetPointTexts("0 0, 10 0, 0 50, 10 50, 99 99");
  // Points are taken in pairs, so five make two lines of 4 vertices each and 99 99 has no partner.
  EXPECT_EQ(Corners().size(), 8u);
}

TEST_F(LineTest, ItFollowsObjectsUntilTheyGo) {
  engine::SceneObject& mark = Make("<Group name='mark' anchor='center' size='10 10'/>");
  engine::SceneObject& other =
      Make("<Group name='other' anchor='center' margin='80 0 0 0' size='10 10'/>");
  line.AddTransformPoint(&mark);
  line.AddTransformPoint(&other);
  // A left margin of 80 moves a centred object by half of it, hence 40.
  EXPECT_EQ(Corners(), (Points{{0, -5}, {0, 5}, {40, 5}, {40, -5}}));
  other.Destroy();
  // With one object gone a single point is left, which makes no line.
  EXPECT_EQ(Corners(), Points());
}

TEST_F(LineTest, ARoadReachesFromOnePlaceToTheOther) {
  engine::SceneObject& map = Make(
      "<Group anchor='center' size='200 200'><Line name='road' target='a b' size='10 6'/>"
      "<Group name='a' anchor='center' size='10 10'/>"
      "<Group name='b' anchor='center' margin='-60 0 0 80' size='10 10'/></Group>");
  LineCtrl& road = *map.GetBelow<LineCtrl>();
  road.UpdateLine();
  // The margins -60 and 80 put b at (-30, 40) from a: the length is 50, and the direction
  // atan2(40, -30) is 126.87 degrees.
  EXPECT_EQ(road.Owner()->GetRect()->Size(), (Vec2{50, 6}));
  EXPECT_NEAR(road.Owner()->Rotation(), 126.87f, 0.01f);
  road.target.pop_back();
  road.UpdateLine();  // nothing to connect
  EXPECT_EQ(road.Owner()->GetRect()->Width(), 50);
}

}  // namespace
