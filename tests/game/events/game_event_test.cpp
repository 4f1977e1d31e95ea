// What befalls people.
#include "game/events/game_event.h"

#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/storage/data_system.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/events/game_event_system.h"
#include "game/goals/task_system.h"
#include "game/log/event_log.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "tests/support/test_game.h"

namespace {

// Events that end by themselves are only known by what they do.
constexpr const char* kSteps = R"({
  "101":{"id":101,"var":"add1=steps"},
  "102":{"id":102,"var":"add10=steps"},
  "103":{"id":103,"var":"add100=steps","limit":1}})";

// The three step events add 1, 10 and 100 to one variable, so its sum tells which of them ran and
// how often: 11 is one run each of 101 and 102, and 111 is one of each.
class EventTest : public testing::Test {
 protected:
  EventTest() {
    // At guide step 1 nothing befalls the player, so the tests start from a later one.
    App::Data()->SetGuideStep(601);
    for (const char* answer : {"goose", "heron"}) game.AddRow("lang", answer, "{}");
  }

  int64_t Steps() { return Events().Var("steps"); }
  void Add(const std::string& id, const std::string& columns) { game.AddRow("event", id, columns); }
  // What one event does to the player.
  void Happen(const std::string& columns) {
    // The row is written over at each call, so one test can let many different events happen under
    // the id 900.
    Add("900", columns);
    EXPECT_TRUE(Events().Run("900"));
  }

  // Members are built before the constructor's body runs, so the calls there already have a game
  // to work on.
  TestGame game{{{"event", kSteps}}};
};

TEST_F(EventTest, ChancesDependOnThePlace) {
  game.AddPlace(R"({"state":3})");
  game.AddPlace(R"({"state":4})");
  game.AddPlace(R"({"state":3})");
  // A bare number is the chance for places without an entry. Place 1 has state 3, which would give
  // it 100, but its own entry of 0 wins. Place 2 has state 4 and no entry, and gets 20.
  Add("901", R"({"chance":"20 3-100 1-0","cond":"v.on=1"})");
  const Ref<GameEvent> event = Events().FindReady("901");
  EXPECT_EQ(event->ChanceAt("1"), 0);  // the place itself comes first
  EXPECT_EQ(event->ChanceAt("2"), 20);
  EXPECT_EQ(event->ChanceAt("3"), 100);

  // With a chance of 100 here, only the condition decides, and the roll is not left to luck.
  game->SetPlaceId("3");
  EXPECT_FALSE(event->Roll());
  Events().SetVar("on", 1);
  EXPECT_TRUE(event->Roll());
}

