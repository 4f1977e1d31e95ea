// One thing that is counted all day: money, experience, pot, food. It lies among the role's things.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Role;
class Thing;

class RoleStock : public Part {
 public:
  RoleStock(Role& role, const char* id) : role_(role), id_(id) {}

  int32_t Count() const;         // below 0: debts
  void SetCount(int32_t count);  // a rise may be refused, as any gain
  void Add(int32_t amount);      // nothing below 1
  void Spend(int32_t amount);    // likewise; what isn't there becomes a debt

 private:
  // not saved
  Role& role_;
  const char* id_;
};
