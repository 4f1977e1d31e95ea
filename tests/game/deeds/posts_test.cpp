/*
 * Checks how people get, keep and lose offices in a force and positions in a place. An office
 * raises its holder's loyalty for as long as he has it. A position is asked for through
 * Posts::Ask, which grants it, refuses it with the figures in the log, or, for a leader's chair
 * that is taken, puts the question of a fight first. PlayRound gives the right to ask again.
 */
#include "game/deeds/posts.h"

#include <gtest/gtest.h>

#include "game/battle/battle_system.h"
#include "game/core/game_text.h"
#include "game/log/event_log.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_positions.h"
#include "game/relations/loyalty.h"
#include "game/roles/role_body.h"
#include "game/roles/role_traits.h"
#include "game/world/force_positions.h"
#include "tests/support/test_game.h"

namespace {

TEST(Posts, AnOfficeBindsItsHolderUntilItIsTaken) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1})");
  Role &lord = game.AddRole(), &role = game.AddRole(), &other = game.AddRole();
  game.AddForce(lord, R"({"place":"1"})");
  place.members->Join({&lord, &role, &other});
  const int32_t loyalty = Loyalty::Of(role);

  Posts::GiveOffice(role, 11);
  EXPECT_EQ(ForcePositions::Of(role), 11);
  // The 5 points belong to the office, not to the man: they go when it is taken from him, whether
  // by kNone or by a successor.
  EXPECT_EQ(Loyalty::Of(role), loyalty + 5);

  Posts::GiveOffice(role, ForcePositions::kNone);
  EXPECT_EQ(ForcePositions::Of(role), ForcePositions::kNone);
  EXPECT_EQ(Loyalty::Of(role), loyalty);

  Posts::GiveOffice(role, 11);
  Posts::GiveOffice(other, 11);  // which he loses by that
  EXPECT_EQ(ForcePositions::Of(role), ForcePositions::kNone);
  EXPECT_EQ(Loyalty::Of(role), loyalty);
}

// Strong, and well known.
PlaceMember& AddHero(TestGame& game, Place& place, int32_t power) {
  // The given power goes into his hp, so heroes made here differ in nothing else.
  Role& role = game.AddRole(R"({"atk":500,"hit":1000})");
  role.body->SetHpMax(power);
  role.traits->SetFame(100'000);
  return place.members->Add(role, PlaceMemberType::Worker);
}

TEST(Posts, OneAsksOnceARoundForAnotherPosition) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1})");
  place.positions->SetMax(4);
  PlaceMember& member = AddHero(game, place, 5'000'000);

  // Asking for what he already has must not use up the round's request, or the next line would be
  // refused.
  Posts::Ask(member, PlacePositions::kWorker);  // he has it
  Posts::Ask(member, PlacePositions::kOfficer);
  EXPECT_EQ(member.PositionKey(), PlacePositions::kOfficer);
  // The second real request of the round, so he stays where he is until PlayRound.
  Posts::Ask(member, PlacePositions::kOfficer + 1);
  EXPECT_EQ(member.PositionKey(), PlacePositions::kOfficer);

  game.PlayRound();
  Posts::Ask(member, PlacePositions::kOfficer + 1);
  EXPECT_EQ(member.PositionKey(), PlacePositions::kOfficer + 1);
}

TEST(Posts, ARefusalTellsHowLittleWasMissing) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1})");
  place.positions->SetMax(3);
  // The two lie 1000 apart, so figures rounded too coarsely would look equal in the refusal.
  PlaceMember &officer = AddHero(game, place, 5'000'000), &other = AddHero(game, place, 4'999'000);
  officer.SetPositionKey(PlacePositions::kOfficer);
  Posts::Ask(other, PlacePositions::kOfficer);
  EXPECT_EQ(other.PositionKey(), PlacePositions::kWorker);

  game.Frames(2);
  const std::string told = EventLog::Instance()->Text();
  for (const PlaceMember* member : {&officer, &other}) {
    const std::string power = GameText::BigNumber(member->GetRole().Power(), 3);
    EXPECT_NE(told.find(power), told.npos) << power << " in " << told;
  }
}

TEST(Posts, TheChairOfTheLeaderIsFoughtForUnlessItIsEmpty) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1})");
  place.positions->SetMax(3);
  PlaceMember& member = AddHero(game, place, 1000);

  // Nobody sits there, so he gets the chair at once, without a question or a fight.
  Posts::Ask(member, PlacePositions::kLeader);
  EXPECT_TRUE(member.IsLeader());
  EXPECT_TRUE(game.questions.empty());

  PlaceMember& other = AddHero(game, place, 100'000);
  Posts::Ask(other, PlacePositions::kLeader);
  ASSERT_EQ(game.questions.size(), 1u);
  EXPECT_NE(game.questions[0].text.find(member.GetRole().ConfigName()), std::string::npos);
  // The question alone changes nothing; the chair passes once it is answered and the battle is
  // closed.
  EXPECT_TRUE(member.IsLeader());
  game.Answer();
  Battles().Close();
  EXPECT_TRUE(other.IsLeader());
  EXPECT_FALSE(member.IsLeader());
}

TEST(Posts, WhoThinksBetterOfAFightHasNotAsked) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1})");
  place.positions->SetMax(3);
  PlaceMember& member = AddHero(game, place, 1000);
  Posts::Ask(member, PlacePositions::kLeader);
  PlaceMember& other = AddHero(game, place, 100'000);
  Posts::Ask(other, PlacePositions::kLeader);
  ASSERT_EQ(game.questions.size(), 1u);
  // Turning the fight down leaves him his request, so he can be asked once more in the same round.
  game.Answer(1);
  Posts::Ask(other, PlacePositions::kLeader);
  EXPECT_EQ(game.questions.size(), 1u);
}

}  // namespace
