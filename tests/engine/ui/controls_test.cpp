/*
 * Builds buttons, toggles, sliders and dropdowns from templates, works them with simulated taps
 * and drags, and checks their state and what their events told. Reports hangs a handler on an
 * event and keeps the first argument of each call as text, so a test can compare the whole
 * sequence at its end. TestWindow stands for a window script whose methods are called by name from
 * a template. Two tests load the same page of controls: one saves its picture, the other compares
 * what the page draws with what its copy draws.
 */
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "engine/render/draw_list.h"
#include "engine/ui/button.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/slider.h"
#include "engine/ui/toggle.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

TEST_F(ToolkitTest, DrawsAPageOfAllControls) {
  Window::Open({.offscreen = true});
  Make(Files::ReadText(SOURCE_DIR "/tests/engine/ui/controls.xml"));
  MainLoop::RunFrames(2);
  Window::SavePicture(BINARY_DIR "/controls.png");
  EXPECT_EQ(faults, std::vector<std::string>());
  Window::Close();
}

// The corners of all that one frame draws, a line each.
std::vector<std::string> Drawn() {
  // Corners become texts so that two frames can be compared entry by entry and the first
  // difference printed as it stands.
  DrawList list;
  Canvas::DrawAll(list);
  std::vector<std::string> corners;
  for (const DrawList::Corner& corner : list.Corners()) {
    corners.push_back(FixedText(corner.position.x, 1) + " " + FixedText(corner.position.y, 1) +
                      " " + text::ColorText(corner.color, true));
  }
  return corners;
}

TEST_F(ToolkitTest, ACopyLooksLikeItsOriginal) {
  SceneObject& page = Make(Files::ReadText(SOURCE_DIR "/tests/engine/ui/controls.xml"));
  MainLoop::RunFrames(2);
  const auto original = Drawn();
  SceneObject* copy = page.Copy(layer);
  // The original goes before the second drawing, as its corners would otherwise be listed along
  // with those of the copy.
  page.Destroy();
  MainLoop::RunFrames(2);
  // Without this, two pages that draw nothing would count as alike.
  EXPECT_GT(original.size(), 1000u);
  const auto copied = Drawn();
  const auto difference =
      std::mismatch(copied.begin(), copied.end(), original.begin(), original.end());
  if (difference.first != copied.end()) {
    ADD_FAILURE() << *difference.first << " instead of " << *difference.second;
  }
  // mismatch stops at the end of the shorter list, so a copy that lacks the last corners is
  // noticed here and not above.
  EXPECT_EQ(copied.size(), original.size());

  Tap("gear");  // references within the copy are its own
  EXPECT_FALSE(Find<Toggle>("all").IsOn());
  // Four parents above the owner of the toggle's group stands the copied page itself, so the group
  // was looked up within the copy.
  EXPECT_EQ(Find<Toggle>("gear").Group()->Owner()->Parent()->Parent()->Parent()->Parent(), copy);
  EXPECT_EQ(faults, std::vector<std::string>());
}

// ---- buttons, ticks and sliders ----

// A window whose methods templates call.
class TestWindow : public Script {
 public:
  std::vector<std::string> calls;
  void Close() { calls.push_back("Close"); }
  void Open(std::string name) { calls.push_back("Open " + name); }
};
// Registration lets a template find the class by its name in script="TestWindow" and the methods
// by theirs in onClick.
const auto windowType =
    Register<TestWindow, Script>("TestWindow").Methods<&TestWindow::Close, &TestWindow::Open>();

// Collects what an event reports.
struct Reports {
  // The handler keeps a pointer to this object, so it must stay where it is for as long as the
  // event can fire. A call without arguments is kept as an empty text, so the size of values still
  // counts the calls.
  explicit Reports(TemplateEvent& event) {
    event.Add([this](const Args& args) { values.push_back(args.empty() ? "" : ToText(args[0])); });
  }
  std::vector<std::string> values;
};
using Texts = std::vector<std::string>;

TEST_F(ToolkitTest, ButtonsCallWhatTheirTemplateNamesAndWhatCodeAdds) {
  SceneObject& window = Make(R"xml(<Panel script="TestWindow">
      <Row><Button name="close" text="Close" onClick="Close"/>
           <Button name="open" text="Open" onClick="Open(UIRole 12)"/></Row></Panel>)xml");
  Button& close = Find<Button>("close");
  // This handler comes on top of the call named in the template; the tap has to reach both.
  Reports reports(close.onClick);
  EXPECT_TRUE(close.onClick.HasCall());
  Tap("close");
  Tap("open");
  EXPECT_EQ(window.Get<TestWindow>()->calls, (Texts{"Close", "Open UIRole 12"}));
  EXPECT_EQ(reports.values.size(), 1u);

  close.SetInteractable(false);
  Tap("close");
  EXPECT_EQ(reports.values.size(), 1u);
  EXPECT_EQ(faults, Texts());
}

