// Soup for the wounded: what they carry comes first, since it is paid for; else the player buys it.
//
//   Healing::Treat(role, Healing::MedicineFor(role));
#pragma once

#include "framework/data/count_list.h"

class Role;

namespace Healing {

struct Medicine {
  CountList soups;  // none: he is well, or there is nothing to have
  int64_t price = 0;
  bool isOwn = false;
};
Medicine MedicineFor(const Role& patient);
bool Treat(Role& patient, const Medicine& medicine);  // false: the player has heard what he lacks

}  // namespace Healing
