/*
 * Sends people out from a home place and then disturbs the errand: the target vanishes, the home
 * falls, the army is broken up, the game is loaded. A command is made through the place's
 * commands, found again through the force's, carried on by PlayRound and ended early by EndOf,
 * which gives back what was taken along. The tests check that nothing is lost or doubled on the
 * way, that people end up somewhere they belong, and that a player who rules is told what became
 * of his army.
 */
#include "game/world/place_cmd.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "game/ai/force_strategy.h"
#include "game/battle/siege.h"
#include "game/core/game_text.h"
#include "game/deeds/acts.h"
#include "game/deeds/ratios.h"
#include "game/log/event_log.h"
#include "game/places/place_commands.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/roles/random_roles.h"
#include "game/roles/role_body.h"
#include "game/roles/role_command.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_traits.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_teams.h"
#include "game/world/mover.h"
#include "game/world/world_system.h"
#include "tests/support/roads.h"
#include "tests/support/test_game.h"

namespace {

// Two places of one force, a third one of another, in a row.
struct PlaceCmdTest : testing::Test {
  // Has to stay the first member: the references below are initialised from it, in the order in
  // which they are declared.
  TestGame game{Roads("1-2:100 2-3:100")};
  // Ids "1", "2" and "3" in this order, which the roads and the forces use.
  Place &home = game.AddPlace(R"({"soldier":500})"), &near = game.AddPlace(),
        &far = game.AddPlace();
  // The role is the one who is sent out in most tests. His speed and health are fixed so that the
  // rounds on the road can be foreseen.
  Role &leader = game.AddRole(), &enemy = game.AddRole(),
       &role = game.AddRole(R"({"speed":100,"hp":1000})");
  Force &force = game.AddForce(leader, R"({"place":"1;2","money":900})"),
        &other = game.AddForce(enemy, R"({"place":"3"})");

  // Leader and envoy belong to home, which therefore takes them along when it changes hands.
  void SetUp() override {
    home.members->Join({&leader, &role});
    far.members->Join(enemy);
  }
  // Null as soon as he has no errand, which the tests use as the sign that it has ended.
  PlaceCmd* Command() const { return force.commands->FindOf(role); }
  void PlayUntilHome() {
    // Twenty rounds are ample for roads of 100; the bound lets a stuck errand fail instead of
    // running for ever.
    for (int i = 0; i < 20 && Command(); ++i) game.PlayRound();
    EXPECT_FALSE(Command());
  }
};

}  // namespace

TEST_F(PlaceCmdTest, WhatWasNotDeliveredIsGivenBack) {
  const int32_t full = role.body->Hp();
  // He lacks 50, so that some of the soldiers he brings back are needed for himself.
  role.body->SetHp(full - 50);
  home.commands->FightTransport({&role}, 200, near);
  // The soldiers leave the place when the order is given, 500 less 200, and not when he sets out.
  EXPECT_EQ(home.people->Soldier(), 300);
  EXPECT_TRUE(role.command->IsBusy());
  force.commands->EndOf(role);
  EXPECT_EQ(role.body->Hp(), full);        // they fill his ranks,
  // Of the 200 he keeps 50 and returns 150, which makes 300 + 150 = 450.
  EXPECT_EQ(home.people->Soldier(), 450);  // and the rest go home
  EXPECT_FALSE(World().FindMover(role));

  CountList gift;
  gift.Set(kMoneyId, 400);
  home.commands->ForceGive({&role}, other, gift);
  // The gift is paid in advance by the leader, as nobody else is named, and comes back to him when
  // the errand ends.
  EXPECT_EQ(leader.money->Count(), 500);
  force.commands->EndOf(role);
  EXPECT_EQ(leader.money->Count(), 900);
  game.Player().money->SetCount(400);  // who serves, gives what is his own
  // With a giver named, the coin comes from him and has to go back to him, not to the leader.
  home.commands->ForceGive({&role}, other, gift, &game.Player());
  force.commands->EndOf(role);
  EXPECT_EQ(game.Player().money->Count(), 400);

  Role& captive = game.AddRole();
  far.prison->Add(captive);
  // The ransom travels as the second parameter, in text. Ending the errand pays these 70 to the
  // player, who had 400.
  home.commands->Send(PlaceCmdType::ForceReturn, {&role}, captive.tid, "70");  // his ransom
  ASSERT_TRUE(Command());
  force.commands->EndOf(role);
  EXPECT_EQ(game.Player().money->Count(), 470);
}

