/*
 * Tests how the people and soldiers of a place are divided and moved. People work for members and
 * buildings or are idle, and drift to other places by trust. Soldiers are a stock from which roles
 * are filled up and to which their troops return, so a gain on one side is checked against the
 * loss on the other.
 */
#include "game/places/place_people.h"

#include <gtest/gtest.h>

#include "game/buildings/building.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/roles/role_body.h"
#include "tests/support/roads.h"
#include "tests/support/test_game.h"

TEST(PlacePeople, WhoIsMissingLeavesMembersFirstThenBuildings) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"people":100,"item":"9005"})");
  Building& workshop = *place.self->Buildings().at(0);
  PlaceMember& member = place.members->Add(game.AddRole(), PlaceMemberType::Worker);
  workshop.SetPeople(40);
  member.SetPeople(50);
  EXPECT_EQ(place.people->Idle(), 10);

  // Of the 70 who go missing, 10 are idle, 50 come from the member and the last 10 from the
  // workshop, which keeps 30 of its 40.
  place.people->SetCount(30);

  EXPECT_EQ(member.People(), 0);
  EXPECT_EQ(workshop.People(), 30);
}

TEST(PlacePeople, MoveToNeighboursThatAreBetterTrusted) {
  TestGame game(Roads("1-2:100 1-3:100"));
  Place& poor = game.AddPlace(R"({"type":1,"people":9000,"support":100})");
  Place& rich = game.AddPlace(R"({"type":1,"people":500,"support":400})");
  Place& same = game.AddPlace(R"({"type":1,"people":500,"support":100})");
  game.AddForce(game.AddRole(), R"({"place":"1;2;3"})");

  poor.people->Drift();

  const int moved = 9000 - poor.people->Count();
  // The places have 10000 people and 600 support together, so the poor one's share is 1667 and
  // 7333 are above it: a tenth is 733, three tenths are 2200.
  EXPECT_GE(moved, 733);  // a tenth to three tenths of what is above its share of trust
  EXPECT_LE(moved, 2200);
  EXPECT_EQ(rich.people->Count(), 500 + moved);
  EXPECT_EQ(same.people->Count(), 500);
}

TEST(PlacePeople, AWorldWithoutTrustStaysAsItIs) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"people":100,"soldier":5})");
  game.AddForce(game.AddRole(), R"({"place":"1"})");
  // Support adds up to 0 here, so there is no total to take shares of, and the count must stay as
  // it is.
  place.people->Drift();
  place.people->TakeServants();
  EXPECT_EQ(place.people->Count(), 100);
}

TEST(PlacePeople, SoldiersFillEverybodyALittleBeforeTheFirstGetsAll) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"soldier":15000})");
  Role &first = game.AddRole(), &second = game.AddRole();
  for (Role* role : {&first, &second}) {
    role->body->SetHpMax(20000);
    role->body->SetHp(100);
  }

  place.people->Reinforce({&first, &second});

  // The first rises from 100 to 10000, half his maximum, which takes 9900; the 5100 that are left
  // lift the second to 5200.
  EXPECT_EQ(first.body->Hp(), 10000);
  EXPECT_EQ(second.body->Hp(), 5200);
  EXPECT_EQ(place.people->Soldier(), 0);
}

TEST(PlacePeople, WhoeverIsOnlyCountedIsAsTiredAsBefore) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"soldier":20000})");
  Role& role = game.AddRole();
  role.body->SetHp(role.body->HpMax() - 500);
  role.body->SetSp(100);
  const int64_t alone = role.Power();
  EXPECT_GT(place.people->PowerBehind({&role}, true), alone);
  EXPECT_EQ(role.body->Hp(), role.body->HpMax() - 500);
  EXPECT_EQ(role.body->Sp(), 100);
  EXPECT_EQ(place.people->Soldier(), 20000);
}

TEST(PlacePeople, TroopsJoinAMemberAndComeBack) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"soldier":30})");
  Role& role = game.AddRole();
  role.body->SetHpMax(100);
  role.body->SetHp(50);
  role.body->SetSp(20);
  // Sp limits how many he can give up, 50 less 20, and the stock of 30 limits the other end at 80,
  // below his maximum of 100. The 500 asked for next are therefore cut to 80.
  EXPECT_EQ(place.people->FewestTroops(role), 30);
  EXPECT_EQ(place.people->MostTroops(role), 80);

  place.people->SetTroops(role, 500);
  EXPECT_EQ(role.body->Hp(), 80);
  EXPECT_EQ(place.people->Soldier(), 0);

  place.people->SetTroops(role, 30);
  EXPECT_EQ(role.body->Hp(), 30);
  EXPECT_EQ(place.people->Soldier(), 50);

  // A negative Sp mustn't raise the minimum: 30 plus 20 would be 50, more troops than he has.
  role.body->SetSp(-20);  // what he has lost after a fight
  EXPECT_EQ(place.people->FewestTroops(role), 30);
}
