// What is sold for real money, by the platform's payment service. Without one it says so.
#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/label.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "game/things/thing.h"
#include "game/things/thing_id.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/online/ui_pay_item.h"
#include "ui/screens/roles/ui_thing_info.h"
#include "ui/screens/roles/ui_thing_list.h"

// Goes through the whole table and keeps the entries whose category matches, in the order of the
// table. Values that are not objects are skipped, so a caller may count on each result being a
// row. No match gives an empty list. The diamond shop calls it too, with a table of its own.
Args RowsOfCategory(const std::string& table, int32_t category) {
  Args rows;
  for (const auto& [id, value] : *App::Config()->GetJson(table)) {
    const JsonObject* row = value.As<JsonObject>();
    if (row && row->Int("category") == category) rows.push_back(value);
  }
  return rows;
}

// The first thing in the row's list stands for the whole offer: it gives the number in the
// description, the quality and the count on the icon. An empty list puts 0 in all three.
void UIPayItem::OnInit() {
  const CountList items = Items();
  const bool isEmpty = items.Empty();
  Get<TextCtrl>("name")->SetTextRaw(ConfigText::Name(&Row()));
  Get<TextCtrl>("desc")->SetTextRaw(
      GameConfig::Format(Row().Int("desc"), {isEmpty ? 0 : items.At(0).value}));
  const JsonObject* thing = isEmpty ? nullptr : ThingId::Row(items.At(0).key);
  IconCtrl& icon = *Get<IconCtrl>("icon");
  // The row's own icon goes before that of the thing. Without a thing the row is taken even if it
  // names no icon, so that ConfigText::Icon gets no null.
  const bool hasIcon = Row().ContainsKey("icon") || !thing;
  icon.SetSprite(ConfigText::Icon(hasIcon ? &Row() : thing));
  icon.SetQuality(thing ? thing->Int("quality") : 0);
  // A count of 1 is passed as 0, just as for an empty list; 60 stays 60.
  icon.SetDown(isEmpty || items.At(0).value == 1 ? 0 : items.At(0).value);
  Get<TextCtrl>("btnName")->SetTextFormat({Row().Text("price")});
}

// Whatever is not "use" asks what is in the offer: a single entry opens directly, and several, or
// none, go to the list.
void UIPayItem::OnSelect(const std::string& button) {
  if (button == "use") return GameHelper::BuyProduct(Row().Text("pid"));
  const CountList items = Items();
  if (items.Count() == 1) return UIThingInfo::ShowThing(items.At(0).key);
  UIThingList::ShowThings(items, {}, ConfigText::Name(&Row()));
}

namespace {
const auto itemType = engine::Register<UIPayItem, ListCtrlItem>("UIPayItem");

// Its parameter is the number of a tab.
class UIPay : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TabCtrl> tab;
  Weak<ListCtrl> list;

  void OnTab(int index) { list->UpdateData(RowsOfCategory("pay", index)); }
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    const int index = static_cast<int>(engine::ParseLong(ParamString()).value_or(0));
    // When the tab already stands there, the list is filled by hand. Otherwise it is left to the
    // change of the tab to call OnTab.
    if (index == tab->CurSel()) return OnTab(index);
    tab->SetCurSel(index);
  }
};
const auto type = engine::Register<UIPay, UIWindow>("UIPay")
                      .Fields<&UIPay::tab, &UIPay::list>()
                      .Methods<&UIPay::OnTab>();

// The diamonds that are for sale, for a quick purchase.
class UIDialogBuyMoney : public UIDialog {
 public:
  void OnShow() override {
    UIDialog::OnShow();
    for (int i = 0; i < 3; ++i) {
      const JsonObject* row = Product(i);
      engine::SceneObject* button = Owner()->FindChild("BtnBuy" + std::to_string(i + 1), true);
      // Buy uses its product without a test, so a button with no row must not be there to press:
      // with two rows, BtnBuy3 is switched off.
      button->SetActive(row);
      if (row) button->GetBelow<engine::Label>()->SetText(F(kOffer, OfferOf(i, *row)));
    }
  }
  void OnBtnBuy1() { Buy(0); }
  void OnBtnBuy2() { Buy(1); }
  void OnBtnBuy3() { Buy(2); }

 private:
  static constexpr int kOffer = 87009, kFirstName = 77156, kDollars = 77153;

  // The pointer outlives the local list, so it holds only as long as the configuration keeps the
  // row.
  static const JsonObject* Product(int index) {
    const Args rows = RowsOfCategory("pay", 0);
    return index < std::ssize(rows) ? rows[index].As<JsonObject>() : nullptr;
  }
  // "A few: 60 diamonds, $0.99"
  static Args OfferOf(int index, const JsonObject& row) {
    const CountList items = ParseCountList(row.Text("item"));
    // The names are consecutive texts: index 0 takes 77156, index 2 takes 77158. The row must list
    // at least one thing.
    return {S(kFirstName + index), GameConfig::Format(row.Int("desc"), {items.At(0).value}),
            F(kDollars, {row.Text("price")})};
  }
  static void Buy(int index) { GameHelper::BuyProduct(Product(index)->Text("pid")); }
};
const auto dialogType = engine::Register<UIDialogBuyMoney, UIDialog>("UIDialogBuyMoney")
                            .Methods<&UIDialogBuyMoney::OnBtnBuy1, &UIDialogBuyMoney::OnBtnBuy2,
                                     &UIDialogBuyMoney::OnBtnBuy3>();
}  // namespace
