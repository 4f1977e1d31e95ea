// What a thing gives whoever has it, value by value, in the order in which it is told.
#pragma once

#include "framework/data/count_list.h"

class Thing;

namespace ThingValues {

CountList Of(const Thing& thing);

}  // namespace ThingValues
