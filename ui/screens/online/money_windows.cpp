// The account's money, which is kept through all lives: how much of it comes into this one.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/core/kinds.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/goals/life_story.h"
#include "game/roles/role.h"
#include "game/roles/role_stock.h"
#include "platform/sdk_system.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/screens/game_helper.h"

namespace {

// Moves money from the account to the player of the running life. The buttons, the typed text and
// the opening all set the amount through SetUseMoney, and OnConfirm alone moves anything.
class UIDialogMoney : public UIDialog {
 public:
  // ---- parts, from the template ----
  Weak<engine::Image> icon;
  Weak<TextCtrl> textMoney;
  Weak<engine::InputField> input;

  int32_t UseMoney() const { return useMoney_; }
  // Keeps the amount between 0 and what is owned, and writes it back into the input. With 25
  // owned, adding to 20 gives 25, and taking from 5 gives 0. The upper bound is an int32_t, so the
  // cast loses nothing.
  void SetUseMoney(int64_t amount) {
    useMoney_ = static_cast<int32_t>(std::clamp<int64_t>(amount, 0, Own()));
    input->SetTextSilently(std::to_string(useMoney_));
  }
  // Widened before the sum, so that a step near the largest int32_t can't overflow.
  void OnBtnAdd() { SetUseMoney(int64_t{useMoney_} + kStep); }
  void OnBtnSub() { SetUseMoney(int64_t{useMoney_} - kStep); }
  void OnBtnMax() { SetUseMoney(Own()); }

  void Init() override {
    UIDialog::Init();
    input->onEndEdit.Add(Hears(this, [this](const std::string& typed) {
      // Text that is no number brings back the last amount.
      SetUseMoney(engine::ParseLong(typed).value_or(useMoney_));
    }));
    SetNegativeButton("", {});
    SetPositiveButton("", {this, &UIDialogMoney::OnConfirm});
  }
  void OnShow() override {
    constexpr int32_t kFirst = 1000;
    UIDialog::OnShow();
    icon->SetSprite(GameHelper::GetIcon(kMoneyId));
    textMoney->SetTextFormat({Own()});
    // A first proposal, cut to what is there: with 300 owned the dialog opens at 300, with 5000 at
    // 1000.
    SetUseMoney(kFirst);
  }

 private:
  static constexpr int32_t kStep = 10;
  // A negative balance counts as 0, as std::clamp needs an upper bound that isn't below the lower
  // one.
  static int32_t Own() { return std::max(DataSystem::Money(), 0); }

  void OnConfirm() {
    // The balance may have fallen since the amount was set, so it is held against it once more.
    // With nothing to move, or nobody to receive it, the account isn't touched.
    const int32_t amount = std::min(useMoney_, Own());
    if (amount < 1 || !Player::Find()) return;
    DataSystem::SetMoney(DataSystem::Money() - amount);
    Story().Log(MoneyLogKind::MoneyImport, 2, amount, 0);
    Player::Get().money->Add(amount);
    // Sent after both sides have changed, because UIMoneyItem redraws from the account's balance
    // when it hears this.
    EMIT("pay_money");
    Screen::Tip(2093, {amount});
  }

  int32_t useMoney_ = 0;
};
const auto type =
    engine::Register<UIDialogMoney, UIDialog>("UIDialogMoney")
        .Fields<&UIDialogMoney::icon, &UIDialogMoney::textMoney, &UIDialogMoney::input>()
        .Methods<&UIDialogMoney::OnBtnAdd, &UIDialogMoney::OnBtnSub, &UIDialogMoney::OnBtnMax>();

// What there is of it, with the ways to bring some and to get more.
class UIMoneyItem : public ListCtrlItem {
 public:
  void Init() override {
    ListCtrlItem::Init();
    Handle("pay_money", Hears(this, &UIMoneyItem::OnUpdate));
  }
  void Enter() override { OnUpdate(); }
  void OnInit() override { OnUpdate(); }
  // Text and button go by the same test, money above 0, while the way to buy is there only where
  // the platform has a store.
  void OnUpdate() override {
    constexpr int32_t kPutBy = 77162, kNoneYet = 77159;
    const int32_t money = DataSystem::Money();
    Get<TextCtrl>("textNum")->SetTextFormatId(money > 0 ? kPutBy : kNoneYet, {money});
    Get<ButtonCtrl>("use")->SetInteractable(money > 0);
    Get<ButtonCtrl>("buy")->Owner()->SetActive(SDKSystem::HasStore());
  }
  void OnSelect(const std::string& button) override {
    if (button == "buy") return GameHelper::ShowPay();
    // Tested again at the click, since the balance may have changed after the button was last
    // drawn.
    if (button == "use" && DataSystem::Money() > 0) GameHelper::ShowMoneyDialog();
  }
};
const auto itemType = engine::Register<UIMoneyItem, ListCtrlItem>("UIMoneyItem");

}  // namespace
