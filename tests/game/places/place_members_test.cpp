/*
 * Tests who belongs to a place and who leads it as people join, leave, travel or are driven out.
 * Joining is the hub: it takes a role out of his former place or force and can change the leader.
 * The chair depends on who is present and on who holds the place, so the tests move roles with
 * SetPos or MoveTo before they look at it. TellOfRound and Frames bring the news to the player,
 * and PlayRound lets him earn merits.
 */
#include "game/places/place_members.h"

#include <gtest/gtest.h>

#include "game/core/game_text.h"
#include "game/log/event_log.h"
#include "game/places/place_member.h"
#include "game/places/place_positions.h"
#include "game/places/place_self.h"
#include "game/roles/role_body.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/world/force_members.h"
#include "game/world/force_positions.h"
#include "tests/support/roads.h"
#include "tests/support/test_game.h"

namespace {
constexpr const char* kSect = R"({"type":1})";
}

TEST(PlaceMembers, AreTheOnesOfTheRow) {
  TestGame game;
  for (const char* id : {"100501", "100502", "100503"}) game.AddRow("role", id, R"({"place":1})");
  game.AddRow("role", "100504", R"({"place":2})");
  // Entries are split by semicolons and may carry a position and merits after hyphens, so
  // 100502-201-30 sits at 201 with 30 merits. Where these are missing, the first of the list leads
  // and the last gets position 100.
  const Place& place = game.AddPlace(R"({"type":1,"mem":"100501;100502-201-30;100503"})");

  ASSERT_EQ(place.members->Count(), 3);
  EXPECT_EQ(place.members->FindLeader()->RoleId(), "100501");
  EXPECT_EQ(place.members->Find("100502")->PositionKey(), 201);
  EXPECT_EQ(place.members->Find("100502")->Contri(), 30);
  EXPECT_EQ(place.members->Find("100503")->PositionKey(), 100);
}

TEST(PlaceMembers, WhoJoinsLeavesWhereHeWas) {
  TestGame game;
  Place &old = game.AddPlace(kSect), &place = game.AddPlace(kSect);
  Role &lord = game.AddRole(), &role = game.AddRole();
  old.members->Join(role);
  game.AddForce(lord, R"({"place":"2"})");
  EXPECT_TRUE(old.members->FindLeader());

  role.location->SetPos(place);  // who is elsewhere can't lead
  place.members->Join(role);

  EXPECT_FALSE(old.members->Has(role));
  EXPECT_FALSE(old.members->FindLeader());
  EXPECT_EQ(Place::Of(role), &place);
  ASSERT_TRUE(place.members->FindLeader());
  EXPECT_EQ(place.members->FindLeader()->RoleId(), role.tid);

  // The role gives up the chair but stays on as an ordinary worker.
  place.members->Join(lord);  // who holds the place leads it
  EXPECT_EQ(place.members->FindLeader()->RoleId(), lord.tid);
  EXPECT_EQ(place.members->Find(role)->Type(), PlaceMemberType::Worker);
}

TEST(PlaceMembers, NobodyServesTwoForces) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  Role& role = game.AddRole();
  Force &old = game.AddForce(game.AddRole()),
        &force = game.AddForce(game.AddRole(), R"({"place":"1"})");
  // A wanderer belongs to a force without joining a place. Joining a place of another force must
  // end that, or he would be counted in both.
  old.members->AddWanderer(role);
  place.members->Join(role);
  EXPECT_FALSE(old.members->Has(role));
  EXPECT_EQ(Force::Of(role), &force);
}

// Taking a place for his lord moves him there: he hears what he was before.
TEST(PlaceMembers, ThePlayerHearsOfThePostThatHeLeaves) {
  TestGame game;
  Place &old = game.AddPlace(), &place = game.AddPlace();
  Role& lord = game.AddRole();
  game.AddForce(lord, R"({"place":"1;2"})");
  old.members->Join({&lord, &game.Player()});
  // Taken before the move, since joining the new place ends his membership here and with it the
  // post to be named.
  const std::string post = old.positions->Name(*old.members->Find(game.Player()));

  place.members->Join(game.Player());
  for (int i = 0; i < 9; ++i) {  // his chairs are told, too
    game.Frames(1);
    if (!game.questions.empty()) game.Answer();
  }
  EXPECT_NE(EventLog::Instance()->Text().find("another " + post), std::string::npos);
}

