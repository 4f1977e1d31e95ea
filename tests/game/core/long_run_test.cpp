// Many rounds on the shipped tables, without an error in the log.
#include <gtest/gtest.h>

#include <algorithm>

#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "tests/support/shipped_game.h"

namespace {

constexpr int kRounds = 25;

// Where two saves part, for a report of a readable length.
std::string Difference(const std::string& save, const std::string& other) {
  if (save == other) return {};
  const auto at = std::ranges::mismatch(save, other).in1 - save.begin();
  const size_t start = static_cast<size_t>(std::max<ptrdiff_t>(at - 200, 0));
  return save.substr(start, 300) + "\n" + other.substr(start, 300);
}

TEST(LongRun, TheWorldLivesWithoutThePlayer) {
  ShippedGame game;
  for (int i = 0; i < kRounds && game.errors.empty(); ++i) game.PlayRound();
  EXPECT_EQ(game.errors, std::vector<std::string>());
  EXPECT_EQ(game->Round(), kRounds);
  EXPECT_GT(AllRoles().rows->Humans().size(), 250u);
}

TEST(LongRun, ALoadChangesNothing) {
  ShippedGame game;
  for (int i = 0; i < 10; ++i) game.PlayRound();
  const std::string saved = game->Save(0, false);
  game.PlayRound();
  const std::string next = game->Save(0, false);
  GameSmall::SetRecord("rec_loading", saved);
  game->RestartGame();
  EXPECT_TRUE(game->Loaded());
  EXPECT_EQ(Difference(game->Save(0, false), saved), "");
  game.PlayRound();
  EXPECT_EQ(Difference(game->Save(0, false), next), "");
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
