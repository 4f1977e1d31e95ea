// What feelings are worth: how they are called, and what they cost.
#pragma once

#include <string>

#include "game/core/kinds.h"

namespace Feelings {

int32_t Max();
int32_t PerLoyalty();  // feeling for one point of loyalty

// A word for a share of the most, on a scale of fifty.
std::string WordOf(int64_t value, int64_t max);

// What a gift of that value gains with somebody: the poor are easier to please, and the giver's
// way with people counts.
float Gain(const Role& giver, int32_t value, const Role& receiver);
// The value of a gift that gains so much. Empty-handed (0) when it can't be bought at all.
int32_t Cost(const Role& giver, int32_t feel, const Role& receiver);

}  // namespace Feelings
