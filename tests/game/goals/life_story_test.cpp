/*
 * Checks how a finished life is put into words, which of its numbers go into the user's
 * statistics, and how the ledger sums money. Over closes the life and has to come before
 * ShortStory or NewRecord. NewRecord leaves a JSON record among the statistics, from which
 * MakeShortStoryFromRec tells the story again without the game that it came from. Some tests use
 * short sentences of their own to compare texts exactly, the others the game's.
 */
#include "game/goals/life_story.h"

#include <gtest/gtest.h>

#include "framework/storage/data_system.h"
#include "game/places/place_members.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "tests/support/test_game.h"

namespace {

// Short sentences in place of the game's own.
const TestApp::Tables tables{
    {"lang",
     R"({"3567":{"10":"{0} {1} ({2}) {3}|"},"3568":{"10":"{0}skills{1} {2}{3} {4}|"},)"
     R"("3569":{"10":" {0}"},"3573":{"10":"{0}:{1}:{2}{3}"},"3575":{"10":"alone"},)"
     R"("3576":{"10":"with {0}."},"3577":{"10":"one foe|{0} foes"},"3029":{"10":"by {0}"},)"
     R"("87520":{"10":", "},"84952":{"10":"two;three;four;five;six;seven"},"86202":{"10":"won one|won {0}"},"84953":{"10":"dear {0}"},"3579":{"10":"one lover|{0} lovers"},"3027":{"10":"old"},"3581":{"10":""},"3024":{"10":"{1}"}})"}};

TEST(LifeStory, IsToldAgainFromItsRecord) {
  TestGame game(tables);
  App::Data()->SetUserName("Wren");
  Role &friendly = game.AddRole(), &foe = game.AddRole();
  friendly.SetConfigName("Robin");
  Relations().Get(game.Player(), friendly).SetKind(kLover);
  Relations().Get(game.Player(), foe).SetKind(kHatred);
  game.Player().growth->SetAge(30);
  game->SetStat("win", 7);

  Story().Over("age");
  const std::string story = Story().ShortStory();
  // The sentence is "{0} {1} ({2}) {3}|", and its last part is empty here, which leaves the blank
  // before the bar.
  EXPECT_TRUE(story.starts_with("Wren 30 (old) |skills ")) << story;
  // The list of number words begins with "two", so 7 wins take its sixth word, "seven".
  EXPECT_TRUE(story.ends_with("won seven::\nwith one foe, dear Robin.")) << story;
  EXPECT_EQ(App::Data()->GetUserStat(UserStat::Lover), "1");

  Story().NewRecord();
  const Ref<JsonObject> record =
      JsonParser::ParseAs<JsonObject>(App::Data()->GetUserStat(UserStat::RecordShort));
  // The story from the record has to match the one told from the living game to the letter.
  EXPECT_EQ(LifeStory::MakeShortStoryFromRec(*record, "Wren"), story);
}

TEST(LifeStory, TheScoreIsTheHighestPowerOfTheLife) {
  TestGame game;
  // The power is noted as frames pass, so one has to go by before the player is weakened.
  game.Frames(1);
  const int32_t best = game.Player().Power();
  game.Player().body->SetHp(1);
  game.Frames(1);
  // The best power must come back with the save, for the power after loading is the lower one.
  game.Reload();
  ASSERT_LT(game.Player().Power(), best);

  Story().Over("age");
  EXPECT_EQ(game->Score(), best);
  EXPECT_EQ(App::Data()->GetUserStat(UserStat::TeamPower), std::to_string(best));
}

TEST(LifeStory, KeepsTheBestOfAllHardLives) {
  TestGame game;
  // In mode 0 the age of 40 doesn't replace 60, and 65 does. The 70 between them belongs to mode 1
  // and is not counted.
  for (const auto& [mode, age, best] :
       {std::tuple{0, 60, "60"}, {0, 40, "60"}, {1, 70, "60"}, {0, 65, "65"}}) {
    App::Data()->SetUserMode(mode);
    game.Player().growth->SetAge(age);
    Story().Over("age");
    EXPECT_EQ(App::Data()->GetUserStat(UserStat::Age), best);
  }
}

TEST(LifeStory, CountsPlacesAndPeopleOnlyOfWhoeverLedThem) {
  // The home and its two members are the same both times, and only the leader of the force
  // changes. Places and people drop to 0 when Rook leads, while the kills, the killer's name and
  // the description of the force are recorded either way.
  for (const bool isLord : {true, false}) {
    TestGame game;
    Place& home = game.AddPlace();
    Role& other = game.AddRole(R"({"name":"Rook"})");
    game.AddForce(isLord ? game.Player() : other, R"({"place":"1"})");
    home.members->Join({&game.Player(), &other});
    game->SetStat("killClass", 2);
    game.Player().SetLastOpponent(&other);
    Story().Over("age");
    Story().NewRecord();
    const Ref<JsonObject> record =
        JsonParser::ParseAs<JsonObject>(App::Data()->GetUserStat(UserStat::RecordShort));
    EXPECT_EQ(record->Int("place"), isLord ? 1 : 0);
    EXPECT_EQ(record->Int("role"), isLord ? 1 : 0);
    EXPECT_EQ(record->Int("killClass"), 2);
    EXPECT_EQ(record->Text("dieBy"), "Rook");
    EXPECT_FALSE(record->Text("forceDesc").empty());
  }
}

TEST(LifeStory, NamesTheClosestFriend) {
  TestGame game;
  // The closest one stands in the middle, so neither the first nor the last of them would pass for
  // him by accident.
  for (const auto& [name, feel] : {std::pair{"Robin", 3000}, {"Tarry", 9000}, {"Wren", 5000}}) {
    Role& friendly = game.AddRole();
    friendly.SetConfigName(name);
    Relations().Get(friendly, game.Player()).SetFeel(feel);
  }
  Story().Over("age");
  const std::string story = Story().ShortStory();
  EXPECT_NE(story.find("three friends (Tarry first of all)"), std::string::npos) << story;
}

TEST(LifeStory, ChildrenAreNotCountedAmongTheRelativesToo) {
  TestGame game(tables);
  game.AddRow("lang", "3580", R"({"10":"one aunt|{0} aunts"})");
  game.AddRow("lang", "87531", R"({"10":"one child|{0} children"})");
  game.AddRow("lang", "3583", R"({"10":" and {0}"})");
  const auto told = [](const char* record) {
    return LifeStory::MakeShortStoryFromRec(*JsonParser::ParseAs<JsonObject>(record), "Wren");
  };
  // The record counts children among the relatives: 3 less the 2 of "2 Robin" leaves one aunt, and
  // 2 less 2 leaves none to mention.
  EXPECT_TRUE(told(R"({"relative":3,"baby":"2 Robin"})")
                  .ends_with("with one aunt, two children and Robin."));
  EXPECT_TRUE(told(R"({"relative":2,"baby":"2 Robin"})").ends_with("with two children and Robin."));
}

TEST(LifeStory, CountsThePlacesLikeEverythingElse) {
  const TestGame game;
  const auto told = [](const char* record) {
    return LifeStory::MakeShortStoryFromRec(*JsonParser::ParseAs<JsonObject>(record), "Wren");
  };
  EXPECT_NE(told(R"({"ffame":9,"place":1})").find("Kept one place in"), std::string::npos);
  EXPECT_NE(told(R"({"ffame":9,"place":3})").find("Kept three places in"), std::string::npos);
}

TEST(LifeStory, TakesWhateverRecordOthersSend) {
  const TestGame game(tables);
  // Values of the wrong type must not break the story: the age "many" is told as 0. The skill's
  // name has a blank of its own, so only the number at its end is cut off, and a missing killer
  // leaves "by " with nothing after it.
  const Ref<JsonObject> record = JsonParser::ParseAs<JsonObject>(
      R"({"dieReason":"fight","skill":"Old Oak 12","baby":7,"age":"many"})");
  const std::string story = LifeStory::MakeShortStoryFromRec(*record, "Rook");
  EXPECT_TRUE(story.starts_with("Rook 0 (by ) |skills Old Oak ")) << story;
}

TEST(LifeStory, TheLedgerAddsUpWhatHasOneSource) {
  const TestGame game(tables);
  Story().Log(MoneyLogKind::MoneyImport, 1, 100, 0);
  Story().Log(MoneyLogKind::MoneyImport, 2, 5, 0);
  Story().Log(MoneyLogKind::MoneyImport, 1, 20, 0);
  // Ids and amounts are two lists that belong together by position: 100 and 20 from source 1
  // become 120 in the first place, and source 2 keeps its 5 in the second.
  EXPECT_EQ(Story().FindMoney(MoneyLogKind::MoneyImport)->ids, "1;2");
  EXPECT_EQ(Story().FindMoney(MoneyLogKind::MoneyImport)->amounts, "120;5");
}

}  // namespace
