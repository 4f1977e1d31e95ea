/*
 * Checks how GameHelper pays costs, heals, sells, sorts and lets the player fight people read from
 * saved records. The tests each build their own TestGame, set up purse, body and bag, call the
 * helper and compare what is left. Healing and selling first leave a question, and nothing is
 * taken until game.Answer() accepts it. Fights from a record report through a callback, and the
 * people made for them must be gone a few frames later.
 */
#include "ui/screens/game_helper.h"

#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "game/battle/battle_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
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
    std::string lacks;
  };
  const std::string mindShort = GameConfig::Text(3388);
  // The cases share one purse of 100 coins and 4 mind, so a refused one that took anything would
  // spoil the last, which needs exactly both. A price of nothing is refused unless allowZero is
  // set, and 101 coins fail by one.
  for (const auto& [money, mind, allowZero, paid, lacks] :
       {Case{100, 5, false, false, mindShort}, Case{0, 0, false, false, mindShort},
        Case{101, 1, false, false, "You lack 1 coin."}, Case{0, 0, true, true, ""},
        Case{100, 4, false, true, ""}}) {
    game.tips.clear();
    EXPECT_EQ(GameHelper::TryPay(money, mind, count, allowZero), paid) << money;
    // The whole queue is compared: one tip for a refusal and none for a payment.
    EXPECT_EQ(game.tips, lacks.empty() ? std::deque<std::string>() : std::deque{lacks});
  }
  // The callback ran for the two paid cases and for none of the refused ones.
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
  // The last 150 need two small soups, so 2200 points are bought for 2150 missing, and the HP stop
  // at the maximum. The price is 1000 + 2 * 50 = 1100, and no soup is left in the bag.
  player.body->SetHp(player.body->HpMax() - 2150);  // one of 2000, and two of 100

  GameHelper::TryCure(true);
  EXPECT_EQ(player.money->Count(), 5000);
  game.Answer();
  EXPECT_EQ(player.body->Hp(), player.body->HpMax());
  EXPECT_EQ(player.money->Count(), 5000 - 1000 - 2 * 50);
  EXPECT_EQ(player.things->Count("3001") + player.things->Count("3002"), 0);
}

TEST(GameHelper, HealingTakesTheSoupInTheBagFirst) {
  TestGame game;
  Role& player = game.Player();
  player.growth->SetLevel(20);
  player.body->SetHpMax(10000);
  // One coin less than a small soup costs. The three in the bag heal 300 of the 400 missing
  // without touching the money; the second call has to buy and fails by that coin.
  player.money->SetCount(49);
  player.things->Add("3001", 3);
  player.body->SetHp(player.body->HpMax() - 400);

  GameHelper::TryCure(true);
  game.Answer();
  EXPECT_EQ(player.things->Count("3001"), 0);
  EXPECT_EQ(player.body->Hp(), player.body->HpMax() - 100);
  GameHelper::TryCure(true);
  game.Answer();
  EXPECT_EQ(game.tips.back(), "You lack 1 coin.");
  EXPECT_EQ(player.money->Count(), 49);
}

// A companion drinks what he carries; what he lacks the player buys him.
TEST(GameHelper, ThePlayerPaysForHisPeoplesSoup) {
  TestGame game;
  Role &player = game.Player(), &companion = game.AddRole();
  companion.growth->SetLevel(20);
  companion.body->SetHpMax(10000);
  // Of the 150 missing, his own soup heals 100 in the first call, free of charge. The remaining 50
  // take a bought one in the second, so the player goes from 200 to 150 coins, though the
  // companion's 70 would have been enough.
  companion.body->SetHp(companion.body->HpMax() - 150);
  companion.money->SetCount(70);
  companion.things->Add("3001");
  player.money->SetCount(200);

  GameHelper::TryCure(true, &companion);
  game.Answer();
  EXPECT_EQ(player.money->Count(), 200);
  GameHelper::TryCure(true, &companion);
  game.Answer();

  EXPECT_EQ(companion.body->Hp(), companion.body->HpMax());
  EXPECT_EQ(player.money->Count(), 150);
  EXPECT_EQ(companion.money->Count(), 70);
  EXPECT_EQ(player.things->Count("3001"), 0);
}

