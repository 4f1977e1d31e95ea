/*
 * Fights whole battles between roles of a fresh test game and checks what they leave behind: the
 * winner, money, experience, things and statistics. Duel::Fight returns the number of the winning
 * side, 0 for its first role and 1 for its second, as soon as the battle is settled. When battles
 * are shown and a callback is given it returns kWatched instead, and the callback hears the winner
 * once Battles() closes that battle. Battles() keeps the current battle and those that wait behind
 * it, so the order of NextPair, Skip and Close matters. The groups that LineUp builds decide who
 * takes part, and Loot decides what the winners carry off.
 */
#include "game/battle/battle_system.h"

#include <gtest/gtest.h>

#include "framework/storage/data_system.h"
#include "game/battle/duel.h"
#include "game/battle/fight.h"
#include "game/battle/loot.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_buffers.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/talent_thing.h"
#include "tests/support/test_game.h"

namespace {

// The 500 money and 300 exp are the sums that the tests below expect a winner to gain from him.
constexpr const char* kWeak =
    R"({"level":1,"cmd":20,"force":20,"wisdom":20,"speed":30,"money":500,"exp":300,"drop":"5001-100"})";
constexpr const char* kStrong =
    R"({"level":30,"cmd":90,"force":90,"wisdom":90,"speed":90,"hit":95,"money":1000})";

// Listens to "role_battle" and keeps the third argument of each event, the winner. As a list it
// also shows whether an event came twice or not at all, which a single number would hide.
struct Heard : Object {
  void OnBattle(const Args& args) { winners.push_back(args[2].AsInt()); }
  std::vector<int64_t> winners;
};

TEST(BattleSystem, AVictoryPaysOnce) {
  TestGame game;
  Role &player = game.Player(), &thief = game.AddRole(kWeak);
  // Level 20 against level 1 decides the fight, so the exact reward can be checked.
  player.growth->SetLevel(20);
  const int32_t money = player.money->Count(), exp = player.exp->Count();
  Ref<Heard> heard = Make<Heard>();
  AppUtil::OnEvent("role_battle", {heard.get(), &Heard::OnBattle});

  // The preview is asked before the fight and must name the same 500 that the fight then pays.
  EXPECT_EQ(Loot::Preview(thief).at(0)->Count(), 500);
  EXPECT_EQ(Duel::Fight(player, thief), 0);
  EXPECT_EQ(player.money->Count(), money + 500);
  EXPECT_EQ(player.exp->Count(), exp + 300);
  // The braces make a list with the one element 0, not an empty list, so this means exactly one
  // event, won by side 0.
  EXPECT_EQ(heard->winners, std::vector<int64_t>{0});
  EXPECT_EQ(game->Stat("win"), 1);
  EXPECT_FALSE(Battles().DuringBattle());
}

// The winner is known as soon as the battle is skipped, but whoever started it hears of it only
// when the screen closes.
TEST(BattleSystem, TheScreenHasTheBattleUntilItCloses) {
  TestGame game;
  // Has to be set before the fight, since Duel::Fight decides there whether it returns a winner or
  // kWatched.
  App::Data()->SetShowBattle(true);
  Role& thief = game.AddRole(kWeak);
  game.Player().growth->SetLevel(20);
  std::vector<int32_t> results;
  const auto done = [&results](int32_t winner) { results.push_back(winner); };
  EXPECT_EQ(Duel::Fight(game.Player(), thief, {}, done), BattleSystem::kWatched);
  EXPECT_TRUE(Battles().DuringBattle());
  const Ref<Fight> pair = Battles().NextPair();
  ASSERT_TRUE(pair);
  EXPECT_EQ(Battles().NextPair(), pair);  // until it is over
  EXPECT_TRUE(results.empty());

  // Skip plays the battle to its end and returns the winner, yet leaves the callback alone; Close
  // is what calls it.
  EXPECT_EQ(Battles().Skip(), 0);
  EXPECT_TRUE(results.empty());
  Battles().Close();
  // A second Close finds nothing to end and mustn't report the result again, so the list below
  // holds a single 0.
  Battles().Close();
  EXPECT_EQ(results, std::vector{0});
}

TEST(BattleSystem, WhileOneIsWatchedTheNextWaits) {
  TestGame game;
  App::Data()->SetShowBattle(true);
  game.Player().growth->SetLevel(20);
  Role &first = game.AddRole(kWeak), &second = game.AddRole(kWeak), &third = game.AddRole(kStrong);
  std::string ended;
  // Makes a callback that adds its name to the shared text, so that the text shows both which
  // battles ended and in what order. The names are literals, so keeping the bare pointer is
  // enough.
  const auto note = [&ended](const char* name) {
    return [&ended, name](int32_t) { ended += name; };
  };
  Duel::Fight(game.Player(), first, {}, note("first "));
  const Ref<Fight> pair = Battles().NextPair();
  // The second battle is accepted while the first is still shown, but it only waits: NextPair goes
  // on returning the first pair.
  EXPECT_EQ(Duel::Fight(game.Player(), second, {}, note("second ")), BattleSystem::kWatched);
  // Others fight on unseen, and nobody who looks on notices.
  EXPECT_EQ(Duel::Fight(second, third), 1);
  EXPECT_EQ(Battles().NextPair(), pair);
  EXPECT_TRUE(Battles().DuringBattle());
  EXPECT_EQ(ended, "");

  // Closing the first battle reports it and moves the waiting one up, whose second role is then
  // the current opponent.
  Battles().Close();
  EXPECT_EQ(ended, "first ");
  EXPECT_EQ(Battles().FindCurrent()->GetSecondRole().tid, second.tid);
  // Who is needed elsewhere ends what he is in.
  EXPECT_EQ(Duel::Fight(third, second), 0);
  // The new duel needed the second role, so the battle he was in was settled and its callback ran
  // before Duel::Fight returned.
  EXPECT_EQ(ended, "first second ");
  EXPECT_FALSE(Battles().FindCurrent());
}

// A duel without a callback is settled at once even while battles are shown. If the player is in a
// watched battle, that one is ended first, and the screen, which has called neither Skip nor
// Close, gets no pair from then on. The third duel shows that nothing of this stands in the way of
// later fights.
TEST(BattleSystem, AScreenThatIsLeftBehindDecidesNothing) {
  TestGame game;
  App::Data()->SetShowBattle(true);
  game.Player().growth->SetLevel(20);
  Role &first = game.AddRole(kWeak), &second = game.AddRole(kWeak), &third = game.AddRole(kWeak);
  Duel::Fight(game.Player(), first, {}, [](int32_t) {});
  EXPECT_EQ(Duel::Fight(game.Player(), second), 0);  // ends the one that is watched
  EXPECT_FALSE(Battles().NextPair());                // its screen hasn't noticed
  EXPECT_EQ(Duel::Fight(game.Player(), third), 0);
}

TEST(BattleSystem, ADrawCostsNobodyMoney) {
  TestGame game;
  game.AddRow("thing", "6999", R"({"type":6,"unique":1,"param0":5,"param1":0,"param2":"0;0"})");
  Role& other = game.AddRole(kStrong);
  // Both of them get it, because if only one were stunned the other could strike and win, and
  // there would be no draw.
  for (Role* role : {&game.Player(), &other}) role->things->Add("6999");  // stunned for good
  const int32_t money = game.Player().money->Count();
  EXPECT_EQ(Duel::Fight(game.Player(), other), BattleRecord::kNobody);
  EXPECT_EQ(game.Player().money->Count(), money);
}

TEST(BattleSystem, ADefeatCostsThePlayerNoMoreThanHeHas) {
  TestGame game;
  Role &player = game.Player(), &strong = game.AddRole(kStrong);
  game.AddPlace().members->Join(player);  // which pays for others only
  // Fills the purse anew before each fight, so the two defeats don't depend on each other, and
  // returns what is left of it.
  const auto lose = [&](int32_t money) {
    player.money->SetCount(money);
    EXPECT_EQ(Duel::Fight(player, strong), 1);
    return player.money->Count();
  };
  const int32_t left = lose(500);
  EXPECT_LT(left, 500);
  EXPECT_GT(left, 0);  // it is only a part of what the other one has
  // The loss is cut off at what he owns: with 5 in his purse he ends at 0, not below it.
  EXPECT_EQ(lose(5), 0);
  EXPECT_EQ(game->Stat("lose"), 2);
}

// The stun is there before the fight, as the first check shows, and the end of the fight takes it
// away.
TEST(BattleSystem, WhatHoldsSomebodyUpInAFightIsOverWithIt) {
  TestGame game;
  game.AddRow("thing", "6999", R"({"type":6,"unique":1,"param0":5,"param1":0,"param2":"900;0"})");
  Role& other = game.AddRole(kStrong);
  game.Player().things->Add("6999");
  EXPECT_FALSE(game.Player().buffers->CanOperate());
  Duel::Fight(game.Player(), other);
  EXPECT_TRUE(game.Player().buffers->CanOperate());
}

// The follower belongs to the team of the one he challenges. Lining up mustn't draw him onto that
// side as well, so side 0 is the follower alone and side 1 is the leader with the other member.
TEST(BattleSystem, WhoFollowsSomebodyCanFightHim) {
  TestGame game;
  Role &lead = game.AddRole(kStrong), &follower = game.AddRole(kWeak), &other = game.AddRole(kWeak);
  lead.team->Add(follower);
  lead.team->Add(other);
  const Ref<BattleRecord> battle = Make<BattleRecord>(BattleTexts{}, follower, lead);
  EXPECT_EQ(Battles().Start(battle), 1);
  EXPECT_EQ(battle->RoleIds().at(0), Ids{follower.tid});
  EXPECT_EQ(battle->RoleIds().at(1), (Ids{lead.tid, other.tid}));
}

// Loading a game with an unfinished battle settles that battle, wounds and all, and pays the 500.
// The second load must find nothing left to settle, otherwise each load would pay again. The
// player is asked for anew after each load, so no check relies on an object from before it.
TEST(BattleSystem, ABattleThatWasLeftIsFoughtAgainOnce) {
  TestGame game;
  App::Data()->SetShowBattle(true);
  Role& thief = game.AddRole(kWeak);
  const std::string id = thief.tid;
  game.Player().growth->SetLevel(20);
  const int32_t money = game.Player().money->Count();
  Duel::Fight(game.Player(), thief, {}, [](int32_t) {});
  thief.body->TakeDamage(100);
  game.Reload();
  EXPECT_EQ(game.Player().money->Count(), money + 500);
  EXPECT_FALSE(Battles().FindCurrent());
  game.Reload();
  EXPECT_EQ(game.Player().money->Count(), money + 500);
}

// The friend is named in the group and is also in the leader's team. He must be counted once,
// which gives two roles and not three.
TEST(BattleSystem, TeamsFightTogetherAndNobodyTwice) {
  TestGame game;
  Role &lead = game.AddRole(kStrong), &friendly = game.AddRole(kStrong), &other = game.AddRole();
  lead.team->Add(friendly);
  const Ref<BattleRecord> battle =
      Make<BattleRecord>(BattleTexts{}, GroupList{Make<BattleGroup>(RoleList{&lead, &friendly}),
                                                  Make<BattleGroup>(RoleList{&other})});
  Battles().Start(battle);
  EXPECT_EQ(battle->RoleIds().at(0).size(), 2u);
  EXPECT_EQ(battle->GroupOf(friendly.tid), 0);
  EXPECT_EQ(battle->WinGroup(), 0);
}

TEST(BattleSystem, WhoStandsBehindSomebodyDependsOnTheFight) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"people":100})");
  Role &lead = game.AddRole(), &friendly = game.AddRole(), &other = game.AddRole();
  lead.team->Add(friendly);
  // Gives the leader a post and people in the place, which matter to the Class battle alone:
  // Single takes just him, Default adds his team mate, and Class lines up a third.
  place.members->Add(lead, PlaceMemberType::Worker).SetPeople(10);
  for (const auto& [type, count] :
       {std::pair{BattleType::Single, 1u}, {BattleType::Default, 2u}, {BattleType::Class, 3u}}) {
    // New groups are made for each type, so nobody who was added for one type is still there for
    // the next.
    const GroupList groups = BattleGroup::LineUp(
        {Make<BattleGroup>(RoleList{&lead}), Make<BattleGroup>(RoleList{&other})}, type);
    EXPECT_EQ(groups[0]->Roles().size(), count);
  }
}

