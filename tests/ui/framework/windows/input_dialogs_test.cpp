/*
 * Checks the two dialogs that ask for a number or a text, using taps, keys and direct edits of
 * their fields. The number is kept within the bounds given to ShowNum; the text is handed over
 * through the static UIDialogInput::input, which ShowInput fills and the callback reads.
 */
#include "ui/framework/windows/input_dialogs.h"

#include "engine/ui/input_field.h"
#include "tests/ui/framework/windows/test_windows.h"

namespace {

class InputDialogTest : public WindowTest {
 protected:
  void TapOn(UIWindow* window, const char* name) {
    Frames(10);
    const engine::Vec2 at = window->Owner()->FindChild(name, true)->GetRect()->WorldArea().Center();
    Press(at);
    Release(at);
  }
};

TEST_F(InputDialogTest, ANumberKeepsToItsBounds) {
  int chosen = 0;
  UINumSelect* window =
      UINumSelect::ShowNum(1, 10, "", {[&chosen](int number) { chosen = number; }});
  ASSERT_NE(window, nullptr);
  // Starts at the lower bound 1. Taps that would leave 1 to 10 change nothing, and the steps build
  // on each other, so their order matters.
  for (const auto& [button, number] : std::vector<std::pair<const char*, int>>{
           {"BtnSub", 1}, {"BtnAdd", 2}, {"BtnMax", 10}, {"BtnAdd", 10}, {"BtnSub", 9}}) {
    TapOn(window, button);
    EXPECT_EQ(window->Num(), number) << button;
  }
  const auto type = [window](const char* text) {
    window->input->ActivateInputField();
    window->input->SetText(text);
    // Ending the edit is what applies the bounds: \"50\" becomes \"10\".
    window->input->DeactivateInputField();
    return window->input->Text();
  };
  EXPECT_EQ(type("50"), "10");
  EXPECT_EQ(type("4"), "4");
  TapOn(window, "BtnOK");
  EXPECT_EQ(chosen, 4);
  EXPECT_FALSE(window->IsShowing());
  EXPECT_EQ(UINumSelect::ShowNum(5, 10, "", {})->Num(), 5);
}

TEST_F(InputDialogTest, TheButtonsCallbackReadsWhatWasTyped) {
  std::string heard;
  UIDialogInput* dialog =
      UIDialogInput::ShowInput("Name", "", "Old Oak", {[&heard] { heard = UIDialogInput::input; }});
  ASSERT_NE(dialog, nullptr);
  EXPECT_EQ(UIDialogInput::input, "Old Oak");
  Frames(1);
  PressKey(engine::Key::End);  // the field has the cursor already
  Type(" Ridge");
  TapOn(dialog, "BtnNeutral");  // ends the edit first
  EXPECT_EQ(heard, "Old Oak Ridge");

  dialog = UIDialogInput::ShowInput("Name", "", "Old Oak", {});
  Frames(1);
  Type("Moth");
  // Escape drops the edit and brings back the text the dialog was opened with.
  PressKey(engine::Key::Escape);
  EXPECT_EQ(dialog->inputField->Text(), "Old Oak");

  // Shown without ShowInput, the dialog must not inherit the text of its last use.
  UIWindow* bare = ui->Show("UIDialogInput");
  Frames(1);
  EXPECT_EQ(dynamic_cast<UIDialogInput*>(bare)->inputField->Text(), "");
  EXPECT_EQ(UIDialogInput::input, "");
}

}  // namespace