TEST_F(EventTest, NobodyLosesMoreThanHeHas) {
  Role& player = game.Player();
  player.money->SetCount(20);
  player.things->Add("3001", 7);
  // Of 20 coin no more than 20 can go. Half of seven is 3.5, of which three are taken and four
  // stay. Half of the 3002 that he doesn't have is nothing.
  Happen(R"({"type":1,"param0":"5001,-50;3001,%-50;3002,%50","param1":"0"})");
  EXPECT_EQ(player.money->Count(), 0);
  EXPECT_EQ(player.things->Count("3001"), 4);
  Happen(R"({"type":1,"param0":"3001,-50","param1":"0"})");
  EXPECT_EQ(player.things->Count("3001"), 0);

  player.food->SetCount(20);
  Happen(R"({"type":2,"param0":"food -50;money -50","param1":"0"})");
  EXPECT_EQ(player.food->Count(), 0);
  EXPECT_EQ(player.money->Count(), 0);

  player.food->SetCount(30);
  Happen(R"({"type":2,"param0":"food %-50","param1":"0"})");
  EXPECT_EQ(player.food->Count(), 15);

  player.mind->SetTotal(20);
  // The result is the change that was really made, not the one asked for.
  EXPECT_EQ(player.ChangeAttr("mind", -50), -20);  // which is what is told
  EXPECT_EQ(player.ChangeAttr("mind", -50), 0);
  const int32_t health = player.body->Hp();
  EXPECT_EQ(player.ChangeAttr("hp", -health - 1), -health);

  // Two billion times 50 doesn't fit into 32 bits, so a percentage worked out by multiplying first
  // would go wrong here.
  player.money->SetCount(2'000'000'000);
  Happen(R"({"type":1,"param0":"5001,%-50","param1":"0"})");
  EXPECT_EQ(player.money->Count(), 1'000'000'000);
}

TEST_F(EventTest, RelationsGainAndLoseKinds) {
  const Role& player = game.Player();
  const Role& other = game.AddRole();
  RelationRecord& relation = Relations().Get(player, other);
  // The thing 6102 comes to the player with the kind 4 and goes with it.
  for (const auto& [change, states] : {std::pair{"4", 1u}, {"-4", 0u}}) {  // of a lover
    Happen(std::string(R"({"type":5,"param0":"0","param1":"100001","param3":")") + change + "\"}");
    EXPECT_EQ(player.things->OfId("6102").size(), states);
  }
  // Kinds are bits that add up: 16 joins 1 to make 17, and -1 takes the 1 out again. -104 leaves 4
  // in place of whatever was there, -1000 leaves nothing, and 0 changes nothing.
  const struct {
    const char* change;
    int32_t before, after;
  } cases[] = {{"16", 1, 17}, {"-1", 17, 16}, {"-104", 17, 4}, {"-1000", 17, 0}, {"0", 3, 3}};
  for (const auto& [change, before, after] : cases) {
    relation.SetKind(before);
    Happen(std::string(R"({"type":5,"param0":"0","param1":"100001","param2":10,"param3":")") +
           change + "\"}");
    EXPECT_EQ(relation.Kind(), after) << change;
  }
  // Each of the five cases adds 10 to what the other feels, also the one that leaves the kind
  // alone.
  EXPECT_EQ(Relations().Feel(other, player) - Relations().InitFeel(other, player), 50);
  EXPECT_TRUE(EventLog::IsPlayerMode());
}

TEST_F(EventTest, TheDeadHaveNoMoreStories) {
  Role& role = game.AddRole(R"({"place":1})");
  // Until the frame ends he can still be found among the roles, so the story has to pass over him
  // by itself. He is the only candidate, and both variables for its people stay empty.
  AllRoles().Remove(role);  // at the end of the frame
  Happen(R"({"type":7,"sub_type":2,"param0":"99998,40","param1":1})");
  EXPECT_EQ(Events().VarText("2"), "");
  EXPECT_EQ(Events().VarText("3"), "");
}

// All are drawn from the same few when nobody is weaker than the player.
TEST_F(EventTest, NobodyMeetsHimselfInAStory) {
  for (int i = 0; i < 4; ++i) game.AddRole(R"({"place":1,"power":1000000})");
  Events().SetRoleId("100001");  // who was sent out
  // The people are drawn at random, so one run would prove little.
  for (int i = 0; i < 20; ++i) {
    Happen(R"({"type":7,"sub_type":2,"param0":"99998,40","param1":1})");
    EXPECT_NE(Events().VarText("2"), Events().VarText("3"));
    EXPECT_NE(Events().VarText("2"), "100001");
    EXPECT_NE(Events().VarText("3"), "100001");
  }
  Events().SetRoleId({});
}

TEST_F(EventTest, AllThatComesOfAStoryIsToldInItsBrackets) {
  // Text 72 has a slot for what was gained and text 73 has none. Both have to end with the gains
  // in a single pair of brackets.
  for (const auto& [id, text] : {std::pair("87511", "Got: {0}"),
                                 {"87513", "{0}; {1}"},
                                 {"87514", "({0})"},
                                 {"84602", "{0} ({1})"},
                                 {"71", "{0}"},
                                 {"72", "You swept. {0}"},
                                 {"73", "You looked on."}}) {
    game.AddRow("lang", id, std::string(R"({"10":")") + text + "\"}");
  }
  Add("901", R"({"type":1,"sid":72,"param0":"5001,5","param1":"0"})");
  Add("902", R"({"type":1,"sid":71,"param0":"5004,7","param1":"0"})");
  Add("903", R"({"type":6,"sid":73,"param0":"902"})");
  Add("904", R"({"type":2,"sid":71,"param0":"hp 0","param1":"0"})");
  Add("905", R"({"type":2,"sid":72,"param0":"hp 0","param1":"0"})");

  Events().Run("901");
  Events().Run("904");  // nothing comes of it
  // Event 902 has no words of its own, so its gain goes into the brackets of the story told last,
  // after that of 901.
  Events().Run("902");
  EXPECT_EQ(EventLog::FindStory()->text, "You swept. (Got: 5 coin; Got: 7 grain)");
  // Here 902 follows from an event with words, which begins a new story instead of adding to the
  // old one.
  Events().Run("903");
  EXPECT_EQ(EventLog::FindStory()->text, "You looked on. (Got: 7 grain)");
  // This story is told without any gain. The brackets appear only when 902 brings something.
  Events().Run("905");
  Events().Run("902");
  EXPECT_EQ(EventLog::FindStory()->text, "You swept. (Got: 7 grain)");
}

TEST_F(EventTest, OthersFollowByAConditionAndAllOfThemEnd) {
  // Spaces part the groups and commas join what happens together. The value after the semicolon
  // picks the group: 2 gives 101 with 102, and 3 gives 103.
  Add("902", R"({"type":6,"param0":"101,102 103;v5"})");
  bool isDone = false;
  Events().SetVar("5", 2);
  // These events need no answer, so the callback has already been called when Run returns.
  EXPECT_TRUE(Events().Run("902", false, [&isDone] { isDone = true; }));
  EXPECT_EQ(Steps(), 11);
  EXPECT_TRUE(isDone);

  Events().SetVar("5", 3);
  for (int i = 0; i < 2; ++i) Events().Run("902");
  EXPECT_EQ(Steps(), 111);  // 103 happens only once
}

TEST_F(EventTest, AQuestionWaitsForItsAnswerAlsoOverASave) {
  Add("903", R"({"type":4,"param0":"goose 101 102;heron 103","limit":1})");
  int ends = 0;
  Events().Run("903", false, [&ends] { ++ends; });
  // The refused run still calls its own callback, so whoever waits for it isn't left hanging. The
  // first callback waits for the answer: 10 and not 11 is expected below.
  EXPECT_FALSE(Events().Run("903", false, [&ends] { ends += 10; }));  // one question at a time
  game.Frames(2);
  ASSERT_EQ(game.choices.size(), 1u);
  EXPECT_EQ(ends, 10);

  // Emptied first, so that the question found afterwards can only come from the saved game.
  game.choices.clear();
  game.Reload();
  game.Frames(2);
  ASSERT_EQ(game.choices.size(), 1u);
  // Answers count from zero: this is the heron, which leads to 103.
  game.Answer(1);
  EXPECT_EQ(Steps(), 100);
  EXPECT_EQ(Events().ChoiceEvent(), "");
  EXPECT_FALSE(Events().Run("903"));  // only once in a life
}

// An answer names its price, and what may turn out cheaper the most that it can be. One that may
// take more coin than there is can't be given, unless all of them may; nobody pays more than he
// has.
TEST_F(EventTest, AnAnswerNamesItsPriceAndSaysWhenItIsTooDear) {
  // The variable becomes 5 and then 5 / -1 = -5, so the event takes 5 coin. To name that price,
  // the sums have to be worked out without being kept and without handing over the thing.
  Add("921", R"({"type":1,"var":"v1=5,div-1=1,r.thing=+3001-1","param0":"5001,v1","param1":"0"})");
  game.AddRow("lang", "pay", R"({"10":"pay"})");
  game.AddRow("lang", "laugh", R"({"10":"laugh"})");
  game.AddRow("lang", "work", R"({"10":"work"})");
  // One group costs 5 coin and the other runs the same event twice, so the most it can be is 10.
  Add("922", R"({"type":6,"param0":"101 921,921;v5"})");
  Add("923", R"({"type":2,"param0":"money -5;mind -20;hp -3;food 8","param1":"0"})");
  // With 9 coin the first answer is closed, as the second is free. With 3 coin both could cost 5,
  // so both stay open, and the prices shrink to the 3 coin and 12 mind that he has.
  const struct {
    const char *id, *answers;
    int32_t money;
    std::vector<std::string> options, obstacles;
  } cases[] = {
      {"931", "pay 922;laugh 101", 9, {"pay (up to 10 coin)", "laugh"}, {"You lack 1 coin.", ""}},
      {"932", "pay 922;laugh 101", 10, {"pay (up to 10 coin)", "laugh"}, {"", ""}},
      {"933", "pay 921;work 923", 3, {"pay (3 coin)", "work (3 coin, 12 mind)"}, {"", ""}}};
  for (const auto& [id, answers, money, options, obstacles] : cases) {
    game.Player().money->SetCount(money);
    game.Player().mind->SetTotal(12);
    // A value that the sums would overwrite, so that anything left behind by the pricing shows.
    Events().SetVar("1", 7);
    Add(id, R"({"type":4,"param0":")" + std::string(answers) + "\"}");
    Events().Run(id);
    game.Frames(2);
    ASSERT_EQ(game.choices.size(), 1u);
    EXPECT_EQ(game.choices.front().options, options);
    EXPECT_EQ(game.choices.front().obstacles, obstacles) << answers << " " << money;
    EXPECT_EQ(Events().Var("1"), 7);
    EXPECT_EQ(game.Player().things->Count("3001"), 0);  // asking gives nothing yet
    // Clears the way for the next question. The second answer never leads to 921, so the count of
    // 3001 stays zero for the later cases.
    game.Answer(1);
  }
}

// The round waits meanwhile; when the game ends in the middle, nothing is left behind.
TEST_F(EventTest, ARoundAsksOnceAndWaits) {
  // Both are certain to come up, yet only one may ask in a round.
  for (const char* id : {"911", "912"}) {
    Add(id, R"({"trigger_type":1,"chance":"100","type":4,"param0":"goose 101;heron 102"})");
  }
  game->NextRoundAsync("-1");
  // The round moves on with the frames. The limit makes a round that gets stuck fail the test
  // instead of running forever.
  for (int i = 0; i < 100 && game.choices.empty(); ++i) game.Frames(1);
  ASSERT_EQ(game.choices.size(), 1u);
  // Frames alone must not carry the round past an open question.
  game.Frames(20);
  EXPECT_TRUE(game->IsInRound());
  game.Answer();
  for (int i = 0; i < 100 && game->IsInRound(); ++i) game.Frames(1);
  EXPECT_FALSE(game->IsInRound());
  EXPECT_EQ(Steps(), 1);
  EXPECT_TRUE(game.choices.empty());

  EventLog::SetDlgDisabled(true);  // as the round's window does
  game->NextRoundAsync("-1");
  // While the question is open, windows have to be allowed again. Stopping the game at this point
  // must bring back the setting from before, though no answer ever came.
  for (int i = 0; i < 100 && game.choices.empty(); ++i) game.Frames(1);
  EXPECT_FALSE(EventLog::IsDlgDisabled());
  game->StopGame();
  EXPECT_TRUE(EventLog::IsDlgDisabled());
  EventLog::SetDlgDisabled(false);
}

// Only when nothing else has come to the player, and then one of them.
TEST_F(EventTest, AQuietRoundBringsALittleSomething) {
  for (const char* id : {"911", "912"}) {
    Add(id,
        R"({"trigger_type":32,"chance":"100","limit":1,"sid":"3","type":2,"param0":"fame 1","param1":"0","var":"add1=steps"})");
  }
  Add("913",
      R"({"trigger_type":1,"cond":".y=2","chance":"100","sid":"3","type":2,"param0":"fame 1","param1":"0"})");
  // The first round is quiet and brings one of the two. In the second 913 happens, so nothing is
  // added. The third brings the other one, and by the fourth both have reached their limit.
  for (const int64_t steps : {1, 1, 2, 2}) {
    game.PlayRound();
    EXPECT_EQ(Steps(), steps) << "round " << game->Round();
  }
}

// Variables 11 and 12 hold the two people, and their order matters: the one who is heard out comes
// first in a talk, and the giver comes first in a gift.
TEST_F(EventTest, ATalkAndAGiftLeadToTheStoryOfThoseTwo) {
  Role &player = game.Player(), &other = game.AddRole();
  Add("911",
      R"({"trigger_type":16,"cond":"v11=100001,v12=99998","chance":"100","var":"add1=steps"})");
  Add("912", R"({"trigger_type":8,"cond":"v11=99998,v12=100001,.give_thing3001=2","chance":"100",)"
             R"("var":"add10=steps"})");
  Acts::HearOut(other);
  player.things->Add("3001", 2);
  Acts::GiveGift(player, ParseCountList("3001-2"), other);
  EXPECT_EQ(Steps(), 11);

  // The count stays at 11, though the same talk brought a story just before.
  App::Data()->SetGuideStep(1);  // he is being shown around, and nothing else befalls him
  Acts::HearOut(other);
  EXPECT_EQ(Steps(), 11);
}

TEST_F(EventTest, AFailureEndsOnlyThatEvent) {
  Add("904", R"({"type":7,"sub_type":5,"param1":"no such level"})");
  Add("905", R"({"type":6,"param0":"904 101"})");
  bool isDone = false;
  // The failed event counts as ended. Otherwise 101 would never get its turn, and the callback
  // would never come.
  Events().Run("905", false, [&isDone] { isDone = true; });
  EXPECT_EQ(Steps(), 1);
  EXPECT_TRUE(isDone);
}

TEST_F(EventTest, AFightBringsWhatFollows) {
  // Level 1 and a single point of health, so that the player's side wins.
  game.AddRole(R"({"level":1,"hp":1})");
  Happen(R"({"type":7,"sub_type":0,"param0":"100001","param1":"101"})");
  EXPECT_EQ(Steps(), 1);
  // The fallback of -9 tells a result of 0 from a variable that was never set.
  EXPECT_EQ(Events().Var("21", -9), 0);  // the player's side has won
}

// By their weights. What a comma joins happens together.
TEST_F(EventTest, AnAnswerDrawsOneOfItsStories) {
  // A weight of 0 can't be drawn, so the 5 always wins and the test doesn't depend on luck.
  Add("903", R"({"type":4,"param0":"goose 103-0 101,102-5;heron 103"})");
  Events().Run("903");
  game.Frames(2);
  game.Answer(0);
  EXPECT_EQ(Steps(), 11);
}

TEST_F(EventTest, TasksBeginAndEndWithAStory) {
  for (const char* id : {"901", "902"}) {
    game.AddRow("task", id, R"({"com_type":2,"param0":"1","target":1,"get_num":1})");
  }
  Tasks().Add("902");
  Happen(R"({"type":7,"sub_type":4,"param1":"901"})");
  // The x before the id ends a task instead of beginning it.
  Happen(R"({"type":7,"sub_type":4,"param1":"x902"})");
  EXPECT_TRUE(Tasks().Find("901"));
  EXPECT_FALSE(Tasks().Find("902"));
}

TEST_F(EventTest, SomebodyNewIsRememberedAndBringsWhatTheStorySays) {
  game.AddRole();
  Happen(R"({"type":7,"sub_type":3,"param0":"100001,","param1":"3001-2"})");
  // The new role's id is kept in a variable named after the event, here the 900 that Happen uses.
  const Role* newcomer = Role::Find(Events().VarText("900"));
  ASSERT_TRUE(newcomer);
  EXPECT_NE(newcomer->tid, "100001");
  EXPECT_EQ(newcomer->things->Count("3001"), 2);
}

TEST_F(EventTest, AnAdvertPaysOnlyWhoHasSeenIt) {
  // The unseen advert comes first. Had its reward stayed pending, the second pass would count 2
  // instead of 1.
  for (const bool seen : {false, true}) {
    Happen(R"({"type":7,"sub_type":6,"param1":"101"})");
    Screen::EndAdvert(seen);
    EXPECT_EQ(Steps(), seen ? 1 : 0);
  }
}

}  // namespace