TEST(BattleSystem, ATeamStandsAsItsLeaderHasPutIt) {
  TestGame game;
  Role &lead = game.AddRole(), &friendly = game.AddRole(), &other = game.AddRole();
  lead.team->Add(friendly);
  // Seat 4 is in the back row and seat 2 at the end of the front one. In the fight tests somebody
  // who stands alone and has chosen nothing gets seat 1, so these seats can only come from the
  // leader's formation.
  lead.formation->SetSeat(lead, 4);
  lead.formation->SetSeat(friendly, 2);
  const GroupList groups =
      BattleGroup::LineUp({Make<BattleGroup>(RoleList{&lead}), Make<BattleGroup>(RoleList{&other})},
                          BattleType::Default);
  EXPECT_EQ(groups[0]->Seat(lead), 4);
  EXPECT_EQ(groups[0]->Seat(friendly), 2);
}

// The 300 exp of the thief are split among the party, not paid to each of them. Two points are
// allowed for rounding the shares, and the larger share goes to the player, who is at level 20
// while his companion is at 30.
TEST(Loot, APartyGetsNoMoreThanTheFightWasWorth) {
  TestGame game;
  Role &player = game.Player(), &companion = game.AddRole(kStrong), &thief = game.AddRole(kWeak);
  player.growth->SetLevel(20);
  player.team->Add(companion);
  const auto owned = [&] { return player.exp->Count() + companion.exp->Count(); };
  const int32_t before = owned();
  EXPECT_EQ(Duel::Fight(player, thief), 0);
  EXPECT_NEAR(owned() - before, 300, 2);
  EXPECT_GT(player.exp->Count(), companion.exp->Count());  // he is further behind
}

