/*
 * Keeps the walls, trust, trade and fields of a place as named attributes of the place, not in
 * fields of its own. The setters go through SetWithin, which holds a measure between 0 and its
 * maximum, so work may add and war subtract without checking. Work turns the abilities of those
 * sent into points by way of Achieve. War takes a share of set losses that grows with the length
 * of the fight.
 */
#include "game/places/place_land.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/battle_system.h"
#include "game/buildings/house.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/places/place_rules.h"
#include "game/places/place_self.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_command.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"

namespace {

// What those who are sent achieve together: a rate for each point of an ability, more or less.
int32_t Achieve(const RoleList& roles, PlaceCmdType command, float rate,
                int32_t (RoleTraits::*ability)() const) {
  int64_t sum = 0;
  for (Role* role : roles) {
    // More than a calculation: it also marks them as busy with this command, so it is to be called
    // once for a task.
    role->command->Set(command);
    sum += ((*role->traits).*ability)();
  }
  // One throw of luck for the whole group. With a rate of 0.5 and abilities of 80 and 60 there are
  // 70 points, of which 35 to 56 come out. Nobody sent gives 0.
  return engine::Truncate(rate * static_cast<float>(sum) * AppUtil::RandomFromF(0.5f, 0.8f));
}

}  // namespace

// The setters cut a starting value that lies above its maximum.
void PlaceLand::Init() {
  SetDurable(place_.RowInt("durable"));
  SetSupport(place_.RowInt("support"));
  SetMoneyS(place_.RowInt("money_speed"));
  SetFoodS(place_.RowInt("food_speed"));
}

bool PlaceLand::SetWithin(std::string_view key, int32_t value, int32_t max) {
  // A maximum below 0 counts as 0, since clamp needs a lower bound that isn't above the upper one.
  // With a maximum of 1000, a value of 1200 is stored as 1000.
  value = std::clamp(value, 0, std::max(max, 0));
  // Compared after the cut: repairing walls that are already whole reports false, and SetDurable
  // sends no event.
  if (value == place_.GetAttr(key)) return false;
  place_.SetAttr(key, value);
  return true;
}

int32_t PlaceLand::Durable() const { return place_.GetAttr("durable"); }
int32_t PlaceLand::DurableMax() const { return place_.RowInt("durable_max"); }
void PlaceLand::SetDurable(int32_t durable) {
  if (SetWithin("durable", durable, DurableMax())) AppUtil::EmitEvent("place_durable", {&place_});
}

int32_t PlaceLand::Support() const { return place_.GetAttr("support"); }
void PlaceLand::SetSupport(int32_t support) {
  SetWithin("support", support, PlaceRules::SupportMax());
}

int32_t PlaceLand::MoneyS() const { return place_.GetAttr("moneyS"); }
int32_t PlaceLand::MoneySpeedMax() const { return place_.RowInt("money_speed_max"); }
void PlaceLand::SetMoneyS(int32_t speed) { SetWithin("moneyS", speed, MoneySpeedMax()); }
// The speed is a measure and not yet money. A global factor turns it into that, cut to a whole
// number: 1.5 and a speed of 33 would give 49.
int32_t PlaceLand::MoneyYield() const {
  return engine::Truncate(GameConfig::GlobalFloat(315) * static_cast<float>(MoneyS()));
}

int32_t PlaceLand::FoodS() const { return place_.GetAttr("foodS"); }
int32_t PlaceLand::FoodSpeedMax() const { return place_.RowInt("food_speed_max"); }
void PlaceLand::SetFoodS(int32_t speed) { SetWithin("foodS", speed, FoodSpeedMax()); }
int32_t PlaceLand::FoodYield() const {
  return engine::Truncate(GameConfig::GlobalFloat(316) * static_cast<float>(FoodS()));
}

// ---- room for buildings ----

int32_t PlaceLand::Land() const { return place_.RowInt("land"); }

int32_t PlaceLand::UsedLand() const {
  int64_t used = 0;
  for (const Building* building : place_.self->Buildings()) used += building->Land();
  return engine::Saturate(used);
}

