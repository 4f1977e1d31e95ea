#include "game/core/game_small.h"

#include <gtest/gtest.h>

#include "tests/support/test_game.h"

TEST(GameSmall, ALifeBeginsWithARound) {
  TestGame game;
  EXPECT_EQ(game->Round(), 0);
}