// Each of them as a copy, by which it can be raised.
TEST(Loot, AVictoryTeachesWhatWasFoughtWithButNothingFarAbove) {
  TestGame game;
  // The common start of the three rows, left open after its comma; each AddRow below adds the
  // columns that differ and the closing brace.
  const std::string row = R"({"type":1,"param3":"40;10;4","drop_old":100,)";
  game.AddRow("thing", "1900", row + R"("param0":0,"level":1})");
  game.AddRow("thing", "1901", row + R"("param0":0,"level":1})");
  game.AddRow("thing", "1903", row + R"("param0":1,"level":3,"param4":2})");
  Role &player = game.Player(), &thief = game.AddRole(kWeak);
  player.growth->SetLevel(20);
  player.things->Add("1900", 5)->SetEquipped(true);
  for (const char* id : {"1901", "1903"}) {
    // A cast to a reference throws when the thing is of another kind, so a wrong row fails here
    // and not somewhere later.
    dynamic_cast<UpgradableThing&>(*thief.things->Add(id)).SetLevel(1);
    thief.things->Find(id)->SetEquipped(true);
  }
  ASSERT_EQ(Duel::Fight(player, thief), 0);
  // What the player fought with himself goes from 5 to 6. Of the thief's two things he gets a copy
  // of "1901" but none of "1903", whose row has the higher level.
  EXPECT_EQ(player.things->Count("1900"), 6);
  EXPECT_EQ(player.things->Count("1901"), 1);
  EXPECT_EQ(player.things->Count("1903"), 0);
}

