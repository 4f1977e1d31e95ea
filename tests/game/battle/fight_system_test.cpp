/*
 * Plays rounds of a test game and checks the fights that the calendar and the table "fight" bring
 * about. Rows of type 1 are duels to the death, which Fights().duels turns into appointments of
 * the player; type 2 is the contest for somebody's hand, and type 3 are levels with a limited
 * number of tries. PlayRound moves the time on, and with it announces, fights or calls off what is
 * due. A lost duel to the death ends the game, so Started() tells whether the player lived.
 */
#include "game/battle/fight_system.h"

#include <gtest/gtest.h>

#include "framework/core/app_util.h"
#include "game/battle/battle_system.h"
#include "game/battle/death_duels.h"
#include "game/battle/duel.h"
#include "game/battle/fight_levels.h"
#include "game/battle/marry_contest.h"
#include "game/log/event_log.h"
#include "game/places/place_prison.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "tests/support/test_game.h"

namespace {

// The first duel is appointed in round 2 and fought in round 3, the second in 4 and 6. The roles
// "100001" and "100002" are the first and the second that a test adds, so the order of AddRole
// decides who comes when. Level "51" has 2 tries, which are filled up every 4 rounds.
constexpr const char* kDuels =
    R"({"31":{"id":"31","type":1,"role":"100001","round_appoint":2,"round_fight":3},)"
    R"("32":{"id":"32","type":1,"role":"100002","round_appoint":4,"round_fight":6},)"
    R"("51":{"id":"51","type":3,"role":"100001","times":2,"refresh":4,"sweep_mind":5,)"
    R"("sweep_drop":"0"}})";
constexpr const char* kWeak = R"({"level":1,"cmd":10,"force":10,"wisdom":10,"speed":30})";
constexpr const char* kStrong =
    R"({"level":40,"cmd":99,"force":99,"wisdom":99,"speed":99,"hit":99})";

TEST(FightSystem, DuelsToTheDeathComeOneAfterTheOther) {
  TestGame game(TestApp::Tables{{"fight", kDuels}});
  game.Player().growth->SetLevel(30);
  game.AddRole(kWeak);
  game.AddRole(kWeak);
  while (game->Round() < 3) game.PlayRound();
  // Round 3 has been played, so the first duel is won, and Current() has moved from 0 to the
  // second row.
  EXPECT_EQ(game->Stat("win"), 1);
  EXPECT_EQ(Fights().duels->Current(), 1);
  while (game->Round() < 6) game.PlayRound();
  EXPECT_EQ(game->Stat("win"), 2);
  EXPECT_EQ(game.Player().appoints->All().size(), 1u);  // that of earlier rounds is gone
  EXPECT_TRUE(game->Started());
}

// Lists of those who wait for the player follow the event.
TEST(FightSystem, AFoughtDuelIsHeardOfBeforeItsDay) {
  TestGame game;
  Role& player = game.Player();
  player.growth->SetLevel(30);
  // Five rounds ahead, so the duel that is run below is fought well before its day.
  player.appoints->Make(game.AddRole(kWeak), game->Round() + 5);
  const Ref<AppointRecord> duel = player.appoints->All().at(0);
  bool isHeard = false;
  // Reads the record while the event is being sent. It becomes true only if the duel is marked as
  // fought before the listeners are called.
  const EventCallback hear{[&](const Args&) { isHeard = duel->HasFought(); }};
  AppUtil::OnEvent("role_set_appoint", hear);
  Duel::RunAppoint(player, *duel);
  // The callback refers to locals of this test, so it has to be gone before they are.
  AppUtil::OffEvent("role_set_appoint", hear);
  EXPECT_TRUE(isHeard);
  EXPECT_TRUE(duel->FindRole()->HasFought());  // and isn't met again in this round
}

TEST(FightSystem, ALostDuelEndsTheLife) {
  TestGame game(TestApp::Tables{{"fight", kDuels}});
  game.AddRole(kStrong);
  // The first duel falls in round 3, so a few rounds are enough; the loop stops as soon as the
  // game is over.
  for (int round = 0; round < 4 && game->Started(); ++round) game.PlayRound();
  EXPECT_FALSE(game->Started());
}

// Friendship works at two moments. A friend never makes the appointment that the table asks of
// him, and one that was made anyway is dropped in the next round, long before its day.
TEST(FightSystem, AFriendAsksForNobodysLifeAndTakesNone) {
  TestGame game(TestApp::Tables{{"fight", kDuels}});
  Role& strong = game.AddRole(kStrong);
  Relations().Get(strong, game.Player()).SetFeel(Feelings::Max());
  game.PlayRound();
  EXPECT_TRUE(game.Player().appoints->All().empty());

  game.Player().appoints->Make(strong, game->Round() + 9);
  game.PlayRound();
  EXPECT_TRUE(game.Player().appoints->All().empty());  // called off at once
}

// Their bond stands in the pupil's record.
TEST(FightSystem, APupilAsksForHisMastersLifeNoMoreThanAFriend) {
  TestGame game;
  Role& pupil = game.AddRole(kStrong);
  // The bond is set in the record from the player to the pupil, and it must protect the player
  // although it is the pupil who would come for him.
  Relations().Get(game.Player(), pupil).SetKind(kMasterTeacher);
  game.Player().appoints->Make(pupil, game->Round() + 9);
  game.PlayRound();
  EXPECT_TRUE(game.Player().appoints->All().empty());
}

// Six are beaten now and then by somebody who has less than half of their power.
TEST(FightSystem, ACompanyHearsOfWhomItMayLoseTo) {
  TestGame game;
  Role &enemy = game.AddRole(kStrong), &player = game.Player();
  for (int i = 0; i < 5; ++i) player.team->Add(game.AddRole(kStrong));
  // Raises the enemy to 45 percent of the power of the whole company. It multiplies by 9 before
  // dividing by 20, since 9 / 20 in whole numbers would be 0.
  while (enemy.Power() < (player.Power() + player.team->Power()) * 9 / 20) {
    enemy.ChangeAttr("atk", 1000);
  }
  player.appoints->Make(enemy, game->Round() + 1);
  // Called directly, so the round's news is made without the rest of a round being played.
  Fights().OnNextRound();
  EventLog::Print();
  const std::string news = EventLog::Instance()->Text(false);
  EXPECT_NE(news.find(" comes next round"), news.npos) << news;
}

TEST(FightSystem, ThePlayerHearsOfADuelToTheDeathARoundBefore) {
  TestGame game;
  // Three rounds ahead: after the first PlayRound two are left and nothing is said, after the
  // second one is left and the news must have it.
  game.Player().appoints->Make(game.AddRole(kStrong), game->Round() + 3);
  for (const bool isNext : {false, true}) {
    game.PlayRound();
    EventLog::Print();
    const std::string news = EventLog::Instance()->Text(false);
    EXPECT_EQ(news.find(" comes next round") != news.npos, isNext) << news;
  }
}

// One round after the start the duel would be due for its announcement, so only the mark set by
// SetFought keeps it out of the news.
TEST(FightSystem, NobodyIsAnnouncedWhoHasFoughtBeforeTheDay) {
  TestGame game;
  game.Player().appoints->Make(game.AddRole(kStrong), game->Round() + 2);
  game.Player().appoints->All().at(0)->SetFought();
  game.PlayRound();
  EventLog::Print();
  const std::string news = EventLog::Instance()->Text(false);
  EXPECT_EQ(news.find(" comes next round"), news.npos) << news;
}

// Also of one whose day has passed in a cell.
TEST(FightSystem, WhoeverLeavesACellComesARoundLaterThanThePlayerHearsOfIt) {
  TestGame game;
  Role& strong = game.AddRole(kStrong);
  Place& cells = game.AddPlace();
  cells.prison->Add(strong);
  game.Player().appoints->Make(strong, game->Round() + 1);
  // The day passes in the first of these rounds, but the prisoner can't come. After his release
  // the next round only announces him, and the one after it brings the fight that the player
  // loses.
  for (int i = 0; i < 3; ++i) game.PlayRound();
  cells.prison->Remove(strong);
  game.PlayRound();
  EventLog::Print();
  const std::string news = EventLog::Instance()->Text(false);
  EXPECT_NE(news.find(" comes next round"), news.npos) << news;
  EXPECT_TRUE(game->Started());
  game.PlayRound();
  EXPECT_FALSE(game->Started());
}

TEST(FightSystem, NobodyEscapesADuelByLeavingTheGame) {
  TestGame game;
  game.Player().appoints->Make(game.AddRole(kStrong), game->Round() + 1);
  // Started without waiting for the round to finish, so that the game can be saved while the duel
  // is going on. The loop then runs frames until there is a battle, and gives up after 100.
  game->NextRoundAsync("-1");
  for (int i = 0; i < 100 && !Battles().FindCurrent(); ++i) game.Frames(1);
  ASSERT_TRUE(Battles().FindCurrent());
  // Saved in the middle of the battle. After loading, a few frames are enough to settle it, and
  // the player loses as he would have without leaving.
  game->Save(0, true);
  game.Reload(false);
  game.Frames(3);
  EXPECT_FALSE(game->Started());
}

TEST(FightSystem, NobodyFightsHisOwnCompany) {
  TestGame game;
  Role& strong = game.AddRole(kStrong);
  // The appointment is made first and is valid; only joining the team afterwards makes it void
  // when its day comes.
  game.Player().appoints->Make(strong, game->Round() + 1);
  game.Player().team->Add(strong);
  game.PlayRound();
  EXPECT_TRUE(game->Started());
  EXPECT_TRUE(game.Player().appoints->All().empty());
}

// As when he was caught before his day, and won over.
TEST(FightSystem, NobodyFightsWhomHeServes) {
  TestGame game;
  Role& strong = game.AddRole(kStrong);
  // The strong one joins the force made for the player, and that alone is enough to drop the duel
  // on its day.
  game.AddForce(game.Player()).members->Join(strong);
  game.Player().appoints->Make(strong, game->Round() + 1);
  game.PlayRound();
  EXPECT_TRUE(game->Started());
  EXPECT_TRUE(game.Player().appoints->All().empty());
}

// Follows the 2 tries of level "51": the won fight leaves 1 and the first sweep 0. The second
// sweep and the last fight find none left and change nothing, so there is still a single win. A
// sweep isn't counted as a win either.
TEST(FightSystem, ALevelHasTriesAndCanBeSweptOnceItIsWon) {
  TestGame game(TestApp::Tables{{"fight", kDuels}});
  game.Player().growth->SetLevel(30);
  Role& enemy = game.AddRole(kWeak);
  EXPECT_FALSE(Fights().levels->IsWon("51"));
  Fights().levels->Fight("51");
  Battles().Close();
  EXPECT_EQ(Fights().levels->Times("51"), 1);
  EXPECT_TRUE(Fights().levels->IsWon("51"));
  EXPECT_TRUE(Fights().HasBeaten(enemy.tid));
  Fights().levels->Sweep("51");
  Fights().levels->Sweep("51");
  EXPECT_EQ(Fights().levels->Times("51"), 0);
  Fights().levels->Fight("51");
  EXPECT_EQ(game->Stat("win"), 1);  // there was no try left
  // The rounds to wait must fall by one with each round played, and no try may come back early.
  // They all come back together in a round that divides by 4, the refresh of the row.
  for (int32_t left = FightLevels::RoundsToMore("51"); left > 0; --left) {
    EXPECT_EQ(FightLevels::RoundsToMore("51"), left);
    EXPECT_EQ(Fights().levels->Times("51"), 0);
    game.PlayRound();
  }
  EXPECT_EQ(game->Round() % 4, 0);
  EXPECT_EQ(Fights().levels->Times("51"), 2);
  EXPECT_EQ(Fights().PlayerFightRound(), 0);  // none in this one so far
}

// A defeat uses up a try just as a victory does, but neither the level nor its enemy counts as
// beaten.
TEST(FightSystem, ALostLevelIsStillToBeWon) {
  TestGame game(TestApp::Tables{{"fight", kDuels}});
  const Role& enemy = game.AddRole(kStrong);
  Fights().levels->Fight("51");
  Battles().Close();
  EXPECT_EQ(Fights().levels->Times("51"), 1);
  EXPECT_FALSE(Fights().levels->IsWon("51"));
  EXPECT_FALSE(Fights().HasBeaten(enemy.tid));
}

TEST(FightSystem, SweepingBringsWhatLiesThere) {
  TestGame game;
  // The drop is found in three steps: the level names "9999" in sweep_drop, that row of "drop"
  // leads to the sid in "drop_sub", and that one gives the thing. With min and max both 2 the
  // number isn't left to chance.
  game.AddRow("fight", "52", R"({"type":3,"times":1,"sweep_drop":"9999"})");
  game.AddRow("drop", "9999", R"({"mid":"9999","sid":"9999","up_id":"0"})");
  game.AddRow("drop_sub", "9999", R"({"sid":"9999","weight":10000,"tid":"3001","min":2,"max":2})");
  Fights().levels->Sweep("52");
  EXPECT_EQ(game.Player().things->Count("3001"), 2);
}

TEST(FightSystem, WhoStandsInTheEndOfTheContestGetsTheHand) {
  TestGame game(TestApp::Tables{{"fight", R"({"41":{"id":"41","type":2,"role":"100001"}})"}});
  game.AddRole();
  while (!Fights().contest->IsOn()) game.PlayRound();
  EXPECT_EQ(game->Round(), 12);
  // The player has to take part while the contest is on; the round played next decides who holds
  // out.
  Fights().contest->Appoint(true);
  game.PlayRound();
  // Loaded again, so the winner and the rounds left must come from the saved game.
  game.Reload();
  EXPECT_EQ(Fights().contest->WinnerId(), kPlayerId);
  EXPECT_EQ(Fights().contest->RoundsLeft(), 4);

  // The hand is given only when the four remaining rounds are over, and only then does the
  // relation carry the kLover bit.
  for (int round = 0; round < 4; ++round) game.PlayRound();
  EXPECT_FALSE(Fights().contest->IsOn());
  EXPECT_TRUE(Relations().KindOf(game.Player(), *Role::Find("100001")) & kLover);
}

// An older game may be in the middle of such a contest.
TEST(FightSystem, NobodyWinsTheHandOfSomebodyYoung) {
  TestGame game(TestApp::Tables{{"fight", R"({"41":{"id":"41","type":2,"role":"100001"}})"}});
  Role& young = game.AddRole();
  while (!Fights().contest->IsOn()) game.PlayRound();
  Fights().contest->Appoint(true);
  // Made young after the contest has begun, so its start can't sort this out; the check has to
  // come at the end. The five rounds are the one that decides and the four that follow it. The
  // contest then ends as usual, but without the bond.
  young.growth->SetAge(17);
  for (int round = 0; round < 5; ++round) game.PlayRound();
  EXPECT_FALSE(Fights().contest->IsOn());
  EXPECT_EQ(Relations().KindOf(game.Player(), young) & kLover, kNoRelation);
}

}  // namespace
