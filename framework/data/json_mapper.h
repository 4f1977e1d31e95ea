// Writes whole objects as JSON and reads them back, through the members that their classes
// register.
#pragma once

#include <string>
#include <string_view>

#include "engine/core/register.h"
#include "framework/core/types.h"
#include "framework/data/json.h"

class JsonMapper {
 public:
  // How a type is written: as it is, as an array, as an object of its keys, as one of its members.
  enum class Kind { Base, Array, Object, Class };
  static Kind KindOf(const engine::ValueType& type);

  // Members in order of registration.
  static Value ToJsonValue(const Value& value);
  static std::string ToText(const Value& value);

  // Throws for a node of the wrong kind, for a value that cannot be converted and for a member that
  // the class does not have; the target may then be partly filled.
  static Value FromJsonValue(const Value& json, const engine::ValueType& type);
  static void Populate(std::string_view text, Object& target);

  // For messages of a peer that may be older or newer: members that the class does not have are
  // skipped, null changes nothing.
  static void FillKnown(Object& target, const JsonObject& json);

  template <class T>
  static Ref<T> FromText(std::string_view text) {
    const Ref<T> object = Make<T>();
    Populate(text, *object);
    return object;
  }

 private:
  enum class Mapping { Strict, Known };
  static Value FromJsonValue(const Value& json, const engine::ValueType& type, Mapping mapping);
  static void Fill(Object& target, const Value& json, Mapping mapping = Mapping::Strict);
};
