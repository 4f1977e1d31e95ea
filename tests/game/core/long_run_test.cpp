// Many rounds on the shipped tables, without an error in the log. For a longer run:
//   ROUNDS=1000 SEED=7 build/quick/unit_tests --gtest_filter=LongRun.*
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/world/world_system.h"
#include "tests/support/careful_player.h"
#include "tests/support/restless_player.h"
#include "tests/support/shipped_game.h"

namespace {

constexpr int kDeeds = 12;  // of a restless player between two rounds

int Rounds() { return Setting("ROUNDS", 25); }
uint32_t Seed() { return static_cast<uint32_t>(Setting("SEED", 2)); }

// Where two saves part, for a report of a readable length.
std::string Difference(const std::string& save, const std::string& other) {
  if (save == other) return {};
  const auto at = std::ranges::mismatch(save, other).in1 - save.begin();
  const size_t start = static_cast<size_t>(std::max<ptrdiff_t>(at - 200, 0));
  return save.substr(start, 300) + "\n" + other.substr(start, 300);
}

// Another program loads the save: the world that it makes.
std::string Load(ShippedGame& game, const std::string& saved) {
  GameSmall::SetRecord("rec_loading", saved);
  game->RestartGame();
  EXPECT_TRUE(game->Loaded());
  return game->Save(0, false);
}

// True when he had died.
bool BeginAnew(ShippedGame& game) {
  while (game->Ending()) game.Frame();
  if (!game->Over()) return false;
  game->StartGame();
  while (game->IsInRound()) game.Frame();
  return true;
}

TEST(LongRun, TheWorldLivesWithoutThePlayer) {
  ShippedGame game(Seed());
  for (int i = 0; i < Rounds() && game.errors.empty(); ++i) game.PlayRound();
  EXPECT_EQ(game.errors, std::vector<std::string>());
  EXPECT_EQ(game->Round(), Rounds());
  EXPECT_GT(AllRoles().rows->Humans().size(), 250u);
}

// He wanders about with care, answers at random, and begins anew when he has died.
TEST(LongRun, APlayerLivesLifeAfterLife) {
  ShippedGame game(Seed());
  int lives = 1, longest = 0;
  for (int i = 0; i < Rounds() && game.errors.empty(); ++i) {
    Ids places = World().NeighbourIds(game->PlaceId());
    places.push_back(game->PlaceId());
    CarefulPlayer::Act();
    if (!game->Ending()) game.PlayRound(places[i % places.size()]);
    game.Frame();
    longest = std::max(longest, game->Round());
    lives += BeginAnew(game);
  }
  EXPECT_EQ(game.errors, std::vector<std::string>());
  RecordProperty("lives", lives);
  RecordProperty("longest", longest);
  std::printf("%d lives, the longest of %d rounds, %d answers\n", lives, longest, game.answers);
}

TEST(LongRun, WhoTriesEverythingBreaksNothing) {
  ShippedGame game(Seed());
  for (int i = 0; i < Rounds() && game.errors.empty(); ++i) {
    if (game->Round() < 2) Player::Get().growth->SetLevel(30);  // or he dies at the first wall
    CarefulPlayer::Act();
    for (int k = 0; k < kDeeds && !game->Ending() && !game->Over(); ++k) {
      RestlessPlayer::Act();
      game.Frame();
    }
    if (!game->Ending() && !game->Over()) game.PlayRound(game->PlaceId());
    game.Frame();
    BeginAnew(game);
  }
  EXPECT_EQ(game.errors, std::vector<std::string>());
}

// Achievements outlive a game, so that a round lived twice counts twice. How long somebody has
// played depends on the machine too, and news are worded in another way each time.
std::string WhatComesOut(std::string save) {
  for (const auto& [first, next] : {std::pair(R"("achieve":)", R"("task":)"),
                                    {R"("log":)", R"("inherit":)"},
                                    {R"("told":{"rounds":)", R"("thingUid":)"}}) {
    const size_t start = save.find(first);
    save.erase(start, save.find(next) - start);
  }
  return save;
}

// At any moment, and as often as one likes; the next round comes out the same.
TEST(LongRun, ALoadChangesNothing) {
  ShippedGame game(Seed());
  const auto play = [&game](uint32_t answers) {
    game.AnswerAnew(answers);
    game.PlayRound();
    return WhatComesOut(game->Save(0, false));
  };
  for (int i = 0; i < Rounds() && game.errors.empty(); i += 5) {
    for (int k = 0; k < 4; ++k) {
      for (int deed = 0; deed < kDeeds && !game->Ending(); ++deed) RestlessPlayer::Act();
      game.PlayRound();
    }
    if (BeginAnew(game)) continue;
    const std::string saved = game->Save(0, false), next = play(i);
    ASSERT_EQ(Difference(Load(game, saved), saved), "") << "round " << game->Round();
    ASSERT_EQ(Difference(play(i), next), "") << "round " << game->Round();

    game->NextRoundAsync("-1");
    for (int frame = 0; frame < i && game->IsInRound(); ++frame) game.Frame();
    if (BeginAnew(game)) continue;
    const std::string amid = game->Save(0, false);
    ASSERT_EQ(Difference(Load(game, amid), amid), "") << i << " frames into a round";
  }
  EXPECT_EQ(game.errors, std::vector<std::string>());
}

}  // namespace