TEST(GameHelper, WhatIsWornIsSoldAfterAQuestion) {
  TestGame game;
  Role& player = game.Player();
  const int32_t money = player.money->Count();
  const Ref<Thing> sword = player.things->Add("2001");
  // The cast to a reference throws if the thing is no equipment, so the test would stop here
  // instead of selling something else.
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
  // Joined into one text, so a failure prints the whole order. Kinds don't follow their ids: 5001
  // comes before 1001, and within one kind 2001 before 2011.
  std::string order;
  for (const Ref<Thing>& thing : things) order += thing->tid + " ";
  EXPECT_EQ(order, "5001 1001 2001 2011 3001 ");
}

TEST(GameHelper, APlayerOutOfARecordLeavesNothingBehind) {
  TestGame game;
  App::Data()->SetShowBattle(false);
  const size_t people = AllRoles().All().size();
  const std::string record = game->GetPlayerRec(PlayerRecKind::Team);
  // A value that no outcome has, so it shows whether the callback ran. A readable record must
  // replace it, and the broken one below must leave it alone.
  int winner = -9;
  GameHelper::FightRec(
      "", record, "Stranger", "112", [&winner](int won) { winner = won; }, PlayerRecKind::Team);
  EXPECT_TRUE(winner == 0 || winner == 1 || winner == -1) << winner;
  // The people made from the record may outlive the call, so they are counted only after these
  // frames.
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

TEST(GameHelper, APlayerOutOfARecordMayBeCalledByANumber) {
  TestGame game;
  App::Data()->SetShowBattle(true);
  const std::string record = game->GetPlayerRec(PlayerRecKind::Single);
  GameHelper::FightRec(
      "", record, "3904", "112", [](int) {}, PlayerRecKind::Single);
  // The name consists of digits that are also the number of a game text. It must stay as it is and
  // not be looked up. The battle is shown here, so the double still exists and is the newest role.
  EXPECT_EQ(AllRoles().All().back()->ConfigName(), "3904");
  Battles().Skip();
  Battles().Close();
}

// Whoever wrote it: the people whom it names fight as doubles, and the player for nobody else.
TEST(GameHelper, AStrangersRecordDrawsNobodyIn) {
  TestGame game;
  App::Data()->SetShowBattle(false);
  Role& player = game.Player();
  Role& companion = game.AddRole(R"({"level":5})");
  player.team->Add(companion);
  player.growth->SetLevel(30);
  for (Role* role : {&player, &companion}) role->body->SetHp(role->body->HpMax());
  // Puts the player's record, the companion's HP and his leader into one text, so a wound, a lost
  // thing or a changed team shows as a difference.
  const auto state = [&] {
    return game->GetPlayerRec(PlayerRecKind::Team) + std::to_string(companion.body->Hp()) +
           companion.team->GetLeader().tid;
  };
  const size_t people = AllRoles().All().size();

  // The first record names one member twice and gives seats of -7 and 9; the second has markup in
  // its name and a bare number where a thing belongs. Neither may disturb the real people.
  for (const char* drawn :
       {R"({"level":1,"team":["99998","100001","100001"],"seat":{"99998":-7,"100001":9}})",
        R"({"name":"<b>","level":1,"things":{"1":{"tid":"99998"},"2":{"tid":"100001"},"3":5}})"}) {
    const Ref<JsonObject> record =
        JsonParser::ParseAs<JsonObject>(game->GetPlayerRec(PlayerRecKind::Team));
    const Ref<JsonObject> changes = JsonParser::ParseAs<JsonObject>(drawn);
    // The player's own valid record is the base, and just the drawn keys are replaced, so the rest
    // of it still reads well.
    for (const auto& [key, value] : *changes) record->SetItem(key, value);
    const std::string before = state();
    int ends = 0;
    for (int i = 0; i < 20; ++i) {  // until somebody must have been hurt
      GameHelper::FightRec(
          "", record->ToText(), "Stranger", "112", [&ends](int) { ++ends; }, PlayerRecKind::Team);
      game.Frames(2);
    }
    // The callback must come once for each of the 20 fights, which also proves that none was
    // turned away as unreadable.
    EXPECT_EQ(ends, 20);
    EXPECT_EQ(state(), before) << drawn;
    EXPECT_EQ(AllRoles().All().size(), people);
  }
}

}  // namespace
