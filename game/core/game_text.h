// How the rules put numbers, names and things into words.
#pragma once

#include <string>

#include "framework/data/count_list.h"
#include "game/core/kinds.h"

class Thing;

namespace GameText {

// 1234567 is "1.2M" in English and "123.5万" in Chinese.
std::string BigNumber(int64_t value, int32_t decimals = 1, bool plusSign = false);
std::string Tenths(double value);                                 // "3.5", "4"
std::string Signed(int64_t value);                                // "+5"
std::string Figure(const std::string& name, const Value& value);  // "Level 4", "等级4"
std::string Change(std::string_view attribute, int64_t amount);   // "Health +5"

// In the colours that people, places and things of each quality have everywhere.
std::string RoleName(const std::string& plain);
std::string PlaceName(const std::string& plain);  // forces too
std::string ThingName(const std::string& plain, int32_t quality);
std::string QualityColor(int32_t quality);  // "RRGGBB"

std::string List(const Ids& parts);   // "Health +5, Coin -50"
std::string Names(const Ids& names);  // "Friend, Teacher", "朋友、师父"
std::string Together(Ids names);      // "Wren, Robin and Rook"
// "Wren, Robin and Rook"; where at most three fit, "Wren, Robin and two others".
std::string People(const RoleList& people, size_t most = SIZE_MAX);
std::string Amount(std::string_view thing, int64_t count);  // "Millet x3", "3碗清汤", "50 coin"
std::string Piece(const Thing& thing);                      // one, by the name that it was given
std::string Things(const CountList& things);                // "Millet x3, Copper Ring, 50 coin"
std::string Several(int32_t textId, int64_t count);         // "one round", "three rounds"
std::string Stars(int32_t count);                           // "No star", "Two stars"

}  // namespace GameText