// Each in one line, however often the chair has changed hands.
TEST(PlaceMembers, ThePlayerHearsWhoLeadsNowAndWhoHasMovedOut) {
  TestGame game;
  Place &home = game.AddPlace(), &other = game.AddPlace(R"({"name":"Mill"})");
  Role& lord = game.AddRole();
  game.AddForce(lord, R"({"place":"1;2"})");
  other.members->Join(lord);
  Role& first = game.AddRole(R"({"name":"Ash","level":30})");
  Role& second = game.AddRole(R"({"name":"Birch","level":20})");
  Role& third = game.AddRole(R"({"name":"Cedar","level":10})");
  for (Role* role : {&first, &second, &third, &game.Player()}) {
    role->location->SetPos(home);
    home.members->Join(*role);
  }
  // The arrivals are told and a new round begun first, so the departures below fall into a round
  // of their own.
  home.members->TellOfRound();
  News::BeginRound();

  other.members->Join({&first, &second});
  home.members->TellOfRound();
  game.Frames(1);
  const std::string log = EventLog::Instance()->Text();
  EXPECT_NE(log.find("Cedar"), log.npos) << log;
  // Equal first and last positions mean that the name occurs no more than once; the next check
  // demands it in the shared line with Ash.
  EXPECT_EQ(log.find("Birch"), log.rfind("Birch")) << log;  // who has led for a moment
  EXPECT_NE(log.find(GameText::Names({"Ash", "Birch"})), log.npos) << log;
}

TEST(PlaceMembers, AFreePersonJoinsWhereHeLives) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  // The row already puts him at the place without making him a member, so Join mustn't take
  // Place::Of as proof that he has joined.
  Role& role = game.AddRole(R"({"place":1})");
  ASSERT_EQ(Place::Of(role), &place);
  place.members->Join(role);
  EXPECT_TRUE(place.members->Has(role));
}

TEST(PlaceMembers, OnlyThosePresentCanLead) {
  TestGame game;
  Place &place = game.AddPlace(kSect), &away = game.AddPlace(kSect);
  Role& role = game.AddRole();
  place.members->Join(role);
  role.location->SetPos(away);
  // Membership alone isn't enough: with the sole member away, nobody is present and ChooseLeader
  // returns null.
  EXPECT_TRUE(place.members->Present().empty());
  EXPECT_EQ(place.members->ChooseLeader(), nullptr);
}

TEST(PlaceMembers, WhoCannotStandAddsNoPower) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  Role &role = game.AddRole(), &weary = game.AddRole();
  place.members->Join({&role, &weary});
  for (Role* each : {&role, &weary}) each->SetAttr("atk", 1000);
  // With Hp at 0 he still has power of his own, so the sum has to leave him out because of his
  // state.
  weary.body->SetHp(0);
  EXPECT_GT(weary.Power(), 0);
  EXPECT_EQ(place.members->Power(), role.Power());
}

TEST(PlaceMembers, AChairIsOnlyKeptWarmForTheLord) {
  TestGame game;
  Place &place = game.AddPlace(kSect), &away = game.AddPlace(kSect);
  Role &lord = game.AddRole(), &steward = game.AddRole();
  game.AddForce(lord, R"({"place":"1"})");
  place.members->Join({&lord, &steward});
  steward.location->SetPos(away);
  lord.location->SetPos(away);
  place.members->Find(steward)->SetPositionKey(202);
  // Leave is called for someone who never joined, so the membership stays the same; with both
  // members away, nobody leads afterwards.
  place.members->Leave(game.AddRole());
  EXPECT_FALSE(place.members->FindLeader());

  // Arriving with the team settles the chair again: the steward rises from 202 to 300, the
  // leader's key, until the lord comes back.
  steward.team->MoveTo(place);
  EXPECT_EQ(place.members->Find(steward)->PositionKey(), 300);
  lord.team->MoveTo(place);
  EXPECT_TRUE(PlaceMembers::IsLeader(lord));
}

