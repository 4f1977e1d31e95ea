/*
 * Checks that a patient is given his own soup before the player's, and that no carrier is named
 * when nobody has any.
 */
#include "game/deeds/healing.h"

#include <gtest/gtest.h>

#include "game/roles/role_body.h"
#include "game/roles/role_things.h"
#include "tests/support/test_game.h"

TEST(Healing, BuysNoSoupWhileThereIsSome) {
  TestGame game;
  Role &player = game.Player(), &companion = game.AddRole();
  const auto carrier = [&](Role& patient) {
    patient.body->SetHp(patient.body->HpMax() - 100);
    return Healing::MedicineFor(patient).carrierId;
  };
  EXPECT_EQ(carrier(companion), "");
  player.things->Add("3001", 2);
  EXPECT_EQ(carrier(companion), player.tid);
  companion.things->Add("3001", 1);
  EXPECT_EQ(carrier(companion), companion.tid);
  EXPECT_EQ(carrier(player), player.tid);

  player.body->SetHp(player.body->HpMax());
  // With his own bowl gone he must be healed from the player's two, of which one is left.
  companion.things->Remove("3001", 1);
  ASSERT_TRUE(Healing::Treat(companion, Healing::MedicineFor(companion)));
  EXPECT_EQ(companion.body->Hp(), companion.body->HpMax());
  EXPECT_EQ(player.things->Count("3001"), 1);
}
