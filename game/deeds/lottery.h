// Tickets for the eel races, of which somebody may buy thousands at once.
#pragma once

#include <cstdint>
#include <string>

namespace Lottery {

bool IsTicket(std::string_view id);
// What so many win together. Whole blocks pay without a draw, since each ticket of a block is a
// different one.
int64_t Draw(std::string_view ticket, int32_t count);
// The player hands them in, and gets what they win.
void HandIn(const std::string& ticket, int32_t count);

}  // namespace Lottery