// Whom he has sent elsewhere himself, he needn't be warned of.
TEST(PlaceMembers, ALordIsWarnedWhenOthersHaveEmptiedHisPlace) {
  for (const bool isOrdered : {true, false}) {
    TestGame game;
    Place &place = game.AddPlace(kSect), &own = game.AddPlace(kSect), &far = game.AddPlace(kSect);
    Role& guard = game.AddRole();
    game.AddForce(game.Player(), R"({"place":"1;2"})");
    game.AddForce(game.AddRole(), R"({"place":"3"})");
    // The guard is the only member, so his departure empties the place. Place 2 belongs to the
    // player and place 3 to another force, which decides whether a question is asked.
    place.members->Join(guard);
    (isOrdered ? own : far).members->Join(guard);
    place.members->TellOfRound();
    game.Frames(1);
    EXPECT_EQ(game.questions.size(), isOrdered ? 0u : 1u);
  }
}

TEST(PlaceMembers, ThePlayersChairIsHisUntilHisLordComes) {
  TestGame game;
  Place &place = game.AddPlace(kSect), &away = game.AddPlace(kSect);
  // Four positions are 100, 200, 201 and 300, so 201 is the highest below the chair.
  place.positions->SetMax(4);
  Role &player = game.Player(), &lord = game.AddRole(), &strong = game.AddRole(R"({"level":30})");
  game.AddForce(lord, R"({"place":"1"})");
  place.members->Join({&player, &strong});
  EXPECT_TRUE(PlaceMembers::IsLeader(player));

  player.location->SetPos(away);
  // Joining, leaving and arriving are three occasions on which the chair could pass on; the absent
  // player keeps it through them, even against someone of level 30.
  place.members->Join(game.AddRole());
  place.members->Leave(strong);
  strong.team->MoveTo(place);
  EXPECT_TRUE(PlaceMembers::IsLeader(player));

  lord.team->MoveTo(place);
  EXPECT_TRUE(PlaceMembers::IsLeader(lord));
  EXPECT_EQ(place.members->Find(player)->PositionKey(), 201);  // the next one below
  place.members->Join(strong);
  place.members->Leave(lord);
  EXPECT_TRUE(PlaceMembers::IsLeader(player));
}

TEST(PlaceMembers, WhoLeadsIsCalledAfterWhatHeLeads) {
  TestGame game;
  Place &seat = game.AddPlace(kSect), &place = game.AddPlace(kSect);
  Role &lord = game.AddRole(), &head = game.AddRole();
  Force& force = game.AddForce(lord, R"({"place":"1;2"})");
  seat.members->Join(lord);
  place.members->Join(head);
  force.positions->Set(11, head.tid);  // an office besides
  const std::string headOfSeat = seat.positions->Name(*seat.members->Find(lord));
  EXPECT_EQ(PlaceMember::TitleOf(lord), headOfSeat);
  // Leading a place goes before office 11 but not before office 8: the lord's title changes once
  // he holds 8, while the head keeps that of his place.
  force.positions->Set(8, lord.tid);
  EXPECT_EQ(PlaceMember::TitleOf(lord), ForcePositions::NameOf(8));
  EXPECT_EQ(PlaceMember::TitleOf(head), place.positions->Name(*place.members->Find(head)));
}

TEST(PlaceMembers, ALordsVisitGivesTheDeputyNothing) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  place.positions->SetMax(4);
  Role &player = game.Player(), &lord = game.AddRole(), &head = game.AddRole(R"({"level":30})");
  game.AddForce(lord, R"({"place":"1"})");
  place.members->Join(head);
  place.members->Join(player);
  // This post is set by hand and not reached by giving way to the lord, so it gives the player no
  // claim to the chair when the lord leaves.
  place.members->Find(player)->SetPositionKey(201);  // a post that he asked for
  EXPECT_TRUE(PlaceMembers::IsLeader(head));
  lord.team->MoveTo(place);
  EXPECT_TRUE(PlaceMembers::IsLeader(lord));
  place.members->Leave(lord);
  EXPECT_TRUE(PlaceMembers::IsLeader(head));
}

