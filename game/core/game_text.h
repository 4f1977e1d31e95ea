// How the rules put numbers, names and things into words.
#pragma once

#include <string>

#include "framework/data/count_list.h"
#include "game/core/kinds.h"

class JsonObject;
class Thing;

namespace GameText {

// 1234567 is "1.2M" in English and "123.4万" in Chinese.
std::string BigNumber(int64_t value, int32_t decimals = 1, bool plusSign = false);
std::string Signed(int64_t value);

std::string RoleName(const std::string& plain);   // in the colour of people's names
std::string PlaceName(const std::string& plain);  // in the colour of places and forces
std::string ThingName(const std::string& plain, int32_t quality);
std::string QualityColor(int32_t quality);  // "RRGGBB"

std::string Things(const CountList& things);  // "Millet x3, Copper Ring"

}  // namespace GameText
