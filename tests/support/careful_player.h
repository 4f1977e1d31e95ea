// Somebody who plays with care: fights only weaker people, cures himself, and practises what he
// knows. The sum of what most players do most of the time.
#pragma once

class Role;

class CarefulPlayer {
 public:
  // What he does between two rounds.
  static void Act();

 private:
  static void Cure(Role& player);
  static void Eat(Role& player);
  static void FightWhoWasAsked(Role& player);
  static void AskForFights(Role& player);
  static void Practise(Role& player);
};
