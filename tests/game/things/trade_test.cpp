// Whatever passes from hand to hand: nothing may be lost, doubled or owned by two.
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "framework/core/app_util.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/shop_system.h"
#include "game/things/thing.h"
#include "tests/support/test_game.h"

namespace {

// Counted goods are mixed with things that have keys of their own, as the two can go wrong in
// different ways.
constexpr const char* kGoods[] = {"5001", "5004", "3001", "3405", "2002", "2281", "8101", "1001"};
const TestApp::Tables kStock{{"shop", R"({"1":{"tid":"3405","min":40,"max":40,"refresh":0}})"}};

// Six people, the player and the seller among them, who pass things on at random. The constructor
// hands out all there is; after that Deal and Reload may move things but must leave Sum as it was.
class Market {
 public:
  Market() : game_(kStock) {
    game_.AddRow("role", ShopSystem::sellerId, R"({"place":-3})");
    Shop().Start();
    ids_ = {std::string(kPlayerId), ShopSystem::sellerId};
    for (int i = 0; i < 4; ++i) ids_.push_back(game_.AddRole().tid);
    for (const std::string& id : ids_) {
      Role::Get(id).money->SetCount(5000);
      for (const char* goods : kGoods) Role::Get(id).things->Add(goods, 3);
    }
    Role::Get(ids_[2]).things->Add(game_.AddRole().tid);  // people are handed on too
  }

  void Deal() {
    Role &giver = Anybody(), &receiver = Anybody();
    const ThingList all = giver.things->All();
    // Giver and receiver are drawn separately and may be the same person; such a deal is skipped.
    if (&giver == &receiver || all.empty()) return;
    const Ref<Thing> thing = all[AppUtil::RandomFrom(static_cast<int>(all.size()))];
    const int32_t count = AppUtil::RandomFrom(6);
    switch (AppUtil::RandomFrom(4)) {
      // A count of 5 asks for 4995 pieces. What GiveTo does with such a wish is left open, as long
      // as the sum stays the same.
      case 0:  // more than there is
        return giver.things->GiveTo(
            ParseCountList(thing->Key() + "-" + std::to_string(count * 999)), receiver);
      case 1:
        // Nobody asks first whether the giver has that much; Sum accepts counts of zero and below
        // for the Special kind.
        giver.money->Spend(count);
        return receiver.money->Add(count);
      case 2:
        return Buy(count);
      default:
        // Things are put on and taken off on the way, so that some are given away while they are
        // worn.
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
        // A stack that has been used up must disappear and not stay behind with a count of 0.
        EXPECT_TRUE(thing->Kind() == ThingKind::Special || thing->Count() > 0) << thing->tid;
        EXPECT_EQ(thing->FindOwner(), &role) << thing->tid;
        // The insertion fails if the key has been seen before, which would mean that a unique
        // thing is in two places at once.
        EXPECT_TRUE(!thing->IsUnique() || keys.insert(thing->Key()).second) << thing->tid;
      }
    }
    // A Special thing may be listed with 0 or not at all. Both mean the same, but the maps would
    // differ.
    std::erase_if(sum, [](const auto& entry) { return entry.second == 0; });
    return sum;
  }

  void Reload() { game_.Reload(); }

 private:
  // People are kept by id and looked up each time, so no reference has to outlive a reload.
  Role& Anybody() { return Role::Get(ids_[AppUtil::RandomFrom(static_cast<int>(ids_.size()))]); }

  void Buy(int32_t count) {
    count = std::min(count, Shop().Count("3405"));
    if (count < 1) return;
    // The event settles only the shop's side. The player's goods and the payment, one coin apiece,
    // are booked here, or the sum would not come out even.
    AppUtil::EmitEvent("player_buy_thing", {"3405", count});
    game_.Player().things->Add("3405", count);
    game_.Player().money->Spend(count);
    Shop().Seller().money->Add(count);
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
    // This happens in rounds 50, 150, 250 and 350. Comparing again straight afterwards tells a
    // loss in the save from one in the dealing.
    if (round % 100 == 50) {
      market.Reload();
      ASSERT_EQ(market.Sum(), sum) << round << ", loaded";
    }
  }
}
