/*
 * Plays levels from being made to being left: walking, the key and the exit, fights, events,
 * saving, and what becomes of the people met there. Most tests give TestGame a small map table of
 * their own and open level 1 through Maps(), while two build a Dungeon directly. A step goes
 * through CheckMove, which either allows it and hands back what happens on arrival, or refuses it,
 * as when a guard or an event is on the cell. Fights begin from a callback that the dialog hook
 * catches, and end with Battles().Close().
 */
#include "game/maps/dungeon.h"

#include <gtest/gtest.h>

#include "engine/core/random.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "game/battle/battle_system.h"
#include "game/battle/fight_levels.h"
#include "game/battle/fight_system.h"
#include "game/core/saved.h"
#include "game/deeds/acts.h"
#include "game/deeds/player_acts.h"
#include "game/events/game_event_system.h"
#include "game/maps/map_object.h"
#include "game/maps/map_system.h"
#include "game/places/place_members.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/thing.h"
#include "game/world/force_places.h"
#include "tests/support/test_game.h"

namespace {

// As a window moves him, but with one long step.
void Enter(Dungeon& dungeon, Cell to) {
  VoidCallback onArrive;
  // CheckMove only fills onArrive, so the position has to be set and the callback run here. If the
  // move is refused, ASSERT_TRUE leaves just this helper, and the calling test goes on.
  ASSERT_TRUE(dungeon.CheckMove(*dungeon.FindPlayer(), to, onArrive));
  dungeon.FindPlayer()->SetPos(to);
  onArrive();
}

// Enemies can be beaten, and events are over some time.
class Cleared : public IMapStep {
 public:
  // Keeps a reference, so the dungeon has to outlive it.
  explicit Cleared(const Dungeon& dungeon) : dungeon_(dungeon) {}
  Cell MapSize() const override { return dungeon_.MapSize(); }
  void AddWalkable(Cell from, std::vector<Cell>& neighbours) const override {
    for (const auto [x, y] : AppUtil::Directions) {
      const Cell cell{from.x + x, from.y + y};
      if (dungeon_.KindOf(cell) != Dungeon::CellKind::Block) neighbours.push_back(cell);
    }
  }

