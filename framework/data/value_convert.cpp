/*
 * Hands loose conversions on to the engine and lets hashed containers find JSON rows by their id.
 */
#include "framework/data/value_convert.h"

#include "framework/data/json.h"

std::string ValueConvert::ToString(const Value& value) { return engine::ToText(value); }
int32_t ValueConvert::ToInt(const Value& value) { return engine::ToInt(value); }
int64_t ValueConvert::ToLong(const Value& value) { return engine::ToLong(value); }
float ValueConvert::ToFloat(const Value& value) { return engine::ToFloat(value); }

Value ValueConvert::ConvertTo(const Value& value, const engine::ValueType& type) {
  return engine::ConvertTo(value, type);
}

Value ValueConvert::DefaultOf(const engine::ValueType& type) { return engine::DefaultOf(type); }

bool JsonIdComparer::operator()(const JsonObject* a, const JsonObject* b) const {
  // Two nulls are equal, but a null never equals a row, even one with id 0 that shares its hash.
  if (!a || !b) return a == b;
  return a->Int("id") == b->Int("id");
}

// Reads the id just as the equality does, since equal rows must have equal hashes.
size_t JsonIdComparer::operator()(const JsonObject* row) const { return row ? row->Int("id") : 0; }
