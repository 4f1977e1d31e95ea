// A market that comes to the player: what somebody offers or seeks, a few pieces of each.
#include <utility>

#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/roles/role.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/shop_goods.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_thing_info.h"

namespace {

// Its parameter is a list: the goods, the thing that has called the market, who hears of goods that
// are gone, and who trades; without the last one it is the player.
class UIMarket : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textTitle, textMoney, textFavours;
  Weak<ListCtrl> list;
  Weak<engine::SceneObject> nothing;

  // Purse, spare counts and deals all go through here, so a market opened without a trader works
  // on the player throughout.
  Role& Trader() const { return trader_ ? *trader_ : Player::Get(); }
  std::string Shopper() const { return shopper_ ? shopper_->Name() : ""; }
  // It also switches the sign for an empty list, so it has to run after the list has changed, not
  // before.
  void ShowPurse() {
    textMoney->SetTextFormat({GameText::BigNumber(Trader().money->Count())});
    textFavours->SetTextFormat({GameText::BigNumber(Trader().things->Count(Trade::kFavourId))});
    nothing->SetActive(list->DataCount() == 0);
  }

  void OnBtnOK() { Screen::Ask({.text = S(4145), .no = "", .onYes = {this, &UIWindow::Hide}}); }
  void OnCancel() override { OnBtnOK(); }

  void Init() override {
    UIWindow::Init();
    Handle("market_remove", Hears(this, &UIMarket::OnMarketRemove));
    // What is told of a thing leads to the shop.
    Handle("role_set_thing", Hears(this, [this] { isStale_ = IsShowing(); }));
  }
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    const auto* param = Param().As<engine::List>();
    Args fields = param ? param->items : Args();
    // Fields the caller left out become empty entries, so the four reads below stay within bounds
    // even when there is no parameter at all.
    fields.resize(4);
    shopper_ = fields[1].As<Thing>();
    callback_ = fields[2].AsCallback();
    trader_ = Weak<Role>(fields[3].As<Role>());
    textTitle->SetTextRaw(Shopper());
    const auto* goods = fields[0].As<engine::List>();
    // The list is filled before ShowPurse, which reads its DataCount.
    list->UpdateData(goods ? goods->items : Args());
    ShowPurse();
  }

 private:
  void UpdateLogic() override {
    // The flag is cleared as it is read, so however many "role_set_thing" events came since the
    // last run, the rows are updated once.
    if (!std::exchange(isStale_, false)) return;
    list->UpdateAll();
    ShowPurse();
  }
  // Deal in a row emits "market_remove" when its goods run out; this hands them on to whoever
  // opened the market.
  void OnMarketRemove(const ShopGoods& goods) {
    if (callback_) callback_({&goods});
  }

  Ref<Thing> shopper_;
  EventCallback callback_;
  Weak<Role> trader_;
  bool isStale_ = false;
};
const auto type = engine::Register<UIMarket, UIWindow>("UIMarket")
                      .Fields<&UIMarket::textTitle, &UIMarket::textMoney, &UIMarket::textFavours,
                              &UIMarket::list, &UIMarket::nothing>()
                      .Methods<&UIMarket::OnBtnOK>();

