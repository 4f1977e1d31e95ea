/*
 * Checks the rows that show a property as name and value, and their variants with a number field,
 * a dropdown or a lock. Row builds one from a template, and the test then sets it up through its
 * setters and looks at the label or widget. Changes to what a row shows appear in the next frame,
 * so Frames(1) stands between a setter and the look at its effect; InputValue, Value and Lock
 * answer at once.
 */
#include "ui/framework/controls/property_items.h"

#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/label.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/choice_ctrls.h"
#include "ui/framework/controls/text_ctrl.h"

namespace {

// Names and descriptions of attributes come from the tables, which aren't there: only their keys
// show.
class PropertyTest : public WindowTest {
 protected:
  template <class T>
  T& Row(const std::string& script, const std::string& parts, const std::string& content = "") {
    // The names in parts, such as btnPop='pop', refer to children, so content has to bring
    // elements of those names.
    return *Make("<Row size='400 50' script='" + script + "' textCtrl='text' " + parts +
                 "><Text name='text'/>" + content + "</Row>")
                .Get<T>();
  }
  static std::string Shown(const UIPropertyItem& row) { return row.textCtrl->Label()->Text(); }
  VoidCallback Count() {
    return {[this] { ++calls; }};
  }
  int calls = 0;
};

TEST_F(PropertyTest, ARowShowsNameAndValueOfTheLastChangeInTheNextFrame) {
  UIPropertyItem& row = Row<UIPropertyItem>("UIPropertyItem", "btnPop='pop'",
                                            "<Button name='pop' notifyUpDown='true' soundId='0'/>");
  row.SetKey("fame");
  EXPECT_TRUE(row.btnPop->Visible());
  row.SetKey("atk");  // needs no explanation
  EXPECT_FALSE(row.btnPop->Visible());
  row.SetKeyString("Attack");
  // Marks the value as a rate, which adds the percent sign, even to a value given as text such as
  // "none".
  row.SetIsRate(true);
  row.SetValue(15);
  EXPECT_EQ(Shown(row), "");
  Frames(1);
  EXPECT_EQ(Shown(row), "Attack 15%");
  row.SetValueString("none");
  Frames(1);
  EXPECT_EQ(Shown(row), "Attack none%");
  // A reset drops the value text and the percent sign but keeps the number, so 15 comes back.
  row.OnReset();
  row.SetKeyString("Defence");
  Frames(1);
  EXPECT_EQ(Shown(row), "Defence 15");
}

TEST_F(PropertyTest, ARowExplainsItselfWhileItsButtonIsPressed) {
  auto& row =
      Row<UIPropertyItem>("UIPropertyItem", "btnPop='pop' tipContainer='pop'",
                          "<Button name='pop' size='40 40' notifyUpDown='true' soundId='0'/>");
  row.SetKey("fame");
  Frames(1);
  const engine::Vec2 at = row.btnPop->Owner()->GetRect()->WorldArea().Center();
  Press(at);
  // The description is tied to the press: on while the button is held, off at its release.
  EXPECT_TRUE(row.ShowDesc());
  Frames(15);
  Release(at);
  EXPECT_FALSE(row.ShowDesc());
}

TEST_F(PropertyTest, ANumberKeepsToItsBoundsAndAllItsDigits) {
  auto& row = Row<UIPropertyInputItem>("UIPropertyInputItem", "input='in'",
                                       "<Input name='in' onEndEdit='OnEndEdit'/>");
  row.SetKeyString("Tax");
  row.SetMinValue(1);
  row.SetMaxValue(50000);
  row.SetValue(25000);
  row.cb = Count();
  Frames(1);
  EXPECT_EQ(row.InputString(), "25000");
  struct Case {
    const char* typed;
    const char* kept;
  };
  // The bounds are 1 and 50000. Text without a number and numbers below the range end at 1;
  // 99999999999999 doesn't fit a 32 bit int and must end at 50000 rather than wrap round.
  for (const Case& one : {Case{"150", "150"}, Case{"letters", "1"}, Case{"-7", "1"},
                          Case{"99999999999999", "50000"}, Case{"", "1"}}) {
    row.input->ActivateInputField();
    row.input->SetText(one.typed);
    EXPECT_EQ(std::to_string(row.InputValue()), one.kept);  // before it is confirmed
    row.input->DeactivateInputField();
    EXPECT_EQ(row.InputString(), one.kept);
  }
  // One call for each of the five ended edits; reading InputValue in between adds none.
  EXPECT_EQ(calls, 5);
}

TEST_F(PropertyTest, NewChoicesStartAnewTheSameOnesKeepThePlayersChoice) {
  auto& row = Row<UIPropertyDropdownItem>(
      "UIPropertyDropdownItem", "dropdown='choice'",
      "<Dropdown name='choice' size='100 44' onValueChanged='OnEndEdit'/>");
  engine::Dropdown& choice = *row.dropdown->Owner()->Get<engine::Dropdown>();
  const std::vector<std::string> postures{"peace", "watch", "war"};
  row.Setup(postures, 1);
  Frames(1);
  EXPECT_EQ(choice.Value(), 1);
  // Set after the first Setup, so calls counts the player's choice alone.
  row.cb = Count();
  choice.SetValue(2);
  EXPECT_EQ(row.Value(), 2);
  EXPECT_EQ(calls, 1);
  row.Setup(postures, 2);
  Frames(1);
  EXPECT_EQ(choice.Value(), 2);
  // Another list begins at the index it brings. The old choice 2 would be valid here too, but must
  // not carry over.
  row.Setup({"yes", "no", "later"}, 0);
  Frames(1);
  EXPECT_EQ(choice.Value(), 0);
}

TEST_F(PropertyTest, ALockIsGreenWhenClosedAndOpenForTheNextUse) {
  auto& row = Row<UIPropertyLockItem>("UIPropertyLockItem", "imageLock='lock'",
                                      "<Image name='lock' size='20 20'/>");
  EXPECT_FALSE(row.Lock());
  row.ToggleLock();
  // The colour changes within ToggleLock, without waiting for a frame.
  EXPECT_EQ(row.imageLock->GetColor(), (engine::Color{0, 255, 0}));
  row.OnReset();
  EXPECT_FALSE(row.Lock());
}

}  // namespace
