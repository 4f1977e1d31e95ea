// Counts by id, as tables and stored lists write them: "5006-120;7" is 120 of 5006 and one of 7.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/core/text_map.h"

using CountList = engine::TextMap<int32_t>;

// Ids that stand there twice add up; a count of 0, or one that is no number, doesn't count.
CountList ParseCountList(std::string_view text, char separator = '-');
std::string FormatCountList(const CountList& counts, char separator = '-');  // those above 0
