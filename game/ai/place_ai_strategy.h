// Picks the actions of a place's plan that it needs most in this round, and their targets.
#pragma once

#include "game/core/kinds.h"

class Force;
class Place;
class PlaceAiPlan;

class PlaceAiStrategy {
 public:
  PlaceAiStrategy(Place& place, const Force& force, PlaceAiPlan& plan);

  void ChooseIdle();
  void ChoosePrepare(const Force* enemy);
  void ChooseFight(const Place& target);

 private:
  void ActivateServerActions();  // people for the army, and their trust
  void AttackTarget(const Place& target);
  void SupportFront(const Place& target);  // where another own place attacks it
  void PressTarget(const Place& target);
  void TrySurrender(const Force& enemy);
  void TryHelp(const Force& enemy);
  void TryWords(const Force& enemy);
  std::vector<Force*> NeighboursOf(const Force& enemy) const;  // but for the own one

  Place& place_;
  const Force& force_;
  PlaceAiPlan& plan_;
};
