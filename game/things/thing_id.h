// What a thing's id tells without making the thing: "2001" is equipment, "100001" a person.
#pragma once

#include <string>
#include <string_view>

#include "game/core/kinds.h"

class JsonObject;

namespace ThingId {

inline constexpr float PriceFactor = 1;

ThingKind Kind(std::string_view id);  // None for an id of no kind
const char* Table(std::string_view id);
const JsonObject* Row(std::string_view id);  // null: no table knows it
std::string Name(std::string_view id);
int32_t UseMax(std::string_view id);  // how often the player may use it, 0 = always

bool IsStacked(std::string_view id);   // one count, as of money, that may fall below 0
bool IsSeparate(std::string_view id);  // each piece is a thing of its own

int32_t PriceOf(const JsonObject& row);
constexpr int32_t MakeKindKey(ThingKind kind, int32_t subKind, int32_t n = 0) {
  return static_cast<int32_t>(kind) * 1000 + subKind * 100 + n * 10;
}

}  // namespace ThingId
