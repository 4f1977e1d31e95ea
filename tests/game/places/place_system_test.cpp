/*
 * Tests the life of places: founding, removal, saving and loading, and what a round does to their
 * people and orders. Places come either from table rows or from a founder, and both kinds must
 * survive a reload, as must the removal of either. Tests that reload fetch the place by its id
 * afterwards, since the earlier objects are replaced.
 */
#include "game/places/place_system.h"

#include <gtest/gtest.h>

#include "game/core/screen.h"
#include "game/places/place_commands.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/places/place_rows.h"
#include "game/places/place_self.h"
#include "game/places/place_studies.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/world/cmd_kinds.h"
#include "tests/support/test_game.h"

namespace {
constexpr const char* kSect =
    R"({"type":1,"people":500,"soldier":70,"support":400,"skill":"1005","level":"4"})";
}

TEST(PlaceSystem, FoundedPlacesBeginEmptyAndKeepTheirIds) {
  TestGame game;
  game.AddPlace(kSect);
  Place& first = AllPlaces().Found(game.AddRole(), "Reedholm", 4, 7);
  Place& second = AllPlaces().Found(game.AddRole(), "Saltern", 5, 7);
  // Founded places count down from 499. The number of a removed one isn't given out again, not
  // even after a reload: with 499 gone and 498 in use, the next is 497.
  EXPECT_EQ(first.tid, "499");
  EXPECT_EQ(second.tid, "498");
  EXPECT_EQ(first.ConfigName(), "Reedholm");
  EXPECT_EQ(first.Row()->Int("x"), 4);
  EXPECT_EQ(first.people->Count(), 1);
  EXPECT_TRUE(first.Levels().empty());
  EXPECT_TRUE(first.members->FindLeader());
  // The place from the table comes first, then the founded ones in the order of their founding.
  EXPECT_EQ(AllPlaces().PlaceIds(), (Ids{"1", "499", "498"}));

  Role& guest = game.AddRole();
  first.members->Join(guest);
  first.members->Leave(guest);
  EXPECT_TRUE(first.members->FindLeader());  // no force rules there: it stays the founder's

  AllPlaces().Remove(first);
  AllPlaces().Remove(Place::Get("1"));
  game.Reload();
  EXPECT_EQ(Place::Find("499"), nullptr);
  EXPECT_EQ(Place::Find("1"), nullptr);  // though the table has it
  EXPECT_EQ(Place::Get("498").ConfigName(), "Saltern");
  EXPECT_EQ(AllPlaces().Found(game.AddRole(), "Ashford", 1, 1).tid, "497");
}

// The means are checked twice, before the question for a name and again when the answer comes,
// because the founder may have spent his money in between.
TEST(PlaceSystem, AFounderNeedsTheMeansUntilHeHasNamedThePlace) {
  TestGame game;
  game.AddPlace(kSect);
  Role& founder = game.AddRole();
  Screen::TextQuestion asked;
  // The hook holds a reference to a local variable, so it has to be cleared before the test ends.
  Screen::hooks.askText = [&](const Screen::TextQuestion& question) { asked = question; };

  AllPlaces().TryFound(founder, 1, 2);
  EXPECT_FALSE(asked.onText);
  // Money alone isn't enough: without fame he still isn't asked.
  founder.money->SetCount(300000);
  AllPlaces().TryFound(founder, 1, 2);
  EXPECT_FALSE(asked.onText);
  founder.traits->SetFame(100000);
  AllPlaces().TryFound(founder, 1, 2);
  ASSERT_TRUE(asked.onText);
  founder.money->SetCount(10);
  asked.onText("Reeds");
  // He could pay when he was asked but can't now, so the answer founds nothing and takes nothing.
  EXPECT_EQ(founder.money->Count(), 10);
  founder.money->SetCount(300001);
  asked.onText("Reeds");
  // Founding costs 300000, which leaves 1 of 300001.
  EXPECT_EQ(founder.money->Count(), 1);
  EXPECT_EQ(Place::Of(founder)->ConfigName(), "Reeds");
  Screen::hooks = {};
}

