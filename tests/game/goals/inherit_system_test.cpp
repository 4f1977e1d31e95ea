/*
 * Ends lives and begins the next ones, to check what passes from the dead player and his heir to
 * the new player. A test names an heir, marks echoes as owned, goes through LiveAgain and then
 * looks at the new player's things, money, parents and events. Heirs() holds the heir, the echoes,
 * the soul and the bonus money across lives. The last tests stay within one life and check what
 * may be added from outside.
 */
#include "game/goals/inherit_system.h"

#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/deeds/acts.h"
#include "game/events/game_event_system.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/random_roles.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/talent_thing.h"
#include "game/things/upgradable_thing.h"
#include "tests/support/test_game.h"

namespace {

// The reference leads to the entry that Heirs() itself keeps, so SetOwned on it takes effect in
// the next life. It looks among the echoes of things alone; one for a property has to be fetched
// through GetSouls directly.
InheritThing& EchoFor(const std::string& param1) {
  return *Heirs().GetSouls(InheritThing::Kind::Thing, param1).at(0);
}

TEST(InheritSystem, TheHeirBringsWhatEchoesCover) {
  TestGame game;
  Role& child = game.AddRole(R"({"cmd":71,"force":72,"wisdom":73,"politics":74,"speed":50})");
  Relations().SetHeir(child);
  child.things->Add("8101");
  child.things->Add("2001");
  // No echo is owned for 3001, so none of these five may arrive.
  child.things->Add("3001", 5);
  EchoFor("2001_count_?2001").SetOwned(true);
  EchoFor("2001_lv_?2001").SetOwned(true);
  Heirs().GetSouls(InheritThing::Kind::Property, "force").at(0)->SetOwned(true);

  game->GameOver("age");
  // The heir is looked for after the end has had its frames and before StartGame, which uses him
  // up: in the new life FindHeir() finds nobody.
  game.Frames(3);
  ASSERT_TRUE(Heirs().FindHeir());
  game->StartGame();
  while (game->IsInRound()) game.Frames(1);

  Role& player = game.Player();
  EXPECT_EQ(Heirs().Week(), 1);
  EXPECT_FALSE(Heirs().FindHeir());
  // 72 is the child's own force, and the 3 comes on top with the force echo.
  EXPECT_EQ(player.GetAttrOr("force", 0), 72 + 3);
  EXPECT_TRUE(player.things->Find("8101"));
  ASSERT_TRUE(player.things->Find("2001"));
  // The test gave the child's 2001 no level; 12 is what the level echo makes of it.
  EXPECT_EQ(dynamic_cast<UpgradableThing*>(player.things->Find("2001"))->Level(), 12);
  EXPECT_EQ(player.things->Count("3001"), 0);
}

// Ends the life with "age" because that always leaves the named heir in place, while after "fight"
// it is a matter of chance. Without an heir the same character begins again. References to the old
// player should not be used after this call.
void LiveAgain(TestGame& game) {
  game->GameOver("age");
  game.Frames(3);
  game->StartGame();
  while (game->IsInRound()) game.Frames(1);
}

TEST(InheritSystem, TheNextLifeIsTheHeirsAndCarriesWhatTheDeadOneOwned) {
  TestGame game;
  Role& daughter = game.AddRole(R"({"name":"Frost Late","sex":1,"icon":"123","same":75})");
  Relations().SetHeir(daughter);
  // Only the id is kept, as the father has to be looked up again among the people of the next
  // life.
  const std::string father = game.AddRole().tid;
  Relations().Get(daughter, Role::Get(father)).SetKind(kRelative | kRelativeChild);
  // These belong to the dead player and not to the daughter, so it takes the two echoes to bring
  // them over.
  game.Player().things->Add("2001");
  game.Player().money->SetCount(500);
  EchoFor("2001_count_?2001").SetOwned(true);
  EchoFor("5001_count").SetOwned(true);
  LiveAgain(game);

  const Role& player = game.Player();
  EXPECT_EQ(App::Data()->UserName(), "Frost Late");
  EXPECT_EQ(player.traits->Sex(), RoleSex::Female);
  EXPECT_EQ(player.IconName(), "126");  // her element, and the temper that her face shows
  EXPECT_EQ(player.things->Count("2001"), 1);
  EXPECT_EQ(player.money->Count(), 500);
  EXPECT_FALSE(Acts::CanBeLovers(player, Role::Get(father)));  // who is young again

  // The name and sex of the last life stay, but the bond to the father is forgotten.
  LiveAgain(game);  // there was nobody to go on with it
  EXPECT_TRUE(Acts::CanBeLovers(game.Player(), Role::Get(father)));
  EXPECT_EQ(App::Data()->UserName(), "Frost Late");
  EXPECT_EQ(game.Player().traits->Sex(), RoleSex::Female);
}

// Also what the dead one had begun to teach him.
TEST(InheritSystem, TheBestSkillPassesOn) {
  TestGame game;
  Role& child = game.AddRole();
  Relations().SetHeir(child);
  // The cast to a reference throws if the thing can't have a level, so a wrong id stops the test
  // here.
  const auto learn = [](Role& role, const char* id, int32_t level) {
    dynamic_cast<UpgradableThing&>(*role.things->Add(id)).SetLevel(level);
  };
  learn(game.Player(), "1140", 20);
  learn(game.Player(), "1107", 20);
  // Both skills of the dead player are at level 20. What the child already knows decides between
  // them, and the one echo brings a single skill.
  learn(child, "1140", 1);
  EchoFor("1001_count_?1001").SetOwned(true);
  LiveAgain(game);
  EXPECT_EQ(game.Player().things->Count("1140"), 1);
  EXPECT_EQ(game.Player().things->Count("1107"), 0);
}

TEST(InheritSystem, WhoGivesUpTheLifeOfAnHeirHasNoParentsInTheNextOne) {
  TestGame game;
  Role& child = game.AddRole();
  Relations().SetHeir(child);
  const std::string mother = game.AddRole().tid;
  Relations().Get(child, Role::Get(mother)).SetKind(kRelative | kRelativeChild);
  LiveAgain(game);
  // Without this the last check would prove nothing, since a mother who was never noted is no
  // parent either.
  ASSERT_TRUE(Heirs().IsParent(mother));
  // RestartGame, unlike the StartGame in LiveAgain, drops the line of heirs: the week goes back to
  // 0.
  game->RestartGame();
  while (game->IsInRound()) game.Frames(1);
  EXPECT_EQ(Heirs().Week(), 0);
  EXPECT_FALSE(Heirs().IsParent(mother));
}

// Their numbers begin anew with each life.
TEST(InheritSystem, AStrangerIsNotTakenForAParentWhoWasMadeUp) {
  TestGame game;
  Role& child = game.AddRole();
  Relations().SetHeir(child);
  const std::string mother = AllRoles().random->Make(1000, "1").Text("id");
  Relations().Get(child, Role::Get(mother)).SetKind(kRelative | kRelativeChild);
  LiveAgain(game);
  // The same call gives the same id in the new life, but now to a stranger. Being a parent can't
  // hang on the id alone for people who were made up.
  EXPECT_EQ(AllRoles().random->Make(1000, "1").Text("id"), mother);
  EXPECT_FALSE(Heirs().IsParent(mother));
}

// Returns the round in which event 901 set the variable, or the current round if it was set
// before. The bound of 50 ends the loop when the question doesn't come, and the caller then sees
// 50 in place of the expected round.
int32_t PlayUntilAsked(TestGame& game) {
  while (Events().Var("asked") == 0 && game->Round() < 50) game.PlayRound();
  return game->Round();
}

TEST(InheritSystem, TheFirstQuestionsOfALifeComeLateInTheNextOne) {
  TestGame game(TestApp::Tables{
      {"event", R"({"901":{"id":"901","trigger_type":1,"cond":"v.asked=0,.y>1","chance":"100",)"
                R"("type":4,"var":"v.asked=1","sid":"11010","param0":"111011 0"}})"}});
  App::Data()->SetGuideStep(601);  // before that nobody asks
  // No heir is named in this test. The question comes at round 2, the first that .y>1 allows; in
  // the next life it waits until 30; and the life after that, in which it had come late, has it at
  // 2 again.
  EXPECT_EQ(PlayUntilAsked(game), 2);
  LiveAgain(game);
  EXPECT_EQ(Events().Var("told"), 1);
  EXPECT_EQ(PlayUntilAsked(game), 30);
  LiveAgain(game);
  EXPECT_EQ(PlayUntilAsked(game), 2);
}

TEST(InheritSystem, WhatAnHeirWasAskedComesLateForHisChildren) {
  TestGame game(TestApp::Tables{
      {"event",
       R"({"901":{"id":"901","trigger_type":1,"cond":"v.asked=0,.y>9","chance":"100",)"
       R"("type":4,"var":"v.asked=1","sid":"11010","param0":"111011 0"},)"
       R"("23060":{"id":"23060","trigger_type":1,"cond":"v.again=0,.y>0,r.t8601>0",)"
       R"("chance":"100","type":4,"var":"v.again=1","sid":"23060","param0":"123061 0"}})"}});
  App::Data()->SetGuideStep(601);
  // The child gets 8601 because event 23060 asks for r.t8601>0, and things of the heir arrive with
  // him.
  const auto leaveTheLetter = [&game] {
    Role& child = game.AddRole();
    child.things->Add("8601");
    Relations().SetHeir(child);
    LiveAgain(game);
  };
  EXPECT_EQ(PlayUntilAsked(game), 10);
  leaveTheLetter();
  // After the first life nothing is held back, and 901 comes at 10 as its condition says. After
  // the life of the first heir "told" is 1, and 901 waits until 30.
  EXPECT_EQ(Events().Var("told"), 0);
  EXPECT_EQ(PlayUntilAsked(game), 10);
  leaveTheLetter();
  EXPECT_EQ(Events().Var("told"), 1);
  game.PlayRound();
  EXPECT_EQ(Events().Var("again"), 1);  // the same letter comes to each of them
  EXPECT_EQ(PlayUntilAsked(game), 30);
}

TEST(InheritSystem, WhoeverDiesOldHasMadeHisWill) {
  TestGame game;
  Role& player = game.Player();
  Relations().SetHeir(game.AddRole());
  // Over decides anew on each call whether the heir is kept, so a hundred calls in the same life
  // measure how likely it is.
  const auto heirs = [](const char* end) {
    int count = 0;
    for (int i = 0; i < 100; ++i) {
      Heirs().Over(end);
      if (Heirs().FindHeir()) ++count;
    }
    return count;
  };
  const int young = heirs("fight");
  EXPECT_GT(young, 0);
  EXPECT_EQ(heirs("age"), 100);
  player.growth->SetAge(player.growth->Life() - 1);
  // The factor of two needs a chance well below half for the young: with 30 of 100 the old must
  // reach 61, and with 50 the check could not hold.
  EXPECT_GT(heirs("fight"), 2 * young);
}

TEST(InheritSystem, EchoesCostSoulAndAreGivenBackForHalfOfIt) {
  TestGame game;
  InheritThing &one = EchoFor("2001_count_?2001"), &other = EchoFor("5001_count");
  Heirs().SetSoulValue(10);
  one.SetOwned(true);
  other.SetOwned(true);
  // Taken together before halving, as ResetSoul rounds down the sum and not each echo: costs of 7
  // and 9 give back 8, where halves taken singly would give 7.
  const int32_t costs = one.SoulCost() + other.SoulCost();
  // SetOwned takes nothing from the 10, and the total adds the cost of what is owned to it.
  EXPECT_EQ(Heirs().SoulTotal(), 10 + costs);
  game->SaveCurrent();
  game.Reload(false);
  EXPECT_EQ(Heirs().SoulTotal(), 10 + costs);
  Heirs().ResetSoul();
  EXPECT_EQ(Heirs().SoulValue(), 10 + costs / 2);
  EXPECT_EQ(Heirs().SoulTotal(), 10 + costs / 2);
}

TEST(InheritSystem, MoneyForTheNextLifeIsGivenOnce) {
  TestGame game;
  // What a life starts with when nothing is added. The first new life gets 70 more, and the second
  // must be back at this amount.
  const int32_t usual = game.Player().money->Count();
  Heirs().SetBonusMoney(70);
  for (const int32_t bonus : {70, 0}) {
    LiveAgain(game);
    EXPECT_EQ(game.Player().money->Count(), usual + bonus);
  }
}

TEST(InheritSystem, WithoutAnHeirATalentMayBeFoundAgain) {
  TestGame game;
  // The two rows differ only in param5. With an heir even the 0 passes on; without one the 1000 is
  // found again and the 0 is lost.
  game.AddRow("thing", "8901", R"({"type":8,"param0":20,"param3":"10;1;10","param5":1000})");
  game.AddRow("thing", "8902", R"({"type":8,"param0":20,"param3":"10;1;10","param5":0})");
  Role& child = game.AddRole();
  Relations().SetHeir(child);
  for (const char* id : {"8901", "8902"}) child.things->FindOrAddTalent(id)->SetLevel(3);
  LiveAgain(game);
  EXPECT_TRUE(game.Player().things->Find("8902"));
  LiveAgain(game);  // there was nobody to go on with it
  EXPECT_TRUE(game.Player().things->Find("8901"));
  EXPECT_FALSE(game.Player().things->Find("8902"));
}

TEST(InheritSystem, OnlySoMuchComesFromOutside) {
  TestGame game;
  // Asking for INT32_MAX gives the whole allowance, so that the import below uses it up to the
  // last coin. CheckAdd answers with an empty text if the things may be added.
  const int32_t most = Heirs().MostToAdd("5001", INT32_MAX);
  CountList money;
  money.Set("5001", most);
  EXPECT_EQ(Heirs().CheckAdd(money), "");
  Heirs().Import(money);
  EXPECT_NE(Heirs().CheckAdd(money), "");
  game.Reload();
  // The allowance is still used up after loading, so a reload can't open it again.
  EXPECT_EQ(Heirs().MostToAdd("5001", 1), 0);
}

TEST(InheritSystem, NobodyPaysForWhatWouldBeGoneAtOnce) {
  TestGame game;
  const CountList address = ParseCountList("3431"), keys = ParseCountList("3434");
  EXPECT_EQ(Heirs().CheckAdd(address), "");
  EXPECT_EQ(Heirs().CheckAdd(keys), "");
  game.Player().things->Add("3434");
  EXPECT_NE(Heirs().CheckAdd(keys), "");  // using one takes all of them
  EXPECT_EQ(Heirs().CheckAdd(address), "");
  // Five rounds into the life the address is refused, while an ordinary thing such as 3001 may
  // still be added.
  for (int round = 0; round < 5; ++round) game.PlayRound();
  EXPECT_NE(Heirs().CheckAdd(address), "");
  EXPECT_EQ(Heirs().CheckAdd(ParseCountList("3001")), "");
}

}  // namespace
