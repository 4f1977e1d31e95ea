/*
 * Takes payment in coin and mind, prices and sells things, trades with markets and pays for
 * lessons. Buy and Learn go through Pay, which asks CanPay, and so Lack, before it takes anything;
 * the goods or the lesson come only after it has returned true. Sell and Deal move money and
 * things directly: Sell skips what is gone already, and Deal first cuts the count to what MostOf
 * allows. Sums that could outgrow 32 bits are made in 64 and saturated at the end.
 */
#include "game/deeds/trade.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/loot.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/goals/life_story.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/shop_goods.h"
#include "game/things/shop_system.h"
#include "game/things/thing_factory.h"

// ---- paying ----

std::string Trade::Lack(const Role& payer, int64_t coin) {
  // With 40 coin and a price of 100, missing is 60. A price below 1 lacks nothing, whatever the
  // purse holds.
  const int64_t missing = coin - payer.money->Count();
  if (coin < 1 || missing < 1) return {};
  const std::string amount = GameText::BigNumber(missing);
  return payer.IsPlayer() ? GameConfig::Format(85000, {amount})
                          : GameConfig::Format(85001, {amount, payer.Name()});
}

// The tip comes before onCoinShort, which runs for the player alone and only if something has set
// it.
bool Trade::CanPay(const Role& payer, int64_t coin) {
  const std::string lack = Lack(payer, coin);
  if (lack.empty()) return true;
  Screen::Tip(lack);
  if (payer.IsPlayer() && onCoinShort) onCoinShort();
  return false;
}

// Both amounts are checked before either is taken, so a refusal leaves coin and mind as they were.
// Who lacks both hears of the coin alone, as that check returns first.
bool Trade::Pay(Role& payer, int64_t coin, int64_t mind) {
  constexpr int32_t kTooLittleMind = 3388;
  if (!CanPay(payer, coin)) return false;
  if (mind > 0 && payer.mind->Total() < mind) {
    Screen::Tip(kTooLittleMind);
    return false;
  }
  payer.money->Spend(engine::Saturate(coin));
  payer.mind->Sub(mind);
  return true;
}

// The check reads the purse of the role behind the place, while the spending goes through the
// place itself.
bool Trade::Pay(Place& place, int64_t coin) {
  if (!CanPay(place.self->GetRole(), coin)) return false;
  place.self->SpendMoney(engine::Saturate(coin));
  return true;
}

// The cost goes in with its sign turned, as money that leaves: for 500 coin, LeaderContriFor is
// asked about -500.
std::string Trade::MeritLine(const Place& place, int64_t coin) {
  const int32_t merit = place.self->LeaderContriFor(engine::Saturate(-coin));
  return merit == 0 ? "" : "\n" + GameConfig::Format(85012, {GameText::Signed(merit)});
}

// ---- buying ----

int32_t Trade::PriceOf(const Thing& goods) {
  // Goods without an owner, and those of the shop's own seller, keep the list price. For others
  // the ratio falls as the seller's feeling for the player rises: a price of 100 becomes 120 at
  // feeling 0, 110 at half the maximum and 100 at the maximum. Dislike raises it beyond 120, and
  // the clamp holds it between a tenth and ten times the price.
  const Role* seller = goods.FindOwner();
  const int32_t price = ShopSystem::PriceOf(goods);
  if (!seller || seller->tid == ShopSystem::sellerId) return price;
  const auto feel = static_cast<float>(Relations().Feel(*seller, Player::Get()));
  // At least 1, so that the ratio never divides by zero.
  const auto most = static_cast<float>(std::max(Feelings::Max(), 1));
  const float ratio = std::clamp(1.2f - 0.2f * feel / most, 0.1f, 10.0f);
  return engine::Truncate(ratio * static_cast<float>(price));
}

bool Trade::Buy(Role& buyer, Thing& goods, int32_t count) {
  const Ref<Thing> offered(&goods);  // the last one leaves the shelf
  const int32_t price = PriceOf(goods);
  if (price < 1 || count < 1 || count > Shop().Count(goods.tid)) return false;
  // Of made pieces no two are alike: he gets what he saw.
  const bool isMade = goods.Kind() == ThingKind::Equipment && goods.IsUnique();
  // The copy is made before anything is paid, while the piece is certainly still as he saw it.
  const Ref<Thing> made = isMade ? ThingFactory::Copy(goods) : nullptr;
  // Widened before the multiplication, as price times count may not fit 32 bits.
  if (!Pay(buyer, int64_t{price} * count)) return false;
  // From here on offered is read and not goods: the reference keeps the thing alive even if its
  // last copy leaves the shelf.
  AppUtil::EmitEvent("player_buy_thing", {offered->tid, count});
  if (made) {
    buyer.things->AddObject(*made, 1, true);
  } else {
    buyer.things->Add(offered->tid, count);
  }
  return true;
}

// ---- selling ----

