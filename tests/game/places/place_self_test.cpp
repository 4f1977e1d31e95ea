#include "game/places/place_self.h"

#include <gtest/gtest.h>

#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "tests/support/test_game.h"

// A place keeps them as "id-count-position-contribution".
TEST(PlaceSelf, GivesOutOfItsStockForMeritAndPosition) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"item":"3101-5-100-10;3102-5-300-1;3103-7-100-0"})");
  PlaceMember& member = place.members->Add(game.AddRole(), PlaceMemberType::Worker);
  member.SetContri(25);
  const RoleThings& stock = *place.self->GetRole().things;
  const RoleThings& bag = *member.GetRole().things;

  const Ref<Thing> soup = stock.Find("3101");
  ASSERT_TRUE(soup);
  EXPECT_EQ(place.self->MostToTake(member, *soup), 2);
  EXPECT_FALSE(place.self->Take(member, *soup, 3));
  EXPECT_TRUE(place.self->Take(member, *soup, 2));
  EXPECT_EQ(member.Contri(), 5);
  EXPECT_EQ(stock.Count("3101"), 3);
  EXPECT_EQ(bag.Count("3101"), 2);

  EXPECT_EQ(place.self->MostToTake(member, *stock.Find("3102")), 0);  // for the leader
  EXPECT_EQ(place.self->MostToTake(member, *stock.Find("3103")), 7);  // free
}
