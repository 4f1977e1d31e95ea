/*
 * Checks the chances, refusals and amounts that Ratios works out for errands between forces,
 * without sending anybody. Tests start from TwoForces and change one trait, feeling or bond at a
 * time, then compare the new result with the old one or with a fixed number. A Chance carries both
 * a ratio and a refusal, where 0 means that nothing stands in the way and other numbers tell the
 * reason.
 */
#include "game/deeds/ratios.h"

#include <gtest/gtest.h>

#include <utility>

#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/relations/feelings.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/talent_thing.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "tests/support/test_game.h"

namespace {

// Two forces, each with a leader and one who serves him.
struct TwoForces {
  // Declared first because the initialisers below run in this order and ask it for roles and
  // forces.
  TestGame game;
  Role& lord = game.AddRole(R"({"politics":90,"wisdom":90,"force":90,"same":10})");
  Role& envoy = game.AddRole(R"({"politics":80,"wisdom":80,"force":80,"same":10})");
  Role& other = game.AddRole(R"({"politics":40,"wisdom":50,"cmd":50,"same":10})");
  Role& target = game.AddRole(R"({"politics":40,"wisdom":50,"same":10,"love":5})");
  Force& ours = game.AddForce(lord);
  Force& theirs = game.AddForce(other);
  TwoForces() {
    ours.members->Join(envoy);
    theirs.members->Join(target);
  }
  // Sets what the other lord feels for ours; the opposite direction is left alone.
  void SetFeel(int32_t feel) { Relations().Get(other, lord).SetFeel(feel); }
};

TEST(Ratios, AnInvitationIsRefusedByLordsPrisonersOfOthersAndTheLoyal) {
  TwoForces world;
  Place& jail = world.game.AddPlace();
  // A lord can't be invited by either way of asking, but the two give different reasons.
  EXPECT_EQ(Ratios::InviteRole(world.envoy, world.other).refusal, 5193);
  EXPECT_EQ(Ratios::InviteRoleSimple(world.envoy, world.other).refusal, 5476);

  EXPECT_EQ(Ratios::InviteRole(world.envoy, world.target).refusal, 0);
  RelationRecord& bond = Relations().Get(world.game.Player(), world.target);
  bond.AddKind(kLover);  // nobody wins over whom the player loves
  EXPECT_EQ(Ratios::InviteRole(world.envoy, world.target).refusal, 5192);
  // The bond must go first, as too much loyalty is refused with the same number and could not be
  // told from it.
  bond.RemoveKind(kLover);
  Loyalty::Add(world.target, 10);
  EXPECT_EQ(Ratios::InviteRole(world.envoy, world.target).refusal, 5192);
  // He is still as loyal as before, yet the reason changes: a prison that isn't ours comes before
  // loyalty.
  jail.prison->Add(world.target);
  EXPECT_EQ(Ratios::InviteRole(world.envoy, world.target).refusal, 5190);
}

TEST(Ratios, WhoIsWonOverIsLoyalAndNoFriendYet) {
  TestGame game;
  Role &player = game.Player(), &guest = game.AddRole();
  Force& force = game.AddForce(player);
  force.members->Join(guest, true);
  Ratios::InviteRoleOK(force, guest);
  // The loyalty starts at 60, while no relation to the new lord is made.
  EXPECT_EQ(Loyalty::Of(guest), 60);
  EXPECT_EQ(Relations().KindOf(player, guest), kNoRelation);
}

TEST(Ratios, TheLessHeLovesHisLordTheSoonerHeComes) {
  TwoForces world;
  Loyalty::Add(world.target, -45);
  const float cold = Ratios::InviteRole(world.envoy, world.target).ratio;
  Loyalty::Add(world.target, 20);
  // Twenty points more of loyalty cost 0.2, which is 0.01 a point.
  EXPECT_NEAR(Ratios::InviteRole(world.envoy, world.target).ratio, cold - 0.2f, 0.001f);
}

TEST(Ratios, AllThatSpeaksForAnInvitationCounts) {
  TwoForces world;
  Place& jail = world.game.AddPlace();
  // The jail has to be ours: a prisoner of ours is easier to win, while one held elsewhere is
  // refused.
  world.ours.places->Join(jail);
  float before = Ratios::InviteRole(world.envoy, world.target).ratio;
  const auto gain = [&] {
    const float now = Ratios::InviteRole(world.envoy, world.target).ratio;
    // Returns the change since the last call and stores the new ratio in the same step, so the
    // checks below measure one change each.
    return now - std::exchange(before, now);
  };
  world.envoy.traits->SetPolitics(90);
  EXPECT_GT(gain(), 0);
  world.ours.SetFame(world.ours.Fame() + 500);
  EXPECT_GT(gain(), 0);
  world.target.traits->SetSame(60);  // unlike his lord
  EXPECT_GT(gain(), 0);
  jail.prison->Add(world.target);
  EXPECT_GT(gain(), 0);
}

TEST(Ratios, ATalentWinsPeopleForThePlayer) {
  TwoForces world;
  Role& player = world.game.Player();
  world.game.AddForce(player);
  const float before = Ratios::InviteRole(player, world.target).ratio;
  // A talent of 200 adds 0.2, so a point is worth 0.001.
  player.things->FindOrAddTalent("8223")->SetValue(200);
  EXPECT_NEAR(Ratios::InviteRole(player, world.target).ratio, before + 0.2f, 0.001f);
}

TEST(Ratios, EnvoysAreHeardAsTheirLordsAreLiked) {
  TwoForces world;
  // The cases sit on the edges of the feeling bands. Help is refused until the feeling is good, a
  // prisoner's return only at bad2. From good upwards two factors multiply: 0.8 * 0.2 = 0.16, and
  // 0.8 * 0.9 = 0.72 at the top.
  const FeelBands& bands = RelationRecord::bands;
  const struct {
    int32_t feel;
    float returns;
    int32_t refusesReturn, refusesHelp;
  } cases[] = {
      {bands.bad2, 0, 5195, 5195},     {bands.bad, 0.8f, 0, 5195},     {0, 0.2f, 0, 5195},
      {bands.good, 0.8f * 0.2f, 0, 0}, {bands.max, 0.8f * 0.9f, 0, 0},
  };
  for (const auto& expected : cases) {
    world.SetFeel(expected.feel);
    const Ratios::Chance returns = Ratios::ReturnRole(world.envoy, world.theirs);
    EXPECT_NEAR(returns.ratio, expected.returns, 0.001f) << expected.feel;
    EXPECT_EQ(returns.refusal, expected.refusesReturn) << expected.feel;
    EXPECT_EQ(Ratios::ForceHelp(world.ours, world.theirs, world.envoy).refusal,
              expected.refusesHelp)
        << expected.feel;
  }
}

TEST(Ratios, NobodySpeaksForThePlayer) {
  TwoForces world;
  Force& players = world.game.AddForce(world.game.Player());
  for (Force* force : {&world.theirs, &players}) {
    Role& lord = *force->FindLeader();
    // Both lords get the same fame, politics and liking, so a ratio above 0 for one and not for
    // the other can come only from who he is.
    lord.traits->SetFame(0);
    lord.traits->SetPolitics(40);
    Relations().Get(lord, world.lord).SetFeel(RelationRecord::bands.max);
    world.ours.SetFame(1000);
    const bool decides = force == &world.theirs;
    EXPECT_EQ(Ratios::Surrender(world.envoy, *force).ratio > 0, decides);
    EXPECT_EQ(Ratios::ForceHelp(world.ours, *force, world.envoy).ratio > 0, decides);
  }
}

TEST(Ratios, AGoodCommanderKeepsRaidersOff) {
  TwoForces world;
  Place& place = world.game.AddPlace(R"({"type":1})");
  // The place has nobody in it yet; this is the chance to compare with.
  const float open = Ratios::Burn(world.envoy, place).ratio;
  place.members->Join(world.other);
  EXPECT_LT(Ratios::Burn(world.envoy, place).ratio, open);
}

TEST(Ratios, CleverPeopleAreHardToFool) {
  TwoForces world;
  // Wisdom 80 against 50 gives 0.3, the difference in hundredths.
  EXPECT_NEAR(Ratios::Skill(world.envoy, world.target, "wisdom"), 0.3f, 0.001f);
  EXPECT_NEAR(Ratios::Lie(world.envoy, world.target), 0.4f, 0.001f);
  EXPECT_NEAR(Ratios::WordsRatio(world.envoy, world.theirs), 0.55f, 0.001f);  // no adviser
  // The duller one gains nothing against the cleverer, and the amount stops at 0 instead of going
  // below it.
  EXPECT_EQ(Ratios::Alienate(world.target, world.envoy).amount, 0);
  EXPECT_GE(Ratios::Alienate(world.envoy, world.target).amount, 3);
}

}  // namespace
