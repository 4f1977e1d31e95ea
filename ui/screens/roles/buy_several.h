// Buying several of a thing at once, and what happens to lottery tickets.
#pragma once

#include <cstdint>
#include <string>

class Thing;

namespace BuySeveral {

void Ask(const std::string& thingId);  // how many? Then they are bought

// What the player has just bought, as long as it does him any good. False: it is kept for later.
bool UseAtOnce(Thing& thing);

// What so many tickets win together. Whole blocks pay without a draw, since each ticket of a block
// is a different one.
int64_t DrawTickets(const std::string& thingId, int32_t count);

}  // namespace BuySeveral
