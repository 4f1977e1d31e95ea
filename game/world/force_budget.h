// What a force has and needs, summed up over its places and its people.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;

class ForceBudget : public Part {
 public:
  explicit ForceBudget(Force& force) : force_(force) {}

  int32_t People() const;
  int32_t Server() const;
  int32_t Soldier() const;
  int32_t SoldierTotal() const;  // with the health of all who serve
  int32_t Support() const;
  int32_t PlacesFame() const;

  int32_t MoneyIncome() const;  // a round, as all below
  int32_t FoodIncome() const;
  int32_t RolePay(std::string_view roleId) const;
  int32_t TotalPay() const;
  int32_t FoodNeed() const;
  static int32_t MealsOf(const Role& companion);   // what one who walks along eats
  static int32_t RationsOf(const RoleList& army);  // what they eat on the road, on top of that

  void PayForPlans(int32_t coin);  // what places do by themselves; told with the wages
  void CountForPlans(int32_t coin) { plansCost_ += coin; }  // what they have taken already
  void PayWages();
  void FeedArmy();
  void WarnOfHunger() const;  // the player, when his fields and his chest won't do

 private:
  struct Hunger {  // what a round without enough grain took
    int32_t need;  // of grain
    int64_t soldiers = 0, health = 0;
    int64_t playersHealth = 0;  // his share of it
  };
  void TellHunger(const Role& leader, const Hunger& hunger) const;

  template <class Value>
  int32_t Sum(Value value) const;  // over its places, by their ids

  // not saved
  Force& force_;
  int64_t plansCost_ = 0;  // in this round
};