// An army that arrives in the round in which it has set out speaks for itself.
TEST_F(PlaceCmdTest, WhoRulesHearsOfAnArmyOnTheRoad) {
  EventLog::SetDlgDisabled(true);  // as while a round runs
  // Sends the role against the far place, lets him take one step without a whole round and counts
  // how often the news of his army comes up. It puts him back home in the end, so that it can be
  // called again.
  const auto hearsOfMarch = [this](int32_t speed, float mind = 1) {
    game.questions.clear();
    role.SetAttr("speed", speed);
    role.body->Refill();  // he may have fought
    role.mind->SetRatio(mind);
    home.commands->FightPlace({&role}, far);
    World().FindMover(role)->Step();
    // Asked twice on purpose: the same march may be told only once.
    for (int i = 0; i < 2; ++i) force.strategy->TellOfWar();
    force.commands->EndOf(role);
    role.location->SetPos(home);
    // Searched for by name and power, so that other questions don't count.
    const std::string army =
        role.Name() + " leads it, with power " + GameText::BigNumber(role.Power());
    return std::ranges::count_if(game.questions, [&army](const Screen::Question& question) {
      return question.text.find(army) != question.text.npos;
    });
  };
  // The far place isn't the player's yet, so this march is none of his business.
  EXPECT_EQ(hearsOfMarch(1), 0);
  far.members->Join(game.Player());
  // Now he rules the force that is being attacked, and a slow army is reported.
  other.SetLeader(game.Player());
  EXPECT_EQ(hearsOfMarch(1), 1);
  // So fast that it arrives within the round; the fight itself is news enough.
  EXPECT_EQ(hearsOfMarch(100000), 0);
  // The same speed, but with his mind at zero he falls short and the march is reported again.
  EXPECT_EQ(hearsOfMarch(100000, 0), 1);  // he is too tired to get there in this one
  EventLog::SetDlgDisabled(false);
}

TEST_F(PlaceCmdTest, AnEnvoyToAForceThatIsGoneComesHome) {
  home.commands->Send(PlaceCmdType::ForceSurrender, {&role}, other.tid);
  ASSERT_TRUE(Command());
  // Done while the envoy is under way, so the force he was sent to no longer exists when he gets
  // there.
  other.places->Leave(far);  // its last one
  PlayUntilHome();
  EXPECT_EQ(role.location->PosId(), home.tid);
}

TEST_F(PlaceCmdTest, WhoIsOnTheRoadIsMetWhereHeLives) {
  // At speed 1 the guest needs far longer for the 200 of road than the envoy does, so the two
  // can't arrive together.
  Role& guest = game.AddRole(R"({"speed":1,"love":15})");
  far.members->Join(guest);
  guest.location->SetPos(far);
  home.commands->Send(PlaceCmdType::SkillAlienate, {&role}, guest.tid);
  // The guest is moved home only to be sent back from there: he is on the road when the envoy
  // comes looking for him.
  guest.location->SetPos(home);
  ASSERT_TRUE(World().Move(guest, far));
  for (int i = 0; i < 20 && role.location->PosId() != far.tid; ++i) game.PlayRound();
  // One more round in which the envoy, having arrived, has to wait for the guest rather than give
  // up or turn round.
  game.PlayRound();
  EXPECT_EQ(guest.location->PosId(), home.tid);  // slow as he is
  EXPECT_EQ(role.location->PosId(), far.tid);

  // Cuts the guest's journey short and puts him where the envoy is waiting, so the talk can take
  // place in the next round.
  World().Stop(guest);
  guest.location->SetPos(far);
  game.PlayRound();
  ASSERT_TRUE(Command());
  // The same command has changed its type once the talk is over, so it is still there and now
  // leads him back.
  EXPECT_EQ(Command()->type, PlaceCmdType::RoleMove);  // home again
}

TEST_F(PlaceCmdTest, WhoseHomeWasLostFindsANewOne) {
  home.commands->Send(PlaceCmdType::RoleMove, {&role},
                      far.tid);  // which isn't theirs: he has to turn back
  force.members->Join(leader);
  // No round is played after this, so the errand has to end within the change of hands itself.
  other.places->Join(home);
  EXPECT_FALSE(Command());  // he belonged to that place, and serves its new lord
  EXPECT_EQ(Force::Of(role), &other);
  // The leader stays with his own force and moves to its remaining place, unlike the envoy.
  EXPECT_EQ(Place::Of(leader), &near);
}

TEST_F(PlaceCmdTest, WhoIsAwayForNothingComesHome) {
  // He is put abroad without any order. The next round has to notice this and send him home with a
  // command of its own.
  role.location->SetPos(far);
  game.PlayRound();
  PlayUntilHome();
  EXPECT_EQ(role.location->PosId(), home.tid);

  // Now there is no home place to go back to, so any place of his force will do, and by arriving
  // he becomes a member there.
  home.members->Leave(role);  // he serves on, but has no place
  force.members->AddWanderer(role);
  role.location->SetPos(far);
  game.PlayRound();
  PlayUntilHome();
  EXPECT_TRUE(force.places->Has(role.location->PosId()));
  EXPECT_FALSE(force.members->IsWanderer(role));
}