 private:
  const Dungeon& dungeon_;
};

TEST(Dungeon, EveryLevelLeadsFromTheEntranceToAllThatItHolds) {
  TestGame game;
  const JsonObject& levels = *App::Config()->GetJson("map");
  const auto count = static_cast<uint32_t>(levels.Count());
  // Gives each level three seeds, which takes rows numbered from 1 without gaps: with 5 levels,
  // seed 1 makes level 2, seed 5 level 1, and seed 6 level 2 again.
  for (uint32_t seed = 1; seed <= 3 * count; ++seed) {
    engine::Random::Game().Seed(seed);
    Dungeon dungeon;
    bool isMade = false;
    const std::string id = std::to_string(1 + seed % count);
    dungeon.Create(id, [&isMade](bool made) { isMade = made; });
    // Create has to report before it returns, for the answer is read at once.
    ASSERT_TRUE(isMade) << seed;
    const Cell start = dungeon.FindPlayer()->Pos();
    const Cleared map(dungeon);
    Cell exit;
    ASSERT_TRUE(dungeon.FindTile(DungeonGenerator::UpStairs, exit));
    EXPECT_FALSE(GridPathFinder(map).FindPath(start, exit).empty()) << seed;
    EXPECT_TRUE(dungeon.FindObjectByTid(Dungeon::kKeyId)) << seed;
    for (const auto& [id, object] : dungeon.Objects()) {
      if (object->IsPlayer()) continue;
      EXPECT_FALSE(GridPathFinder(map).FindPath(start, object->Pos()).empty())
          << seed << ": " << object->Name();
    }
    dungeon.Leave();
  }
}

TEST(Dungeon, TheKeyOpensTheExitAndTheLevelPays) {
  TestGame game(TestApp::Tables{
      {"map", R"({"1":{"x":20,"y":20,"n":4,"thing":"21","role":"","key_need":1,)"
              R"("over_type":1,"next":"0","drop_id":"7"}})"},
      {"drop", R"({"1":{"mid":"7","sid":"1"},"2":{"mid":"7","sid":"2"}})"},
      {"drop_sub", R"({"1":{"sid":"1","weight":10000,"tid":"2091","min":1,"max":1},)"
                   R"("2":{"sid":"2","weight":10000,"tid":"3405","min":2,"max":2}})"}});
  Dungeon* dungeon = Maps().Show("1");
  ASSERT_TRUE(dungeon);
  int finished = 0;
  // Asking again for the open level hands in a callback for its end, which has to run exactly
  // once.
  Maps().Show("1", false, [&finished] { ++finished; });
  // Holds the level through the very step that ends it, when Maps() lets it go.
  const Ref<Dungeon> level(dungeon);
  Cell exit;
  ASSERT_TRUE(level->FindTile(DungeonGenerator::UpStairs, exit));
  Enter(*level, exit);
  EXPECT_EQ(game.tips.size(), 1u);  // he has no key yet

  Enter(*level, level->FindObjectByTid(Dungeon::kKeyId)->Pos());
  EXPECT_EQ(game.Player().things->Count(Dungeon::kKeyId), 1);
  EXPECT_FALSE(level->FindObjectByTid(Dungeon::kKeyId));
  Enter(*level, exit);
  game.Answer(1);  // not yet
  EXPECT_EQ(game.Player().things->Count(Dungeon::kKeyId), 1);
  Enter(*level, exit);
  game.Answer();
  EXPECT_EQ(game.Player().things->Count(Dungeon::kKeyId), 0);
  EXPECT_EQ(finished, 1);
  EXPECT_FALSE(Maps().FindCurrent());

  // drop_id 7 matches two drop rows, whose sid values lead to one 2091 and two 3405.
  EXPECT_EQ(game.Player().things->Count("3405"), 2);
  const Thing* found = game.Player().things->Find("2091");  // a piece with a name of its own
  ASSERT_TRUE(found);
  game.Frames(1);
  game.Answer();  // the key was news, too
  game.Frames(1);
  ASSERT_FALSE(game.questions.empty());
  const std::string& told = game.questions.back().text;
  EXPECT_NE(told.find(found->Name()), told.npos) << found->Name() << ": " << told;
}

TEST(Dungeon, IsSavedAsItStands) {
  TestGame game(
      TestApp::Tables{{"map", R"({"1":{"x":20,"y":20,"n":6,"thing":"21 41","role":"111-2",)"
                              R"("over_type":2,"next":"0","drop_id":"0"}})"}});
  Dungeon& before = *Maps().Show("1");
  ASSERT_EQ(before.CountGroupOneRoles(), 2);
  // Without its key the level differs from a newly made one, so a reload that made it afresh would
  // be noticed.
  Enter(before, before.FindObjectByTid(Dungeon::kKeyId)->Pos());
  const Cell place = before.FindPlayer()->Pos();
  const size_t count = before.Objects().Count();

  game.Reload();

  Dungeon* after = Maps().FindCurrent();
  ASSERT_TRUE(after);
  EXPECT_EQ(after->FindPlayer()->Pos(), place);
  EXPECT_EQ(after->Objects().Count(), count);
  EXPECT_EQ(after->CountGroupOneRoles(), 2);
  EXPECT_FALSE(after->FindObjectByTid(Dungeon::kKeyId));
}

TEST(Dungeon, EndsWhenTheLastEnemyIsBeaten) {
  TestGame game(TestApp::Tables{{"map", R"({"1":{"x":20,"y":20,"n":6,"thing":"","role":"111-2",)"
                                        R"("over_type":2,"next":"0","drop_id":"0"}})"}});
  // The loop below ends only when he has won both fights, so he has to be strong enough for them.
  game.Player().growth->SetLevel(40);
  const Ref<Dungeon> level(Maps().Show("1"));
  ASSERT_EQ(level->CountGroupOneRoles(), 2);
  Value fight;
  // Walking into an enemy shows this window, and its second argument is the callback that starts
  // the fight.
  Screen::hooks.show = [&fight](const std::string& window, const Args& args) {
    if (window == "UIDialogAppoint") fight = args.at(1);
  };
  // The last victory also closes the level, and the Ref above lets this condition still be read
  // then.
  while (level->CountGroupOneRoles() > 0) {
    const MapObject* enemy = nullptr;
    for (const auto& [id, object] : level->Objects()) {
      if (object->ObjectType() == MapObject::Type::Role) enemy = object.get();
    }
    VoidCallback onArrive;
    // The step is refused because an enemy stands there; the dialog that comes up instead fills
    // `fight`.
    EXPECT_FALSE(level->CheckMove(*level->FindPlayer(), enemy->Pos(), onArrive));
    fight.AsCallback()({});
    Battles().Close();
  }
  EXPECT_FALSE(Maps().FindCurrent());
}

// Two guards, and who walks into one of them.
struct GuardedLevel {
  // The members are made first, the game before the level that needs it, and only then is the hook
  // set that stores the offered fight.
  GuardedLevel() {
    Screen::hooks.show = [this](const std::string& window, const Args& args) {
      if (window == "UIDialogAppoint") fight = args.at(1);
    };
  }
  // Gives whichever guard the walk over the objects comes to first, so once he has left the level
  // the next call gives the other one.
  Role& Guard() const {
    for (const auto& [id, object] : level->Objects()) {
      if (object->ObjectType() == MapObject::Type::Role) return Role::Get(object->Tid());
    }
    throw std::logic_error("nobody is left");
  }
  void Meet() {
    VoidCallback onArrive;
    // Cleared first, so that a value found here afterwards proves that this meeting offered a
    // fight.
    fight = {};
    level->CheckMove(*level->FindPlayer(), level->FindObjectByTid(Guard().tid)->Pos(), onArrive);
  }

