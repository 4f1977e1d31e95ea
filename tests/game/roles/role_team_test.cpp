/*
 * Checks how teams are formed, left, saved and moved. Adding somebody takes him out of the team he
 * was in and breaks up the one he led, so that a role belongs to one team at most. Members share
 * the leader's formation and add to his mind. Removal from the world, a journey and a bond between
 * two roles must all leave team, home and things in agreement.
 */
#include "game/roles/role_team.h"

#include <gtest/gtest.h>

#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "tests/support/test_game.h"

TEST(RoleTeam, ANewMemberTakesTheLowestFreeSeat) {
  TestGame game;
  Role &lead = game.AddRole(), &first = game.AddRole(), &second = game.AddRole(),
       &third = game.AddRole();
  lead.team->Add(first);
  lead.team->Add(second);

  first.team->Leave();
  lead.team->Add(third);

  // The two seats differ. In the formation the third takes seat 1, which the first left free, but
  // in the list of the team he comes last, at index 2 behind the leader and the second.
  EXPECT_EQ(lead.formation->Seats().Get(third.tid), 1);
  EXPECT_EQ(second.team->Roles(), (RoleList{&lead, &second, &third}));
  EXPECT_EQ(third.team->Seat(), 2);
}

TEST(RoleTeam, SomebodyIsInOneTeamOnce) {
  TestGame game;
  Role &lead = game.AddRole(), &other = game.AddRole(), &member = game.AddRole();
  lead.team->Add(member);
  lead.team->Add(member);
  EXPECT_EQ(lead.team->MemberIds().size(), 1u);

  other.team->Add(member);
  EXPECT_TRUE(lead.team->MemberIds().empty());
  EXPECT_EQ(&member.team->GetLeader(), &other);
}

TEST(RoleTeam, WhoFollowsLeadsNobody) {
  TestGame game;
  Role &lead = game.AddRole(), &member = game.AddRole(), &third = game.AddRole();
  lead.team->Add(member);
  lead.team->Add(third);

  // The leader himself joins one of his members. His old team ends with that, so the third is left
  // without one, and his own formation is no longer set.
  member.team->Add(lead);
  EXPECT_EQ(&lead.team->GetLeader(), &member);
  EXPECT_EQ(member.team->Roles(), (RoleList{&member, &lead}));
  EXPECT_EQ(lead.formation->Id(), "0");
  EXPECT_FALSE(third.team->IsMember());
}

TEST(RoleTeam, MembersKnowTheirLeaderAfterALoad) {
  TestGame game;
  const std::string lead = game.AddRole().tid, member = game.AddRole().tid;
  Role::Get(lead).team->Add(Role::Get(member));
  Role::Get(lead).formation->Set("2");

  // The load makes new objects, so everything after it goes through the ids again.
  game.Reload();

  EXPECT_EQ(&Role::Get(member).team->GetLeader(), &Role::Get(lead));
  EXPECT_EQ(Role::Get(member).formation->Id(), "2");
}

TEST(RoleTeam, WhoeverIsGoneLeavesNoTrace) {
  TestGame game;
  Role &lead = game.AddRole(), &member = game.AddRole(), &last = game.AddRole();
  lead.team->Add(member);
  lead.team->Add(last);

  AllRoles().Remove(member);
  game.Frames(2);
  EXPECT_EQ(lead.team->Roles(), (RoleList{&lead, &last}));

  AllRoles().Remove(lead);
  game.Frames(2);
  EXPECT_EQ(last.team->Roles(), RoleList{&last});
  // His leader is gone already, and Leave has to cope with somebody who has no team.
  last.team->Leave();
}

TEST(RoleTeam, AJourneyCostsNoRankButALordLivesWhereHeStops) {
  TestGame game;
  Place &home = game.AddPlace(R"({"type":1})"), &inn = game.AddPlace(R"({"type":1})");
  Role &lord = game.AddRole(), &officer = game.AddRole(), &free = game.AddRole();
  game.AddForce(lord, R"({"place":"1;2"})");
  home.members->Join({&lord, &officer});
  home.members->Find(officer)->SetPositionKey(200);
  officer.team->Add(free);

  // An officer leads this journey: he stands at the inn but stays a member of his home and keeps
  // his position there.
  officer.team->MoveTo(inn);
  EXPECT_EQ(officer.location->PosId(), inn.tid);
  ASSERT_TRUE(home.members->Has(officer));
  EXPECT_EQ(home.members->Find(officer)->PositionKey(), 200);
  EXPECT_TRUE(inn.members->Has(free));  // who had no home has one now

  lord.team->Add(officer);
  // Now the lord leads, and the home of both moves along to the inn.
  lord.team->MoveTo(inn);
  EXPECT_TRUE(inn.members->Has(lord));
  EXPECT_TRUE(inn.members->Has(officer));
}

TEST(RoleTeam, ItsMindIsSpentAfterTheLeaders) {
  TestGame game;
  Role &lead = game.AddRole(R"({"thing":"+1002-1-5;+2003"})"), &member = game.AddRole();
  lead.team->Add(member);
  // The member's feeling for his leader is set to its most before the totals are read, since the
  // test needs more than 10 from him.
  Relations().Get(member, lead).SetFeel(Feelings::Max());
  const int64_t own = lead.mind->Total(), all = lead.team->MindTotal();
  ASSERT_GT(own, 10);
  ASSERT_GT(all, own + 10);

  // With 100 of his own and 160 in all, the first call sets 150 and the leader pays 10. The second
  // sets 50: he pays his last 90 and the member the other 10.
  lead.team->SetMindTotal(all - 10);
  EXPECT_EQ(lead.mind->Total(), own - 10);
  EXPECT_EQ(lead.team->MindTotal(), all - 10);
  lead.team->SetMindTotal(all - own - 10);  // what he hasn't got comes out of theirs
  EXPECT_EQ(lead.mind->Total(), 0);
  EXPECT_EQ(lead.team->MindTotal(), all - own - 10);

  lead.team->SetMindTotal(0);
  // Only the leader's round is updated, yet the total must exceed his own share again, so the
  // members got theirs back too.
  lead.UpdateRound();  // it brings back everybody's
  EXPECT_GT(lead.team->MindTotal(), lead.mind->Total());
}

TEST(RoleTeam, ABondHelpsWhileTheTwoStandTogether) {
  TestGame game;
  Role &role = game.AddRole(), &lover = game.AddRole();
  Relations().Get(role, lover).AddKind(kLover);
  // The relation itself has put this thing among the role's things; at() throws if it is missing.
  const Ref<Thing> bond = role.things->OfId("6102").at(0);
  EXPECT_FALSE(bond->Equipped());
  role.team->Add(lover);
  EXPECT_TRUE(bond->Equipped());
  role.team->Remove(lover);
  EXPECT_FALSE(bond->Equipped());
}
