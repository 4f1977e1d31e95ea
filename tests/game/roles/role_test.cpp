/*
 * Checks what a role does as a whole: changing values by name, leaving a home, being copied, being
 * compared with others and being held among somebody's things. Several tests save and load in
 * between, because the state has to come back as it was left and not as the role's first row gave
 * it.
 */
#include "game/roles/role.h"

#include <gtest/gtest.h>

#include "game/goals/inherit_system.h"
#include "game/places/place_members.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "tests/support/test_game.h"

TEST(Role, ChangesAValueByItsName) {
  TestGame game;
  Role& role = game.AddRole(R"({"life":80})");
  role.body->SetHp(0);
  // With true the 50 is a percentage of the maximum, and the amount that was added comes back.
  EXPECT_EQ(role.ChangeAttr("hp", 50, true), role.body->HpMax() / 2);
  EXPECT_EQ(role.body->Hp(), role.body->HpMax() / 2);

  role.ChangeAttr("money", 70);
  role.ChangeAttr("fame", 5);
  role.ChangeAttr("life", 5);
  EXPECT_EQ(role.growth->Life(), 85);
  // This value belongs to the heirs and not to the role, but it is reached by the same call.
  Heirs().SetSoulValue(2);
  role.ChangeAttr("soul", 1);
  EXPECT_EQ(Heirs().SoulValue(), 3);
  // A name that no part of the role knows is kept as a plain attribute.
  role.ChangeAttr("something new", 3);
  role.ChangeAttr("sex", 1);  // which isn't added
  EXPECT_EQ(role.money->Count(), 70);
  EXPECT_EQ(role.GetAttr("fame"), 5);
  EXPECT_EQ(role.GetAttr("something new"), 3);
  EXPECT_EQ(role.traits->Sex(), RoleSex::Female);
}

TEST(Role, WhoHasLeftItsHomeStaysAway) {
  TestGame game;
  Place& sect = game.AddPlace(R"({"type":1})");
  const std::string id = game.AddRole(R"({"place":1})").tid;
  Role& role = Role::Get(id);
  ASSERT_EQ(role.location->ClassId(), sect.tid);

  sect.members->Leave(role);
  EXPECT_EQ(role.location->ClassId(), "");
  EXPECT_EQ(role.location->PosId(), sect.tid);  // where it still stands
  game.Reload();
  // The row still names place 1 as his home, so the save must record that he has none, or the load
  // would put him back.
  EXPECT_EQ(Role::Get(id).location->ClassId(), "");
}

TEST(Role, ACopyIsAsStrongAndNotThePlayer) {
  TestGame game;
  Role& player = game.Player();
  player.things->AddList("+1002-1-5;5001-300");
  // Half health shows that the copy takes over the current value and doesn't start refilled.
  player.body->SetHp(player.body->HpMax() / 2);

  const Ref<Role> copy = player.Clone();
  EXPECT_FALSE(copy->IsPlayer());
  EXPECT_EQ(copy->Power(), player.Power());
  EXPECT_EQ(copy->body->Hp(), player.body->Hp());
  copy->money->Spend(300);
  // The copy has spent all of its 300, and the player's stock is untouched because each has their
  // own.
  EXPECT_EQ(player.money->Count(), 300);
}

TEST(Role, PersonalitiesLieOnACircle) {
  TestGame game;
  Role &role = game.AddRole(), &other = game.AddRole();
  const struct {
    int32_t one, two, distance;
  } cases[] = {{10, 140, 20}, {0, 75, 75}, {0, 76, 74}, {30, 30, 0}};
  for (const auto& [one, two, distance] : cases) {
    role.traits->SetSame(one);
    other.traits->SetSame(two);
    EXPECT_EQ(role.traits->PersonalityDistance(other), distance);
  }
}

TEST(Role, APersonAmongThingsIsThatPerson) {
  TestGame game;
  const std::string holder = game.AddRole().tid, held = game.AddRole().tid;
  Role::Get(holder).things->Add(held);
  Role::Get(held).money->SetCount(7);

  game.Reload();
  // The load must link the holder to the one object of that person and not make a second, or the
  // two would drift apart.
  EXPECT_EQ(Role::Get(holder).things->Find(held), &Role::Get(held));
  EXPECT_EQ(Role::Get(held).money->Count(), 7);

  Role::Get(holder).things->Remove(held);
  EXPECT_EQ(Role::Get(held).money->Count(), 7);
}

TEST(Role, ForcePointsFollowTheirMost) {
  TestGame game;
  Role& role = game.AddRole(R"({"level":20,"wisdom":90})");
  role.body->Refill();
  const int32_t before = role.body->Fp();
  role.ChangeAttr("wisdom", -40);
  // Emptied first, so that the round has to fill it up, and only as far as the new, lower maximum.
  role.body->SetFp(0);
  role.UpdateRound();
  EXPECT_LT(role.body->Fp(), before);
  EXPECT_EQ(role.body->Fp(), role.body->FpMax());
}
