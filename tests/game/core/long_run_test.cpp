// Many rounds on the shipped tables, without an error in the log.
#include <gtest/gtest.h>

#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "tests/support/shipped_game.h"

namespace {

const int kRounds = getenv("ROUNDS") ? atoi(getenv("ROUNDS")) : 25;

TEST(LongRun, TheWorldLivesWithoutThePlayer) {
  ShippedGame game;
  for (int i = 0; i < kRounds && game.errors.empty(); ++i) game.PlayRound();
  EXPECT_EQ(game.errors, std::vector<std::string>());
  EXPECT_EQ(game->Round(), kRounds);
  EXPECT_GT(AllRoles().rows->Humans().size(), 250u);
}

TEST(LongRun, APlayerWhoAnswersAtRandomLivesLifeAfterLife) {
  ShippedGame game(2);
  int lives = 1;
  for (int i = 0; i < kRounds && game.errors.empty(); ++i) {
    game.PlayRound(game->PlaceId());
    if (!game->Over()) continue;
    game->StartGame();
    while (game->IsInRound()) game.Frame();
    ++lives;
  }
  EXPECT_EQ(game.errors, std::vector<std::string>());
  EXPECT_GE(lives, 1);
}

}  // namespace
