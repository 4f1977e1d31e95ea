/*
 * Checks that whole blocks of 11111 tickets pay fixed prizes.
 */
#include "game/deeds/lottery.h"

#include <gtest/gtest.h>

#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "tests/support/test_game.h"

// One ticket of a block wins 10000 coin, one 1000 and one 100.
TEST(Lottery, WhoeverHoldsAWholeBlockWinsEachPrizeOnce) {
  TestGame game;
  Role& player = game.Player();
  player.money->SetCount(0);
  // Three blocks and one ticket: 3 * 11100 = 33300 coin, and the odd ticket stays.
  player.things->Add("3203", 3 * 11111 + 1);

  Lottery::HandIn("3203", 3 * 11111);
  EXPECT_EQ(player.money->Count(), 3 * 11100);
  EXPECT_EQ(player.things->Count("3203"), 1);

  for (int i = 0; i < 50; ++i) EXPECT_LE(Lottery::Draw("3203", 11110), 11100);
}
