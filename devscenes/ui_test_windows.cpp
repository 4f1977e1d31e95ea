// A page with a button for each kind of window.
#include "engine/core/register.h"
#include "engine/ui/rect.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/simple_ctrls.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/input_dialogs.h"
#include "ui/framework/windows/ui_debug.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_tip.h"

namespace {

// Nearly every dialog reports to Tell, which writes the answer onto the page, so one look shows
// which callback ran and with what.
class UITestWindows : public UIWindow {
 public:
  void Active() override {
    UIWindow::Active();
    ButtonCtrl* bubble = Get<ButtonCtrl>("BtnBubble");
    // Down opens the bubble; up and cancel both close it, so it doesn't stay behind when a press
    // ends without a release on the button. The button is passed along to tie the handlers to this
    // one and not to the others on the page.
    Handle("down", Hears(this, &UITestWindows::ShowBubble), bubble);
    Handle("up", Hears(this, &UITestWindows::HideBubble), bubble);
    Handle("cancel", Hears(this, &UITestWindows::HideBubble), bubble);
  }

  void OnBtnNotice() {
    UIDialog::ShowDialog1(S("test.notice.text"), S("test.notice"), "", Answer("test.seen"),
                          UILayer::Default);
  }
  void OnBtnQuestion() {
    UIDialog::ShowDialog2(S("test.question.text"), S("test.question.title"), S("test.stay"),
                          Answer("test.stay"), S("test.leave"), Answer("test.leave"),
                          UILayer::Default);
  }
  void OnBtnChoice() {
    UIDialog* dialog =
        UIDialog::ShowDialog(S("test.choice.text"), S("test.choice.title"), S("test.refuse"),
                             Answer("test.refuse"), S("test.wait"), Answer("test.wait"),
                             S("test.accept"), Answer("test.accept"), UILayer::Default);
    // Gives the dialog a fourth outcome besides its three buttons, for when it is hidden by a
    // touch, so that this way out is reported as well.
    dialog->SetTouchHide(true)->SetHideCallback(Answer("test.outside"));
  }
  void OnBtnNumber() {
    UINumSelect* picker = UINumSelect::ShowNum(
        1, 240, S("test.number.title"),
        IntCallback(this, [this](int number) { Tell(std::to_string(number)); }));
    picker->SetShowName(S("test.herbs"));
    picker->SetDesc(S("test.number.text"));
  }
  void OnBtnText() {
    UIDialogInput::ShowInput(S("test.name.title"), S("test.name.text"), S("test.hall"),
                             VoidCallback(this, [this] { Tell(UIDialogInput::input); }));
  }
  void OnBtnTip() {
    // Two tips in a row, to see how the second gets on with the first while that is still showing.
    UITip::ShowTip(S("test.tip1"));
    UITip::ShowTip(S("test.tip2"));
  }
  void OnBtnBanner() { UITipAchieve::ShowTip(S("test.banner")); }
  void OnBtnWait() { App::UI()->Show("UILoading"); }
  void OnBtnGuide() { App::UI()->Show("UITestGuide"); }
  // Changes the whole scene, where the buttons above only put a window over this page.
  void OnBtnMap() { App::ChangeScene("TestTileWorld"); }
  // Asks the window system for the current state instead of keeping a flag, so the button stays
  // right when the console is opened or closed by other means.
  void OnBtnConsole() { UIDebug::ShowDebug(!App::UI()->IsShowing("UIDebug")); }

 private:
  void Tell(const std::string& answer) {
    Get<TextCtrl>("answer")->SetTextFormatId("test.answer", {answer});
  }
  // Keeps only the pointer to the key, so callers pass literals. The key is looked up when the
  // button is pressed, not when the dialog opens.
  VoidCallback Answer(const char* text) {
    return {this, [this, text] { Tell(S(text)); }};
  }
  // The bubble gets the rect of the page and that of the pressed button, so its place follows the
  // button and no position is written here.
  void ShowBubble(const ButtonCtrl& pressed) {
    engine::Rect& button = engine::Rect::Of(*pressed.Owner());
    UIPopupTip::Show(S("test.bubble.text"), engine::Rect::Of(*Owner()), &button);
  }
  void HideBubble() { UIPopupTip::Hide(); }
};
const auto type =
    engine::Register<UITestWindows, UIWindow>("UITestWindows")
        .Methods<&UITestWindows::OnBtnNotice, &UITestWindows::OnBtnQuestion,
                 &UITestWindows::OnBtnChoice, &UITestWindows::OnBtnNumber,
                 &UITestWindows::OnBtnText, &UITestWindows::OnBtnTip, &UITestWindows::OnBtnBanner,
                 &UITestWindows::OnBtnWait, &UITestWindows::OnBtnGuide, &UITestWindows::OnBtnMap,
                 &UITestWindows::OnBtnConsole>();

// Shows what to press, and lets nothing else be pressed.
class UITestGuide : public UIWindow {
 public:
  void Init() override {
    UIWindow::Init();
    // Added in Init and not in OnShow, so that showing the guide again doesn't add the handler
    // again and answer one click several times.
    Get<MaskCtrl>("mask")->ON_PC(Hears(this, &UITestGuide::OnMask));
  }
  void OnShow() override {
    // The page with the button has to exist already, as it does when the guide is opened from
    // there; the result is used without a check.
    engine::Rect* button = App::UI()->GetWindow("UITestWindows")->Get<engine::Rect>("BtnNotice");
    Get<MaskCtrl>("mask")->raycastTransform = button;
    engine::Rect& frame = *Get<engine::Rect>("frame");
    // The frame has to match the button first, because the tip takes its place from the frame:
    // with the frame at (0, -200) the tip goes to (0, -124).
    frame.Match(*button);
    Get<engine::Rect>("tip")->SetAnchoredPosition(frame.AnchoredPosition() + engine::Vec2{0, 76});
  }

 private:
  void OnMask(const std::string& path) {
    // The mask may report other things than clicks; those leave the guide open.
    if (path == "Click") Hide();
  }
};
const auto guideType = engine::Register<UITestGuide, UIWindow>("UITestGuide");

}  // namespace