TEST_F(PlaceCmdTest, WhoJoinsThePlayerTakesHimNowhere) {
  Role& player = game.Player();
  home.members->Join(player);
  player.location->SetPos(home);
  // He is already under way when the player asks him along, so the old errand has to be dropped.
  home.commands->Send(PlaceCmdType::RoleMove, {&role}, near.tid);

  Acts::AddTeamMember(player, role);
  // A few rounds, so that an errand that was only half dropped would have the time to show in the
  // player's position.
  for (int i = 0; i < 3; ++i) {
    game.PlayRound();
    EXPECT_EQ(player.location->PosId(), home.tid);
  }
  EXPECT_TRUE(player.team->Has(role));
  EXPECT_FALSE(role.command->IsBusy());
}

TEST_F(PlaceCmdTest, GoesOnAfterALoad) {
  home.commands->Send(PlaceCmdType::RoleMove, {&role}, near.tid);
  // Copied before the load, because the role it is read from is replaced by a new object.
  const std::string id = role.tid;
  game.Reload();
  Role& same = Role::Get(id);
  ASSERT_TRUE(Force::Get("1").commands->FindOf(same));
  for (int i = 0; i < 20 && same.command->IsBusy(); ++i) game.PlayRound();
  // Arriving has made him a member of the new place; a move is not just a visit.
  EXPECT_EQ(Place::Of(same)->tid, "2");
}

TEST_F(PlaceCmdTest, AnArmySetsOutAsItWasDrawnUp) {
  Role& second = game.AddRole();
  home.members->Join(second);
  // Names the leader whose team is being drawn up; members and seats are set on him before the
  // order is given.
  home.commands->SetEditTeam(role.tid);
  role.team->Add(second);
  role.formation->SetSeat(second, 5);
  home.commands->FightPlace({&role, &second}, far);
  // Giving the order must not lay out the formation anew, which would throw away the seat chosen
  // by hand.
  EXPECT_EQ(role.formation->Seats().Get(second.tid), 5);
  // The team counts as one of the force's only for as long as the errand lasts.
  EXPECT_TRUE(force.teams->IsLeader(role));
  force.commands->EndOf(role);
  EXPECT_FALSE(force.teams->IsLeader(role));
}

TEST_F(PlaceCmdTest, AnArmyThatHasNotSetOutIsNoneAfterALoad) {
  home.commands->SetEditTeam(role.tid);
  role.team->Add(game.AddRole());
  const std::string id = role.tid;
  game.Reload();
  // Just himself. A team that was only being drawn up isn't kept, in contrast to an errand that
  // has begun.
  EXPECT_EQ(Role::Get(id).team->Roles().size(), 1u);
}

TEST_F(PlaceCmdTest, SoldiersOnTheRoadStayWithTheirForce) {
  Role &second = game.AddRole(), &third = game.AddRole();
  home.members->Join({&second, &third});
  // Taken beforehand, since the far place has to end with exactly what it had.
  const int32_t others = far.people->Soldier();
  // The loads are 200, 30 and 4, so that each sum of them is different and a lost one could be
  // named from the result.
  home.commands->FightTransport({&role}, 200, near);  // he hasn't left yet,
  home.commands->FightTransport({&second}, 30, near);
  second.location->SetPos(near);  // one is there,
  home.commands->FightTransport({&third}, 4, near);
  third.location->SetPos(far);  // and one has lost his way

  // Home falls while all three are carrying soldiers for a force that still has one place.
  Siege::Occupy(enemy, home, 0, 0);

  // 500 less 200, 30 and 4. What was on the road isn't in the town when the enemy takes it.
  EXPECT_EQ(home.people->Soldier(), 266);
  // All three loads, 200 + 30 + 4, end in the place that is left, wherever the carrier stood.
  EXPECT_EQ(near.people->Soldier(), 234);
  EXPECT_EQ(far.people->Soldier(), others);
}

TEST_F(PlaceCmdTest, WhoWasSentToTheDeadTellsOfTheGrave) {
  home.members->Join(game.Player());
  force.SetLeader(game.Player());  // so that the errand is his
  // A well filled store, so that hunger doesn't get mixed up with what happens on the errand.
  game.Player().food->SetCount(100000);
  JsonObject& row = AllRoles().random->Make(100, far.tid);  // it goes with him
  row.SetItem("name", "Pike Late");
  // A copy, because the row it comes from is gone after the removal, while the id is still needed.
  const std::string guest = row.Text("id");
  home.commands->Send(PlaceCmdType::RoleInvite, {&role}, guest);
  // The order has been given, so the envoy sets out to somebody who no longer exists.
  AllRoles().Remove(guest);
  PlayUntilHome();
  const std::string log = EventLog::Instance()->Text();
  EXPECT_NE(log.find("Pike Late"), log.npos) << log;
  EXPECT_NE(log.find("the grave"), log.npos) << log;
}

