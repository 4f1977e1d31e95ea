#include "ui/screens/game_helper.h"

#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "tests/support/test_game.h"

namespace {

TEST(GameHelper, CostsAreTakenTogetherOrNotAtAll) {
  TestGame game;
  Role& player = game.Player();
  player.money->SetCount(100);
  player.mind->SetTotal(4);
  int done = 0;
  const auto count = [&done] { ++done; };

  struct Case {
    int32_t money;
    int64_t mind;
    bool allowZero, paid;
    int lacks;  // the text that says so
  };
  for (const auto& [money, mind, allowZero, paid, lacks] :
       {Case{100, 5, false, false, 3388}, Case{0, 0, false, false, 3388},
        Case{101, 1, false, false, 5101}, Case{0, 0, true, true, 0},
        Case{100, 4, false, true, 0}}) {
    game.tips.clear();
    EXPECT_EQ(GameHelper::TryPay(money, mind, count, allowZero), paid) << money;
    EXPECT_EQ(game.tips, lacks ? std::deque{GameConfig::Text(lacks)} : std::deque<std::string>());
  }
  EXPECT_EQ(done, 2);
  EXPECT_EQ(player.money->Count(), 0);
  EXPECT_EQ(player.mind->Total(), 0);
}

TEST(GameHelper, HealingBuysWhatIsMissing) {
  TestGame game;
  Role& player = game.Player();
  player.growth->SetLevel(20);
  player.body->SetHpMax(10000);
  player.money->SetCount(5000);
  player.body->SetHp(player.body->HpMax() - 2150);  // one of 2000, and two of 100

  GameHelper::TryCure(true);
  EXPECT_EQ(player.money->Count(), 5000);
  game.Answer();
  EXPECT_EQ(player.body->Hp(), player.body->HpMax());
  EXPECT_EQ(player.money->Count(), 5000 - 1000 - 2 * 50);
  EXPECT_EQ(player.things->Count("3001") + player.things->Count("3002"), 0);
}

TEST(GameHelper, WhatIsWornIsSoldAfterAQuestion) {
  TestGame game;
  Role& player = game.Player();
  const int32_t money = player.money->Count();
  const Ref<Thing> sword = player.things->Add("2001");
  auto& equip = dynamic_cast<EquipThing&>(*sword);

  GameHelper::SellEquip(equip);
  EXPECT_EQ(player.things->Count("2001"), 1);
  game.Answer();
  EXPECT_EQ(player.things->Count("2001"), 0);
  EXPECT_GT(player.money->Count(), money);
}

TEST(GameHelper, ThingsAreSortedByKindThenStrength) {
  TestGame game;
  std::vector<Ref<Thing>> things;
  for (const char* id : {"3001", "2001", "5001", "2011", "1001"}) {
    things.push_back(game.Player().things->Add(id));
  }
  GameHelper::SortThings(things);
  std::string order;
  for (const Ref<Thing>& thing : things) order += thing->tid + " ";
  EXPECT_EQ(order, "5001 1001 2001 2011 3001 ");
}

TEST(GameHelper, APlayerOutOfARecordLeavesNothingBehind) {
  TestGame game;
  App::Data()->SetShowBattle(false);
  const size_t people = AllRoles().All().size();
  const std::string record = game->GetPlayerRec(PlayerRecKind::Team);
  int winner = -9;
  GameHelper::FightRec(
      "", record, "Stranger", "112", [&winner](int won) { winner = won; }, PlayerRecKind::Team);
  EXPECT_TRUE(winner == 0 || winner == 1 || winner == -1) << winner;
  game.Frames(2);
  EXPECT_EQ(AllRoles().All().size(), people);
  EXPECT_EQ(game->GetPlayerRec(PlayerRecKind::Team), record);

  game.tips.clear();
  winner = -9;
  GameHelper::FightRec(
      "", "no record", "Stranger", "112", [&winner](int won) { winner = won; },
      PlayerRecKind::Team);
  EXPECT_EQ(game.tips.back(), GameConfig::Text(3904));
  EXPECT_EQ(winner, -9);
  game.Frames(2);
  EXPECT_EQ(AllRoles().All().size(), people);
}

}  // namespace
