// What the account's diamonds buy. The server sells it; whatever arrives is handed over also when
// this window has long been closed, so here things are only shown.
#include <array>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/core/screen.h"
#include "game/goals/inherit_system.h"
#include "game/online/deliveries.h"
#include "game/online/net_api.h"
#include "game/roles/role.h"
#include "game/things/item_thing.h"
#include "game/things/thing.h"
#include "game/things/thing_factory.h"
#include "platform/sdk_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/online/ui_pay_item.h"
#include "ui/screens/roles/ui_property_thing.h"

namespace {

// Its parameter is the number of a tab.
class UIShopDiam : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TabCtrl> tab;
  Weak<ListCtrl> list;
  Weak<TextCtrl> diam, desc;

  void OnTab(int index) {
    static constexpr std::array kDescriptions{5412, 5413, 5410, 5411};
    const bool isKnown = index >= 0 && index < std::ssize(kDescriptions);
    desc->SetVisible(isKnown);
    if (isKnown) desc->SetText(kDescriptions.at(index));
    list->UpdateData(RowsOfCategory("shop_diam", index));
  }
  void OnBtnMore() { GameHelper::ShowWindow("UIDialogBuyMoney"); }

  void Init() override {
    UIWindow::Init();
    Handle(NetApi::EVENT_SHOP_BUY, Hears(this, &UIShopDiam::OnChange));
    Handle(NetApi::EVENT_LOGIN, Hears(this, &UIShopDiam::OnChange));
    Handle("role_set_thing", Hears(this, &UIShopDiam::OnRoleSetThing));
  }
  void OnShow() override {
    UIWindow::OnShow();
    UIBackground::Display(*this, true);
    GameHelper::PopIn(*Owner());
    ShowDiamonds();
    CommonUtil::GetChild(Owner(), "BtnMore", true)->SetActive(SDKSystem::HasStore());
    const int index = static_cast<int>(engine::ParseLong(ParamString()).value_or(0));
    if (index == tab->CurSel()) return OnTab(index);
    tab->SetCurSel(index);
  }
  void OnHide() override {
    UIWindow::OnHide();
    UIBackground::Display(*this, false);
  }

 private:
  void ShowDiamonds() {
    const DataSystem& data = *App::Data();
    diam->SetTextFormat({data.Diamond()});
    CommonUtil::GetChild(Owner(), "adsDiamond", true)
        ->SetActive(data.AdsEnabled && data.HasAdsDay("2", 0));
  }
  // Diamonds of the account are also told of as things of the player.
  void OnRoleSetThing(const Role&, const Thing& thing) {
    if (IsShowing() && thing.tid == "5006") ShowDiamonds();
  }
  void OnChange() {
    ShowDiamonds();
    list->UpdateAll();
  }
};
const auto type =
    engine::Register<UIShopDiam, UIWindow>("UIShopDiam")
        .Fields<&UIShopDiam::tab, &UIShopDiam::list, &UIShopDiam::diam, &UIShopDiam::desc>()
        .Methods<&UIShopDiam::OnTab, &UIShopDiam::OnBtnMore>();

// What comes first in a description is what the thing does.
std::string FirstSentence(const std::string& text) {
  for (const std::string_view end : {". ", "。"}) {
    if (const size_t at = text.find(end); at != text.npos) {
      return text.substr(0, at) + std::string(engine::text::Trim(end));
    }
  }
  return text;
}

class UIShopDiamItem : public UIPayItem {
 public:
  void OnInit() override {
    UIPayItem::OnInit();
    ShowUse();
    OnUpdate();
  }

  // What lasts for ever is bought once; of the rest the player may not have room for more.
  void OnUpdate() override {
    const CountList items = Items();
    const bool isForEver = Row().Int("forever") == 1;
    const bool isTooLate = !items.Empty() && ItemThing::ComesTooLate(items.At(0).key);
    const bool isTooMany = !items.Empty() && ItemThing::IsOneTooMany(items.At(0).key);
    const bool isOffered =
        isForEver ? !items.Empty() && App::Data()->GetItem(items.At(0).key) < items.At(0).value
                  : Heirs().CheckAdd(items).empty();
    CommonUtil::GetChild(Owner(), "use", true)->SetActive(isOffered);
    TextCtrl& num = *Get<TextCtrl>("num");
    num.SetText(isForEver ? 5414 : isTooLate ? 77990 : isTooMany ? 5415 : 5404);
    num.SetVisible(!isOffered);
  }

  void OnSelect(const std::string& button) override {
    if (button != "use") return UIPayItem::OnSelect("icon");
    // Who presses again because nobody has answered, may get it with the login.
    const std::string id = Row().Text("id");
    const int32_t before = Deliveries::Awaits(id) ? App::Data()->Diamond() : 0;
    GameHelper::RequireLogin([id, before, price = Row().Int("price")](int result) {
      if (result != 0 || before - App::Data()->Diamond() >= price) return;
      constexpr int kTooFew = 105901;
      if (App::Data()->Diamond() < price) {
        return SDKSystem::HasStore() ? GameHelper::ShowPay() : Screen::Tip(kTooFew);
      }
      NetApi::BuyShopItem(id);
    });
  }

 private:
  // Below how many there are, or for how long.
  void ShowUse() {
    const CountList items = Items();
    const Ref<Thing> thing = items.Empty() ? nullptr : ThingFactory::MakeBare(items.At(0).key);
    if (!thing) return;
    const std::string amount = GameConfig::Format(Row().Int("desc"), {items.At(0).value});
    const std::string gear = UIPropertyThing::WorthOfGear(*thing);
    Get<TextCtrl>("desc")->SetTextRaw(amount + "\n" +
                                      (gear.empty() ? FirstSentence(thing->ConfigDesc()) : gear));
  }
};
const auto itemType = engine::Register<UIShopDiamItem, UIPayItem>("UIShopDiamItem");

}  // namespace
