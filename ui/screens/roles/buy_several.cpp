#include "ui/screens/roles/buy_several.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/goals/life_story.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/item_thing.h"
#include "game/things/shop_system.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"
#include "game/things/thing_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_shop.h"

namespace {

struct Lottery {
  std::string_view id;
  int32_t block, blockPays;
  int32_t prizes[3];
};
constexpr Lottery kLotteries[] = {{"3203", 11111, 11100, {10000, 1000, 100}},
                                  {"3204", 1110111, 1110000, {1000000, 100000, 10000}}};
constexpr int32_t kLastTickets[] = {0, 10, 110};  // up to which each prize is won

const Lottery* FindLottery(std::string_view id) {
  const auto* found = std::ranges::find(kLotteries, id, &Lottery::id);
  return found == std::end(kLotteries) ? nullptr : found;
}

void TellPrize(int64_t prize) {
  if (prize < 1) return News::Bad(3064, {}, 2075);
  const int32_t money = engine::Saturate(prize);
  News::Good(3065, {GameText::BigNumber(money)}, 2075);
  Story().Log(MoneyLogKind::MoneyMake, 3, money, 0);
  Player::Get().money->Add(money);
}

// Soup when he is well, and a cure for what he hasn't got.
bool IsWasted(const Thing& thing) {
  const Role& player = Player::Get();
  const std::string what = thing.Row()->Text("param1");
  if (thing.SubKind() == static_cast<int32_t>(ItemThing::Type::Attr)) {
    return (what == "hp" && player.body->Hp() >= player.body->HpMax()) ||
           (what == "fp" && player.body->Fp() >= player.body->FpMax());
  }
  const size_t takes = what.find("=-");
  return takes != what.npos && player.things->Count(what.substr(0, takes)) < 1;
}

void UseBought(const std::string& id, int32_t count) {
  RoleThings& things = *Player::Get().things;
  if (FindLottery(id)) {
    things.Remove(id, count);
    return TellPrize(BuySeveral::DrawTickets(id, count));
  }
  const ItemThing::Sum sum;
  for (int32_t i = 0; i < count; ++i) {
    const Ref<Thing> thing = things.Find(id);
    if (!thing || !BuySeveral::UseAtOnce(*thing)) return;
  }
}

void Buy(const std::string& id, int32_t price, int32_t count) {
  Role& player = Player::Get();
  const int64_t cost = int64_t{price} * count;
  if (count < 1 || cost > player.money->Count()) return GameHelper::OnMoneyShort();
  AppUtil::EmitEvent("player_buy_thing", {id, count});
  player.money->Spend(static_cast<int32_t>(cost));
  {
    const News::Page page;
    player.things->Add(id, count);
    if (UIShop::autoUse) UseBought(id, std::min(player.things->Count(id), count));
  }
  AppUtil::EmitEvent("pay_money");
  Screen::Tip(2069, {GameText::Amount(id, count)});
}

}  // namespace

void BuySeveral::Ask(const std::string& thingId) {
  Ref<Thing> offered(Shop().Seller().things->Find(thingId));
  if (!offered) offered = ThingFactory::Create(thingId);  // people sell what the shop hasn't got
  const int32_t price = offered ? UIShop::PriceOf(*offered) : 0;
  if (price < 1) return GameHelper::OnMoneyShort();
  const int32_t money = Player::Get().money->Count();
  const int32_t most = std::min(money / price, Shop().Count(thingId));
  if (most < 1) return GameHelper::OnMoneyShort();
  UIDialogGive* dialog = UIDialogGive::ShowNum(
      thingId + ";0", most, {}, [thingId, price](int count) { Buy(thingId, price, count); });
  dialog->textMoney->SetTextFormatId(78822,
                                     {GameText::BigNumber(price), GameText::BigNumber(money)});
}

bool BuySeveral::UseAtOnce(Thing& thing) {
  if (!thing.IsUsable() || !Uses().CanUse(thing.tid) || IsWasted(thing)) return false;
  thing.Use(Player::Get());
  return true;
}

int64_t BuySeveral::DrawTickets(const std::string& thingId, int32_t count) {
  const Lottery* lottery = FindLottery(thingId);
  if (!lottery) return 0;
  int64_t total = int64_t{count / lottery->block} * lottery->blockPays;
  bool won[3] = {};
  for (int32_t left = count % lottery->block; left > 0 && !(won[0] && won[1] && won[2]); --left) {
    const int32_t ticket = AppUtil::RandomFrom(lottery->block);
    for (size_t i = 0; i < 3; ++i) {
      if (won[i] || ticket > kLastTickets[i]) continue;
      won[i] = true;
      total += lottery->prizes[i];
      break;
    }
  }
  return total;
}
