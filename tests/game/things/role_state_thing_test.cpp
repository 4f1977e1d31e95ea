/*
 * Checks the states a role carries for a number of rounds and the buffs that run for seconds,
 * mostly through made-up rows under the id 6900. A test writes the row's columns, adds the thing
 * to the player, and then drives it by hand with OnRound or Advance while reading attributes,
 * health, counts and the log. The row has to be in the table before the thing is added. Every test
 * works on a fresh TestGame, but the dialog switch of EventLog is static, so a test that sets it
 * puts it back.
 */
#include "game/things/role_state_thing.h"

#include <gtest/gtest.h>

#include "game/core/game_text.h"
#include "game/deeds/acts.h"
#include "game/log/event_log.h"
#include "game/roles/role_body.h"
#include "game/roles/role_buffers.h"
#include "game/roles/role_power.h"
#include "game/roles/role_things.h"
#include "game/things/bond_state.h"
#include "game/things/buffer_state.h"
#include "game/things/thing_factory.h"
#include "tests/support/test_game.h"

namespace {

// A state of a row with the given columns, which the player gets.
RoleStateThing* Suffer(TestGame& game, const std::string& columns) {
  game.AddRow("thing", "6900", columns);
  // The pointer is a bare one and the player's things own the state. A test in which the state
  // ends therefore holds it in a Ref, or it could not be touched afterwards.
  return dynamic_cast<RoleStateThing*>(game.Player().things->Add("6900").get());
}

}  // namespace

TEST(RoleState, ALastingChangeIsTakenBackHoweverItEnds) {
  for (const bool isCured : {false, true}) {
    TestGame game;
    Role& role = game.Player();
    const int32_t before = role.GetAttrOr("def", 0);
    const Ref<RoleStateThing> state = Suffer(
        game,
        R"({"type":6,"param0":2,"param1":"0","param2":"0","param3":"0","param4":3,"param6":"def;50"})");
    EXPECT_EQ(role.GetAttrOr("def", 0), before + 50);

    // Adding the state counts as the first of the three rounds in param4, so this is the second
    // and the change still stands. The next call is the third and ends it.
    state->OnRound();
    EXPECT_EQ(role.GetAttrOr("def", 0), before + 50);
    // Both ways out must give the 50 back: an early removal and the last round running out.
    isCured ? role.things->Remove("6900") : state->OnRound();

    EXPECT_EQ(role.GetAttrOr("def", 0), before);
    EXPECT_EQ(role.things->Count("6900"), 0);
  }
}

TEST(RoleState, AnIllnessKillsInTheEndButItsCureDoesNot) {
  for (const bool isCured : {false, true}) {
    TestGame game;
    Role& role = game.Player();
    role.body->SetHp(1000);
    const Ref<RoleStateThing> state = Suffer(
        game,
        R"({"type":6,"param0":0,"param1":"hp;-10","param2":"0","param3":"0","param4":2,"param6":"0"})");
    // The first 10 are lost as soon as the state is added, before any call of OnRound.
    EXPECT_EQ(role.body->Hp(), 990);

    // With param4 at 2 the next round is the last. The illness then takes health to 0 instead of
    // another 10, while a cure leaves it at 990.
    isCured ? role.things->Remove("6900") : state->OnRound();
    EXPECT_EQ(role.body->Hp(), isCured ? 990 : 0);
  }
}

TEST(RoleState, RatesAndSharesAreDescribedInPercent) {
  TestGame game;
  // Three ways to write an amount: crit is a rate by its nature, def becomes a share through the
  // third part of 1, and atk is a plain number.
  const RoleStateThing* state = Suffer(
      game,
      R"({"type":6,"param0":2,"param1":"0","param2":"0","param3":"0","param4":3,"param6":"crit;15 def;-8;1 atk;5"})");
  const std::string text = state->Desc();
  size_t at = 0;
  // Each search starts at the last hit, so the amounts must come in this order. A miss gives npos,
  // from which every later search misses too, so one assertion after the loop is enough.
  for (const char* amount : {"+15%", "-8%", "+5"}) at = text.find(amount, at);
  ASSERT_NE(at, text.npos) << text;
  // "+5" would also be found at the start of "+5%", so the text at the hit is looked at once more.
  EXPECT_FALSE(text.substr(at).starts_with("+5%")) << text;
}

