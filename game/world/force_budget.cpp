/*
 * Adds up what a force's places yield and what its people cost, and settles both against the
 * leader's own money and food, which serve as the common chest. PayWages takes in the income and
 * pays the offices; FeedArmy takes in the harvest and feeds garrisons, then people, then those in
 * the field once more. The sums are worked out afresh on each call, so they follow the places and
 * the Hp of the people at that moment. Without a leader there is no chest, and neither step does
 * anything. Only plansCost_ is kept between calls, until PayWages reports and clears it.
 */
#include "game/world/force_budget.h"

#include <algorithm>
#include <utility>

#include "engine/core/numbers.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_people.h"
#include "game/places/place_rows.h"
#include "game/places/place_system.h"
#include "game/relations/loyalty.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/force_teams.h"

namespace {

constexpr int32_t kTitle = 5150;  // of its news
constexpr int32_t kFood = 5207;

float FoodPerHead() { return GameConfig::GlobalFloat(324); }
float MarchFactor() { return GameConfig::GlobalFloat(325); }  // those in the field eat more

// All who serve, the leader too wherever he lives, unless he serves somebody else by now.
RoleList AllOf(const Force& force) {
  RoleList roles = force.members->Roles();
  Role* leader = force.FindLeader();
  const bool isHis = leader && Force::Of(*leader) == &force;
  // The member list holds him only if he lives in one of the places or is a wanderer. He is added
  // when absent, but not twice, or his Hp would count double.
  if (isHis && std::ranges::find(roles, leader) == roles.end()) roles.push_back(leader);
  return roles;
}

// FoodNeed and FeedArmy use this list on top of AllOf, so whoever is in both eats twice. A team
// whose leader can't be found is left out.
RoleList Marching(const Force& force) {
  RoleList roles;
  for (const std::string& id : force.teams->LeaderIds()) {
    const Role* leader = Role::Find(id);
    if (!leader) continue;
    const RoleList team = leader->team->Roles();
    roles.insert(roles.end(), team.begin(), team.end());
  }
  return roles;
}

}  // namespace

// ---- sums ----

template <class Value>
int32_t ForceBudget::Sum(Value value) const {
  // Added in 64 bits, since two places with 1.5 billion each would already overflow the result
  // type; narrowed once, at the end.
  int64_t sum = 0;
  for (const std::string& id : force_.places->PlaceIds()) sum += value(id);
  return engine::Saturate(sum);
}

int32_t ForceBudget::People() const {
  return Sum([](const std::string& id) { return AllPlaces().rows->People(id); });
}
int32_t ForceBudget::Server() const {
  return Sum([](const std::string& id) { return AllPlaces().rows->Server(id); });
}
int32_t ForceBudget::Soldier() const {
  return Sum([](const std::string& id) { return AllPlaces().rows->Soldier(id); });
}
int32_t ForceBudget::Support() const {
  return Sum([](const std::string& id) { return AllPlaces().rows->Support(id); });
}
int32_t ForceBudget::PlacesFame() const {
  return Sum([](const std::string& id) { return Place::Get(id).Fame(); });
}
int32_t ForceBudget::MoneyIncome() const {
  return Sum([](const std::string& id) { return Place::Get(id).land->MoneyYield(); });
}
int32_t ForceBudget::FoodIncome() const {
  return Sum([](const std::string& id) { return Place::Get(id).land->FoodYield(); });
}

// Hp counts as men: garrisons of 500 and two people with 100 and 80 Hp make 680.
int32_t ForceBudget::SoldierTotal() const {
  int64_t soldiers = Soldier();
  for (const Role* role : AllOf(force_)) soldiers += role->body->Hp();
  return engine::Saturate(soldiers);
}

// Who holds no office with a row costs nothing.
int32_t ForceBudget::RolePay(std::string_view roleId) const {
  const JsonObject* row = ForcePositions::RowOf(force_.positions->Of(roleId));
  return row ? row->Int("pay") : 0;
}

