/*
 * Checks how templates turn into elements: new and extended elements pass their attributes on to
 * the right scripts, and captions shrink to fit their buttons. Templates with mistakes still make
 * something that can be seen, with the message in a label.
 */
#include "engine/core/register.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/panel.h"
#include "engine/ui/toggle.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

class TestButtonSound : public Script {
 public:
  // Differs from the values in the template below, so a sound that was not passed on is noticed.
  std::string sound = "1";
};
const auto soundType =
    Register<TestButtonSound, Script>("TestButtonSound").Fields<&TestButtonSound::sound>();

TEST_F(ToolkitTest, HigherRoomsBuildOnTheToolkitsElements) {
  // Extend adds a script to an element that exists, Element makes a new one out of several. In
  // both, sound goes to the added script, while title and enabled still reach the panel and the
  // toggle.
  template_rules::Extend("Tab", {"TestButtonSound"});
  template_rules::Element("TestBox", {"Panel", "TestButtonSound"});
  Make(R"(<TestBox name="box" title="Box" size="300 200" sound="6">
            <Tab name="tab" text="All" sound="7" enabled="false"/></TestBox>)");
  EXPECT_EQ(Find<TestButtonSound>("tab").sound, "7");
  EXPECT_FALSE(Find<Toggle>("tab").IsInteractable());
  EXPECT_EQ(Find<TestButtonSound>("box").sound, "6");
  EXPECT_EQ(Find<Panel>("box").Title(), "Box");
  EXPECT_EQ(faults, std::vector<std::string>());
}

TEST_F(ToolkitTest, LongTextsStayInTheirButtons) {
  Make(R"(<Row size="300 44" gap="10" even="true">
      <Button name="short" text="Stay"/>
      <Button name="long" icon="person" text="Send him away to the mountains"/></Row>)");
  // Two even buttons share 300 - 10 pixels, 145 for each, which is too little for this text and
  // its icon at full size. The size really used for the lines must therefore be below the font
  // size of the short caption.
  Label& caption = Find<Button>("long").CaptionLabel();
  const Area button = RectOf("long").WorldArea();
  const Area text = caption.GetRect().WorldArea();
  EXPECT_GE(text.min.x, button.min.x);
  EXPECT_LE(text.max.x, button.max.x);
  EXPECT_LE(caption.Lines().Size().x, caption.GetRect().Width() + 1);
  EXPECT_LT(caption.Lines().Style().size, Find<Button>("short").CaptionLabel().FontSize());
}

TEST_F(ToolkitTest, AFaultyTemplateShowsWhereAndWhat) {
  SceneObject& made = Make("<Panel>\n<Buton text='OK'/></Panel>");
  EXPECT_EQ(faults, std::vector<std::string>{"test:2: unknown element Buton"});
  EXPECT_NE(made.Child(0)->GetBelow<Label>()->Text().find("test:2"), std::string::npos);
}

TEST_F(ToolkitTest, ABrokenSceneIsNoBlackScreen) {
  // The text ends within a tag, yet Make still has to give a scene whose label lies on a canvas
  // and covers the middle of the screen.
  SceneObject* scene = Template::Read("<Scene>\n<Group", "broken")->Make();
  MainLoop::RunFrame();
  const Rect* shown = scene->GetBelow<Label>()->Owner()->GetRect();
  EXPECT_NE(shown->NearestCanvas(), nullptr);
  EXPECT_TRUE(shown->Contains({640, 360}));
}

}  // namespace
}  // namespace engine
