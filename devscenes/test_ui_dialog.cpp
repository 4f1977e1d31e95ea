// Message boxes that lead to each other, and tips.
#include "engine/core/register.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_tip.h"

namespace {

// The boxes form a ring: OK in the first leads to Ask, Cancel in the second leads back to Active,
// and OK in the second ends the round.
class TestUIDialog : public BaseScript {
 public:
  void Active() override {
    UIDialog::ShowDialog1("test ShowDialog1", "tip", "OK", {this, &TestUIDialog::Ask},
                          UILayer::Default);
  }

 private:
  void Ask() {
    UITip::ShowTip("this is a test!");
    UIDialog::ShowDialog2("test ShowDialog2", "tip", "Cancel", {this, &TestUIDialog::OnCancel},
                          "OK", {this, &TestUIDialog::OnOK}, UILayer::Default);
  }
  void OnOK() { UITip::ShowTip("this is an ok!"); }
  void OnCancel() {
    // Opens the first box again before the tip is shown.
    Active();
    UITip::ShowTip("this is a cancel!");
  }
};
const auto dialogType = engine::Register<TestUIDialog, BaseScript>("Framework.TestUIDialog");

class TestUITip : public BaseScript {
 public:
  std::string text = "this is tip!";
  // The text is read at the press, so a value set through the registered field counts from the
  // next tip on.
  void OnBtnTip() { UITip::ShowTip(text); }
};
const auto tipType = engine::Register<TestUITip, BaseScript>("Framework.TestUITip")
                         .Fields<&TestUITip::text>()
                         .Methods<&TestUITip::OnBtnTip>();

}  // namespace
