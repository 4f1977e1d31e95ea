// Who lives in a place: inhabitants, those who serve it, and soldiers.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;

class PlacePeople : public Part {
 public:
  explicit PlacePeople(Place& place) : place_(place) {}

  // Inhabitants. When there are fewer than work somewhere, members and buildings lose theirs.
  int32_t Count() const;
  void SetCount(int32_t people);
  int32_t Idle() const;  // not with a member and not in a building; may be below 0

  int32_t Server() const;
  void SetServer(int32_t server);
  int32_t Soldier() const;  // may be below 0
  void SetSoldier(int32_t soldier);
  int32_t Size() const;          // all three
  int32_t RecruitLimit() const;  // who may start to serve in this round

  // Soldiers fill the ranks of those who fight for the place.
  void Reinforce(const RoleList& roles);
  // Theirs, if it did so and only the first of them fought: now, or in a later round, when whoever
  // is just tired has slept.
  int64_t PowerBehind(const RoleList& roles, bool isNow, size_t fighting = SIZE_MAX);
  // The same for one of them: they join him until he has that much health, or come back.
  void SetTroops(Role& role, int32_t hp);
  int32_t FewestTroops(const Role& role) const;  // he and the wounded stay
  int32_t MostTroops(const Role& role) const;

  // The steps of a round.
  void Drift();         // to neighbours that are better trusted
  void TakeServants();  // as many as may serve

  void Init() override;

 private:
  void Rebalance();

  // not saved
  Place& place_;
};
