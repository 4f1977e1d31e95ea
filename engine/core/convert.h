// Conversions between the kinds of a value. Unreadable text gives zero or the empty text; a number
// out of range or an object where a number is wanted throws.
#pragma once

#include <cstdint>
#include <string>

#include "engine/core/value.h"

namespace engine {

struct ValueType;

// None gives the empty text, a bool "True" or "False", an object its own text form.
std::string ToText(const Value& value);

// A text is read as a decimal integer with blanks and a sign around it ("1.5" gives 0); a real
// number is rounded to the nearest integer, halves to the even one.
int32_t ToInt(const Value& value);
int64_t ToLong(const Value& value);

float ToFloat(const Value& value);
double ToDouble(const Value& value);
bool ToBool(const Value& value);

// To any member's type. Never throws: what cannot be converted gives the type's default.
Value ConvertTo(const Value& value, const ValueType& type);
Value DefaultOf(const ValueType& type);

}  // namespace engine
