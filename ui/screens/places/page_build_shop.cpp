// A place's shop: what it sells to the place and what it seeks. For money the shelves are filled
// anew.
#include "engine/core/register.h"
#include "framework/data/game_config.h"
#include "game/buildings/place_shop.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/things/item_thing.h"
#include "game/things/shop_goods.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/places/ui_building.h"
#include "ui/screens/roles/ui_dialog_give.h"

namespace {

// Shows the goods of a place's shop and lets the place trade them or pay for new ones. The page
// owns the list and the renewal of the shelves, while each row handles the trade in its own goods
// and reaches the shop through the page above it. Renewing is asked first, then paid, then
// counted, and then the list gets its data again. A row that runs out of goods takes itself off
// the list.
class UIPageBuildShop : public UIPageBuildBase {
 public:
  Weak<ListCtrl> list;
  Weak<TextCtrl> textLeft;  // how often the goods can still be changed

  PlaceShop& Shop() const { return Get<PlaceShop>(); }

 protected:
  void Refresh() override {
    UIPageBuildBase::Refresh();
    GetWindow().SetPositiveButton(4049, {this, &UIPageBuildShop::OnBtnRefresh});
    ShowGoods();
  }
  void ShowHead() override { GetWindow().ShowHead(4045, {Get().TotalN()}); }

 private:
  static int32_t RefreshCost() {
    constexpr int kCost = 190;  // row of the table "global"
    return GameConfig::GlobalInt(kCost);
  }

  // Used both by Refresh and after a renewal, as the goods and the number of renewals left change
  // together.
  void ShowGoods() {
    list->UpdateData(Shop().Goods());
    textLeft->SetTextFormat({Shop().RefreshesLeft(), GameText::BigNumber(RefreshCost())});
  }

  void OnBtnRefresh() {
    // Refused before the question is asked, so nobody agrees to a price for a renewal that can't
    // be had.
    if (Shop().RefreshesLeft() < 1) return Screen::Tip(4050);
    const int32_t cost = RefreshCost();
    Screen::Ask({.text = F(4051, {GameText::BigNumber(cost)}) + Trade::MeritLine(GetPlace(), cost),
                 .title = Shop().Name(),
                 .no = "",
                 .onYes = {this, &UIPageBuildShop::RefreshGoods}});
  }

  void RefreshGoods() {
    // Payment comes first: if it fails, the goods and the count stay as they were. Otherwise 3
    // renewals left become 2, and the shelves are shown after both changes.
    if (!Trade::Pay(GetPlace(), RefreshCost())) return;
    Shop().SetRefreshesLeft(Shop().RefreshesLeft() - 1);
    Shop().RefreshGoods();
    ShowGoods();
    Screen::Tip(4052);
  }
};
const auto type = engine::Register<UIPageBuildShop, UIPageBuildBase>("UIPageBuildShop")
                      .Fields<&UIPageBuildShop::list, &UIPageBuildShop::textLeft>();

// Something on the shelves. A touch asks how many to trade.
class UIPlaceBuildShopItem : public ListCtrlItem {
 public:
  void OnInit() override {
    const ShopGoods& goods = *Entry<ShopGoods>();
    const Thing& thing = Shop().Sample(goods);
    // Buy is seen from the shop: it seeks these goods and the place sells them. Type, colour and
    // the sign of the price all turn on this.
    const bool isSought = goods.kind == ShopGoodsKind::Buy;
    Get<IconCtrl>("icon")->SetSprite(thing.Icon());
    Get<IconCtrl>("icon")->SetQuality(thing.Quality());
    Get<TextCtrl>("name")->SetTextRaw(NameOf(thing));
    Get<TextCtrl>("type")->SetText(isSought ? 4043 : 4044);
    Get<TextCtrl>("type")->SetColor(GameHelper::QualityColor(isSought ? kGain : kCost));
    // The price is shown from the purse of the place: 50 for goods the shop seeks, -50 for goods
    // it sells.
    const int64_t price = Shop().UnitPrice(goods);
    Get<TextCtrl>("price")->SetTextFormat(
        {GameText::BigNumber(isSought ? price : -price, 1, true)});
    Get<TextCtrl>("round")->SetTextFormat({goods.max});
    // This has to stay the last step, for it removes the row when there are no goods left.
    ShowCount();
  }

  void OnSelect(const std::string&) override {
    // The callback holds this Ref as well, so the goods the dialog was opened for still exist when
    // the answer comes, even if the shelves have been renewed.
    const Ref<ShopGoods> goods = Entry<ShopGoods>();
    const int32_t most = Shop().MostOf(*goods);
    if (most < 1) {
      const bool isSought = goods->kind == ShopGoodsKind::Buy;
      const Role& payer = *Shop().FindOwner();  // the place, out of its chest
      // The tip is given when money isn't the hindrance: the shop seeks the goods, or the place
      // could pay for one. If the place can't pay, this tip is left out.
      if (isSought || Trade::CanPay(payer, Shop().UnitPrice(*goods))) Screen::Tip(4048);
      return;
    }
    UIDialogGive* dialog = UIDialogGive::ShowNum(PlaceShop::ThingIdOf(*goods) + ";0", most, S(3816),
                                                 {this, [this, goods](int count) {
                                                    if (Entry<ShopGoods>() != goods.get())
                                                      return;  // the shelves are others by now
                                                    // The trade lowers what is left, so the count is
                                                    // shown again, which may take the row away.
                                                    Shop().Trade(*goods, count);
                                                    ShowCount();
                                                  }});
    dialog->textMoney->SetTextFormatId(3817, {most});
    constexpr int32_t kBuyFor = 86253, kSellFor = 78860;
    // The wording is from the side of the place: what the shop buys, the place sells.
    dialog->SetPrice(Shop().UnitPrice(*goods),
                     goods->kind == ShopGoodsKind::Buy ? kSellFor : kBuyFor);
  }

 private:
  static constexpr int kGain = 2, kCost = 6;  // qualities, for their colours

  // The name of a recipe doesn't tell that it is one.
  static std::string NameOf(const Thing& thing) {
    constexpr int32_t kRecipe = 76585;
    // The cast gives null for things of another class, and those keep their plain name.
    const auto* item = dynamic_cast<const ItemThing*>(&thing);
    return item && item->IsDesign() ? GameConfig::Format(kRecipe, {thing.Name()}) : thing.Name();
  }

  // Works just for rows within a UIPageBuildShop, where the page is found above the list.
  PlaceShop& Shop() const { return Owner()->GetAbove<UIPageBuildShop>()->Shop(); }

  void ShowCount() {
    const ShopGoods& goods = *Entry<ShopGoods>();
    // Nothing more may be done with the row after it is removed, so the method ends here.
    if (goods.count < 1) return list->RemoveItem(this);
    constexpr int32_t kInStock = 76580, kTheyWant = 76584;
    Get<TextCtrl>("num")->SetTextFormatId(goods.kind == ShopGoodsKind::Buy ? kTheyWant : kInStock,
                                          {goods.count});
  }
};
const auto itemType = engine::Register<UIPlaceBuildShopItem, ListCtrlItem>("UIPlaceBuildShopItem");

}  // namespace
