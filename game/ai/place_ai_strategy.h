// Picks the actions of a place's plan that it needs most in this round, and their targets.
#pragma once

#include "game/core/kinds.h"

class Force;
class Place;
class PlaceAiPlan;

class PlaceAiStrategy {
 public:
  explicit PlaceAiStrategy(Place& place);

  void OnRound();

 private:
  void ChooseIdle();
  void ChoosePrepare();
  void ChooseFight();

  void ActivateServerActions();  // people for the army, and their trust
  void AttackTarget(const Place& target);
  void SupportFront(const Place& target);  // where another own place attacks it
  void PressTarget(const Place& target);
  void TrySurrender(const Force& enemy);
  void TryHelp(const Force& enemy);
  void TryWords(const Force& enemy);
  RoleList OtherLeaders(const Force& enemy) const;  // of its neighbours, but for the own one

  Place& place_;
  Force* force_;
  PlaceAiPlan* plan_ = nullptr;
};
