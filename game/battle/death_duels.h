// Duels to the death: the table has a list of days, and on each somebody wants the player's life.
#pragma once

#include <vector>

#include "game/battle/battle_record.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class AppointRecord;
class FightSystem;
class Role;

class DeathDuels : public Part {
 public:
  explicit DeathDuels(FightSystem& system) {}

  int32_t Current() const { return current_; }
  void Next(bool check = false);  // true: it may be due at once
  static void Fight(AppointRecord& duel, const BattleCallback& done);
  void OnResult(int32_t winGroup, const Role& enemy);
  void CallOff();           // those with whom the player has come to be close
  void PutOff() const;      // those who sit in a cell
  void TellOfNext() const;  // who comes in the next round, and may win

  void OnRoleRemove(Role& role);
  Task<> UpdateRound();
  void Fields(Saved& saved) override;

 private:
  struct Slot {
    int32_t appointRound = 0, fightRound = 0;
    Ids roles;
  };
  const std::vector<Slot>& Slots() const;
  void CheckSlot();
  Task<> FightDue();
  void PassSlots();

  int32_t current_ = 0;  // the one that comes next

  // not saved
  mutable std::vector<Slot> slots_;
  mutable bool slotsRead_ = false;
};