float PlaceLand::HouseRate() const {
  for (const Building* building : place_.self->Buildings()) {
    // The first house found decides, even if there are more. HouseValue passes the -1 on to the
    // positions as it is.
    if (const auto* house = dynamic_cast<const House*>(building)) return house->Rate();
  }
  return -1;
}

// ---- war ----

void PlaceLand::TakeAttackDamage(int32_t rounds, Force& attacker, EventLogKind kind) {
  // A fifth is lost whatever the length. With at most 20 rounds, 4 rounds give 0.2 + 0.2 = 0.4 of
  // the losses, and 16 or more give the whole. The casts keep the division from ending in whole
  // numbers.
  const float part = std::clamp(
      static_cast<float>(rounds) / static_cast<float>(Battles().MaxRounds()) + 0.2f, 0.0f, 1.0f);
  const auto loss = [part](int32_t most) {
    return engine::Truncate(part * static_cast<float>(most));
  };
  // Losses may exceed what is left: the setters stop at 0.
  SetDurable(Durable() - loss(PlaceRules::AttackDurableLoss()));
  SetSupport(Support() - loss(PlaceRules::AttackSupportLoss()));
  SetMoneyS(MoneyS() - loss(PlaceRules::AttackMoneyLoss()));
  SetFoodS(FoodS() - loss(PlaceRules::AttackFoodLoss()));

  const int32_t fame = FameLost(attacker);
  if (fame == 0) return;
  attacker.SetFame(attacker.Fame() - fame);
  News::Tell(kind, 5317, {attacker.Name(), -fame}, 3785);
}

// Depends on the two leaders alone: a place without a force, or a side without a leader, costs
// nothing.
int32_t PlaceLand::FameLost(const Force& attacker) const {
  const Force* holder = Force::Of(place_);
  const Role* leader = attacker.FindLeader();
  const Role* other = holder ? holder->FindLeader() : nullptr;
  if (!leader || !other) return 0;
  const RelationAttitude attitude = RelationRecord::AttitudeOf(Relations().Feel(*leader, *other));
  // Relies on the order of the attitudes: what lies below Good is no friendship, Good itself costs
  // 50 and anything closer 100.
  if (attitude < RelationAttitude::Good) return 0;
  return attitude == RelationAttitude::Good ? 50 : 100;
}

// ---- work ----

void PlaceLand::Patrol(const RoleList& roles) {
  // Points beyond the maximum are lost, here as in the other works that go through a setter.
  SetSupport(Support() +
             Achieve(roles, PlaceCmdType::Patrol, PlaceRules::PatrolRate(), &RoleTraits::Wisdom));
}

void PlaceLand::Commerce(const RoleList& roles) {
  SetMoneyS(MoneyS() + Achieve(roles, PlaceCmdType::Commerce, PlaceRules::CommerceRate(),
                               &RoleTraits::Politics));
}

void PlaceLand::Farm(const RoleList& roles) {
  SetFoodS(FoodS() +
           Achieve(roles, PlaceCmdType::Farm, PlaceRules::FarmRate(), &RoleTraits::Politics));
}

void PlaceLand::Build(const RoleList& roles) {
  SetDurable(Durable() +
             Achieve(roles, PlaceCmdType::Build, PlaceRules::BuildRate(), &RoleTraits::Cmd));
}

void PlaceLand::Conscript(const RoleList& roles, int32_t soldiers) {
  for (Role* role : roles) role->command->Set(PlaceCmdType::Conscript);
  // Soldiers are taken from the servants one for one. The caller names the number; abilities and
  // luck play no part.
  place_.people->SetSoldier(place_.people->Soldier() + soldiers);
  place_.people->SetServer(place_.people->Server() - soldiers);
}

void PlaceLand::Train(const RoleList& roles) {
  for (Role* role : roles) {
    // Called with one role at a time, so that everybody gains by his own strength and his own luck
    // instead of by the sum of the group.
    role->body->SetMorale(role->body->Morale() + Achieve({role}, PlaceCmdType::Train,
                                                         PlaceRules::TrainRate(),
                                                         &RoleTraits::Strength));
  }
}
