#include "game/world/force_budget.h"

#include <gtest/gtest.h>

#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/relations/loyalty.h"
#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/world/force_positions.h"
#include "tests/support/test_game.h"

TEST(ForceBudget, WhoIsTooDearGoesWithoutAndTheOthersArePaid) {
  TestGame game;
  Place& seat = game.AddPlace();
  Role &leader = game.AddRole(), &officer = game.AddRole(), &plain = game.AddRole();
  Force& force = game.AddForce(leader, R"({"place":"1"})");
  seat.members->Join({&officer, &plain});
  force.positions->Set(11, officer.tid);
  const int32_t dear = force.budget->RolePay(officer.tid), cheap = force.budget->RolePay(plain.tid);
  ASSERT_GT(dear, cheap);
  leader.money->SetCount(cheap + 1);
  const int32_t officers = Loyalty::Of(officer), plains = Loyalty::Of(plain);

  force.budget->PayWages();
  EXPECT_EQ(leader.money->Count(), 1);
  EXPECT_LT(Loyalty::Of(officer), officers);
  EXPECT_EQ(Loyalty::Of(plain), plains);
}

TEST(ForceBudget, TheHungryLoseATenth) {
  TestGame game;
  Place &first = game.AddPlace(R"({"soldier":20000})"),
        &second = game.AddPlace(R"({"soldier":20000})");
  Role& leader = game.AddRole();
  Force& force = game.AddForce(leader, R"({"place":"1;2"})");
  leader.food->SetCount(250);  // a hundredth for each soldier: enough for one place

  force.budget->FeedArmy();
  EXPECT_EQ(first.people->Soldier(), 20000);
  EXPECT_EQ(second.people->Soldier(), 18000);
}
