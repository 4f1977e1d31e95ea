/*
 * Checks what the player is told about where a thing can be had, and whether that leads anywhere.
 * GetSources picks the matching rows of a table by the thing's id or kind; FillDesc then works out
 * who has it at the moment, and GetOpenTarget where to go. The last test asks for places whose
 * counter sells the thing.
 */
#include "game/goals/thing_source.h"

#include <gtest/gtest.h>

#include "game/buildings/place_shop.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/roles/role_things.h"
#include "game/things/shop_goods.h"
#include "game/things/thing_factory.h"
#include "tests/support/test_game.h"

namespace {

// The parameter of the first source tells which row it was.
TEST(ThingSources, OwnRowsComeBeforeSharedOnesAndThoseOfAKind) {
  TestGame game{{{"thing_get", R"({
      "1":{"tid":"3001","type1":0,"param1":"none","type2":12,"param2":"own"},
      "2":{"tid":"3002;3003","type1":12,"param1":"shared"},
      "3":{"tid":"-1100","type1":12,"param1":"advanced"},
      "4":{"tid":"-1900","type1":12,"param1":"skill"},
      "5":{"tid":"-1001","type1":12,"param1":"no id of a thing"}})"}}};
  for (const auto& [id, source] : {std::pair("3001", "own"), std::pair("3003", "shared"),
                                   std::pair("1101", "advanced"), std::pair("1001", "skill")}) {
    // 3003 is found inside the list of row 2, while 1101 and 1001 have no row of their own and
    // fall to the negative ids of their kinds. Row 5 would give 1001 a second source if it were
    // taken for a kind.
    const auto sources = ThingSourceIndex::GetSources(*ThingFactory::Create(id));
    ASSERT_EQ(sources.size(), 1u) << id;
    EXPECT_EQ(sources[0].param, source);
  }
}

TEST(ThingSources, NameTheShopOnlyForWhatItSells) {
  TestGame game{{{"thing_get", R"({"1":{"tid":"-4900","type1":11,"param1":"0"}})"},
                 {"shop", R"({"1":{"tid":"3001","min":0,"max":0,"refresh":0}})"}}};
  // The row fits both things by kind, and it is the shop's table that leaves 3002 without a
  // source.
  EXPECT_EQ(ThingSourceIndex::GetSources(*ThingFactory::Create("3001")).size(), 1u);
  EXPECT_EQ(ThingSourceIndex::GetSources(*ThingFactory::Create("3002")).size(), 0u);
}

TEST(ThingSources, LeadToWhoHasTheThing) {
  TestGame game;
  ThingSource source{
      .thingId = "3001", .kind = ThingSourceKind::ShopRole, .row = "0", .param = "0"};
  source.FillDesc();
  EXPECT_EQ(ThingSourceIndex::GetOpenTarget(source).first, "");
  // Nobody has the thing, so there is no target and the player gets a tip.
  EXPECT_EQ(game.tips.size(), 1u);

  // "+13001-2" contains the text 3001-2 but is another thing, so 100001 must not appear.
  game.AddRole(R"({"thing":"3002-1;+13001-2"})");
  game.AddRole(R"({"thing":"3002-1;+3001-2"})");
  game.AddRole().things->Add("3001");
  // Filled again because people have come since. One has the thing from his row and one by Add,
  // and both are named.
  source.FillDesc();
  EXPECT_EQ(source.param, "100002;100003");
}

TEST(ThingSources, LeadToTheCounterOfWhoeverHeadsAPlace) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"people":100000,"item":"9007"})");
  game.AddForce(game.AddRole(), R"({"place":"1"})");
  const auto findSold = [&place] {
    for (Building* building : place.self->Buildings()) {
      auto* shop = dynamic_cast<PlaceShop*>(building);
      if (!shop) continue;
      // The first goods are turned into something for sale, so the test doesn't hang on what the
      // shop happened to stock.
      shop->Goods().front()->kind = ShopGoodsKind::Sell;
      return PlaceShop::ThingIdOf(*shop->Goods().front());
    }
    return std::string();
  };
  const std::string sold = findSold();
  EXPECT_EQ(ThingSource::FindThingPlaces(sold), "");  // he can't trade there
  // Somebody else still leads the force; to head the place is enough to trade there.
  place.members->Add(game.Player(), PlaceMemberType::Leader);
  EXPECT_EQ(ThingSource::FindThingPlaces(sold), place.tid);
}

}  // namespace