// One row of the market, bound to a ShopGoods entry. OnInit fills in what stays the same for the
// entry, and OnUpdate what a deal can change. A press runs from OnSelect through the dialog for
// the count to Deal, which trades and then refreshes or removes the row.
class UIMarketItem : public ListCtrlItem {
 public:
  void OnInit() override {
    const ShopGoods& goods = *Entry<ShopGoods>();
    const bool isSought = goods.kind == ShopGoodsKind::Buy;
    thing_ = ThingFactory::Create(goods.id);
    if (thing_) Get<IconCtrl>("icon")->SetThing(thing_.get());
    // If the factory makes nothing for this id, the row shows the bare id as its name and leaves
    // the icon as it is.
    Get<TextCtrl>("name")->SetTextRaw(thing_ ? thing_->Name() : goods.id);
    Get<TextCtrl>("type")->SetText(isSought ? 4043 : 4044);
    Get<TextCtrl>("type")->SetColor(GameHelper::QualityColor(isSought ? 2 : 6));
    Get<TextCtrl>("price")->SetTextFormat(
        {GameText::BigNumber(isSought ? Trade::kMarketPrice : -Trade::kMarketPrice, 1, true)});
    // Exactly one of the two signs is on: "favour" for sought goods, "coin" for offered ones.
    for (const auto& [child, on] : {std::pair("coin", !isSought), std::pair("favour", isSought)}) {
      CommonUtil::GetChild(Owner(), child, true)->SetActive(on);
    }
    Get<TextCtrl>("verb")->SetText(isSought ? 78864 : 78806);
    OnUpdate();
  }

  void OnUpdate() override {
    const ShopGoods& goods = *Entry<ShopGoods>();
    const bool isSought = goods.kind == ShopGoodsKind::Buy;
    Get<TextCtrl>("num")->SetTextFormatId(isSought ? 77207 : 77130, {goods.count});
    Get<TextCtrl>("round")->SetTextFormat({goods.max});
    // Shown only once part of the goods is gone: with max 5 it is hidden at count 5 and visible at
    // count 3.
    Get<TextCtrl>("round")->SetVisible(goods.max > goods.count);
    Get<TextCtrl>("held")->SetTextFormat({Trade::CountSpare(Market().Trader(), goods.id)});
  }

  void OnSelect(const std::string& button) override {
    if (button == "icon") return;  // tells of the thing
    const Ref<ShopGoods> goods = Entry<ShopGoods>();
    const int32_t most = Trade::MostOf(Market().Trader(), *goods);
    if (most < 1) {
      const bool isSought = goods->kind == ShopGoodsKind::Buy;
      // For offered goods the tip comes only if the trader can pay the price; if he cannot, this
      // method shows no tip of its own.
      if (isSought || Trade::CanPay(Market().Trader(), Trade::kMarketPrice)) Screen::Tip(4048);
      return;
    }
    // The dialog may answer after the row has gone or been given another entry. So the callback
    // holds the row weakly, keeps the goods alive, and deals only if the row still shows those
    // same goods.
    const auto done = [self = Weak<UIMarketItem>(this), goods](int count) {
      if (self && self->Entry<ShopGoods>() == goods.get() && count > 0) self->Deal(count);
    };
    // The ";0" makes the dialog create the thing from its id instead of looking for one that
    // somebody owns.
    UIDialogGive* dialog = UIDialogGive::ShowNum(goods->id + ";0", most, S(3816), done);
    if (!dialog) return;
    dialog->SetMinNum(1);
    // OnShow has put the count of the newly created thing here; it is replaced by the most that
    // can be traded.
    dialog->textMoney->SetTextFormatId(3817, {most});
  }

 private:
  // The cast is used without a check, so these rows may only be put into a UIMarket window.
  UIMarket& Market() const { return *dynamic_cast<UIMarket*>(Window()); }

  void Deal(int32_t count) {
    const Ref<ShopGoods> goods = Entry<ShopGoods>();
    // The market and the goods are fetched first, because the row is not to be relied on after
    // RemoveItem. ShowPurse comes last and uses only the local reference, so that it counts the
    // list without the removed row.
    UIMarket& market = Market();
    if (!Trade::Deal(market.Trader(), *goods, count, market.Shopper())) return;
    if (goods->count > 0) {
      OnUpdate();
    } else {
      EMIT("market_remove", {goods});
      list->RemoveItem(this);
    }
    market.ShowPurse();
  }

  Ref<Thing> thing_;
};
const auto itemType = engine::Register<UIMarketItem, ListCtrlItem>("UIMarketItem");

}  // namespace