  TestGame game{TestApp::Tables{{"map", R"({"1":{"x":20,"y":20,"n":6,"thing":"","role":"111-2",)"
                                        R"("over_type":2,"next":"0","drop_id":"0"}})"}}};
  const Ref<Dungeon> level{Maps().Show("1")};
  Value fight;
};

TEST(Dungeon, NothingCutsARoundShort) {
  GuardedLevel world;
  TestGame& game = world.game;
  game.Player().team->SetMindTotal(1);
  world.Meet();
  world.fight.AsCallback()({});
  ASSERT_EQ(game.questions.size(), 1u);  // that takes too much mind
  // Meet() clears the member, so the callback is kept here to be tried again during the round.
  const Value fight = world.fight;
  game.Answer();
  ASSERT_TRUE(game->IsInRound());
  const int32_t round = game->Round();
  fight.AsCallback()({});
  world.Meet();
  EXPECT_TRUE(game.questions.empty());
  EXPECT_TRUE(world.fight.IsNone());
  while (game->IsInRound()) game.Frames(1);
  // Neither the old callback nor the second meeting has added a round.
  EXPECT_EQ(game->Round(), round);
  world.Meet();
  EXPECT_FALSE(world.fight.IsNone());
}

TEST(Dungeon, WhoIsWonOverLeavesItAndStays) {
  GuardedLevel world;
  TestGame& game = world.game;
  Place& home = game.AddPlace(R"({"type":1})");
  game.AddForce(game.Player()).places->Join(home);
  home.members->Join(game.Player());
  // Joining a place at home must not take him out of the level.
  EXPECT_TRUE(world.level->FindPlayer());
  const std::string first = world.Guard().tid;
  Acts::AddTeamMember(game.Player(), world.Guard());
  EXPECT_FALSE(world.level->FindObjectByTid(first));
  EXPECT_EQ(world.level->CountGroupOneRoles(), 1);
  const std::string second = world.Guard().tid;

  Maps().Close(*world.level);
  game.Frames(3);
  // The second guard was won over by nobody, so he goes with the level.
  EXPECT_FALSE(Role::Find(second));
  game.Reload();
  ASSERT_TRUE(Role::Find(first));
  EXPECT_TRUE(game.Player().team->Has(first));
  EXPECT_EQ(Role::RowOf(first)->Text("place"), "1");  // no troops of a level any more
}

// The player has made a friend there, and his company is full.
TEST(Dungeon, AFriendWhoStaysBehindIsFoundAgainOutside) {
  GuardedLevel world;
  TestGame& game = world.game;
  game->FlyPlace(game.AddPlace(R"({"type":1})").tid);
  const std::string id = world.Guard().tid;
  // This tie alone keeps him: he outlives the level without being in the team, while the stranger
  // in the test before did not.
  Relations().Get(world.Guard(), game.Player()).SetFeel(3000);
  Maps().Close(*world.level);
  game.Frames(3);
  game.Reload();
  ASSERT_TRUE(Role::Find(id));
  EXPECT_EQ(Relations().KindOf(game.Player(), Role::Get(id)), kFriend);
  EXPECT_EQ(Role::RowOf(id)->Text("place"), "1");
}

TEST(Dungeon, WhoJoinsALordWithoutAPlaceLeavesItToo) {
  GuardedLevel world;
  TestGame& game = world.game;
  game.AddForce(game.Player());
  Role& guard = world.Guard();
  Relations().Get(guard, game.Player()).SetFeel(Feelings::Max());
  // With full feelings and this much politics the invitation is accepted, which the check below
  // needs.
  game.Player().traits->SetPolitics(1000);
  PlayerActs::InviteToForce(guard);
  ASSERT_TRUE(game.Player().team->Has(guard));
  EXPECT_FALSE(world.level->FindObjectByTid(guard.tid));
}

TEST(Dungeon, AFightTakesMindAndWhoLosesItStillHasItBeforeHim) {
  GuardedLevel world;
  Role &player = world.game.Player(), &guard = world.Guard();
  player.body->SetHp(1);
  guard.body->SetHpMax(1'000'000);
  // Brings his health up to the new maximum, so that a player with a single point loses to him.
  guard.body->Refill();
  // If the guard's power is 300, the player starts with 305, and the fight has to take at least
  // 300 to leave 5 or less.
  player.team->SetMindTotal(guard.Power() + 5);
  world.Meet();
  world.fight.AsCallback()({});
  Battles().Close();
  EXPECT_LE(player.team->MindTotal(), 5);
  EXPECT_EQ(world.level->CountGroupOneRoles(), 2);
}

TEST(Dungeon, ItsGuardsHaveWhatIsToBeWonThere) {
  const GuardedLevel world;
  const JsonObject& kind = *App::Config()->GetJson("map_obj", "111");
  const auto [thing, count] = ParseCountList(kind.Text("thing")).At(0);
  EXPECT_EQ(world.Guard().things->Count(thing), count);
  // The row may name other drops first, so only its end is compared.
  EXPECT_TRUE(world.Guard().Row()->Text("drop").ends_with(kind.Text("drop")));
}

TEST(Dungeon, IsLeftForAnother) {
  constexpr const char* kLevels = R"({"1":{"x":20,"y":20,"n":4},"2":{"x":20,"y":20,"n":4}})";
  const TestGame game(TestApp::Tables{{"map", kLevels}});
  for (const char* id : {"1", "2"}) {
    // The second call comes while level 1 is still open, and has to replace it.
    Maps().Show(id);
    EXPECT_EQ(Maps().CurrentId(), id);
  }
}

TEST(Dungeon, WhatAwaitsThePlayerSomewhereHappensOnce) {
  TestGame game(TestApp::Tables{{"map", R"({"1":{"x":20,"y":20,"n":4,"thing":"81","role":"",)"
                                        R"("over_type":1,"next":"0","drop_id":"0"}})"}});
  Dungeon& level = *Maps().Show("1");
  const auto find = [&level]() -> const MapObject* {
    for (const auto& [id, object] : level.Objects()) {
      if (object->ObjectType() == MapObject::Type::Event) return object.get();
    }
    return nullptr;
  };
  // On the first pass the event has nothing that can happen, so it stays and `seen` is 0. The row
  // added then raises it to 1 on the second pass, and the event is gone.
  for (const int64_t times : {0, 1}) {
    ASSERT_TRUE(find());
    VoidCallback onArrive;
    EXPECT_FALSE(level.CheckMove(*level.FindPlayer(), find()->Pos(), onArrive));
    EXPECT_EQ(Events().Var("seen"), times);
    game.AddRow("event", "25010", R"({"var":"add1=seen"})");  // now it can happen
  }
  EXPECT_FALSE(find());
}

TEST(Dungeon, TheWayLeadsRoundTheStairsUnlessThereIsNoOther) {
  const TestGame game;
  Dungeon level;
  // Past the stairs, and below them there is room or a wall.
  for (const auto& [below, steps] : {std::pair{"1", 4u}, {"3", 2u}}) {
    const std::string ground = std::string(R"({"width":5,"height":4,"tiles":[3,3,3,3,3, )") +
                               "3,1,6,1,3, 3,1," + below + ",1,3, 3,3,3,3,3]}";
    Saved::Read(level, *JsonParser::ParseAs<JsonObject>(R"({"dungeon":)" + ground + "}"));
    // With room below, the way is down, right twice and up, which is 4 steps; with a wall there it
    // goes over the stairs in 2.
    EXPECT_EQ(level.FindPath({1, 1}, {3, 1}).size(), steps);
    EXPECT_EQ(level.FindPath({1, 1}, {2, 1}).size(), 1u);
  }
}

TEST(Dungeon, CanBePrepared) {
  constexpr const char* kLevels =
      R"({"1":{"x":20,"y":20,"n":4,"thing":"21"},"2":{"map":"cellar"}})";
  constexpr const char* kFights = R"({"7":{"map":"2","times":3}})";
  std::string prepared;
  Cell start;
  {
    // This game is gone before the next one is made, so only the text and the start cell leave the
    // block.
    TestGame game(TestApp::Tables{{"map", kLevels}});
    const Dungeon* level = Maps().Show("1");
    start = level->FindPlayer()->Pos();
    const Ref<JsonObject> saved = Make<JsonObject>();
    Saved::Write(*level, *saved);
    prepared = saved->ToText();
  }
  for (const bool isThere : {true, false}) {
    TestGame game(TestApp::Tables{
        {"map", kLevels}, {"fight", kFights}, {"en_cellar", isThere ? prepared : "{}"}});
    Fights().levels->Fight("7");
    game.Frames(5);
    // With an empty table level 2 can't be made, so no level opens and all 3 times remain.
    EXPECT_EQ(Maps().CurrentId(), isThere ? "2" : "");
    EXPECT_EQ(Fights().levels->Times("7"), isThere ? 2 : 3);  // what can't be entered costs nothing
    if (!isThere) continue;
    // The same start cell shows that the prepared level was read and no new one made.
    EXPECT_EQ(Maps().FindCurrent()->FindPlayer()->Pos(), start);
  }
}

}  // namespace
