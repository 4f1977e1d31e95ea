// Buying several of a thing at once, and what happens to lottery tickets.
#pragma once

#include <cstdint>
#include <string>

namespace BuySeveral {

void Ask(const std::string& thingId);  // how many? Then they are bought

// What so many tickets win together. Whole blocks pay without a draw, since each ticket of a block
// is a different one.
int64_t DrawTickets(const std::string& thingId, int32_t count);

}  // namespace BuySeveral
