// The till, and whatever passes from hand to hand: nothing may be owed, lost, doubled or owned by
// two.
#include "game/deeds/trade.h"

#include <gtest/gtest.h>

#include <map>
#include <set>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/deeds/acts.h"
#include "game/deeds/player_acts.h"
#include "game/places/place_visitors.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/find_person.h"
#include "game/things/shop_goods.h"
#include "game/things/shop_system.h"
#include "tests/support/test_game.h"

namespace {

constexpr const char* kGoods[] = {"5001", "5004", "3001", "3405", "2002", "2281", "8101", "1001"};
// With min and max both 40 the starting stock isn't left to chance.
const TestApp::Tables kStock{{"shop", R"({"1":{"tid":"3405","min":40,"max":40,"refresh":0}})"}};

// Six traders who pass things, coin and a person round at random. Deal makes one move, which may
// be impossible on purpose, and Sum counts what all of them hold, which must stay the same.
class Market {
 public:
  Market() : game_(kStock) {
    // The seller's row has to be there before the shop starts, and he is one of the traders, so
    // that goods sold by the shop are counted on both sides.
    game_.AddRow("role", ShopSystem::sellerId, R"({"place":-3})");
    Shop().Start();
    ids_ = {std::string(kPlayerId), ShopSystem::sellerId};
    for (int i = 0; i < 4; ++i) ids_.push_back(game_.AddRole().tid);
    for (const std::string& id : ids_) {
      Role::Get(id).money->SetCount(5000);
      for (const char* goods : kGoods) Role::Get(id).things->Add(goods, 3);
    }
    // The person handed on is a role of his own and not among the traders, so he appears in the
    // sums as a thing, never as an owner.
    Role::Get(ids_[2]).things->Add(game_.AddRole().tid);  // people are handed on too
  }

  void Deal() {
    Role &giver = Anybody(), &receiver = Anybody();
    const ThingList all = giver.things->All();
    // Some calls do nothing, which is harmless as the sums are compared, not the number of deals.
    if (&giver == &receiver || all.empty()) return;
    const Ref<Thing> thing = all[AppUtil::RandomFrom(static_cast<int>(all.size()))];
    const int32_t count = AppUtil::RandomFrom(6);
    switch (AppUtil::RandomFrom(4)) {
      case 0:  // more than there is
        // Asks for up to 5 * 999 = 4995 pieces where few exist; neither side may end up with more
        // than there were.
        return giver.things->GiveTo(
            ParseCountList(thing->Key() + "-" + std::to_string(count * 999)), receiver);
      case 1:
        giver.money->Spend(count);
        return receiver.money->Add(count);
      case 2:
        return Buy(count);
      default:
        // Worn pieces are given away too, so a gift must also leave the right owner behind for
        // something that was equipped.
        if (thing->IsEquipable()) thing->SetEquipped(!thing->Equipped());
        CountList gift;
        gift.Set(thing->Key(), count);
        giver.things->GiveTo(gift, receiver);
    }
  }

  // How many there are of each, all hands together.
  std::map<std::string, int64_t> Sum() const {
    std::map<std::string, int64_t> sum;
    std::set<std::string> keys;
    for (const std::string& id : ids_) {
      Role& role = Role::Get(id);
      for (const Ref<Thing>& thing : role.things->All()) {
        sum[thing->tid] += thing->Count();
        // An ordinary thing has to vanish with its last piece; the special kind may stand at zero.
        EXPECT_TRUE(thing->Kind() == ThingKind::Special || thing->Count() > 0) << thing->tid;
        EXPECT_EQ(thing->FindOwner(), &role) << thing->tid;
        // The insertion fails when the key was seen before, in whichever hand, so a unique thing
        // with two owners is caught.
        EXPECT_TRUE(!thing->IsUnique() || keys.insert(thing->Key()).second) << thing->tid;
      }
    }
    // An entry at zero and no entry mean the same, but would make two maps unequal.
    std::erase_if(sum, [](const auto& entry) { return entry.second == 0; });
    return sum;
  }

  void Reload() { game_.Reload(); }

 private:
  Role& Anybody() { return Role::Get(ids_[AppUtil::RandomFrom(static_cast<int>(ids_.size()))]); }