TEST(RoleState, IsDescribedInOneSentence) {
  TestGame game;
  const RoleStateThing* state = Suffer(
      game,
      R"({"type":6,"param0":0,"param1":"hp;-12;1","param2":"0","param3":"0","param4":4,"param6":"0"})");
  EXPECT_EQ(state->Desc(), "For four rounds: health -12% each round.");
  const Ref<Thing> bond = ThingFactory::Create("6101");
  EXPECT_EQ(bond->Desc(), "You stand straighter while your teacher is in the team.");
}

TEST(RoleState, AllThatItDoesAtFirstIsToldInOneLine) {
  TestGame game;
  Suffer(
      game,
      R"({"type":6,"param0":2,"param1":"morale;3","param2":"0","param3":"0","param4":3,"param6":"def;50"})");
  game.Frames(2);
  const std::string log = EventLog::Instance()->Text();
  const size_t line = log.find(GameText::Change("morale", 3));
  ASSERT_NE(line, log.npos) << log;
  // The search goes on from the morale text, and def has to turn up before the next line break. A
  // missing def gives npos and fails even if no line break follows, as npos is not less than
  // itself.
  EXPECT_LT(log.find(GameText::Change("def", 50), line), log.find('\n', line)) << log;
}

TEST(RoleState, WhatLeavesDoesNotStayFirst) {
  TestGame game;
  // A marker text takes the row's place, so that the search below can recognise this message.
  game.AddRow("lang", "86206", R"({"10":"It stays: {2}","args":3})");
  EventLog::SetDlgDisabled(true);  // lines only
  const Ref<RoleStateThing> state = Suffer(
      game,
      R"({"type":6,"param0":2,"param1":"morale;3","param2":"0","param3":"0","param4":2,"param6":"def;50"})");
  // What the adding had to tell is printed first, so that the part cut out below holds the last
  // round alone.
  EventLog::Print();
  const size_t before = EventLog::Instance()->Text().size();
  // param4 is 2, so this round is the last. It still brings its morale, and the 50 def are taken
  // back.
  state->OnRound();
  EventLog::Print();
  EventLog::SetDlgDisabled(false);
  const std::string told = EventLog::Instance()->Text().substr(before);
  EXPECT_EQ(told.find("It stays"), told.npos) << told;
  EXPECT_NE(told.find(GameText::Change("morale", 3)), told.npos) << told;
  EXPECT_NE(told.find(GameText::Change("def", -50)), told.npos) << told;
}

TEST(RoleState, ItsLastRoundIsToldAsItsLast) {
  TestGame game;
  game.AddRow("lang", "86206", R"({"10":"It stays: {2}","args":3})");
  game.AddRow("lang", "3022", R"({"10":"It leaves: {2}","args":3})");
  game.Player().body->SetHp(1000);
  EventLog::SetDlgDisabled(true);  // lines only
  const Ref<RoleStateThing> chill =
      dynamic_cast<RoleStateThing*>(game.Player().things->Add("6201").get());
  chill->OnRound();
  chill->OnRound();
  chill->OnRound();
  EXPECT_EQ(game.Player().things->Count("6201"), 0);
  EventLog::Print();
  EventLog::SetDlgDisabled(false);
  const std::string log = EventLog::Instance()->Text();
  // Adding 1 turns npos into 0. A missing "It leaves" therefore always fails, a missing "It stays"
  // does no harm, and if both are there the leaving must be told later.
  EXPECT_GT(log.find("It leaves") + 1, log.find("It stays") + 1) << log;
}

