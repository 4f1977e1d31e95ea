/*
 * Carries a purchase from the wish to the thing in use. Ask lets the player choose an amount and
 * AskForOne puts a question only in special cases; both end in Buy, which is the one place that
 * trades. When UIShop::autoUse is on, Buy goes on to use what was bought and to put on better
 * gear. The dialogs answer after Ask and AskForOne have returned, so their callbacks hold the
 * goods with a Ref.
 */
#include "ui/screens/roles/buy_several.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/lottery.h"
#include "game/deeds/trade.h"
#include "game/goals/task_record.h"
#include "game/goals/task_system.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/item_thing.h"
#include "game/things/shop_system.h"
#include "game/things/thing_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/roles/thing_actions.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_shop.h"

namespace {

// Somebody waits for it.
bool IsPromised(const std::string& id) {
  // A thing stays promised while no more are held than the task wants: with 3 wanted, the third is
  // still kept and only a fourth may be used. Tasks that are done don't count.
  for (const TaskKind kind : {TaskKind::Main, TaskKind::Branch}) {
    for (const TaskRecord* task : Tasks().All(kind)) {
      if (!task->IsGiveThingTask() || task->IsDone() || !task->IsTarget(id)) continue;
      if (Player::Get().things->Count(id) <= task->Target()) return true;
    }
  }
  return false;
}

// Of what does him good only so often he has used, or holds, as many.
bool IsTooMany(const Thing& goods) {
  // Uses and stock are added in 64 bits. With a UseMax of 5, 3 used and 2 held are already too
  // many, since the piece about to be bought isn't counted yet. A UseMax of 0 sets no limit.
  const int64_t had = int64_t{Uses().Count(goods.tid)} + Player::Get().things->Count(goods.tid);
  return goods.UseMax() > 0 && had >= goods.UseMax();
}

bool IsMedicine(const Thing& thing) {
  const std::string what = thing.Row()->Text("param1");
  return what == "hp" || what == "fp" || what.find("=-") != what.npos;  // takes an illness away
}

// False: it is kept for later. What is worked on costs again each time.
bool UseAtOnce(Thing& thing) {
  const bool isWork = thing.SubKind() == static_cast<int32_t>(ItemThing::Type::Progress);
  if (isWork || IsPromised(thing.tid) || !thing.IsUsable() || !Uses().CanUse(thing.tid))
    return false;
  // Medicine goes to the shop's patient if that id finds a role; everything else, and medicine
  // without a patient, goes to the player. Whether it is wasted must be judged on that same
  // person.
  Role* patient = IsMedicine(thing) ? Role::Find(UIShop::patientId) : nullptr;
  Role& user = patient ? *patient : Player::Get();
  if (ThingActions::IsWasted(thing, user)) return false;
  thing.Use(user);
  return true;
}

ThingList Gear() { return Player::Get().things->All(ThingKind::Equipment); }

// What has come since then, also out of a parcel, when it is better than what he wears.
void WearNew(const ThingList& before) {
  for (const Ref<Thing>& thing : Gear()) {
    // Only what wasn't in the list before the purchase is looked at, so older gear that was left
    // off on purpose stays off.
    if (std::ranges::find(before, thing) != before.end()) continue;
    auto& piece = static_cast<EquipThing&>(*thing);
    // GainsBy is asked anew for each piece, after earlier ones may have been put on, so a second
    // new piece has to measure up to the first.
    if (ThingActions::IsWornOnBody(piece) && Player::Get().gear->GainsBy(piece)) {
      piece.SetEquipped(true);
    }
  }
}

void UseBought(const std::string& id, int32_t count) {
  // Tickets are handed in all together and never reach the loop below.
  if (Lottery::IsTicket(id)) return Lottery::HandIn(id, count);
  const ItemThing::Sum sum;
  for (int32_t i = 0; i < count; ++i) {
    // Looked up again in every round, because the use before may have taken the last one. The
    // first piece that is refused ends the loop, and the rest stays in stock.
    const Ref<Thing> thing = Player::Get().things->Find(id);
    if (!thing || !UseAtOnce(*thing)) return;
  }
}

}  // namespace

void BuySeveral::Ask(Thing& goods) {
  const int32_t price = Trade::PriceOf(goods), money = Player::Get().money->Count();
  // A price below 1 must stop here, for the next line divides by it.
  if (price < 1 || !Trade::CanPay(Player::Get(), price)) return;
  // Neither purse nor stock may be exceeded: 1000 coins at a price of 300 with 8 in the shop allow
  // 3.
  const int32_t most = std::min(money / price, Shop().Count(goods.tid));
  const auto buy = [goods = Ref(&goods)](int count) { Buy(*goods, count); };
  UIDialogGive* dialog = UIDialogGive::ShowNum(goods.tid + ";0", most, {}, buy);
  dialog->SetPrice(price);
  dialog->textMoney->SetTextFormatId(78822,
                                     {GameText::BigNumber(price), GameText::BigNumber(money)});
}

void BuySeveral::AskForOne(Thing& goods) {
  constexpr int32_t kDear = 5000, kQuestion = 86259, kNoMoreUse = 85031, kTitle = 78806;
  constexpr int64_t kPartOfPurse = 5;
  const int32_t price = Trade::PriceOf(goods), money = Player::Get().money->Count();
  // Dear means at least 5000 and at least a fifth of the purse: 6000 out of 30000 brings the
  // question, 6000 out of 30001 doesn't. The 64-bit factor keeps the product from overflowing.
  const bool isDear = price >= kDear && price * kPartOfPurse >= money, isTooMany = IsTooMany(goods);
  // Whoever can't pay isn't asked either: Buy is called directly, and a refusal by Trade::Buy ends
  // it there.
  if (price > money || (!isDear && !isTooMany)) return Buy(goods, 1);
  // When both reasons hold, the text about no more use wins over that about the price.
  Screen::Ask({.text = GameConfig::Format(isTooMany ? kNoMoreUse : kQuestion,
                                          {GameText::Piece(goods), GameText::BigNumber(price),
                                           GameText::BigNumber(money)}),
               .title = GameConfig::Text(kTitle),
               .no = "",
               .onYes = [goods = Ref(&goods)] { Buy(*goods, 1); }});
}

void BuySeveral::Buy(Thing& goods, int32_t count) {
  // Id and name are read before the trade, so that using the goods and the closing tip don't
  // depend on what the trade does to them.
  const std::string id = goods.tid;
  const std::string what = goods.IsUnique() ? GameText::Piece(goods) : GameText::Amount(id, count);
  {
    const News::Page page;
    // Has to be taken before the trade, or WearNew would find nothing new.
    const ThingList before = Gear();
    if (!Trade::Buy(Player::Get(), goods, count)) return;
    if (UIShop::autoUse) {
      // Older pieces of the same thing count as well, so the amount is capped at what was bought:
      // 2 held before and 3 bought give min(5, 3) = 3 uses.
      UseBought(id, std::min(Player::Get().things->Count(id), count));
      WearNew(before);
    }
  }
  AppUtil::EmitEvent("pay_money");
  Screen::Tip(2069, {what});
}
