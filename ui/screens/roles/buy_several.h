// Buying one or several of a thing, and what happens to lottery tickets.
#pragma once

#include <cstdint>
#include <string>

class Thing;

namespace BuySeveral {

void Ask(Thing& goods);        // how many? Then they are bought
void AskForOne(Thing& goods);  // only when it takes much of what he has
// And used at once, when the player wants that and as long as it does him any good.
void Buy(Thing& goods, int32_t count);

// What so many tickets win together. Whole blocks pay without a draw, since each ticket of a block
// is a different one.
int64_t DrawTickets(const std::string& thingId, int32_t count);

}  // namespace BuySeveral
