/*
 * Tests what holding, killing and releasing prisoners does to them and to the force that owns the
 * place. The fixture gives one force a place and 1000 fame, then puts a wanderer of a second force
 * into the prison there. Each test works on that prison and reads the outcome elsewhere: in the
 * role's location, the force's fame, the feelings between the two lords or the event log.
 */
#include "game/places/place_prison.h"

#include <gtest/gtest.h>

#include "game/log/event_log.h"
#include "game/places/place_members.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_location.h"
#include "game/roles/role_system.h"
#include "game/roles/role_traits.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "tests/support/test_game.h"

namespace {

// Members are built in the order they are declared, so the place exists before the row of the
// force names it, and each lord before his force.
struct PrisonTest : testing::Test {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1})");
  Role &holder = game.AddRole(), &lord = game.AddRole(), &prisoner = game.AddRole();
  Force& force = game.AddForce(holder, R"({"place":"1","fame":1000})");
  Force& other = game.AddForce(lord);

  PrisonTest() {
    other.members->AddWanderer(prisoner);
    place.prison->Add(prisoner);
  }
};

}  // namespace

TEST_F(PrisonTest, HoldsEachOnceAndTellsHim) {
  // The fixture has already put him in, so this second call has to leave a single entry.
  place.prison->Add(prisoner);
  EXPECT_EQ(place.prison->RoleIds(), Ids{prisoner.tid});
  EXPECT_EQ(prisoner.location->PrisonId(), place.tid);
  place.prison->Remove(prisoner);
  EXPECT_TRUE(place.prison->IsEmpty());
  EXPECT_FALSE(prisoner.location->IsInPrison());
}

TEST_F(PrisonTest, KillingCostsFameAndTheFeelingsOfHisLord) {
  // Kept as a copy, because after the killing he can be asked about by id alone.
  const std::string id = prisoner.tid;
  const int32_t feel = Relations().Feel(lord, holder);
  place.prison->Kill(place.prison->Roles());

  // One prisoner costs 50 fame: 1000 - 50 = 950.
  EXPECT_EQ(force.Fame(), 950);
  EXPECT_EQ(AllRoles().PlayerKill(), 1);
  // The loss isn't a fixed number, so anything from 400 to 600 passes.
  EXPECT_NEAR(Relations().Feel(lord, holder), feel - 500, 100);
  EXPECT_FALSE(AllRoles().IsAlive(id));
  EXPECT_TRUE(place.prison->IsEmpty());
}

TEST_F(PrisonTest, ReleasingBringsThem) {
  const int32_t feel = Relations().Feel(lord, holder);
  place.prison->Release(place.prison->Roles());
  EXPECT_EQ(force.Fame(), 1050);
  EXPECT_NEAR(Relations().Feel(lord, holder), feel + 300, 100);
  EXPECT_FALSE(prisoner.location->IsInPrison());
  place.prison->Release({});  // nobody: nothing to tell
}

TEST_F(PrisonTest, ALordWhoIsReleasedKeepsHisHome) {
  Place& seat = game.AddPlace(R"({"type":1})");
  other.places->Join(seat);
  seat.members->Join(lord);
  place.prison->Add(lord);
  place.prison->Release({&lord});
  EXPECT_TRUE(seat.members->Has(lord));
}

// Neither of the two was put into the prison. Release also takes people of the holder's own force,
// and since no foreign prisoner goes free, the fame stays at 1000.
TEST_F(PrisonTest, WhoServedTheHolderServesNobodyOnceReleased) {
  Role &member = game.AddRole(), &wanderer = game.AddRole();
  place.members->Join(member);
  force.members->AddWanderer(wanderer);
  place.prison->Release({&member, &wanderer});
  EXPECT_FALSE(Force::Of(member));
  EXPECT_FALSE(Force::Of(wanderer));
  EXPECT_EQ(member.location->PosId(), place.tid);
  EXPECT_EQ(force.Fame(), 1000);
}

TEST_F(PrisonTest, WhoLeavesHisServiceDoesNotComeOutOfACell) {
  game.AddRow("lang", "5142", R"({"10":"Out of the cells: {1}","args":2})");
  game.AddRow("lang", "76109", R"({"10":"Out of service: {1}","args":2})");
  Role &member = game.AddRole(R"({"name":"Pike Late"})"),
       &caught = game.AddRole(R"({"name":"Eel"})");
  place.members->Join({&member, &game.Player()});  // who hears of it
  place.prison->Add(caught);
  // One call frees a prisoner and dismisses a member, and each must be reported by the text that
  // fits him.
  place.prison->Release({&caught, &member});
  game.Frames(1);
  game.Answer();
  game.Frames(1);
  const std::string log = EventLog::Instance()->Text();
  EXPECT_NE(log.find("Out of the cells: Eel"), log.npos) << log;
  EXPECT_NE(log.find("Out of service: Pike Late"), log.npos) << log;
}

TEST_F(PrisonTest, WhoSitsThereForgetsHisLord) {
  const int32_t loyalty = Loyalty::Of(prisoner);
  place.prison->UpdateRound();
  EXPECT_LT(Loyalty::Of(prisoner), loyalty);
}

TEST_F(PrisonTest, WhoIsGoneIsNoPrisonerAndNoMember) {
  Role& member = game.AddRole();
  place.members->Join(member);
  // Both are taken out of the world and not out of the place, which has to drop them by itself
  // within two frames.
  AllRoles().Remove(prisoner);
  AllRoles().Remove(member);
  game.Frames(2);
  EXPECT_TRUE(place.prison->IsEmpty());
  EXPECT_EQ(place.members->Count(), 0);
  EXPECT_EQ(place.members->FindLeader(), nullptr);
}

TEST_F(PrisonTest, WhoEscapesAndHasNowhereToGoIsNotToldToHaveGone) {
  game.AddRow("lang", "84613", R"({"10":"{0} no further"})");
  prisoner.traits->SetWisdom(100);
  while (!place.prison->IsEmpty()) place.prison->UpdateRound();
  EventLog::Print();

  EXPECT_EQ(prisoner.location->PosId(), place.tid);
  EXPECT_NE(EventLog::Instance()->Text().find("no further"), std::string::npos);
}
