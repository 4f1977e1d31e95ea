/*
 * Checks which control the keys select next. Tab follows the order of the template and goes round
 * at its ends, arrows go by position, and Enter and Space press what is selected. The tests
 * collect the names of the selected objects in a text and compare the whole path.
 */
#include "engine/ui/button.h"
#include "engine/ui/input_field.h"
#include "engine/ui/scroll_view.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

class NavigationTest : public ToolkitTest {
 protected:
  // Empty when nothing is selected, so a lost selection shows in the path as well.
  std::string Selected() const {
    const SceneObject* selected = EventSystem::Current()->Selected();
    return selected ? selected->Name() : "";
  }
  // Goes on from the current selection, so a second call continues the path of the first.
  std::string TabThrough(int times, bool backwards = false) {
    std::string names;
    for (int i = 0; i < times; ++i) {
      PressKey(Key::Tab, backwards);
      names += Selected() + " ";
    }
    return names;
  }
};

TEST_F(NavigationTest, TabGoesRoundThroughWhatCanBeUsed) {
  // Three buttons must be passed over: off is disabled, hidden is inactive, and covered lies
  // behind the panel in the middle.
  Make(R"(<Group>
      <Row anchor="top" size="0 44">
        <Button name="a"/><Button name="off" enabled="false"/><Input name="field"/>
        <Button name="hidden" active="false"/><Button name="b"/></Row>
      <Button name="covered" size="100 44"/><Panel size="200 200"/></Group>)");
  EXPECT_EQ(TabThrough(4), "a field b a ");
  EXPECT_EQ(TabThrough(2, true), "b field ");
  EXPECT_TRUE(Find<InputField>("field").IsEditing());
}

TEST_F(NavigationTest, WhatIsScrolledAwayComesIntoSight) {
  Make(R"(<Scroll name="list" size="200 100"><Column>
      <Button name="1" size="0 44"/><Button name="2" size="0 44"/><Button name="3" size="0 44"/>
      <Button name="4" size="0 44"/></Column></Scroll>)");
  // With nothing selected, going backwards starts at the last. Four rows of 44 are 176 high in a
  // list of 100, so showing the last one moves the first out of sight.
  EXPECT_EQ(TabThrough(1, true), "4 ");
  EXPECT_TRUE(RectOf("list").Contains(MiddleOf("4")));
  EXPECT_FALSE(RectOf("list").Contains(MiddleOf("1")));
}

TEST_F(NavigationTest, ArrowsGoToTheNearestInTheirDirection) {
  Make(R"(<Group>
      <Button name="above" anchor="top" size="100 44" margin="0 180"/>
      <Scroll name="list" size="200 100"><Column name="rows">
        <Button name="1" size="0 44"/><Button name="2" size="0 44"/><Button name="3" size="0 44"/>
      </Column></Scroll></Group>)");
  Find<ScrollView>("list").SetNormalizedPosition({0, 0});  // the first row lies behind the button
  MainLoop::RunFrame();
  EventSystem::Current()->SetSelected(layer->FindChild("above", true));
  std::string names;
  // Down passes over row 1, which is mostly scrolled away, and lands on 2. Up from within the list
  // does reach 1 and then the button above; the last Up finds nothing further and leaves the
  // selection alone.
  for (const Key key : {Key::Down, Key::Up, Key::Up, Key::Up}) {
    PressKey(key);
    names += Selected() + " ";
  }
  EXPECT_EQ(names, "2 1 above above ");
}

TEST_F(NavigationTest, EnterAndSpacePressWhatIsSelectedAndNothingThatIsHidden) {
  Make(R"(<Row><Button name="a"/><Button name="b"/></Row>)");
  int clicks = 0;
  Find<Button>("a").onClick.Add([&clicks](const Args&) { ++clicks; });
  TabThrough(1);
  PressKey(Key::Enter);
  PressKey(Key::Space);
  EXPECT_EQ(clicks, 2);

  // One frame while hidden is enough to lose the selection. Showing the button again doesn't bring
  // it back, so Enter presses nothing.
  layer->FindChild("a", true)->SetActive(false);
  MainLoop::RunFrame();
  layer->FindChild("a", true)->SetActive(true);
  PressKey(Key::Enter);
  EXPECT_EQ(clicks, 2);
  EXPECT_EQ(Selected(), "");
}

}  // namespace
}  // namespace engine
