// Buying one or several of a thing.
#pragma once

#include <cstdint>

class Thing;

namespace BuySeveral {

void Ask(Thing& goods);        // how many? Then they are bought
void AskForOne(Thing& goods);  // only when it takes much of what he has, or is no use to him
// And used at once, when the player wants that and as long as it does him any good.
void Buy(Thing& goods, int32_t count);

}  // namespace BuySeveral