TEST(RoleState, WhatMayKillThePlayerStopsTheRoundOnce) {
  TestGame game;
  EventLog::SetDlgDisabled(true);  // as while a round runs
  const Ref<RoleStateThing> state = Suffer(
      game,
      R"({"type":6,"param0":0,"param1":"hp;-10","param2":"0","param3":"0","param4":5,"param6":"0"})");
  // This is the same kind of state that kills at its end above, and the question comes with the
  // adding. It stays unanswered here, and the next round must not put a second one beside it.
  EXPECT_EQ(game.questions.size(), 1u);
  state->OnRound();
  EXPECT_EQ(game.questions.size(), 1u);
  EventLog::SetDlgDisabled(false);
}

TEST(RoleState, ABuffActsAtOnceAndAfterEachPeriodUntilItEnds) {
  TestGame game;
  Role& role = game.Player();
  role.body->Refill();
  const int32_t before = role.GetAttrOr("def", 0);
  // param2 gives three seconds in all and a period of one. The 10 of param6 hold while the buff
  // lasts, and the 2 of param3 are added anew with each period.
  game.AddRow(
      "thing", "6900",
      R"({"type":6,"unique":1,"level":1,"param0":5,"param1":1,"param2":"3;1","param3":"def;2","param6":"def;10"})");
  const Ref<BufferState> buff = role.buffers->Add("6900");
  ASSERT_TRUE(buff);

  EXPECT_EQ(role.GetAttrOr("def", 0), before + 10);
  // The first 2 come with the first step, not after a full second. At 0.9 seconds nothing is
  // added, and at 1.1 the second 2 follow.
  EXPECT_FALSE(buff->Advance(0.5f));
  EXPECT_EQ(role.GetAttrOr("def", 0), before + 12);
  EXPECT_FALSE(buff->Advance(0.4f));
  EXPECT_EQ(role.GetAttrOr("def", 0), before + 12);
  EXPECT_FALSE(buff->Advance(0.2f));
  EXPECT_EQ(role.GetAttrOr("def", 0), before + 14);
  // 0.5 + 0.4 + 0.2 + 2 makes 3.1 seconds, which is past the end. Advance reports that by
  // returning true, and the periodic gains go back along with the 10.
  EXPECT_TRUE(buff->Advance(2));
  EXPECT_EQ(role.GetAttrOr("def", 0), before);
  EXPECT_TRUE(role.buffers->All().empty());
}

TEST(RoleState, ABuffKeepsItsSecondsInASave) {
  TestGame game;
  game.AddRow("thing", "6900",
              R"({"type":6,"unique":1,"param0":5,"param1":1,"param2":"3","param3":"0"})");
  const Ref<BufferState> buff = game.Player().buffers->Add("6900");
  ASSERT_TRUE(buff);
  buff->Advance(1);

  const Ref<Thing> copy = ThingFactory::Copy(*buff);
  const auto* loaded = dynamic_cast<BufferState*>(copy.get());
  ASSERT_TRUE(loaded);
  // Three seconds less the one that has passed: a copy goes on where the buff stood and does not
  // start afresh.
  EXPECT_FLOAT_EQ(loaded->TimeLeft(), 2);
}

TEST(RoleState, WhatABuffBlocksIsLostAndNotGained) {
  TestGame game;
  game.AddRow("thing", "6900",
              R"({"type":6,"unique":1,"param0":5,"param1":2,"param2":"3","param6":"3405"})");
  RoleThings& things = *game.Player().things;
  for (const char* id : {"3405", "3406"}) things.Add(id, 5);
  // Adding the buff takes away what is already held of the blocked id. The 3406 beside it shows
  // that nothing else goes.
  ASSERT_TRUE(game.Player().buffers->Add("6900"));
  EXPECT_EQ(things.Count("3405"), 0);
  EXPECT_EQ(things.Count("3406"), 5);

  // While the buff lasts, new ones are lost on arrival as well.
  things.Add("3405", 5);
  EXPECT_EQ(things.Count("3405"), 0);
}

