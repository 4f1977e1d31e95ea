// All buildings of one kind that a place has. They belong to the role that stands for the place,
// and work once a round.
#pragma once

#include "game/things/upgradable_thing.h"

class Place;

enum class BuildingType : int32_t { Center, House, Train, Study, Item, Equip, Shop };

class Building : public UpgradableThing {
 public:
  // One of the class that does what the row's kind does.
  static Ref<Building> MakeFor(const JsonObject* row);

  BuildingType Type() const { return static_cast<BuildingType>(SubKind()); }
  int32_t TotalN() const;  // what they hold, offer or save, all together
  int32_t Land() const;    // that they take
  static int32_t LandPerUnit(const JsonObject* row);

  int32_t People() const { return people_; }  // who work or train in them
  void SetPeople(int32_t people);

  // What they may spend in a round.
  int32_t Money() const { return money_; }
  void SetMoney(int32_t money) { money_ = money; }
  int32_t Mind() const { return mind_; }
  void SetMind(int32_t mind) { mind_ = mind; }

  // A hall receives guests anywhere. The others work only where the player belongs and leads.
  static bool WorksAt(const Place& place, BuildingType type);
  bool IsAtWork() const;
  void OnRound() final;
  void Fields(Saved& saved) override;

 protected:
  virtual void Work(Place& place) {}  // a round of the player's place

  std::string param3_;  // a round, where one counts

 private:
  int32_t people_ = 0;
  int32_t money_ = 0;
  int32_t mind_ = 0;
};
