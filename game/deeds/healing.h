// Soup for the wounded: what they carry comes first, then what the player does, since it is paid
// for; else he buys it.
//
//   Healing::Treat(role, Healing::MedicineFor(role));
#pragma once

#include <string>

#include "framework/data/count_list.h"

class Role;

namespace Healing {

struct Medicine {
  CountList soups;  // none: he is well, or there is nothing to have
  int64_t price = 0;
  std::string carrierId;  // who has them; empty: they are bought
};
Medicine MedicineFor(const Role& patient);
bool Treat(Role& patient, const Medicine& medicine);  // false: the player has heard what he lacks

}  // namespace Healing