// What the offices cost when the chest suffices; PayWages may hand out less.
int32_t ForceBudget::TotalPay() const {
  int64_t pay = 0;
  for (const std::string& id : force_.members->RoleIds()) pay += RolePay(id);
  return engine::Saturate(pay);
}

// Mirrors the two helpings of FeedArmy. With 0.5 food a head and a march factor of 2, 1000 men
// need 500, and 200 of them in the field another 0.5 * 200 * 2 = 200, so 700 in all.
int32_t ForceBudget::FoodNeed() const {
  return engine::Saturate(
      int64_t{engine::Truncate(FoodPerHead() * static_cast<float>(SoldierTotal()))} +
      RationsOf(Marching(force_)));
}

int32_t ForceBudget::MealsOf(const Role& companion) {
  return engine::Truncate(FoodPerHead() * static_cast<float>(companion.body->Hp()));
}

int32_t ForceBudget::RationsOf(const RoleList& army) {
  int64_t marching = 0;
  for (const Role* role : army) marching += role->body->Hp();
  return engine::Truncate(FoodPerHead() * static_cast<float>(marching) * MarchFactor());
}

// ---- wages ----

void ForceBudget::PayForPlans(int32_t coin) {
  // The coin leaves the chest at once; plansCost_ only remembers it for the news, so PayWages must
  // not take it off again.
  Role* leader = force_.FindLeader();
  if (!leader) return;
  leader->money->Spend(coin);
  plansCost_ += coin;
}

// Who is too dear goes without; others behind him may still get theirs.
void ForceBudget::PayWages() {
  Role* leader = force_.FindLeader();
  if (!leader) return;
  const int32_t income = MoneyIncome();
  // This round's income can already be spent on this round's wages.
  int64_t purse = int64_t{leader->money->Count()} + income, paid = 0;
  bool isSomebodyUnpaid = false;
  for (Role* role : force_.members->Roles()) {
    if (role == leader) continue;
    const int32_t pay = RolePay(role->tid);
    // With 100 in the purse and wages of 60, 50 and 30, the first leaves 40, the second goes
    // without, and the third still gets his 30, which leaves 10. A wage of 0 passes even with an
    // empty purse, so nobody without a paid office takes offence.
    if (purse >= pay) {
      purse -= pay;
      paid += pay;
      if (role->IsPlayer()) role->money->Add(pay);  // others live on theirs unseen
      continue;
    }
    Loyalty::Add(*role, -Loyalty::Shift(*leader, 4), *leader);  // a kind lord is soon forgiven
    isSomebodyUnpaid = true;
  }
  // Written back once, from the running purse: a change to the leader's money made inside the loop
  // would be lost here.
  leader->money->SetCount(engine::Saturate(purse));
  // Cleared for every leader, not just the player, so that the next round counts from 0.
  const int64_t plans = std::exchange(plansCost_, 0);
  if (leader->IsPlayer() && (income > 0 || paid > 0 || plans > 0)) {
    constexpr int32_t kHousehold = 86255;
    News::Log(kHousehold,
              {GameText::BigNumber(income), GameText::BigNumber(paid), GameText::BigNumber(plans)},
              kTitle);
  }
  if (isSomebodyUnpaid && leader->IsPlayer()) News::Bad(5314, {force_.Name()}, kTitle);
}

// ---- food ----

