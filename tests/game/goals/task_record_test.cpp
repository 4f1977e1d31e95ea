/*
 * Follows tasks from their beginning to their bonus: what counts for them, when they are done, and
 * what they leave behind. Most tests write a row for task 900 through Begin, make something happen
 * in the game or emit its event, and look at Progress or IsDone. A row with get_num 1 keeps a
 * finished task until TakeBonus is called; without it the task pays at once and goes. Tasks() owns
 * the running tasks, so a test that uses one beyond its end holds a Ref to it.
 */
#include "game/goals/task_record.h"

#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "game/battle/battle_record.h"
#include "game/core/saved.h"
#include "game/events/game_event_system.h"
#include "game/goals/task_system.h"
#include "game/places/place_self.h"
#include "game/places/place_system.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/upgradable_thing.h"
#include "tests/support/test_game.h"

namespace {

class PlayerTasks : public testing::Test {
 protected:
  // May be called again within a test: the new columns go to row 900 and the task starts from 0.
  // The row has to be there before Add, which reads the task from it.
  TaskRecord& Begin(const std::string& columns) {
    game.AddRow("task", "900", columns);
    return *Tasks().Add("900", true);
  }
  TestGame game;
};

TEST_F(PlayerTasks, OfSeveralThingsTheLeastCounts) {
  const Ref<TaskRecord> task(
      &Begin(R"({"com_type":1,"com_sub_type":0,"param0":"3001,3002","target":2,"get_num":1,)"
             R"("bonus_item":"5001-70"})"));
  Role& player = game.Player();
  player.things->Add("3001", 5);
  player.things->Add("3002", 1);
  // Five of one and one of the other make 1, the smaller count.
  EXPECT_EQ(task->Progress(), 1);
  // With 1 of 2 there is nothing to hand in yet: neither this nor TakeBonus may touch his things.
  task->HandInThings();
  task->TakeBonus();
  EXPECT_EQ(player.things->Count("3001"), 5);

  player.things->Add("3002", 2);
  EXPECT_FALSE(task->IsDone());  // not before they are handed in
  // The task and the player are fetched again after loading, as the old references belong to the
  // game before it.
  game.Reload();
  TaskRecord& loaded = *Tasks().Find("900");
  EXPECT_EQ(loaded.Progress(), 3);
  loaded.HandInThings();
  // Progress may run past the target to 3, but only the target of 2 is taken from each: 5 becomes
  // 3, and 3 becomes 1.
  EXPECT_EQ(game.Player().things->Count("3001"), 3);
  EXPECT_EQ(game.Player().things->Count("3002"), 1);

  // The first TakeBonus removes the task from Tasks(), and this keeps it alive for the second.
  const Ref<TaskRecord> self(&loaded);
  const int32_t money = game.Player().money->Count();
  loaded.TakeBonus();
  loaded.TakeBonus();  // a second touch pays nothing
  EXPECT_EQ(game.Player().money->Count(), money + 70);
  EXPECT_EQ(Tasks().Find("900"), nullptr);
}

TEST_F(PlayerTasks, PayByThemselvesAndBringTheNext) {
  // The follower's row must exist before 900 is done, since it is started in the same step.
  game.AddRow("task", "901", R"({"com_type":2,"param0":"1","target":1})");
  Begin(R"({"com_type":0,"com_sub_type":8,"param0":"0","param1":"3;0;0;0","target":1,)"
        R"("bonus_item":"5001-70","next_task":"901"})");
  Role& player = game.Player();
  const int32_t money = player.money->Count();
  player.growth->SetLevel(2);
  EXPECT_NE(Tasks().Find("900"), nullptr);
  // Level 3 is the 3 in param1. The row has no get_num, so the money comes and the next task
  // starts without a TakeBonus.
  player.growth->SetLevel(3);
  EXPECT_EQ(Tasks().Find("900"), nullptr);
  EXPECT_NE(Tasks().Find("901"), nullptr);
  EXPECT_EQ(player.money->Count(), money + 70);
}

TEST_F(PlayerTasks, AboutTheDeadMakeRoomForTheNext) {
  const Role &first = game.AddRole(), &second = game.AddRole();
  game.AddRow("task", "902", R"({"com_type":2,"param0":"1","target":1})");
  game.AddRow("task", "901",
              R"({"com_sub_type":1,"param0":"100002","target":1,"get_num":1,"next_task":"902"})");
  Begin(R"({"com_sub_type":1,"param0":"100001","target":1,"get_num":1,"next_task":"901"})");
  // The second one dies first, so when task 901 follows on 900 its target is gone already and no
  // further death will tell it so.
  AllRoles().Remove(second);
  AllRoles().Remove(first);
  // Each task about a dead person has to give way to the next, until 902, which is about a place,
  // can stay.
  game.Frames(2);
  EXPECT_FALSE(Tasks().Find("900"));
  EXPECT_FALSE(Tasks().Find("901"));
  EXPECT_TRUE(Tasks().Find("902"));
}

TEST_F(PlayerTasks, CountWhatHappensToTheirTargets) {
  Role &player = game.Player(), &target = game.AddRole(), &other = game.AddRole();
  const Ref<BattleRecord> battle = Make<BattleRecord>(BattleTexts(), player, target);
  const Ref<engine::List> nothing = Make<engine::List>(Args{});
  // In each case the two sets of arguments differ in a single one, so a failure points to the very
  // argument that was not compared.
  const struct {
    const char* task;
    const char* event;
    Args counts, doesnt;
  } cases[] = {
      {R"("com_sub_type":0,"param1":"0")",  // to win
       "role_battle",
       {&player, &target, 0, battle},
       {&player, &target, 1, battle}},
      {R"("com_sub_type":1)", "role_talk", {&target, &player}, {&other, &player}},
      {R"("com_sub_type":2,"param1":"3001")",
       "role_give",
       {&player, &target, "3001-1"},
       {&player, &target, "3002-1"}},
      {R"("com_sub_type":4)", "player_play_with", {&target, nothing}, {&other, nothing}},
      {R"("com_sub_type":5,"param1":"2285")",
       "role_attack",
       {&player, &target, "2285", ""},
       {&player, &target, "2286", ""}},
      {R"("com_sub_type":6,"param1":"1")",
       "role_make_love",
       {&player, &target, &other},
       {&player, &target, nullptr}},
  };
  for (const auto& [columns, event, counts, doesnt] : cases) {
    // The target of 5 is more than a case can reach, so the task is still running when its
    // progress is read.
    const TaskRecord& task = Begin(std::string(R"({"com_type":0,"param0":"100001","target":5,)") +
                                   R"("get_num":1,)" + columns + "}");
    // The one that doesn't count is sent first; the 1 afterwards can then only come from the
    // other.
    AppUtil::EmitEvent(event, doesnt);
    EXPECT_EQ(task.Progress(), 0) << event;
    AppUtil::EmitEvent(event, counts);
    EXPECT_EQ(task.Progress(), 1) << event;
  }
}

TEST_F(PlayerTasks, CountJourneysAndNotDaysAtHome) {
  game.AddPlace();
  game.AddPlace();
  // He is at place 1 before the task begins, so the next round there is a day at home and no
  // journey, though the task names the place.
  game.PlayRound("1");
  const TaskRecord& journeys = Begin(R"({"com_type":2,"param0":"1,2","target":3,"get_num":1})");
  game.PlayRound("1");
  EXPECT_EQ(journeys.Progress(), 0);
  game.PlayRound("2");
  EXPECT_EQ(journeys.Progress(), 1);

  // With a single place in param0 it is enough to be there, and staying counts too.
  const TaskRecord& visit = Begin(R"({"com_type":2,"param0":"2","target":1,"get_num":1})");
  game.PlayRound("2");  // he is there already
  EXPECT_TRUE(visit.IsDone());
}

// What the new place gets at its beginning is told to the task, which asks what there is.
TEST_F(PlayerTasks, OfHisPlaceGoOnInTheOneThatHeFounds) {
  game.AddPlace(R"({"type":1})");
  const TaskRecord& houses =
      Begin(R"({"com_type":1,"com_sub_type":1,"class":1,"param0":"?9001","target":1,"get_num":1})");
  Place& home = AllPlaces().Found(game.Player(), "Home", 1, 1);
  // The houses of a place are things of the role that stands for it, not of the player. 9002
  // satisfies "?9001", so the pattern takes in more than that one id.
  home.self->GetRole().things->Add("9002");
  EXPECT_TRUE(houses.IsDone());
}

TEST_F(PlayerTasks, AreLeftOutOfASaveWhenNoTableKnowsThem) {
  Begin(R"({"com_type":2,"param0":"1","target":1})");
  game.AddRow("task", "901", R"({"com_type":2,"param0":"1","target":1})");
  Tasks().Add("901");
  const Ref<JsonObject> saved = Make<JsonObject>();
  Saved::Write(Tasks(), *saved);
  // The row goes after saving and before loading, so the save names a task that no table has. It
  // must be dropped without taking 901 along.
  App::Config()->GetJson("task")->Remove("900");
  Saved::Read(Tasks(), *saved);
  EXPECT_EQ(Tasks().Find("900"), nullptr);
  EXPECT_NE(Tasks().Find("901"), nullptr);
}

TEST_F(PlayerTasks, OnceDoneArePaidWhateverIsLostSince) {
  const Role &player = game.Player(), &other = game.AddRole();
  TaskRecord& task = Begin(R"({"com_sub_type":7,"param0":"0","param1":"16","target":1,"get_num":1,)"
                           R"("bonus_item":"5001-70"})");
  Relations().Get(player, other).SetKind(kFriend);
  // The friendship made the task done, and ending it must not undo that; the bonus waits because
  // of get_num.
  Relations().Get(player, other).SetKind(kNoRelation);
  EXPECT_TRUE(Tasks().HasReward());
  const int32_t money = player.money->Count();
  task.TakeBonus();
  EXPECT_EQ(player.money->Count(), money + 70);
}

TEST_F(PlayerTasks, ABondCanBeAskedForOrItsEnd) {
  const Role &player = game.Player(), &target = game.AddRole();
  // 16 asks for friendship and -16 for its end. The second pass starts with the friendship that
  // the first one left, so there is a bond to be ended.
  for (const auto& [wanted, kind] : {std::pair("16", kFriend), std::pair("-16", kNoRelation)}) {
    const TaskRecord& task = Begin(
        std::string(R"({"com_sub_type":7,"param0":"100001","target":1,"get_num":1,"param1":")") +
        wanted + "\"}");
    Relations().Get(player, target).SetKind(kHatred);
    Relations().Get(player, target).SetKind(kind);
    EXPECT_TRUE(task.IsDone()) << wanted;
  }
}

TEST_F(PlayerTasks, SeeASkillThatGrows) {
  const TaskRecord& task = Begin(R"({"com_type":1,"com_sub_type":1,"param0":"?1001",)"
                                 R"("param1":"3;0;0;0","target":1,"get_num":1})");
  const Ref<Thing> skill = game.Player().things->Add("1001");
  EXPECT_FALSE(task.IsDone());
  // The thing was counted and found too low when it was added. The task has to hear of the new
  // level as well, for nothing is added now.
  dynamic_cast<UpgradableThing&>(*skill).SetLevel(3);
  EXPECT_TRUE(task.IsDone());
}

TEST_F(PlayerTasks, BringEventsFromTheirBeginningToTheirEnd) {
  // Each event adds its own power of ten, so the sum tells which of them ran and how often: 1111
  // is once each, and a second 911 would make it 1121.
  const auto add = [this](const char* id, const char* sum) {
    game.AddRow("event", id, std::string(R"({"var":")") + sum + "=steps\"}");
  };
  add("910", "add1");
  add("911", "add10");
  add("912", "add100");
  add("913", "add0");
  const Ref<TaskRecord> task(
      &Begin(R"({"com_type":3,"param0":"913","target":1,"get_num":1,"bonus_type":1,)"
             R"("bonus_item":"914","add_event":"910","bonus_event":"911","remove_event":"912"})"));
  EXPECT_EQ(Events().Var("steps"), 1);
  Events().Run("913");
  EXPECT_TRUE(task->IsDone());
  // Row 914 doesn't exist yet, so the bonus can't be given. The task must stay and leave its
  // closing events for the next try.
  task->TakeBonus();
  EXPECT_TRUE(Tasks().Find("900"));  // what he gets can't happen yet
  add("914", "add1000");
  task->TakeBonus();
  EXPECT_FALSE(Tasks().Find("900"));
  EXPECT_EQ(Events().Var("steps"), 1111);
}

TEST(FirstTasks, BeginWithALifeAndOnlyOnce) {
  constexpr const char* kTasks =
      R"({"1":{"com_type":2,"param0":"1","target":1,"get_num":1,"trigger_type":1},)"
      R"("2":{"com_type":2,"param0":"1","target":1,"get_num":1}})";
  TestGame game{{{"task", kTasks}}};
  EXPECT_TRUE(Tasks().Find("1"));
  EXPECT_FALSE(Tasks().Find("2"));
  // Taken away before loading, to show that a first task is given when a life begins and not
  // whenever a game is loaded.
  Tasks().Remove("1");
  game.Reload();
  EXPECT_FALSE(Tasks().Find("1"));
}

}  // namespace