int32_t Trade::WorthOf(const std::vector<Ref<EquipThing>>& pieces) {
  int64_t worth = 0;
  for (const Ref<EquipThing>& piece : pieces) worth += piece->SellPrice();
  return engine::Saturate(worth);
}

// The whole sum goes to the owner of the last piece sold, so the list must hold pieces of one
// owner.
int32_t Trade::Sell(const std::vector<Ref<EquipThing>>& pieces) {
  constexpr int32_t kOwnThings = 4;  // how the story of his life calls it
  int64_t worth = 0;
  Ref<Role> seller;
  for (const Ref<EquipThing>& piece : pieces) {
    if (!piece->FindOwner() || piece->Count() < 1) continue;  // sold already
    // The owner is read before the removal, which may end the tie between the piece and him.
    seller = piece->FindOwner();
    worth += piece->SellPrice();
    seller->things->RemoveByKey(piece->Key());
  }
  if (!seller) return 0;
  const int32_t money = engine::Saturate(worth);
  if (seller->IsPlayer()) Story().Log(MoneyLogKind::MoneyMake, kOwnThings, money, 0);
  seller->money->Add(money);
  return money;
}

// ---- a market ----

// The weakest first.
static ThingList Spare(const Role& trader, const std::string& id) {
  ThingList pieces = trader.things->OfId(id);
  // This thins out a copy of the list; the trader keeps what is dropped here.
  std::erase_if(pieces, [](const Ref<Thing>& piece) {
    return piece->Kind() == ThingKind::Equipment && piece->Equipped();
  });
  std::ranges::stable_sort(pieces, {}, &Thing::Power);
  return pieces;
}

int32_t Trade::CountSpare(const Role& trader, const std::string& id) {
  int64_t count = 0;
  for (const Ref<Thing>& piece : Spare(trader, id)) count += piece->Count();
  return engine::Saturate(count);
}

// A market that seeks goods is bound by what the trader can spare, one that sells by the coin he
// has. With 30 coin at a price of 1 and 12 goods on offer, the answer is 12.
int32_t Trade::MostOf(const Role& trader, const ShopGoods& goods) {
  const bool isSought = goods.kind == ShopGoodsKind::Buy;
  const int32_t most =
      isSought ? CountSpare(trader, goods.id) : trader.money->Count() / kMarketPrice;
  return std::min(most, goods.count);
}

bool Trade::Deal(Role& trader, ShopGoods& goods, int32_t count, const std::string& market) {
  constexpr int32_t kNothing = 4048, kTaken = 4143, kGiven = 4144;
  count = std::min(count, MostOf(trader, goods));
  if (count < 1) {
    Screen::Tip(kNothing);
    return false;
  }
  const bool isSought = goods.kind == ShopGoodsKind::Buy;
  const int32_t price = count * kMarketPrice;
  if (isSought) {
    trader.things->Add(kFavourId, price);
    int32_t left = count;
    for (const Ref<Thing>& piece : Spare(trader, goods.id)) {
      // Takes from the weakest stack on: for 4 out of stacks of 2 and 5 it takes 2 and 2, then
      // nothing from later ones. The count was cut to MostOf above, so the stacks suffice.
      const int32_t taken = std::min(left, piece->Count());
      if (taken > 0) trader.things->RemoveObject(*piece, taken);
      left -= taken;
    }
  } else {
    trader.money->Spend(price);
    trader.things->Add(goods.id, count);
  }
  News::Good(isSought ? kGiven : kTaken,
             {GameText::Amount(goods.id, count), count,
              GameText::Amount(isSought ? kFavourId : kMoneyId, price), trader.Name()},
             market);
  // MostOf reads this count, so the next deal is bound by what is left.
  goods.count -= count;
  return true;
}

// ---- lessons ----

// A poor man's lesson costs no less than a talk over drinks.
int32_t Trade::LessonFee(const Thing& skill) {
  constexpr int kDrinks = 20;  // row of the table "global"
  // A teacher with 5000 coin asks 500, or the table's amount if that is higher. The skill must
  // have an owner, as his purse is read unchecked.
  return std::max(skill.FindOwner()->money->Count() / 10, GameConfig::GlobalInt(kDrinks));
}

void Trade::Learn(Thing& skill) {
  constexpr int32_t kTitle = 3219;
  constexpr float kWillingness = 1.5f;
  Role &teacher = *skill.FindOwner(), &player = Player::Get();
  const int32_t fee = LessonFee(skill);
  if (!Pay(player, fee)) return;
  // The fee is paid before the roll and is not given back when the teacher declines.
  if (!Loot::Roll(teacher, skill.tid, kWillingness, true)) {
    return News::Bad(3233, {teacher.Name(), fee}, kTitle);
  }
  const Ref<Thing> learned = player.things->Add(skill.tid);
  if (learned) News::Good(3234, {teacher.Name(), fee, learned->Name()}, kTitle);
}
