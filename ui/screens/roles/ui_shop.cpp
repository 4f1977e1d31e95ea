/*
 * Lists what a seller offers and follows money and stock while the window is open. OnShow reads
 * the tab, the seller and the patient from the parameter; with tabs it goes on through OnTab,
 * without them it shows a person's goods directly. Both ways end in ShowType, which keeps what
 * IsOffered accepts and hands it to the list. UIThingBuyItem draws an entry with price and stock
 * and passes a purchase on to BuySeveral. Two events then bring the change back, one for the
 * player's money and one for a single entry.
 */
#include "ui/screens/roles/ui_shop.h"

#include <set>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/render/theme.h"
#include "engine/ui/button.h"
#include "engine/ui/toggle.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/shop_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/buy_several.h"
#include "ui/screens/roles/ui_property_thing.h"
#include "ui/screens/roles/ui_thing_item.h"

static const auto type = engine::Register<UIShop, UIWindow>("UIShop")
                             .Fields<&UIShop::list, &UIShop::tab, &UIShop::textMoney,
                                     &UIShop::textTitle, &UIShop::toggleAutoUse>()
                             .Methods<&UIShop::OnTab, &UIShop::OnAutoUseChanged>();

namespace {

// What one tab shows: the kinds to fetch from the seller, and the value that the column "shop"
// must have for things of kind Item. The place in kShelves is the index of the tab.
struct Shelf {
  ThingKind kinds;
  int32_t shopType;
};
// The second tab, for example, shows items whose "shop" is 2 together with all special things on
// offer, since the column is only compared for items.
constexpr Shelf kShelves[] = {{ThingKind::Item, 0},
                              {ThingKind::Item | ThingKind::Special, 2},
                              {ThingKind::Equipment | ThingKind::Item, 3}};

constexpr int kLeft = 78805, kSoldOut = 86112, kFromLevel = 87005;

// Something for sale, with its price and what is left.
class UIThingBuyItem : public UIThingItem {
 public:
  void OnInit() override {
    UIThingItem::OnInit();
    ShowUseButton(true);
    num->SetTextRaw(GameText::BigNumber(Trade::PriceOf(*FindThing())));
    const int32_t count = Shop().Count(FindThing()->tid);
    TextCtrl* left = Get<TextCtrl>("textCount");
    // INT32_MAX stands for a stock without limit, so there is no count worth showing.
    left->SetVisible(count != INT32_MAX);
    count > 0 ? left->SetTextFormatId(kLeft, {count}) : left->SetText(kSoldOut);
    const auto* equip = dynamic_cast<EquipThing*>(FindThing());
    if (equip) desc->SetTextRaw(UIPropertyThing::Summary(*equip));
    // Anything that isn't equipment passes the level test; buying also needs something in stock.
    const bool canWear = !equip || CanWear(*equip), canBuy = canWear && count > 0;
    use->Get<engine::Button>()->SetInteractable(canBuy);
    btnName->SetColor(engine::Theme::Current().ColorOf(canBuy ? "gilt-text" : "off"));
    // For equipment above the player's level the level needed takes the place of the count. The
    // text is made visible again because an unlimited stock has just hidden it.
    if (canWear) return;
    left->SetVisible(true);
    left->SetTextFormatId(kFromLevel, {equip->Level()});
  }
  // Price, count, colour and button all depend on the thing and its stock, so an update draws the
  // entry from the start.
  void OnUpdate() override {
    OnReset();
    OnInit();
  }

  static bool CanWear(const EquipThing& equip) {
    const int32_t level = Player::Get().growth->Level();
    // At the highest level the player may wear anything, even a piece whose level is above that.
    return level >= equip.Level() || level == RoleGrowth::MaxLevel();
  }

  void OnSelect(const std::string& button) override {
    // A press on any other part of the entry is treated as one on the icon.
    if (button != "use") return UIThingItem::OnSelect("icon");
    const Ref<Thing> goods = FindThing();  // the cell will show the next one, or go
    if (goods->Row()->Int("multi") != 0) return BuySeveral::Ask(*goods);
    BuySeveral::AskForOne(*goods);
  }
};
const auto itemType = engine::Register<UIThingBuyItem, UIThingItem>("UIThingBuyItem");

}  // namespace