TEST(PlaceSystem, APlaceComesBackAsItWas) {
  TestGame game;
  Place* place = &game.AddPlace(kSect);
  Role &member = game.AddRole(), &prisoner = game.AddRole();
  place->members->Join(member);
  place->members->Find(member)->SetContri(12);
  place->prison->Add(prisoner);
  // The values set here differ from those in the row, so a load that merely read the table again
  // would be noticed.
  place->land->SetSupport(410);
  place->studies->SetProgress("1005", 2.5f);
  place->self->AddMoney(99);
  place->commands->SetUsed(PlaceCmdType::Farm);

  game.Reload();

  place = Place::FindMade("1");
  ASSERT_TRUE(place);
  EXPECT_EQ(place->people->Count(), 500);
  EXPECT_EQ(place->people->Soldier(), 70);  // as in its row
  EXPECT_EQ(place->land->Support(), 410);
  EXPECT_EQ(place->members->FindLeader()->Contri(), 12);
  EXPECT_EQ(&place->members->FindLeader()->GetPlace(), place);
  // Test roles are numbered from 100001 in the order they are added, so this is the second one,
  // the prisoner.
  EXPECT_EQ(place->prison->RoleIds(), Ids{"100002"});
  // 2.5 has an exact binary form, so the comparison needs no tolerance.
  EXPECT_EQ(place->studies->Progress("1005"), 2.5f);
  EXPECT_EQ(place->self->GetRole().money->Count(), 99);
  EXPECT_EQ(place->self->GetRole().things->All(ThingKind::Skill).size(), 1u);
  EXPECT_EQ(Place::OfSelf(place->self->GetRole()), place);
  EXPECT_TRUE(place->commands->IsUsed(PlaceCmdType::Farm));
}

TEST(PlaceSystem, AnswersForPlacesThatNobodyHasSeen) {
  TestGame game;
  // One entry in the list of members has a number after the id and the other has none; both must
  // yield the bare id.
  game.AddRow("place", "7", R"({"type":1,"people":500,"support":3,"mem":"100501-300;100502"})");
  const PlaceRows& rows = *AllPlaces().rows;
  EXPECT_EQ(rows.People("7"), 500);
  EXPECT_EQ(rows.Support("7"), 3);
  EXPECT_EQ(rows.RoleIds("7"), (Ids{"100501", "100502"}));
  EXPECT_TRUE(rows.HasRole("7", "100502"));
  // Asking the rows must not have created the place.
  EXPECT_EQ(Place::FindMade("7"), nullptr);
  EXPECT_EQ(rows.People(""), 0);
  EXPECT_EQ(Place::Find("8"), nullptr);
}

TEST(PlaceSystem, ARoundLetsAPlaceBeGivenItsOrdersAnew) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1})");
  place.commands->SetUsed(PlaceCmdType::Farm);
  place.UpdateRound();
  EXPECT_FALSE(place.commands->IsUsed(PlaceCmdType::Farm));
}

TEST(PlaceSystem, SomeOfThePeopleBeginToServeEachRound) {
  TestGame game;
  game.AddRow("global", "314", R"({"value":0.3})");
  Place& place = game.AddPlace(R"({"type":1,"people":1000,"support":100,"server":100})");
  game.AddForce(game.AddRole(), R"({"place":"1"})");

  place.UpdateRound();

  // 0.3 of 1000 people is 300. They move from the people to those who serve: 100 + 300 = 400 and
  // 1000 - 300 = 700.
  EXPECT_EQ(place.people->Server(), 400);  // three tenths of all people come
  EXPECT_EQ(place.people->Count(), 700);
}

TEST(PlaceSystem, TheWorldGrowsUpToWhatItHolds) {
  TestGame game;
  // The world may hold 1010 people and starts with 1000, so growth has to stop exactly at the
  // limit within the three rounds.
  game.AddRow("global", "330", R"({"value":1010})");
  Place& place = game.AddPlace(R"({"type":1,"people":1000,"support":100})");
  game.AddForce(game.AddRole(), R"({"place":"1"})");
  for (int round = 0; round < 3; ++round) game.PlayRound();
  EXPECT_EQ(place.people->Size(), 1010);
}
