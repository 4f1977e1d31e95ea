// Where people live. Pay above the usual and a fund bring them in, low pay and crowding drive them
// out.
#pragma once

#include "game/buildings/building.h"

class House : public Building {
 public:
  float Rate() const;  // pay = power x rate x people
  void SetRate(float rate);
  int32_t Value() const { return ValueAtRate(Rate()); }  // what it pays
  int32_t ValueAtRate(float rate) const;

  int32_t Fund() const;  // money a round for new people
  void SetFund(int32_t fund);
  int32_t FundCount() const { return CountForValue(Fund()); }  // whom it attracts
  static int32_t CountForValue(int64_t money);

  int32_t LeaveCount(float rate) const;  // who would go at that rate
  int32_t LeaveCountNow() const { return LeaveCount(Rate()); }

 protected:
  void Work(Place& place) override;

 private:
  void TakeIn(Place& place);
  void LetGo(Place& place);
  void ThinOut(Place& place);
};
