// What somebody has to give away: all that has a price and isn't worn. Money comes first, then what
// is worth most.
#pragma once

#include <vector>

#include "framework/core/types.h"

class Role;
class Thing;

namespace Gifts {

std::vector<Ref<Thing>> Of(const Role& giver);

}
