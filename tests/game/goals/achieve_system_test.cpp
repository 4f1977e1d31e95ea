/*
 * Plays short lives against one small table of achievements and checks when they count, when they
 * pay and what outlives a life. Each test starts a game with that table, then changes the player's
 * age, things, force or relations, or emits an event itself, and asks Achievements() for the
 * result by row id. Where saving matters, the game is reloaded and the entry looked up again.
 */
#include "game/goals/achieve_system.h"

#include <gtest/gtest.h>

#include "framework/core/app_util.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"
#include "game/places/place_members.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"
#include "game/world/force_places.h"
#include "tests/support/test_game.h"

namespace {

// Row 1 needs age 20 in two lives, since game_count lets a life add 1 and the target is 2. Row 2
// names two event ids and wants at least 5 from them.
constexpr const char* kTable = R"({
  "1":{"id":"1","type":0,"sub_type":1,"param0":20,"target":2,"game_count":1,"get_num":1,
       "bonus_item":"3001-2"},
  "2":{"id":"2","type":2,"param0":5,"param1":"12;113","target":9,"game_count":9},
  "3":{"id":"3","type":1,"sub_type":0,"param0":2,"param1":"0;-1","target":1,"game_count":1},
  "4":{"id":"4","type":3,"sub_type":1,"param0":2,"param1":1,"target":1,"game_count":1},
  "5":{"id":"5","type":3,"sub_type":1,"param0":3,"param1":0,"target":1,"game_count":1},
  "6":{"id":"6","type":3,"param0":2,"param1":16,"target":1,"game_count":1}})";

TEST(Achievements, CountOnceInALifeAndOutliveIt) {
  TestGame game{{{"achieve", kTable}}};
  game.Player().growth->SetAge(20);
  game.Player().growth->SetAge(21);
  // This pointer is used again after RestartGame, so the entry has to stay the same object from
  // one life to the next.
  AchieveEntry* entry = Achievements().Find("1");
  EXPECT_EQ(entry->Progress(), 1);
  // Progress is 1 of 2 here, so taking the bonus must give nothing.
  entry->TakeBonus();
  EXPECT_EQ(game.Player().things->Count("3001"), 0);

  AppUtil::EmitEvent("save_current");
  game->RestartGame();  // the next life
  while (game->IsInRound()) game.Frames(1);
  game.Player().growth->SetAge(20);
  EXPECT_TRUE(entry->IsReached());
  EXPECT_TRUE(Achievements().HasReward());
  entry->TakeBonus();
  EXPECT_FALSE(Achievements().HasReward());
  // A second take adds nothing: "3001-2" leaves 2 in his things, not 4.
  entry->TakeBonus();
  EXPECT_EQ(game.Player().things->Count("3001"), 2);

  game->SaveCurrent();
  game.Reload();
  EXPECT_EQ(Achievements().Find("1")->BonusGot(), 1);
}

TEST(Achievements, EventsCountByTheirWholeIdAndWhatTheyBring) {
  TestGame game{{{"achieve", kTable}}};
  const Ref<JsonObject> row = Make<JsonObject>();
  // The 7 would be enough for row 2, so it is the id alone that keeps this from counting.
  AppUtil::EmitEvent("game_event", {"2", row, 7});   // a part of "12"
  AppUtil::EmitEvent("game_event", {"12", row, 4});  // too little
  EXPECT_EQ(Achievements().Find("2")->Progress(), 0);
  AppUtil::EmitEvent("game_event", {"12", row, 5});
  EXPECT_EQ(Achievements().Find("2")->Progress(), 1);
}

TEST(Achievements, DifferentThingsOfOneKind) {
  TestGame game{{{"achieve", kTable}}};
  game.Player().things->Add("1001");
  game.Player().things->Add("1101");  // of another sub-kind
  // He has two things by now, but 1001 is still the only one of its sub-kind; 1002 makes up the 2
  // that row 3 asks for.
  EXPECT_FALSE(Achievements().IsReached("3"));
  game.Player().things->Add("1002");
  EXPECT_TRUE(Achievements().IsReached("3"));
}

TEST(Achievements, PlacesAndPeopleOfTheForceThatThePlayerLeads) {
  TestGame game{{{"achieve", kTable}}};
  Force &others = game.AddForce(game.AddRole()), &own = game.AddForce(game.Player());
  // The other leader's force is filled first, so that two places and three members are seen to
  // count for nothing before the player's own force gets as many.
  for (Force* force : {&others, &own}) {
    Place& home = game.AddPlace();
    for (Place* place : {&home, &game.AddPlace()}) force->places->Join(*place);
    home.members->Join({force->FindLeader(), &game.AddRole(), &game.AddRole()});
    for (const char* id : {"4", "5"}) EXPECT_EQ(Achievements().IsReached(id), force == &own);
  }
}

TEST(Achievements, PeopleOfOneKindToThePlayer) {
  TestGame game{{{"achieve", kTable}}};
  // Checked before each change: none, one friend, then one friend and one enemy, all short of 2.
  // The second friend reaches it.
  for (const int32_t kind : {kFriend, kHatred, kFriend}) {
    EXPECT_FALSE(Achievements().IsReached("6"));
    Relations().Get(game.Player(), game.AddRole()).SetKind(kind);
  }
  EXPECT_TRUE(Achievements().IsReached("6"));
}

TEST(Achievements, AnOldRecordIsKeptAside) {
  TestGame game{{{"achieve", kTable}}};
  // A count of 2 would meet the target of row 1 if this record were read as a current one.
  SecurePrefs::SetString("achieve", R"({"version":0,"1":{"count":2}})");
  game.Reload(false);
  EXPECT_FALSE(Achievements().IsReached("1"));
  AppUtil::EmitEvent("save_current");
  EXPECT_NE(SecurePrefs::GetString("achieve_old").find("count"), std::string::npos);
}

}  // namespace