TEST_F(PlaceCmdTest, WhoRulesHearsWhyHisArmyHasTurnedBack) {
  Role &captain = game.AddRole(), &follower = game.AddRole(R"({"name":"Pike Late"})");
  home.members->Join({&captain, &follower, &game.Player()});
  force.SetLeader(game.Player());
  // The target belongs to his own force by now, so the army's end needs no explanation.
  home.commands->FightPlace({&role}, near);  // which others of his have taken meanwhile
  // Leaving the force ends the errand; the check after the frame is that no question comes of it.
  force.members->Leave(role, true);
  game.Frames(1);
  EXPECT_TRUE(game.questions.empty());

  home.commands->FightPlace({&captain, &follower}, far);
  {
    // The mode holds only inside this block and is put back by the destructor, so the checks below
    // run as usual.
    const News::PlayerMode mode(false);  // as when somebody else's envoy has come for him
    far.members->Join(follower, true);
  }
  // One follower who changes sides is enough to end the errand of the whole army, its captain
  // included.
  EXPECT_EQ(force.commands->FindOf(captain), nullptr);
  game.Frames(1);
  // Just one question, and it names the follower, so the ruler learns on whose account the march
  // was called off.
  ASSERT_EQ(game.questions.size(), 1u);
  EXPECT_NE(game.questions.back().text.find("Pike Late"), std::string::npos);
  const std::string own = EventLog::Instance()->Text(false);
  EXPECT_NE(own.find("Pike Late"), own.npos) << own;
}

TEST_F(PlaceCmdTest, WhoRulesHearsWhenHeOrAnEnemyHasStoppedHisArmy) {
  Role &captain = game.AddRole(), &follower = game.AddRole();
  // The player lives in the place that isn't attacked, so he is still the ruler after home has
  // fallen.
  near.members->Join(game.Player());
  force.SetLeader(game.Player());
  home.members->Join({&captain, &follower});
  // Answers one question after another, with a frame between them for the next one to appear, and
  // searches all their texts, since the news needn't come first.
  const auto isTold = [this] {
    std::string news;
    for (game.Frames(1); !game.questions.empty(); game.Frames(1)) {
      news += game.questions.front().text;
      game.Answer();
    }
    return news.find("the march on") != news.npos;
  };
  home.commands->FightPlace({&captain, &follower}, far);
  // The player himself breaks up the army by taking one of its members along.
  Acts::AddTeamMember(game.Player(), follower);
  EXPECT_FALSE(force.commands->FindOf(captain));
  EXPECT_TRUE(isTold());

  home.commands->FightPlace({&captain}, far);
  // The captain has already left home when it falls, so it is the loss of his home place that
  // stops him and not his own capture there.
  captain.location->SetPos(near);
  Siege::Occupy(enemy, home, 0, 0);
  EXPECT_FALSE(force.commands->FindOf(captain));
  EXPECT_TRUE(isTold());
}

TEST_F(PlaceCmdTest, WhoFollowsThePlayersEnvoyHomeIsWonOverByNobodyElse) {
  Role &guest = game.AddRole(R"({"name":"Pike Late"})"), &old = game.AddRole();
  home.members->Join({&old, &game.Player()});
  far.members->Join(guest);
  role.traits->SetPolitics(1000);  // he can't fail
  home.commands->Send(PlaceCmdType::RoleInvite, {&role}, guest.tid);
  // Plays until the guest has agreed and belongs to the force, which happens while the envoy is
  // still abroad.
  for (int i = 0; i < 20 && !force.members->Has(guest); ++i) game.PlayRound();
  // The guest now travels in the envoy's command, and this is what shields him from other offers.
  ASSERT_TRUE(Command() && Command()->Has(guest));
  // A refusal other than 0 means that the offer isn't even possible.
  EXPECT_NE(Ratios::InviteRole(enemy, guest).refusal, 0);
  force.commands->EndOf(role);
  // An old member who is merely moving house is in a command as well, but may be courted: the
  // shield is for newly won guests only.
  home.commands->Send(PlaceCmdType::RoleMove, {&role, &old}, near.tid);
  EXPECT_EQ(Ratios::InviteRole(enemy, old).refusal, 0);
  PlayUntilHome();
  // With the journey over the guest can be invited again like anybody else.
  EXPECT_EQ(Ratios::InviteRole(enemy, guest).refusal, 0);
}