TEST(Loot, NobodyRobsHisOwnChild) {
  TestGame game;
  Role &player = game.Player(), &child = game.AddRole(kWeak);
  // Shows that there would be something to take, so that the 0 below can only come from the bond.
  EXPECT_GT(Loot::Ratio(child, kMoneyId), 0);
  Relations().Get(player, child).SetKind(kRelative | kRelativeParent);
  EXPECT_EQ(Loot::Ratio(child, kMoneyId), 0);
}

// The guard has joined a place that belongs to a force, so the money he wins goes into the stock
// of the place's own role and his purse stays as it was.
TEST(Loot, GoesToTheStoreOfThePlaceForWhichSomebodyFights) {
  TestGame game;
  Place& home = game.AddPlace(R"({"type":1})");
  Role &guard = game.AddRole(kStrong), &thief = game.AddRole(kWeak);
  game.AddForce(game.Player(), R"({"place":"1"})");
  home.members->Join(guard);
  // A reference, so Count() below reads the stock as it is after the fight, while the two numbers
  // taken next stay as they were.
  const RoleStock& store = *home.self->GetRole().money;
  const int32_t before = store.Count(), own = guard.money->Count();
  ASSERT_EQ(Duel::Fight(guard, thief), 0);
  EXPECT_GT(store.Count(), before);
  EXPECT_EQ(guard.money->Count(), own);
}

// With the talent at 200 the 500 money become 600, a fifth more. The enormous exp would carry the
// player far up, but one victory may raise him from level 20 to 22 at most.
TEST(Loot, ATalentFindsMoreMoneyAndNobodyLearnsMoreThanTwoLevelsAtOnce) {
  TestGame game;
  Role &player = game.Player(),
       &master = game.AddRole(R"({"level":1,"money":500,"exp":900000000,"drop":"5001-100"})");
  player.growth->SetLevel(20);
  player.things->FindOrAddTalent("8222")->SetValue(200);
  const int32_t money = player.money->Count();
  ASSERT_EQ(Duel::Fight(player, master), 0);
  EXPECT_EQ(player.money->Count(), money + 600);
  EXPECT_LE(player.growth->Level(), 22);
}

TEST(Loot, ThePieceItselfChangesHands) {
  TestGame game;
  game.AddRow("thing", "2999", R"({"type":2,"unique":1,"drop":100,"drop_delete":1,"name":"Ring"})");
  Role& thief = game.AddRole(kWeak);
  game.Player().growth->SetLevel(20);
  const Ref<Thing> ring = thief.things->Add("2999");
  // Marks this one piece and not its row. A new ring made from the same row wouldn't carry the
  // text, so finding it with the player proves that the piece itself was handed over.
  ring->SetParam1("a gift");
  Duel::Fight(game.Player(), thief);
  EXPECT_EQ(thief.things->Count("2999"), 0);
  ASSERT_EQ(game.Player().things->Count("2999"), 1);
  EXPECT_EQ(game.Player().things->Find("2999")->Param1(), "a gift");
}

}  // namespace
