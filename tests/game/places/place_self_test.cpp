/*
 * Tests how a place gives things from its stock to people, and how it counts arms after a load.
 * The stock belongs to a role of the place's own, reached through self, so giving moves things
 * from that role to another.
 */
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
  // The 25 points he has earned pay for two pieces at 10 each and leave 5. Asking for three is
  // refused as a whole: the stock of 5 ends at 3 after the second call alone.
  EXPECT_EQ(place.self->MostToTake(member, *soup), 2);
  EXPECT_FALSE(place.self->Take(member, *soup, 3));
  EXPECT_TRUE(place.self->Take(member, *soup, 2));
  EXPECT_EQ(member.Contri(), 5);
  EXPECT_EQ(stock.Count("3101"), 3);
  EXPECT_EQ(bag.Count("3101"), 2);

  EXPECT_EQ(place.self->MostToTake(member, *stock.Find("3102")), 0);  // for the leader
  EXPECT_EQ(place.self->MostToTake(member, *stock.Find("3103")), 7);  // free
}

// Arms lie in one pile, and whoever takes some gets pieces of his own.
TEST(PlaceSelf, CountsItsArmsAlsoAfterALoad) {
  TestGame game;
  const Place& place = game.AddPlace(R"({"people":10,"equip":"2104-3"})");
  const std::string taker = game.AddRole().tid;
  ASSERT_EQ(place.self->GetRole().things->FindByKey("2104")->Count(), 3);

  // A reload makes the objects anew, so from here on everything is looked up by id.
  game.Reload();
  Role& store = *Role::FindMade(Place::Get("1").self->RoleId());
  store.things->Add("2104", 2);
  // 3 loaded and 2 added make one pile of 5, which becomes five separate things for the taker.
  EXPECT_EQ(store.things->FindByKey("2104")->Count(), 5);
  EXPECT_EQ(store.things->OfId("2104").size(), 1u);

  CountList all;
  all.Set("2104", 5);
  store.things->GiveTo(all, Role::Get(taker));
  EXPECT_EQ(store.things->Count("2104"), 0);
  EXPECT_EQ(Role::Get(taker).things->OfId("2104").size(), 5u);
}
