/*
 * Checks what graphics put on the screen and where the pointer finds them. DrawnNow draws the
 * current frame into a list and boils it down to one area and one alpha, which the tests compare
 * with numbers worked out by hand. Drawn areas count y from the top, while pointer positions count
 * it from the bottom of a screen 720 pixels high. Tools draws debug controls anew in each frame,
 * and its test taps them above an ordinary button that fills the screen.
 */
#include "engine/render/draw_list.h"
#include "engine/scene/camera.h"
#include "engine/ui/button.h"
#include "engine/ui/debug_gui.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/mesh_graphic.h"
#include "engine/ui/picture.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

// What is drawn, as the area around it and the alpha of its first corner.
struct Drawn {
  Area area;
  int alpha = 0;
};
Drawn DrawnNow() {
  DrawList list;
  Picture::Draw(list);
  Drawn drawn;
  if (list.Corners().empty()) return drawn;
  // The area starts at the first corner and not at zero, which would stretch it to the corner of
  // the screen.
  drawn.area = {list.Corners()[0].position, list.Corners()[0].position};
  drawn.alpha = list.Corners()[0].color.a;
  for (const DrawList::Corner& corner : list.Corners()) {
    Area& area = drawn.area;
    area.min = {std::min(area.min.x, corner.position.x), std::min(area.min.y, corner.position.y)};
    area.max = {std::max(area.max.x, corner.position.x), std::max(area.max.y, corner.position.y)};
  }
  // The clip of the first batch is applied to the whole area, so this suits frames whose batches
  // share one clip. An empty clip means that nothing is cut.
  const Area clip = list.Batches()[0].clip;
  if (!clip.IsEmpty()) drawn.area = drawn.area.Cut(clip);
  return drawn;
}

TEST_F(ToolkitTest, GroupsFadeAndClipsCutWhatLiesBelow) {
  Make(R"(<Group name="group" script="CanvasGroup" size="100 100" alpha="0.5">
            <Image size="300 40"/></Group>)");
  // Around the middle (640, 360), an image of 300 by 40 covers x from 490 to 790 and y from 340 to
  // 380. Half of 255 rounds to 128. The clip of the group, 100 wide, later leaves x from 590 to
  // 690.
  EXPECT_EQ(DrawnNow().area, (Area{{490, 340}, {790, 380}}));
  EXPECT_EQ(DrawnNow().alpha, 128);
  layer->FindChild("group")->Add<Clip>();
  EXPECT_EQ(DrawnNow().area, (Area{{590, 340}, {690, 380}}));
  Find<CanvasGroup>("group").SetAlpha(0);
  // Area() is what DrawnNow gives when the list has no corners.
  EXPECT_EQ(DrawnNow().area, Area());
}

TEST_F(ToolkitTest, ACanvasInTheWorldIsSeenAndPressedThroughTheCamera) {
  SceneObject* eye = SceneObject::Create("camera");
  eye->Add<Camera>();  // 100 pixels a unit
  eye->SetLocalPosition({2, 0, -10});
  SceneObject* sign = SceneObject::Create("sign");
  sign->Add<Canvas>()->SetMode(RenderMode::World);
  sign->SetLocalPosition({3, 1, 0});
  SceneObject* picture = SceneObject::Create("picture", sign);
  picture->Add<Image>()->GetRect().SetSize({1, 0.5f});
  MainLoop::RunFrame();
  // The sign stands 1 unit right of the camera and 1 above it, so the middle of the picture is at
  // 640 + 100 and 360 - 100, with 100 by 50 pixels around it. HitTest counts from the bottom,
  // where the same height is 720 - 260 = 460.
  const Area area{{690, 235}, {790, 285}};  // counted from the top, as the renderer does
  EXPECT_EQ(DrawnNow().area, area);
  ASSERT_EQ(Canvas::HitTest({740, 460}).size(), 1u);
  EXPECT_TRUE(Canvas::HitTest({680, 460}).empty());
}

