// The land of a place: its walls, how it is trusted, what it yields, and the work on all that.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;
class Place;
enum class EventLogKind : int32_t;

class PlaceLand : public Part {
 public:
  explicit PlaceLand(Place& place) : place_(place) {}

  int32_t Durable() const;  // the walls
  void SetDurable(int32_t durable);
  int32_t DurableMax() const;
  int32_t DurableTenth() const { return Durable() / 10; }  // the level of its defence

  int32_t Support() const;  // how its people trust it, up to PlaceRules::SupportMax()
  void SetSupport(int32_t support);

  int32_t MoneyS() const;  // how good its trade is
  void SetMoneyS(int32_t speed);
  int32_t MoneySpeedMax() const;
  int32_t MoneyYield() const;  // money in a round

  int32_t FoodS() const;  // how good its fields are
  void SetFoodS(int32_t speed);
  int32_t FoodSpeedMax() const;
  int32_t FoodYield() const;

  int32_t Land() const;      // room for buildings
  int32_t UsedLand() const;  // what they take
  float HouseRate() const;   // what the house pays; -1: there is none

  // After a fight of so many rounds. Attacking friends costs the attacker fame.
  void TakeAttackDamage(int32_t rounds, Force& attacker, EventLogKind kind);
  int32_t FameLost(const Force& attacker) const;  // each time; 0: they are no friends

  // Work that is done at once. Who pays for it, and whether it may be done again, is the caller's.
  void Patrol(const RoleList& roles);    // raises trust
  void Commerce(const RoleList& roles);  // trade
  void Farm(const RoleList& roles);      // fields
  void Build(const RoleList& roles);     // walls
  void Conscript(const RoleList& roles, int32_t soldiers);
  static void Train(const RoleList& roles);  // raises their morale

  void Init() override;

 private:
  bool SetWithin(std::string_view key, int32_t value, int32_t max);  // false: as before

  // not saved
  Place& place_;
};
