// The question of an event, which must be answered. Two short answers are two buttons, others are
// rows, and so are those of which one can't be given: it says why.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/render/theme.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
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
    const auto isFree = [](const std::string& obstacle) { return obstacle.empty(); };
    const bool isPair = options.size() == 2 && std::ranges::all_of(choice.obstacles, isFree) &&
                        IsShort(*textNegative, options[0]) && IsShort(*textPositive, options[1]);
    btnNegative->SetActive(isPair);
    btnPositive->SetActive(isPair);
    Get<ListCtrl>("list")->UpdateData(isPair ? std::vector<std::string>() : options);
  }

  void OnSelect(int option) { Choose(option); }
  void OnBtnNegative() override { Choose(0); }
  void OnBtnPositive() override { Choose(1); }
  void OnCancel() override {}
  bool HasCancel() const override { return false; }

 private:
  // Writes it, and sees whether it stands on one line.
  static bool IsShort(TextCtrl& button, const std::string& answer) {
    constexpr float kWidth = 212;  // of the text on half the letter
    button.SetTextRaw(answer);
    return button.Owner()->Get<engine::Label>()->PreferredWidth() <= kWidth;
  }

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
  void OnInit() override {
    const std::vector<std::string>& obstacles = Screen::OpenChoice().obstacles;
    const auto index = static_cast<size_t>(Index());
    const std::string obstacle = index < obstacles.size() ? obstacles[index] : "";
    const std::string answer = engine::ToText(data);
    TextCtrl& text = *Get<TextCtrl>("Text");
    text.SetTextRaw(obstacle.empty() ? answer : F(85006, {answer, obstacle}));
    text.SetColor(engine::Theme::Current().ColorOf(obstacle.empty() ? "gilt-text" : "quiet"));
    Owner()->Get<engine::Button>()->SetInteractable(obstacle.empty());
  }
};
const auto itemType = engine::Register<UIAnswerItem, ListCtrlItem>("UIAnswerItem");

}  // namespace
