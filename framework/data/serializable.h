// Bases of records that no table describes and that are saved as whole JSON texts.
#pragma once

#include <string>
#include <string_view>

#include "engine/core/text_map.h"
#include "framework/core/text_serializable.h"
#include "framework/data/json_mapper.h"

// Saves the members that its class registers.
class SerializableObject : public Object, public ITextSerializable {
 public:
  std::string Serialize() override { return JsonMapper::ToText(this); }
  void Deserialize(const std::string& text) override {
    if (!text.empty()) JsonMapper::Populate(text, *this);
  }
};

// A dictionary that is saved as one JSON object.
template <class T>
class SerializableMap : public Object, public ITextSerializable {
 public:
  T Get(std::string_view key) const { return entries_.Get(key); }  // a default without the key
  void Set(std::string_view key, T value) { entries_.Set(key, std::move(value)); }
  void Remove(std::string_view key) { entries_.Remove(key); }
  void Clear() { entries_.Clear(); }
  const engine::TextMap<T>& Entries() const { return entries_; }

  std::string Serialize() override { return JsonParser::ToJson(ToJsonValue()); }
  void Deserialize(const std::string& text) override { FromJsonValue(JsonParser::Parse(text)); }

  Value ToJsonValue() const {
    return JsonMapper::ToJsonValue(engine::ValueTraits<engine::TextMap<T>>::From(entries_));
  }
  void FromJsonValue(const Value& json) {
    const engine::ValueType& type = engine::ValueTypeOf<engine::TextMap<T>>();
    entries_ = engine::ValueTraits<engine::TextMap<T>>::To(JsonMapper::FromJsonValue(json, type));
  }

 private:
  engine::TextMap<T> entries_;
};