TEST(PlaceMembers, ServiceBringsThePlayerMeritWhereHeStays) {
  TestGame game;
  Place &place = game.AddPlace(kSect), &away = game.AddPlace(kSect);
  Role& lord = game.AddRole();
  game.AddForce(lord, R"({"place":"1;2"})");
  place.members->Join({&lord, &game.Player()});
  const PlaceMember& member = *place.members->Find(game.Player());

  // A round spent in the place earns 50 merits. One spent elsewhere adds none, and neither does a
  // round here once he leads.
  game.PlayRound(place.tid);
  EXPECT_EQ(member.Contri(), 50);
  game.PlayRound(away.tid);
  EXPECT_EQ(member.Contri(), 50);
  place.members->SetLeader(place.members->Find(game.Player()));
  game.PlayRound(place.tid);
  EXPECT_EQ(member.Contri(), 50);

  // The sum is far more than his 50 merits cover, so they stop at 0 instead of going negative.
  place.self->SpendMoney(1'000'000);  // what a head spends on it leaves him without debts
  EXPECT_EQ(member.Contri(), 0);
}

// A lord lives wherever he stops.
TEST(PlaceMembers, WhatThePlayerHasEarnedWaitsForHim) {
  TestGame game;
  game.AddPlace(kSect);
  game.AddPlace(kSect);
  game.AddForce(game.Player(), R"({"place":"1;2"})");
  game.PlayRound("1");
  // The money raises the merits of the player, who lives here for now. Moving on ends this
  // membership, so what he earned has to outlast it, and Reload as well, until he returns.
  Place::Get("1").self->AddMoney(3000);
  const int32_t earned = Place::Get("1").members->Find(game.Player())->Contri();
  EXPECT_GT(earned, 0);

  game.PlayRound("2");
  EXPECT_FALSE(Place::Get("1").members->Has(game.Player()));
  EXPECT_EQ(Place::Get("2").members->Find(game.Player())->Contri(), 0);
  game.Reload();
  game.PlayRound("1");
  EXPECT_EQ(Place::Get("1").members->Find(game.Player())->Contri(), earned);
}

TEST(PlaceMembers, WhoHasToGoFindsRefugeWithHisForce) {
  TestGame game(Roads("1-2:100"));
  Place &lost = game.AddPlace(kSect), &refuge = game.AddPlace(kSect);
  Role &lord = game.AddRole(), &role = game.AddRole(), &stranger = game.AddRole();
  Force& force = game.AddForce(lord, R"({"place":"2"})");
  force.members->AddWanderer(role);

  // MoveOut returns the place where he ends up. The road leads to his force's place, which he
  // joins, so he is no longer a wanderer. The stranger has no force to go to: he stays, and the
  // lost place itself is returned.
  EXPECT_EQ(&lost.members->MoveOut(role), &refuge);
  EXPECT_TRUE(refuge.members->Has(role));
  EXPECT_FALSE(force.members->IsWanderer(role));
  EXPECT_EQ(&lost.members->MoveOut(stranger), &lost);
  EXPECT_EQ(stranger.location->PosId(), lost.tid);
}

TEST(PlaceMembers, WhoFindsNoRefugeServesNobodyAndHasNoOffice) {
  TestGame game;
  Place& lost = game.AddPlace(kSect);
  Role &lord = game.AddRole(), &role = game.AddRole();
  Force& force = game.AddForce(lord);
  force.members->AddWanderer(role);
  force.positions->Set(14, role.tid);
  // The force holds no place, so there is nowhere to send him: he drops out of it and office 14
  // falls vacant.
  lost.members->MoveOut(role);
  EXPECT_FALSE(Force::Of(role));
  EXPECT_EQ(force.positions->HolderId(14), "");
}

TEST(PlaceMembers, ChildrenAreGivenNothingToDo) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  // The ages lie on both sides of the limit: 13 is too young, 14 is old enough for both lists.
  Role &child = game.AddRole(R"({"age":13})"), &grown = game.AddRole(R"({"age":14})");
  place.members->Join({&child, &grown});
  for (const MemberList& members : {place.members->Ready(), place.members->ReadyForAi()}) {
    ASSERT_EQ(members.size(), 1u);
    EXPECT_EQ(&members[0]->GetRole(), &grown);
  }
}