TEST_F(ToolkitTest, AButtonSwitchedOffDuringTheDragDoesNotClick) {
  struct Dragged : Script, EventReceiver {
    Dragged() : EventReceiver({EventKind::Drag}) {}
    void OnDrag(PointerData&) override { Owner()->Get<Button>()->SetInteractable(false); }
  };
  Make(R"(<Button name="seat" size="100 44" text="Seat"/>)").Add<Dragged>();
  Reports reports(Find<Button>("seat").onClick);
  // The button reaches 50 pixels to each side of its middle, so a release 20 pixels beside it is
  // still on the button. Were it not switched off by the drag, the click could be told.
  const Vec2 middle = MiddleOf("seat");
  Press(middle);
  Move(middle + Vec2{20, 0});
  Release(middle + Vec2{20, 0});
  EXPECT_EQ(reports.values, Texts());
}

TEST_F(ToolkitTest, OfAGroupOnlyOneIsOn) {
  Make(R"(<Row name="tabs" script="ToggleGroup" size="600 44">
      <Tab name="a" text="A" on="true" group="tabs"/><Tab name="b" text="B" group="tabs"/></Row>)");
  Toggle& a = Find<Toggle>("a");
  Toggle& b = Find<Toggle>("b");
  Reports reportsOfA(a.onValueChanged), reportsOfB(b.onValueChanged);
  Tap("b");
  EXPECT_FALSE(a.IsOn());
  EXPECT_TRUE(b.IsOn());
  Tap("b");  // the last one stays on
  b.SetIsOn(true);
  b.SetIsOnSilently(false);  // code may switch it off
  // One report each, both from the first tap: a went off as b came on. The second tap and
  // SetIsOn(true) change nothing, and the silent call changes the state without telling.
  EXPECT_EQ(reportsOfA.values, (Texts{"False"}));
  EXPECT_EQ(reportsOfB.values, (Texts{"True"}));
  EXPECT_EQ(a.Group()->Active(), nullptr);
}

TEST_F(ToolkitTest, ASliderFollowsThePointerAndReportsOnlyChanges) {
  Make(R"(<Slider name="volume" size="222 44" max="10" wholeNumbers="true" value="2"/>)");
  Slider& slider = Find<Slider>("volume");
  Reports reports(slider.onValueChanged);
  const Vec2 middle = MiddleOf("volume");
  // The middle of a range from 0 to 10 is 5, the first report. Ten steps on at most 222 pixels are
  // about 20 pixels each, so the move by 3 stays at 5, and the one by 500 is held at the end, 10.
  Press(middle);
  Move(middle + Vec2{3, 0});  // not far enough for the next whole number
  Move(middle + Vec2{500, 0});
  Release(middle + Vec2{500, 0});
  slider.SetValue(10);
  slider.SetValue(99);
  slider.SetValueSilently(4);
  // SetValue(10) meets a slider already at 10, and 99 is cut to the same 10, so neither is told;
  // the silent 4 shows in Value() alone.
  EXPECT_EQ(reports.values, (Texts{"5", "10"}));
  EXPECT_EQ(slider.Value(), 4);
}

// ---- choices ----

TEST_F(ToolkitTest, ADropdownOpensItsListAndTakesWhatIsChosen) {
  Make(R"(<Dropdown name="order" size="200 44" options="By power|By name|By age"/>)");
  Dropdown& order = Find<Dropdown>("order");
  Reports reports(order.onValueChanged);
  EXPECT_EQ(order.Caption(), "By power");
  Tap("order");
  ASSERT_TRUE(order.IsOpen());
  // The entries of the open list are named by their index from 0, so this is the third option, "By
  // age".
  Tap("2");
  EXPECT_FALSE(order.IsOpen());
  EXPECT_EQ(order.Caption(), "By age");

  Tap("order");
  Press({5, 5});  // beside the list
  Release({5, 5});
  EXPECT_FALSE(order.IsOpen());
  // The value is still 2, which a list of one option doesn't have. RefreshShownValue brings it
  // back to 0 without a report, so the choice of "2" stays the single one.
  order.options = {{"Only one", {}}};
  order.RefreshShownValue();
  EXPECT_EQ(order.Value(), 0);
  EXPECT_EQ(order.Caption(), "Only one");
  EXPECT_EQ(reports.values, (Texts{"2"}));
}

}  // namespace
}  // namespace engine
