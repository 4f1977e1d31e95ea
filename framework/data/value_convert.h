// Reads loosely typed values: a column may hold a number or a text of digits. A text that is no
// number gives 0; a number out of range and a node where a number is wanted throw.
#pragma once

#include <cstdint>
#include <string>

#include "engine/core/register.h"
#include "framework/core/types.h"

class JsonObject;

class ValueConvert {
 public:
  static std::string ToString(const Value& value);
  static int32_t ToInt(const Value& value);  // real numbers round, halves to the even neighbour
  static int64_t ToLong(const Value& value);
  static float ToFloat(const Value& value);

  // Never throws: what cannot be converted gives the type's default.
  static Value ConvertTo(const Value& value, const engine::ValueType& type);
  static Value DefaultOf(const engine::ValueType& type);
  template <class T>
  static T ConvertToT(const Value& value) {
    return engine::ValueTraits<T>::To(ConvertTo(value, engine::ValueTypeOf<T>()));
  }
};

// Takes two rows for equal when their ids are: 7 and "7" are.
struct JsonIdComparer {
  bool operator()(const JsonObject* a, const JsonObject* b) const;  // equal
  size_t operator()(const JsonObject* row) const;                   // hash
};
