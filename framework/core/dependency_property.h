// Describes a bindable property of a script: its name, the type of its value, and notes about it.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/type_info.h"
#include "framework/core/types.h"

class DependencyProperty : public Object {
 public:
  // A new descriptor with the next index. The void type marks a property without a value, such as
  // a click.
  static Ref<DependencyProperty> Register(std::string name, const engine::ValueType& type);

  const int index;
  const std::string propertyName;
  const engine::ValueType propertyType;

  // Notes: "def" is the value that reads while nothing is stored, "mode" the preferred bind mode.
  void AddMeta(std::string_view key, const Value& value);
  Value GetMeta(std::string_view key, const Value& fallback = {}) const;

  // May refuse a value before it is stored.
  using ValidateDelegate = std::function<bool(const Value&)>;
  ValidateDelegate validate;

  DependencyProperty(int index, std::string name, const engine::ValueType& type);

 private:
  Ref<engine::Map> meta_;
};
