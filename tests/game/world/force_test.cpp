/*
 * Plays through what changes who belongs to a force and who leads it: places won and lost,
 * merging, the leader's death, a new leader and the fall of the whole house. Membership hangs on
 * the places, so moving a place moves its people, and a force without its last place is gone. The
 * tests make one such change and then ask from several sides, through Force::Of, the place, the
 * positions and AllForces, whether all of them agree. Ids such as "1" and "100002" follow the
 * order in which things were added.
 */
#include "game/world/force.h"

#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/storage/data_system.h"
#include "game/ai/place_ai.h"
#include "game/core/player.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/force_system.h"
#include "game/world/world_system.h"
#include "tests/support/roads.h"
#include "tests/support/test_game.h"

namespace {
// Removes the role and lets two frames pass, so that the force has found its new leader, or has
// ended, before the test looks.
void Kill(TestGame& game, Role& role) {
  AllRoles().Remove(role);
  game.Frames(2);
}
}  // namespace

TEST(Force, ItsPeopleAreItsLeaderThoseOfItsPlacesAndWanderers) {
  TestGame game;
  Place &seat = game.AddPlace(), &other = game.AddPlace();
  Role &leader = game.AddRole(), &member = game.AddRole(), &wanderer = game.AddRole();
  Role& stranger = game.AddRole(R"({"home":1})");  // he lives there, but serves nobody
  Force& force = game.AddForce(leader, R"({"place":"1"})");
  seat.members->Join(member);
  force.members->AddWanderer(wanderer);

  for (const Role* role : {&leader, &member, &wanderer}) EXPECT_EQ(Force::Of(*role), &force);
  EXPECT_EQ(Force::Of(stranger), nullptr);
  EXPECT_EQ(Force::Of(seat), &force);
  EXPECT_EQ(Force::Of(other), nullptr);
  EXPECT_TRUE(Force::IsLeader(leader));

  // The member belonged to the force only through this place, so he is nobody's now.
  force.places->Leave(seat);
  EXPECT_EQ(Force::Of(member), nullptr);
  EXPECT_EQ(Force::Of(leader), nullptr);  // with its last place the force is gone
  EXPECT_EQ(Force::Find(force.tid), nullptr);
  // IsGone works by id and still answers when there is no object left to ask.
  EXPECT_TRUE(AllForces().IsGone(force.tid));
}

TEST(Force, ALeaderMovesToTheNextPlaceWhenHisOwnIsLost) {
  TestGame game;
  Place &seat = game.AddPlace(), &refuge = game.AddPlace();
  Role &leader = game.AddRole(), &enemy = game.AddRole(), &officer = game.AddRole();
  Force& force = game.AddForce(leader, R"({"place":"1;2"})");
  seat.members->Join({&leader, &officer});
  // The officer gets a position so that its loss can be seen when the place takes him over to the
  // winner.
  force.positions->Set(11, officer.tid);
  seat.ai->SetPhase(PlaceAiPhase::Prepare);
  // The winner starts without a place, so the seat is the first one it holds.
  Force& winner = game.AddForce(enemy);

  // This one call takes the place from its old force, moves the leader on to the refuge, clears
  // the position of the officer who stays and resets the plans of the place's AI.
  winner.places->Join(seat);
  EXPECT_EQ(Place::Of(leader), &refuge);
  EXPECT_EQ(Force::Of(leader), &force);
  EXPECT_EQ(force.places->PlaceIds(), Ids{"2"});
  EXPECT_EQ(force.positions->HolderId(11), "");  // he serves the winner
  EXPECT_EQ(seat.ai->Phase(), PlaceAiPhase::None);
}

TEST(Force, WhatThePlayerInheritsWaitsForHisOrders) {
  TestGame game;
  Place& seat = game.AddPlace();
  Role &leader = game.AddRole(), &heir = game.AddRole();
  Force& force = game.AddForce(leader, R"({"place":"1"})");
  seat.members->Join({&leader, &heir});
  seat.ai->SetPhase(PlaceAiPhase::Prepare);

  // An heir who isn't the player carries on with what the place was preparing; only the player's
  // own rule resets it to None.
  force.SetLeader(heir);
  // The heir now heads the seat as well, not just the force.
  EXPECT_EQ(seat.members->FindLeader()->RoleId(), heir.tid);
  EXPECT_EQ(seat.ai->Phase(), PlaceAiPhase::Prepare);
  force.SetLeader(Player::Get());
  EXPECT_EQ(seat.ai->Phase(), PlaceAiPhase::None);
}