// Places eat first, then people, then once more those in the field. Who finds nothing left loses
// some of his men, and the rest their spirit.
void ForceBudget::FeedArmy() {
  Role* leader = force_.FindLeader();
  if (!leader) return;
  // The harvest goes in first, so it can be eaten in the same round.
  int64_t food = int64_t{leader->food->Count()} + FoodIncome();
  // All or nothing: with 30 food left, a group that needs 40 gets none, and the 30 stay for
  // smaller groups behind it.
  const auto eat = [&food](int32_t heads, float each) {
    const int32_t need = engine::Truncate(each * static_cast<float>(heads));
    if (food < need) return false;
    food -= need;
    return true;
  };
  // The division rounds the loss down: 5 percent of 250 takes 12 and leaves 238, while 5 percent
  // of 19 takes nobody. The product is made in 64 bits so that large garrisons don't overflow it.
  const auto starve = [](int32_t heads, int32_t percent, int64_t& lost) {
    const int64_t gone = int64_t{heads} * percent / 100;
    lost += gone;
    return static_cast<int32_t>(heads - gone);
  };
  // Reckoned before anybody starves, because each loss below lowers the need.
  Hunger hunger{.need = FoodNeed()};
  const auto feed = [&](Role& role, float each, int32_t percent) {
    RoleBody& body = *role.body;
    if (eat(body.Hp(), each)) return;
    const int32_t meal = engine::Truncate(each * static_cast<float>(body.Hp()));
    // The leader is excepted, since his bag is the common store that has just failed him. Another
    // player pays the whole meal himself or starves like the rest.
    if (role.IsPlayer() && &role != leader && role.food->Count() >= meal) {  // out of his own bag
      return role.food->SetCount(role.food->Count() - meal);
    }
    // The player's share is measured from what SetHp really left him, not from the reckoned loss.
    const int32_t before = body.Hp();
    body.SetHp(starve(before, percent, hunger.health));
    body.SetMorale(body.Morale() - percent);
    if (role.IsPlayer()) hunger.playersHealth += before - body.Hp();
  };

  const int32_t percent = GameConfig::GlobalInt(334), marchMorale = GameConfig::GlobalInt(335);
  const float each = FoodPerHead(), marchFactor = MarchFactor();
  for (const std::string& id : force_.places->PlaceIds()) {
    PlacePeople& people = *Place::Get(id).people;
    if (!eat(people.Soldier(), each)) {
      people.SetSoldier(starve(people.Soldier(), percent, hunger.soldiers));
    }
  }
  for (Role* role : AllOf(force_)) feed(*role, each, percent);
  for (Role* role : Marching(force_)) {
    // Both the helping and the penalty grow with the factor: 5 percent at 1.5 becomes 7.5, cut to
    // 7. Who starved in the first pass comes here with fewer Hp and so needs less.
    feed(*role, each * marchFactor, engine::Truncate(marchFactor * static_cast<float>(percent)));
    // The march itself tires them, whether they have eaten or not.
    role->body->SetMorale(role->body->Morale() - marchMorale);
  }

  // Must come before TellHunger, which reads the leader's store to see what is left.
  leader->food->SetCount(engine::Saturate(food));
  TellHunger(*leader, hunger);
}

// When all have come home who will: on the road they eat more.
void ForceBudget::WarnOfHunger() const {
  const Role* leader = force_.FindLeader();
  if (!leader || !leader->IsPlayer() || force_.places->PlaceIds().empty()) return;
  const int32_t food = leader->food->Count();
  // Negative when the fields yield more than is eaten. With a need of 700 and a harvest of 500, a
  // chest of 150 falls short of the missing 200 and brings the warning.
  const int64_t missing = int64_t{FoodNeed()} - FoodIncome();
  if (food < missing) News::Warn(86152, {food, missing}, kFood);
}

// Who rules hears of his soldiers, and sees their grain in his places. Everybody else has only his
// own health to lose.
void ForceBudget::TellHunger(const Role& leader, const Hunger& hunger) const {
  const int64_t health = hunger.playersHealth;
  if (!leader.IsPlayer()) {
    if (health > 0) News::Log(85502, {force_.Name(), health}, kTitle);
    return;
  }
  // The food is what remains after the meal, the need that of the round just fed. A landless
  // leader who lost nothing is thus warned when the rest wouldn't do for another such round.
  const int32_t food = leader.food->Count(), need = hunger.need;
  if (!force_.places->PlaceIds().empty()) {
    if (hunger.soldiers + hunger.health > 0) {
      News::Bad(5315, {hunger.soldiers, force_.Name(), hunger.health}, kTitle);
    }
    return;
  }
  if (health > 0) {
    News::Bad(85503, {health, need, food}, kFood);
  } else if (food < need) {
    News::Warn(85504, {food, need}, kFood);
  }
}
