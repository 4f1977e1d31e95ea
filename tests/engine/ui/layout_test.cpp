/*
 * Checks the sizes and places that rows, columns and grids give their children, and when they do
 * it again. Most tests make a template and compare its rects with numbers that follow from size,
 * gap and padding. Others change children or texts and run a frame, after which the layout has to
 * be up to date. CountingColumn counts its own arrangements, to show that a change which moves
 * nothing costs none.
 */
#include "engine/ui/layout.h"

#include "engine/ui/label.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

// Widths of the children, from the first to the last.
std::vector<float> Widths(const Rect& group) {
  std::vector<float> widths;
  for (SceneObject* child : group.Owner()->Children()) widths.push_back(child->GetRect()->Width());
  return widths;
}

// Distance from the top of the parent to the top of the rect. Canvas coordinates grow upwards, so
// max.y is the top edge and 0 means flush with it.
float TopOf(Rect& rect) { return rect.ParentRect()->CanvasArea().max.y - rect.CanvasArea().max.y; }

TEST_F(ToolkitTest, ARowSharesItsRoom) {
  struct Case {
    const char* row;
    std::vector<float> widths;
  };
  // Without grow the children keep their widths and the rest stays free. In the second row, 400 -
  // 2 * 20 - 2 * 10 - 60 leaves 280, shared 1 to 2 as 93.33 and 186.67; the width of 30 counts for
  // nothing there. With even, (400 - 10) / 2 gives 195 whatever the sizes say.
  const Case cases[] = {
      {R"(<Row name="row" size="400 50" gap="10"><Group size="60 20"/><Group size="100 20"/></Row>)",
       {60, 100}},
      {R"(<Row name="row" size="400 50" gap="10" padding="20 0">
            <Group size="60 20"/><Group grow="1"/><Group grow="2" size="30 20"/></Row>)",
       {60, 93.333f, 186.666f}},
      {R"(<Row name="row" size="400 50" gap="10" even="true"><Group/><Group size="9 9"/></Row>)",
       {195, 195}},
  };
  for (const Case& one : cases) {
    SceneObject& row = Make(one.row);
    const std::vector<float> widths = Widths(*row.GetRect());
    ASSERT_EQ(widths.size(), one.widths.size());
    for (size_t i = 0; i < widths.size(); ++i) EXPECT_NEAR(widths[i], one.widths[i], 0.01f);
    row.Destroy();
  }
}

TEST_F(ToolkitTest, AColumnGivesWrappedTextsTheHeightTheyNeed) {
  // The column's own height is 0, so the one checked at the end can come only from its texts and
  // the gap.
  Make(R"(<Column anchor="top" size="200 0" gap="10">
            <Text name="long" text="A text that is much too long for a single line of this width"/>
            <Text name="next" text="Next"/>
          </Column>)");
  Label& text = Find<Label>("long");
  EXPECT_GE(text.Lines().LineCount(), 3);
  EXPECT_GE(RectOf("long").Height(), text.Lines().Size().y);
  EXPECT_EQ(TopOf(RectOf("next")), RectOf("long").Height() + 10);
  EXPECT_EQ(RectOf("Column").Height(), TopOf(RectOf("next")) + RectOf("next").Height());
}

TEST_F(ToolkitTest, ChildrenThatComeAndGoAreLaidOutInTheSameFrame) {
  Make(
      R"(<Column name="list" size="200 300"><Group name="a" size="0 30"/><Group name="b" size="0 30"/>
            <Group name="c" size="0 30"/><Group name="badge" anchor="top-right" size="9 9"/></Column>)");
  // Two heights of 30 lie above c. The badge has an anchor of its own, so it is not stacked and
  // stays at the top.
  EXPECT_EQ(TopOf(RectOf("c")), 60);
  layer->FindChild("a", true)->Destroy();
  MainLoop::RunFrame();
  EXPECT_EQ(TopOf(RectOf("c")), 30);
  layer->FindChild("b", true)->SetActive(false);
  MainLoop::RunFrame();
  EXPECT_EQ(TopOf(RectOf("c")), 0);
  EXPECT_EQ(TopOf(RectOf("badge")), 0);

  // With the layout off, b comes back without pushing c down to 30.
  Find<VerticalLayout>("list").SetEnabled(false);
  layer->FindChild("b", true)->SetActive(true);
  MainLoop::RunFrame();
  EXPECT_EQ(TopOf(RectOf("c")), 0);  // children keep their places
}

TEST_F(ToolkitTest, AGridFillsItsRowsFromTheTopLeft) {
  Make(R"(<Grid name="grid" size="250 400" cell="80 40" gap="10 5">
            <Group/><Group/><Group name="third"/><Group/></Grid>)");
  // Two cells and a gap take 170 of the 250 pixels, three would need 260, so the third child
  // starts the second row. Its lower edge is 40 + 5 + 40 = 85 below the top, and min.y counts from
  // the bottom. The same 85 is the height the grid wants.
  const Area grid = RectOf("grid").CanvasArea();
  const Area third = RectOf("third").CanvasArea();
  EXPECT_EQ(third.min - grid.min, (Vec2{0, 400 - 85}));
  EXPECT_EQ(third.Size(), (Vec2{80, 40}));
  EXPECT_EQ(Layout::PreferredHeight(RectOf("grid"), 250), 85);
}

TEST_F(ToolkitTest, RebuildingNowGivesFinalSizes) {
  SceneObject& tip =
      Make(R"(<Column size="0 0" padding="10"><Text name="text" text="x"/></Column>)");
  Find<Label>("text").SetText("A longer text");
  // No frame runs between the new text and the checks, so this call alone has to bring both widths
  // up to date. The 20 is the padding of 10 on both sides.
  Layout::RebuildNow(*tip.GetRect());
  EXPECT_EQ(tip.GetRect()->Width(), Find<Label>("text").PreferredWidth() + 20);
  EXPECT_EQ(RectOf("text").Width(), Find<Label>("text").PreferredWidth());
}

// Counts how often it is laid out.
class CountingColumn : public VerticalLayout {
 public:
  void Arrange() override {
    ++count;
    VerticalLayout::Arrange();
  }
  int count = 0;
};

TEST_F(ToolkitTest, ATextThatGrowsWithinItsLineLaysOutNothingAroundIt) {
  SceneObject* window = SceneObject::Create("window", layer);
  Rect::Of(*window).SetSize({300, 300});
  CountingColumn* column = window->Add<CountingColumn>();
  Label* label = SceneObject::Create("text", window)->Add<Label>();
  label->SetText("A");
  // Lets the first layout settle, so that before holds a count that no longer rises by itself.
  MainLoop::RunFrames(2);
  const int before = column->count;
  for (const char* text : {"Ab", "Abc", "Abcd"}) {
    label->SetText(text);
    MainLoop::RunFrame();
  }
  EXPECT_EQ(column->count, before);
  label->SetText("Now it is long enough for a second line");
  MainLoop::RunFrame();
  // The second line makes the label higher, which concerns the column, and one arrangement has to
  // be enough.
  EXPECT_EQ(column->count, before + 1);
}

TEST_F(ToolkitTest, NothingIsLaidOutOrDrawnWhileNothingChanges) {
  Make(R"(<Column><Text text="Quiet"/></Column>)");
  MainLoop::RunFrames(3);
  EXPECT_FALSE(MainLoop::NeedsDraw());
}

}  // namespace
}  // namespace engine