TEST(Force, MergingHandsEverythingOverOnce) {
  TestGame game;
  game.AddPlace();
  Role &leader = game.AddRole(), &lord = game.AddRole(), &wanderer = game.AddRole();
  Force& force = game.AddForce(leader, R"({"place":"1","money":300})");
  Force& other = game.AddForce(lord, R"({"money":50})");
  force.members->AddWanderer(wanderer);

  force.MergeInto(other);
  // 50 of his own and 300 from the other side. The former leader ends with nothing, which shows
  // that the coin was moved and not copied.
  EXPECT_EQ(lord.money->Count(), 350);
  EXPECT_EQ(leader.money->Count(), 0);
  EXPECT_EQ(Force::Of(wanderer), &other);
  EXPECT_EQ(other.places->PlaceIds(), Ids{"1"});
  // Only the receiving force is left in the list.
  EXPECT_EQ(AllForces().ForceIds(), Ids{other.tid});
}

TEST(Force, OutlivesItsLeader) {
  TestGame game;
  Place& seat = game.AddPlace();
  Role &leader = game.AddRole(), &strong = game.AddRole(R"({"atk":5000})"), &weak = game.AddRole(),
       &wise = game.AddRole();
  // The stock and the rank 5 belong to the leader, and both have to pass to whoever follows him.
  Force& force = game.AddForce(leader, R"({"place":"1","money":300,"food":40,"leader_pos":5})");
  for (Role* role : {&leader, &strong, &weak, &wise}) seat.members->Join(*role);
  // The adviser comes before the strongest in line, so he has to be somebody other than the role
  // with the high attack.
  force.positions->SetAdviser(wise.tid);

  Kill(game, leader);
  EXPECT_EQ(force.FindLeader(), &wise);  // the adviser
  EXPECT_EQ(wise.money->Count(), 300);
  EXPECT_EQ(wise.food->Count(), 40);
  // He can't advise himself, so the post is empty after he has risen.
  EXPECT_EQ(force.positions->AdviserId(), "");
  EXPECT_EQ(force.positions->Of(wise.tid), 5);  // and the rank

  Kill(game, wise);
  EXPECT_EQ(force.FindLeader(), &strong);  // else the strongest
  // The load makes new objects. The references from above are not used after this point; the force
  // and the roles are looked up by id.
  game.Reload();
  Force& saved = Force::Get("1");
  // The second role that was added, the strong one: the change of leader has been saved.
  EXPECT_EQ(saved.LeaderId(), "100002");

  Kill(game, Role::Get("100002"));
  // The last member dies here, and with no heir the force goes as well, although it still held a
  // place.
  Kill(game, Role::Get("100003"));
  EXPECT_TRUE(AllForces().IsGone("1"));  // nobody is left
}

// Which the story of his life tells.
TEST(Force, WhoeverTakesTheLastPlaceOfAHouseIsRemembered) {
  TestGame game;
  Role &enemy = game.AddRole(), &lord = game.AddRole();
  for (int i = 0; i < 2; ++i) game.AddPlace();
  Force& own = game.AddForce(game.Player(), R"({"place":"1"})");
  Force& winner = game.AddForce(enemy);
  game.AddForce(lord, R"({"place":"2"})");
  // Place 2 was all the lord had, so this counts as one house ended by the player.
  own.places->Join(Place::Get("2"));
  EXPECT_EQ(game->Stat("killClass"), 1);
  // The first place only shrinks the player's force; the second ends it, and that is when the
  // enemy is noted.
  for (const char* id : {"1", "2"}) winner.places->Join(Place::Get(id));
  EXPECT_EQ(game.Player().FindLastOpponent(), &enemy);
}

// He goes where he likes. When the force falls, the others stop.
TEST(Force, CallsItsPeopleHomeButNotThePlayer) {
  TestGame game(Roads("1-2:5000"));
  Place &seat = game.AddPlace(), &abroad = game.AddPlace();
  Role &lord = game.AddRole(), &member = game.AddRole(), &player = game.Player();
  Force& force = game.AddForce(lord, R"({"place":"1"})");
  seat.members->Join({&lord, &member, &player});
  // Both stand in a place that isn't the force's, so the only difference between them is that one
  // is the player.
  for (Role* role : {&member, &player}) role->location->SetPos(abroad);
  force.commands->CallHome();
  EXPECT_TRUE(World().FindMover(member));
  EXPECT_FALSE(World().FindMover(player));
  // The member is still on his way, as no round has been played; without a force there is no home
  // to walk to.
  AllForces().Remove(force);
  EXPECT_FALSE(World().FindMover(member));
}

TEST(Force, SendsThePlayerSomethingNowAndThenInTheEasyYears) {
  // The same 30 rounds are played in both modes. Mode 0 must bring nothing, mode 1 between one and
  // nine pieces: some, but not one each round.
  for (const int32_t mode : {0, 1}) {
    TestGame game;
    App::Data()->SetGuideStep(601);
    App::Data()->SetUserMode(mode);
    game.AddForce(game.AddRole(), R"({"weight":1,"item":"3405"})");
    while (game->Round() < 30) game.PlayRound();
    const int32_t gifts = game.Player().things->Count("3405");
    EXPECT_EQ(gifts > 0, mode == 1);
    EXPECT_LT(gifts, 10);
  }
}
