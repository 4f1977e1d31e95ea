/*
 * Checks how travellers find their way and walk it. A game is built from a list of roads such as
 * 1-2:30, which joins places 1 and 2 by a road of length 30. The tests then ask World() for
 * neighbours, distances and paths, or start a role with Move and watch its mover as rounds go by.
 */
#include "game/world/world_system.h"

#include <gtest/gtest.h>

#include "framework/core/app_util.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_team.h"
#include "game/world/mover.h"
#include "tests/support/roads.h"
#include "tests/support/test_game.h"

TEST(WorldSystem, KnowsWhichPlacesAreNeighbours) {
  TestGame game(Roads("1-2:30 2-3:40 3-2:50"));
  EXPECT_EQ(World().NeighbourIds("2"), (Ids{"1", "3", "3"}));  // two roads, in their order
  EXPECT_EQ(World().Distance("3", "2"), 50);                   // the last length given for both
  EXPECT_EQ(World().Distance("2", "2"), 0);
  // Distance knows direct roads alone. 1 and 3 are unreachable for it, although FindPath gets
  // there by way of 2.
  EXPECT_EQ(World().Distance("1", "3"), WorldSystem::kUnreachable);
  EXPECT_EQ(World().FindPath("1", "3"), (Ids{"1", "2", "3"}));
  EXPECT_TRUE(World().FindPath("1", "9").empty());
}

TEST(WorldSystem, ARoadThatIsListedTwiceIsNoShortCut) {
  TestGame game(Roads("1-3:100 3-1:100 1-2:10 2-3:10"));
  // The way over 2 costs 10 + 10 = 20, against 100 for the direct road.
  EXPECT_EQ(World().FindPath("1", "3"), (Ids{"1", "2", "3"}));
}

TEST(WorldSystem, WhoStandsAtHisTargetIsNotForgottenBeforeHeArrives) {
  TestGame game(Roads("1-2:10"));
  game.AddPlace();
  Role& role = game.AddRole(R"({"home":1,"speed":0})");
  World().Move(role, Place::Get("1"));
  game.PlayRound();
  EXPECT_TRUE(World().FindMover(role));  // nobody has heard of his arrival
}

TEST(WorldSystem, ARoundHasNoMoreTimeForWhoArrives) {
  TestGame game(Roads("1-2:100 2-3:100 3-4:100"));
  for (int i = 0; i < 4; ++i) game.AddPlace();
  Role& role = game.AddRole(R"({"speed":100,"hp":1000,"home":1})");
  Role& follower = game.AddRole(R"({"home":1})");
  role.team->Add(follower);
  World().Move(role, Place::Get("4"));
  role.mind->SetRatio(1);  // each round draws anew how far it takes him
  // The first road uses up the whole step of 100. The follower gets no speed here and still comes
  // along, since he is in the leader's team.
  World().FindMover(role)->Step();
  for (const Role* traveller : {&role, &follower}) EXPECT_EQ(traveller->location->PosId(), "2");
}

TEST(WorldSystem, TravellersGoAsFarAsTheirMindTakesThem) {
  TestGame game(Roads("1-2:10 2-3:10 3-4:1000"));
  for (int i = 0; i < 4; ++i) game.AddPlace();
  Role& role = game.AddRole(R"({"speed":100,"hp":1000,"home":1})");
  std::string stops;
  const EventCallback hear([&stops](const Args& args) { stops += args[1].AsText(); });
  AppUtil::OnEvent("eMoveToPlace", hear);

  World().Move(role, Place::Get("4"));
  // Both short roads fit into one round, so he passes 2 without an event and ends up on the long
  // road, with 3 as his last place.
  game.PlayRound();
  EXPECT_EQ(role.location->PosId(), "3");
  EXPECT_EQ(stops, "3");  // told once, where he stops
  const Mover& mover = *World().FindMover(role);
  const float progress = mover.Progress();
  EXPECT_GT(progress, 0);
  EXPECT_LT(progress, 0.3f);  // of the long road
  const int32_t expected = mover.RoundsLeft();
  EXPECT_EQ(World().RoundsFor(role, "3", "4", 999), 1);  // nearly there

  // After the reload the role is looked up by this copy of its id; role and mover belong to the
  // game before it.
  const std::string id = role.tid;
  game.Reload();
  Role& same = Role::Get(id);
  EXPECT_EQ(World().FindMover(same)->Progress(), progress);
  int rounds = 0;
  // The limit of 25 ends the loop if he never arrives. The estimate may be off by two rounds, as
  // each round draws its own ratio.
  for (; rounds < 25 && World().FindMover(same); ++rounds) game.PlayRound();
  EXPECT_NEAR(rounds, expected, 2);
  EXPECT_EQ(same.location->PosId(), "4");
  EXPECT_FALSE(World().FindMover(same));
  // The callback writes into the local stops, so it must be taken off before this test returns.
  AppUtil::OffEvent("eMoveToPlace", hear);
}

TEST(WorldSystem, ThePlayerGoesOnlyWhereARoadLeads) {
  TestGame game(Roads("1-2:10 2-3:10"));
  for (int i = 0; i < 3; ++i) game.AddPlace();
  game->SetPlaceId("1");
  Ids trips;
  Screen::hooks.show = [&trips](const std::string&, const Args& args) {
    trips.emplace_back(args[0].AsText());
  };
  // The player counts as standing at 1 throughout. No road leads from there to 3, which yields a
  // tip instead of a trip.
  for (const char* id : {"1", "2", "3"}) World().GoToPlace(Place::Get(id));
  EXPECT_EQ(trips, (Ids{"1", "2"}));
  EXPECT_EQ(game.tips.size(), 1u);
}