TEST_F(ToolkitTest, ALabelKnowsWhereEachCharacterStands) {
  Make(R"(<Text name="text" size="400 100" align="left" valign="top"
                text="See &lt;color=blue&gt;Gu Yan&lt;/color&gt;"/>)");
  Label& label = Find<Label>("text");
  // "See " has 4 characters and the opening tag 12, so the link is at 16 and index 5 lies inside
  // the tag.
  const int link = static_cast<int>(label.Text().find("Gu"));  // markup counted
  const Area first = label.CharacterBox(link);
  EXPECT_GT(first.Size().x, 0);
  EXPECT_GT(first.min.x, label.CharacterBox(0).max.x);
  EXPECT_EQ(label.CharacterBox(5).Size().x, 0);  // within a tag
  // The box is in the label's own coordinates but IndexAt takes a point on the screen, so one just
  // inside the left edge is converted and has to lead back to the same index.
  const Vec3 middle = label.Owner()->ToWorld({first.min.x + 1, first.Center().y, 0});
  EXPECT_EQ(label.IndexAt({middle.x, middle.y}), link);
}

TEST_F(ToolkitTest, AMeshIsBuiltOnRequestOnly) {
  struct Road : MeshGraphic {
    int builds = 0;
    void OnPopulateMesh(MeshBuilder& mesh) override {
      ++builds;
      mesh.AddQuad({{{0, 0}, GetColor()},
                    {{0, 10}, GetColor()},
                    {{50, 10}, GetColor()},
                    {{50, 0}, GetColor()}});
    }
  };
  Road* road = SceneObject::Create("road", layer)->Add<Road>();
  // The mesh counts y upwards from the middle of the screen, so its 0 to 10 is drawn from 360 up
  // to 350.
  EXPECT_EQ(DrawnNow().area, (Area{{640, 350}, {690, 360}}));
  // A second drawing takes the mesh as it is; after SetVerticesDirty it is built once more, by the
  // time Vertices() returns.
  DrawnNow();
  EXPECT_EQ(road->builds, 1);
  road->SetVerticesDirty();
  EXPECT_EQ(road->Vertices().size(), 4u);
  EXPECT_EQ(road->builds, 2);
}

// ---- the developers' interface ----

class Tools : public Script {
 public:
  int presses = 0;
  bool fast = false;

 protected:
  void OnFrame() override {
    DebugGui::BeginHorizontal();
    DebugGui::BeginVertical();
    DebugGui::Label("Rows");
    // Adds 1, and the fixed button below adds 10, so the sum tells which of them was pressed.
    if (DebugGui::Button("Add", {.width = 100, .height = 30})) ++presses;
    DebugGui::EndVertical();
    fast = DebugGui::Toggle(fast, "Fast", {.width = 100, .height = 30});
    DebugGui::EndHorizontal();
    if (DebugGui::Button({{500, 300}, {600, 340}}, "Fixed")) presses += 10;
  }
};

TEST_F(ToolkitTest, DebugButtonsAnswerWhenTheyAreReleased) {
  Tools* tools = SceneObject::Create("tools")->Add<Tools>();
  Make("<Button name='below' anchor='fill' text='x'/>");
  int below = 0;
  Find<Button>("below").onClick.Add([&below](const Args&) { ++below; });
  // Debug areas count y from the top and the pointer from the bottom, so 320 becomes 400.
  const auto tap = [this](float x, float fromTop) {
    Press({x, 720 - fromTop});
    Release({x, 720 - fromTop});
  };
  tap(550, 320);
  EXPECT_EQ(tools->presses, 10);
  tap(60, 50);  // below the label
  EXPECT_EQ(tools->presses, 11);
  tap(160, 20);  // beside the column
  EXPECT_TRUE(tools->fast);
  EXPECT_EQ(below, 0);

  // Pressed on the fixed button and released beside it: neither that button nor the one below may
  // count this, which is why below is 1 after the next tap.
  Press({550, 400});
  Release({700, 400});
  EXPECT_EQ(tools->presses, 11);
  tap(700, 320);
  EXPECT_EQ(below, 1);
}

}  // namespace
}  // namespace engine
