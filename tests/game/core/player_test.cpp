/*
 * Checks which orders the player may give in a place: the post he holds there decides whether he
 * commands it or heads it as well, while leading the force that holds a place gives him both
 * rights.
 */
#include "game/core/player.h"

#include <gtest/gtest.h>

#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_positions.h"
#include "game/world/force_places.h"
#include "tests/support/test_game.h"

TEST(Player, MayDoInAPlaceWhatHisPostAllows) {
  TestGame game;
  Place &home = game.AddPlace(R"({"type":1})"), &other = game.AddPlace(R"({"type":1})");
  Role& lord = game.AddRole();
  Force& force = game.AddForce(lord, R"({"place":"1;2"})");
  home.members->Join({&lord, &game.Player()});
  const auto may = [](const Place& place) {
    return std::pair(Player::Commands(place), Player::Heads(place));
  };

  for (const auto& [post, commands, heads] : {std::tuple(PlacePositions::kWorker, false, false),
                                              {PlacePositions::kOfficer, true, false},
                                              {PlacePositions::kLeader, true, true}}) {
    home.members->Find(game.Player())->SetPositionKey(post);
    EXPECT_EQ(may(home), std::pair(commands, heads)) << post;
    EXPECT_EQ(may(other), std::pair(false, false)) << post;
  }
  // The player has no post in other, so both rights come from leading its force and go when the
  // force leaves.
  force.SetLeader(game.Player());
  EXPECT_EQ(may(other), std::pair(true, true));

  force.places->Leave(other);
  EXPECT_EQ(may(other), std::pair(false, false));
}
