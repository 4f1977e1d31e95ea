/*
 * Checks the shop's stock across rounds and reloads, its prices against what people get for the
 * same things, and the changing offer of the market. The stock tests go through Open, which writes
 * the seller's row before it starts the shop. A purchase is then announced by the player_buy_thing
 * event, and Count shows what is left.
 */
#include "game/things/shop_system.h"

#include <gtest/gtest.h>

#include "framework/core/app_util.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"
#include "game/things/shop_goods.h"
#include "game/things/thing_factory.h"
#include "tests/support/test_game.h"

namespace {

// The first row, with zeros throughout, is never short and counts as INT32_MAX. In the second, max
// lies below min, and the stock is min, 3.
const TestApp::Tables kStock{{"shop", R"({
  "1":{"tid":"3001","min":0,"max":0,"refresh":0},
  "2":{"tid":"3405","min":3,"max":1,"refresh":1}})"}};

void Open(TestGame& game) {
  game.AddRow("role", ShopSystem::sellerId, R"({"place":-3})");
  Shop().Start();
}

}  // namespace

TEST(ShopSystem, SellsNoMoreThanItHas) {
  TestGame game(kStock);
  Open(game);
  EXPECT_EQ(Shop().Count("3001"), INT32_MAX);
  EXPECT_EQ(Shop().Count("3405"), 3);

  // Two of the three are sold, 0 and -5 must change nothing, and 100 takes just the one that is
  // left.
  for (const int count : {2, 0, -5, 100}) AppUtil::EmitEvent("player_buy_thing", {"3405", count});
  EXPECT_EQ(Shop().Count("3405"), 0);
  game.Reload();
  EXPECT_EQ(Shop().Count("3405"), 0);
  game.PlayRound();
  EXPECT_EQ(Shop().Count("3405"), 3);
}

TEST(ShopSystem, ADeliveryComesEverySoManyRounds) {
  TestGame game(TestApp::Tables{{"shop", R"({"1":{"tid":"3405","min":3,"max":3,"refresh":4}})"}});
  Open(game);
  while (game->Round() < 8) {
    // All but two are bought before each round, so a count of 3 can only come from a delivery, due
    // here in every fourth round.
    AppUtil::EmitEvent("player_buy_thing", {"3405", Shop().Count("3405") - 2});
    game.PlayRound();
    EXPECT_EQ(Shop().Count("3405"), game->Round() % 4 == 0 ? 3 : 2) << game->Round();
  }
}

TEST(ShopSystem, NobodyGetsRichByBuyingAndSelling) {
  TestGame game(kStock);
  Role &beginner = game.AddRole(R"({"level":2})"), &player = game.Player();
  player.growth->SetLevel(40);  // what he had made would be worth a fortune
  for (const char* id : {"2001", "2052", "2101", "2281", "3001"}) {
    const Ref<Thing> shown = beginner.things->Add(id);
    shown->SetEquipped(true);
    const Ref<Thing> bought = ThingFactory::Copy(*shown);
    player.things->AddObject(*bought);

    EXPECT_EQ(bought->Price(), shown->Price()) << id;
    const int32_t times = shown->IsEquipable() ? 2 : 1;  // people sell theirs no cheaper than shops
    // For a thing that can be worn at a shop price of 100, a seller may get 50 at most.
    EXPECT_LE(times * bought->SellPrice(), ShopSystem::PriceOf(*shown)) << id;
    EXPECT_GT(ShopSystem::PriceOf(*shown), 0) << id;
    // A unique thing gets a key of its own when copied, while the others share one.
    EXPECT_EQ(bought->Key() == shown->Key(), !shown->IsUnique()) << id;
    // The copy of a worn thing is not worn; where nothing can be worn, the flag is copied as it
    // is.
    EXPECT_EQ(bought->Equipped(), !bought->IsEquipable()) << id;
  }
}

TEST(ShopSystem, TheMarketOffersSixThingsThatThePlayerHasNotGot) {
  TestGame game(kStock);
  const size_t all = 11;
  EXPECT_EQ(Shop().Refresh().size(), 6u);
  Ids got;
  for (size_t left = all; left > 0; --left) {
    const Ref<ShopGoods> goods = Shop().Refresh().front();
    EXPECT_EQ(std::count(got.begin(), got.end(), goods->id), 0);
    got.push_back(goods->id);
    Shop().Take(*goods);
    // Taking one leaves five of the six on offer. Once fewer than six remain in all, the offer
    // shrinks with them: with four left, three stay.
    EXPECT_EQ(Shop().Offer().size(), std::min<size_t>(left, 6) - 1);
    // What has been taken must stay taken after loading too.
    if (left == 3) game.Reload();
  }
  EXPECT_TRUE(Shop().Refresh().empty());
}
