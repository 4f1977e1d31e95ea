// The question of an event, which must be answered. Two answers are two buttons, more are rows.
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "game/core/screen.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_dialog.h"

namespace {

class UIEventChoice : public UIDialog {
 public:
  void OnShow() override {
    UIDialog::OnShow();
    SetTouchHide(false);
    const Screen::Choice& choice = Screen::OpenChoice();
    textTitle->SetTextRaw(choice.title);  // a letter has no bar for it
    SetContent(std::string(engine::text::Trim(choice.text)));
    const std::vector<std::string>& options = choice.options;
    const bool isPair = options.size() == 2;
    btnNegative->SetActive(isPair);
    btnPositive->SetActive(isPair);
    if (isPair) {
      textNegative->SetTextRaw(options[0]);
      textPositive->SetTextRaw(options[1]);
    }
    Get<ListCtrl>("list")->UpdateData(isPair ? std::vector<std::string>() : options);
  }

  void OnSelect(int option) { Choose(option); }
  void OnBtnNegative() override { Choose(0); }
  void OnBtnPositive() override { Choose(1); }
  void OnCancel() override {}
  bool HasCancel() const override { return false; }

 private:
  void Choose(int option) {
    Hide();
    Log::Info("CmdChoose:" + std::to_string(option));
    Screen::Answer(option);
  }
};
const auto type =
    engine::Register<UIEventChoice, UIDialog>("UIEventChoice").Methods<&UIEventChoice::OnSelect>();

class UIAnswerItem : public ListCtrlItem {
 public:
  void OnInit() override { Get<TextCtrl>("Text")->SetTextRaw(engine::ToText(data)); }
};
const auto itemType = engine::Register<UIAnswerItem, ListCtrlItem>("UIAnswerItem");

}  // namespace
