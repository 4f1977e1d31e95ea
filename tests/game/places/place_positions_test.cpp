/*
 * Tests the ranks of a place: what they are called, how many people they lead, what power they ask
 * for and who may take them. Keys run from 100 for the lowest through the officers from 200
 * upwards to 300 for the leader, and SetMax decides how many officers lie between. Most tests
 * therefore fix the number of positions first, then seat members by key and ask the positions
 * about them.
 */
#include "game/places/place_positions.h"

#include <gtest/gtest.h>

#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/roles/role_traits.h"
#include "tests/support/test_game.h"

namespace {

constexpr const char* kSect = R"({"type":1,"type_ref":-1,"people":1000,"leader_rela":1})";

// Somebody of that power at a position.
PlaceMember& Add(TestGame& game, Place& place, int32_t key, int32_t atk) {
  Role& role = game.AddRole(R"({"hit":0})");
  role.SetAttr("atk", atk);
  PlaceMember& member = place.members->Add(role, PlaceMemberType::Worker);
  member.SetPositionKey(key);
  return member;
}

}  // namespace

TEST(PlacePositions, NamesComeFromThePlayerElseTheSetElseTheRank) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"type_ref":0})");
  // Titles run from the lowest rank to the highest, so the first belongs to 100 and the last to
  // 300.
  const std::vector<std::string> titles = PlacePositions::TitlesOf(0);
  ASSERT_GE(titles.size(), 3u);
  EXPECT_EQ(place.positions->Max(), static_cast<int32_t>(titles.size()));
  EXPECT_EQ(place.positions->Name(100), titles.front());
  EXPECT_EQ(place.positions->Name(200), titles[1]);
  EXPECT_EQ(place.positions->Name(300), titles.back());
  EXPECT_EQ(place.positions->Names().size(), titles.size());

  place.positions->SetTitleSet(-1);
  // Without a set the name is built from the rank and the step within it: 201 is one above 200.
  EXPECT_EQ(place.positions->Name(201), PlacePositions::DefaultName(200) + "+1");
  place.positions->SetNames({{100, "Hand"}, {300, "Head"}});
  EXPECT_EQ(place.positions->Name(100), "Hand");
}

TEST(PlacePositions, WhoseRankIsNoMoreHasTheHighestThatIsLeft) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  place.positions->SetMax(5);
  const PlaceMember &hand = Add(game, place, 100, 1), &aide = Add(game, place, 200, 1);
  const PlaceMember &elder = Add(game, place, 202, 1), &head = Add(game, place, 300, 1);
  // Five positions are 100, 200, 201, 202 and 300; with four, 202 is gone. Its holder moves down
  // to 201 and the others stay where they are.
  place.positions->SetMax(4);
  EXPECT_EQ(elder.PositionKey(), 201);
  EXPECT_EQ(aide.PositionKey(), 200);
  EXPECT_EQ(hand.PositionKey(), 100);
  EXPECT_EQ(head.PositionKey(), 300);
}

TEST(PlacePositions, OfficersShareTwoFifthsOfThePeople) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  place.positions->SetMax(5);
  const auto share = [&](int32_t key) { return place.positions->Share(key); };
  // The lowest of three officers gets one part in seven of the 0.4. Out of 1000 people that is
  // about 57, and the three together lead 400.
  EXPECT_FLOAT_EQ(share(200), 0.4f / 7);
  EXPECT_FLOAT_EQ(share(200) + share(201) + share(202), 0.4f);
  EXPECT_EQ(share(100), 0);
  EXPECT_EQ(share(300), 1);
}

TEST(PlacePositions, WhoIsWeakLeadsFewerPeopleUnlessHeLeadsThePlace) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  place.positions->SetMax(5);
  place.self->GetRole().SetAttr("atk", 1000);
  const int32_t each = place.self->GetRole().Power();
  // Strength is given in multiples of the place's own role, so the same post is compared for a
  // weak and a strong holder. The leader gets all 1000 people even when he is weak.
  EXPECT_LT(place.positions->People(202, 10 * each), place.positions->People(202, 1000 * each));
  EXPECT_EQ(place.positions->People(300, 10 * each), 1000);
}