  void Buy(int32_t count) {
    const Ref<Thing> goods = Shop().Goods("3405");
    const int32_t before = game_.Player().money->Count();
    if (!Trade::Buy(game_.Player(), *goods, count)) return;
    // Buying takes the coin from the player without giving it to the seller. What he paid is added
    // by hand, or the total would shrink with each purchase.
    Shop().Seller().money->Add(before - game_.Player().money->Count());  // it keeps no books
  }

  TestGame game_;
  Ids ids_;
};

}  // namespace

TEST(Trade, NothingIsLostOrDoubledInHundredsOfRounds) {
  Market market;
  const auto sum = market.Sum();
  EXPECT_GT(sum.size(), 8u);
  for (int round = 0; round < 400; ++round) {
    for (int i = 0; i < 10; ++i) market.Deal();
    ASSERT_EQ(market.Sum(), sum) << round;
    // At rounds 50, 150, 250 and 350 the game is loaded again, and the same sums must come back.
    if (round % 100 == 50) {
      market.Reload();
      ASSERT_EQ(market.Sum(), sum) << round << ", loaded";
    }
  }
}

TEST(Trade, WhoCantPayHearsWhatHeLacksAndKeepsWhatHeHas) {
  TestGame game;
  Role& player = game.Player();
  player.money->SetCount(100);
  player.mind->SetTotal(4);

  // 703 asked and 100 there: the tip names the missing 603, not the price.
  EXPECT_FALSE(Trade::Pay(player, 703));
  EXPECT_EQ(game.tips.back(), "You lack 603 coin.");
  // The coin would do, but 5 of mind are asked and he has 4. Neither may be taken unless both can
  // be paid.
  EXPECT_FALSE(Trade::Pay(player, 100, 5));
  EXPECT_EQ(player.money->Count(), 100);
  EXPECT_TRUE(Trade::Pay(player, 100, 4));
  EXPECT_EQ(player.money->Count(), 0);
  EXPECT_EQ(player.mind->Total(), 0);

  // A debt counts as lacking too: 10 + 50 = 60.
  player.money->SetCount(-50);  // of an old life
  EXPECT_FALSE(Trade::Pay(player, 10));
  EXPECT_EQ(game.tips.back(), "You lack 60 coin.");
}

TEST(Trade, WhatIsThrownSellsForAThirdOfItsPrice) {
  TestGame game;
  Role& player = game.Player();
  player.money->SetCount(0);
  const Ref<Thing> thrown = player.things->Add("2281", 2);
  // Both entries point to one and the same stack of two, so a sale has to take a piece for each
  // entry, not the stack for each.
  const std::vector<Ref<EquipThing>> pieces(
      2, Ref<EquipThing>(static_cast<EquipThing*>(thrown.get())));
  const int32_t worth = Trade::WorthOf(pieces);
  // The third is rounded down for each piece before adding: at a price of 11 two pieces bring 3 +
  // 3 = 6, not 22 / 3 = 7.
  EXPECT_EQ(worth, 2 * (thrown->Price() / 3));
  EXPECT_GT(worth, 0);

  EXPECT_EQ(Trade::Sell(pieces), worth);
  EXPECT_EQ(player.money->Count(), worth);
  EXPECT_EQ(player.things->Count("2281"), 0);
  // The list still holds references to what was sold; selling it twice must bring nothing.
  EXPECT_EQ(Trade::Sell(pieces), 0);  // they are gone
}

TEST(Trade, AMarketPaysAFavourForEachPieceThatItSeeks) {
  TestGame game;
  Role& player = game.Player();
  player.things->Add("3001", 8);
  const Ref<ShopGoods> sought = Make<ShopGoods>();
  sought->id = "3001";
  // Buy is meant from the market's side: the player hands over pieces and is paid in favours.
  sought->kind = ShopGoodsKind::Buy;
  sought->count = 5;

  EXPECT_EQ(Trade::MostOf(player, *sought), 5);
  // 99 is cut down to the 5 that are sought, so 8 - 5 = 3 remain. After that the demand is used
  // up, and a further piece is refused although he has some.
  EXPECT_TRUE(Trade::Deal(player, *sought, 99, ""));
  EXPECT_EQ(player.things->Count("3001"), 3);
  EXPECT_EQ(player.things->Count(Trade::kFavourId), 5);
  EXPECT_FALSE(Trade::Deal(player, *sought, 1, ""));
  EXPECT_EQ(player.things->Count("3001"), 3);
}

