/*
 * Creates property descriptors with running indexes and keeps their notes in a map made by the
 * first AddMeta.
 */
#include "framework/core/dependency_property.h"

Ref<DependencyProperty> DependencyProperty::Register(std::string name,
                                                     const engine::ValueType& type) {
  // Shared by all registrations: the first descriptor gets 0, the next 1, so an index depends on
  // the order of registration.
  static int totalCount = 0;
  return Make<DependencyProperty>(totalCount++, std::move(name), type);
}

DependencyProperty::DependencyProperty(int index, std::string name, const engine::ValueType& type)
    : index(index), propertyName(std::move(name)), propertyType(type) {}

void DependencyProperty::AddMeta(std::string_view key, const Value& value) {
  if (!meta_) meta_ = Make<engine::Map>();
  meta_->Set(key, value);
}

Value DependencyProperty::GetMeta(std::string_view key, const Value& fallback) const {
  const Value* value = meta_ ? meta_->Find(key) : nullptr;
  // The fallback is used only when the key isn't found.
  return value ? *value : fallback;
}