TEST(PlacePositions, ALeaderCommandsThePeopleAndWhoeverStandsBelowHim) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  place.positions->SetMax(5);
  place.self->GetRole().SetAttr("atk", 1000);
  const PlaceMember &worker = Add(game, place, 100, 1000), &aide = Add(game, place, 200, 2000);
  // The power of the place's role counts once for each of the 1000 people, and worker and aide are
  // added. The 64-bit literal makes the product a 64-bit one, too.
  EXPECT_EQ(place.positions->Terms(300).strength,
            int64_t{1000} * place.self->GetRole().Power() + worker.Power() + aide.Power());
}

TEST(PlacePositions, APositionAsksForWhatItsNeighboursHave) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  place.positions->SetMax(5);
  EXPECT_EQ(place.positions->Power(201), 0);  // nobody is there yet
  const PlaceMember& worker = Add(game, place, 100, 1000);
  const PlaceMember& leader = Add(game, place, 300, 11000);
  const int32_t low = worker.GetRole().Power(), high = leader.GetRole().Power();
  // Position 201 is two steps above 100, so powers of 1000 and 11000 would give 5000. Once
  // somebody holds it, his own power counts instead.
  EXPECT_EQ(place.positions->Power(201), low + 2 * (high - low) / 5);  // the second step of five
  const PlaceMember& officer = Add(game, place, 201, 500);
  EXPECT_EQ(place.positions->Power(201), officer.GetRole().Power());
}

TEST(PlacePositions, NoneAsksForMoreThanTheOneAboveIt) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  place.positions->SetMax(5);
  Add(game, place, 100, 60000);
  Add(game, place, 201, 90000);  // the cook
  const PlaceMember& host = Add(game, place, 300, 2000);
  int32_t before = 0;
  // The keys are walked in rank order. As the power may not fall on the way and ends at the
  // host's, the stronger worker and cook can't push their posts above him.
  for (const int32_t key : {100, 200, 201, 202, 300}) {
    EXPECT_GE(place.positions->Power(key), before) << key;
    before = place.positions->Power(key);
  }
  EXPECT_EQ(before, host.GetRole().Power());
}

TEST(PlacePositions, ANewLeaderPutsTheOldOneBelowHim) {
  TestGame game;
  Place& place = game.AddPlace(kSect);
  place.positions->SetMax(5);
  PlaceMember& old = Add(game, place, 300, 100000);
  PlaceMember& member = Add(game, place, 200, 500000);

  EXPECT_EQ(place.positions->Check(member, 200), AppointCheck::PosLower);
  EXPECT_EQ(place.positions->Check(member, 300), AppointCheck::Condition);
  // Fame meets the condition, and only then does the check get as far as LeaderRela.
  member.GetRole().traits->SetFame(1000);
  EXPECT_EQ(place.positions->Check(member, 300), AppointCheck::LeaderRela);
  EXPECT_FALSE(place.positions->Appoint(member, 300, true));
  EXPECT_TRUE(old.IsLeader());

  // Read before the appointment, while the old leader still holds the chair.
  const int32_t price = place.positions->Terms(300).fame;
  ASSERT_GT(price, 0);
  // With true as the last argument the refusal stood; with false he is appointed in spite of it,
  // but still pays the fame. The old leader drops to 202, the highest position below.
  EXPECT_TRUE(place.positions->Appoint(member, 300, false));
  EXPECT_EQ(member.GetRole().traits->Fame(), 1000 - price);
  EXPECT_TRUE(member.IsLeader());
  EXPECT_EQ(old.PositionKey(), 202);
}

TEST(PlacePositions, TheStockIsOpenToWhoDeservesIt) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"item":"3001-5-200-50;3002-1"})");
  PlaceMember& member = Add(game, place, 100, 0);
  const PlaceRequirement listed = place.self->ThingRequirement("3001");
  member.SetContri(60);
  // Position 200 and 50 merits are required. At 100 with 60 only the position falls short, at 200
  // with 40 only the merits.
  EXPECT_EQ(listed.Refusal(member), 3669);  // his position
  member.SetPositionKey(200);
  EXPECT_EQ(listed.Refusal(member), 0);
  member.SetContri(40);
  EXPECT_EQ(listed.Refusal(member), 3670);  // his merits
  // This entry names no terms, so the lowest position is enough.
  EXPECT_EQ(place.self->ThingRequirement("3002").minPosition, 100);
}