TEST(Trade, AMarketTakesTheWeakestPieceAndNothingThatIsWorn) {
  TestGame game;
  Role& player = game.Player();
  const Ref<Thing> worn = player.things->Add("2002"), strong = player.things->Add("2002"),
                   weak = player.things->Add("2002");
  worn->SetEquipped(true);
  static_cast<EquipThing&>(*strong).SetLevel(20);
  const Ref<ShopGoods> sought = Make<ShopGoods>();
  sought->id = "2002";
  sought->kind = ShopGoodsKind::Buy;
  sought->count = 5;

  // Three pieces less the worn one leave 2, though 5 are sought.
  EXPECT_EQ(Trade::MostOf(player, *sought), 2);
  EXPECT_TRUE(Trade::Deal(player, *sought, 1, ""));
  EXPECT_EQ(player.things->OfId("2002"), (ThingList{worn, strong}));
  // Even when asked for as many as possible, it takes the strong piece and leaves the worn one.
  EXPECT_TRUE(Trade::Deal(player, *sought, 99, ""));
  EXPECT_EQ(player.things->OfId("2002"), ThingList{worn});
}

// By every door it costs the same, and only once he is found.
TEST(Trade, SeekingSomebodyCostsATenthOfWhatHeHas) {
  TestGame game;
  Place& here = game.AddPlace();
  Role &player = game.Player(), &rich = game.AddRole(R"({"name":"Rich Enough"})");
  game->FlyPlace(here.tid);
  rich.money->SetCount(43870);
  // A tenth of 43870 is 4387, so the first purse is one coin short and the second is exact.
  for (const int32_t money : {4386, 4387}) {
    player.money->SetCount(money);
    FindPerson::Seek(player, rich.tid, "");
    EXPECT_EQ(player.money->Count(), money);  // he has only been asked
    // Payment follows the answer, not the request. In the first pass he can't pay and the search
    // comes to nothing.
    game.Answer();
  }
  EXPECT_EQ(player.money->Count(), 0);
  EXPECT_TRUE(here.visitors->Has(rich));
}

TEST(Trade, ALessonIsPaidAlsoWhenItTeachesNothing) {
  TestGame game;
  Role& player = game.Player();
  // The number after the id is the chance that the teacher passes the skill on: 0 and 100 leave
  // nothing to luck, and the fee is due both times.
  for (const auto& [isWilling, columns] :
       {std::pair(false, R"({"drop_old":"1102-0"})"), {true, R"({"drop_old":"1102-100"})"}}) {
    Role& teacher = game.AddRole(columns);
    Thing& skill = *teacher.things->Add("1102");
    player.money->SetCount(Trade::LessonFee(skill));
    Trade::Learn(skill);
    EXPECT_EQ(player.money->Count(), 0);
    EXPECT_EQ(player.things->Count("1102"), isWilling ? 1 : 0);
  }
}

TEST(Trade, ADayOutCostsNoMoreThanWasSaid) {
  TestGame game;
  Role &player = game.Player(), &master = game.AddRole(R"({"level":60})");
  for (Role* role : {&player, &master}) {
    static_cast<UpgradableThing&>(*role->things->Add("1101")).SetLevel(5);
  }
  const Acts::DayPrice price = Acts::PriceOfDay(player, master);
  EXPECT_GT(price.most, price.least);

  // One coin below the highest price, though well able to pay the lowest: the day is called off,
  // and nothing is taken.
  player.money->SetCount(engine::Saturate(price.most - 1));
  PlayerActs::PlayWith(master);
  EXPECT_EQ(player.money->Count(), price.most - 1);  // he has stayed at home
  for (int i = 0; i < 50; ++i) {
    player.money->SetCount(engine::Saturate(price.most));
    // The cost varies within the announced range, hence the 50 days. Starting from the highest
    // price, between 0 and most - least must be left.
    Acts::PlayWith(player, master);
    EXPECT_GE(player.money->Count(), 0);
    EXPECT_LE(player.money->Count(), price.most - price.least);
  }
}