TEST(RoleState, WhatWatchesTakesAsMuchAsItHolds) {
  // Five arrive each time. A capacity of 3 takes three, leaves two and uses the state up; 5 is
  // used up exactly; 7 takes all five and stays. A capacity of 0 means no limit, so it takes all
  // and stays too.
  const struct {
    int capacity, gained, isThere;
  } cases[] = {{0, 0, 1}, {3, 2, 0}, {5, 0, 0}, {7, 0, 1}};
  TestGame game;
  RoleThings& things = *game.Player().things;
  for (const auto& [capacity, gained, isThere] : cases) {
    Suffer(game, R"({"type":6,"param0":3,"param1":"0","param2":"3405","param4":0,"param3":)" +
                     std::to_string(capacity) + "}");

    things.Add("3405", 5);
    things.Add("3406", 5);

    EXPECT_EQ(things.Count("3405"), gained) << capacity;
    EXPECT_EQ(things.Count("3406"), 5);
    EXPECT_EQ(things.Count("6900"), isThere) << capacity;
    // One game serves all cases, so a state left over from one would take its share in the next.
    for (const char* id : {"6900", "3405", "3406"}) things.Remove(id, things.Count(id));
  }
}

// What it raises hangs on whom it is to: eight people in a row have all kinds.
TEST(RoleState, ABondHelpsAsMuchAsItSays) {
  int helpful = 0;
  for (int others = 0; others < 8; ++others) {
    TestGame game;
    // The extra roles only shift the id that the friend gets, and what the bond raises depends on
    // that id.
    for (int i = 0; i < others; ++i) game.AddRole();
    Role &player = game.Player(), &friendly = game.AddRole(R"({"level":20})");
    Acts::AddTeamMember(player, friendly);
    const Ref<Thing> thing = ThingFactory::Create("6101", {friendly.tid, "2"});
    const auto& bond = dynamic_cast<const BondState&>(*thing);
    std::string attribute = bond.ParamAttrKey();
    // The key ends in a suffix of two characters; without it the name of the plain attribute is
    // left.
    attribute.resize(attribute.size() - 2);
    // The base is this large so that even a small share shows in whole numbers: a tenth of a
    // percent of it is 1000.
    player.SetAttr(attribute, 1'000'000);
    const int32_t before = player.power->TotalAttr(attribute);
    player.things->AddObject(*thing, 1, true);
    const double gain = player.power->TotalAttr(attribute) - before;
    // A bond that raises nothing must promise nothing, and one that does must say so.
    EXPECT_EQ(bond.Bonus().empty(), gain == 0) << attribute << ": " << bond.Bonus();
    if (gain == 0) continue;
    ++helpful;
    // The promise is checked against the measured gain: 50,000 more on a total of 1,000,000 has to
    // read as 5 percent.
    const std::string percent = "+" + GameText::Tenths(100 * gain / before) + "%";
    EXPECT_NE(bond.Bonus().find(percent), std::string::npos) << bond.Bonus() << ", not " << percent;
  }
  // Without this count the test would pass if no bond ever helped, since those cases leave the
  // loop early.
  EXPECT_EQ(helpful, 4);
}

TEST(RoleState, TheDeadGetOverNothing) {
  TestGame game;
  Suffer(game, R"({"type":6,"param0":2,"param1":"0","param2":"0","param3":"0","param4":9,)"
               R"("param6":"def;50"})");
  // Whatever the start and the new state ask is answered first, so that a question found at the
  // end can only come from after the death.
  game.Frames(3);
  while (!game.questions.empty()) game.Answer();
  // With param4 at 9 the state is still running when the game ends.
  game->GameOver("age");
  game.Frames(5);
  EXPECT_TRUE(game.questions.empty());
}