void UIShop::Init() {
  UIWindow::Init();
  Handle("role_set_thing", Hears(this, &UIShop::OnRoleSetThing));
  Handle("shop_thing", Hears(this, &UIShop::OnShopThing));
}

void UIShop::OnShow() {
  GameHelper::PopIn(*Owner());
  UpdateMoney();
  if (toggleAutoUse) toggleAutoUse->SetIsOnSilently(autoUse);
  // The parts are tab, seller and patient, and the later ones may be missing: "1" opens the second
  // tab of the general shop with no patient, "0;a;b" the first tab with seller a and patient b.
  std::vector<std::string> param = engine::text::Split(ParamString(), ';');
  const std::string sellerId = param.size() > 1 ? param[1] : ShopSystem::sellerId;
  // Set at each opening, even to nothing, because it is static and would otherwise keep the
  // patient of an earlier visit.
  patientId = param.size() > 2 ? param[2] : "";
  seller_ = Role::Find(sellerId);
  if (!seller_) return Hide();
  if (tab) {
    const int index = static_cast<int>(engine::ParseLong(param.front()).value_or(0));
    // If the tab is already the current one, the shelf is filled directly, since the seller may be
    // another than last time. A number that can't be read means the first tab.
    if (index == tab->CurSel()) return OnTab(index);
    return tab->SetCurSel(index);
  }
  kinds_ = ThingKind::AllCanSee;
  shopType_ = -1;
  textTitle->SetTextRaw(seller_->Name());
  ShowType();
  // Whether a person has anything to sell is only known after IsOffered has sorted the goods, so
  // the window looks first and then closes with a tip.
  if (list->ItemCount() > 0) return;
  Hide();
  Screen::Tip(86254, {seller_->Name()});
}

void UIShop::OnTab(int index) {
  const bool isKnown = index >= 0 && index < static_cast<int>(std::size(kShelves));
  kinds_ = isKnown ? kShelves[index].kinds : ThingKind::All;
  if (isKnown) shopType_ = kShelves[index].shopType;
  ShowType();
  list->ShowStart();
}

// A person, without tabs, sells nothing of quality above 3, nothing the shop keeps in limited
// number, and no skills or special things. With tabs only items are narrowed down, by their column
// "shop". Things without a price are never for sale.
bool UIShop::IsOffered(const Thing& thing) const {
  constexpr int32_t kBestForFriends = 3;
  if (thing.Count() < 1 || thing.Price() <= 0) return false;
  if (!tab) {
    return thing.Quality() <= kBestForFriends && !Shop().IsFinite(thing.tid) &&
           !(thing.Kind() & (ThingKind::Skill | ThingKind::Special));
  }
  return thing.Kind() != ThingKind::Item || shopType_ == -1 ||
         thing.Row()->Int("shop") == shopType_;
}

void UIShop::ShowType() {
  if (!seller_) return;
  std::vector<Ref<Thing>> goods;
  std::set<std::string_view> ids;  // of several pieces the first is on the shelf
  for (const Ref<Thing>& thing : seller_->things->All(kinds_)) {
    // The order matters: a piece that isn't offered must not use up its id, or a later piece that
    // is would be lost. The views in the set stay valid because goods holds the things they point
    // into.
    if (IsOffered(*thing) && ids.insert(thing->tid).second) goods.push_back(thing);
  }
  list->UpdateData(goods);
}

void UIShop::UpdateMoney() { textMoney->SetTextFormat({Player::Get().money->Count()}); }

void UIShop::OnRoleSetThing(const Role& role, const Thing& thing) {
  if (IsShowing() && role.IsPlayer() && thing.tid == kMoneyId) UpdateMoney();
}

void UIShop::OnShopThing(const std::string& id, int32_t left) {
  // The event is about the stock of the general shop, so it is ignored while somebody else is
  // selling.
  if (!IsShowing() || !seller_ || seller_->tid != ShopSystem::sellerId) return;
  for (int i = 0; i < list->ItemCount(); ++i) {
    ListCtrlItem* item = list->GetItem(i);
    if (!item || !item->Entry<Thing>() || item->Entry<Thing>()->tid != id) continue;
    // What is sold out stays on the shelf, or the next thing would lie under the same button.
    return list->UpdateItem(i, left < 1 ? Value() : Value(seller_->things->Find(id)));
  }
}
