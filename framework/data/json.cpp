/*
 * Gives JsonObject its hidden members and its copies, and joins the parser's entry points to
 * JsonReader and JsonWriter. Item() and SetItem() look for a "#" twin of the key first and pass
 * its value through one substitution shared by the whole program; the other accessors work on the
 * stored entries. The reader and the writer report failure by returning false, which Parse,
 * ParseFile and ToJson turn into exceptions.
 */
#include "framework/data/json.h"

#include <stdexcept>

#include "engine/core/convert.h"
#include "engine/core/text.h"
#include "framework/data/digit_substitution.h"
#include "framework/data/json_mapper.h"
#include "framework/data/json_reader.h"
#include "framework/data/json_writer.h"

namespace {

// Not owned: whoever sets it must keep it alive as long as it is set. A value hidden under one
// setting has to be restored under the same one.
const DigitSubstitution* substitution = nullptr;

// The value becomes text first, so a number that was hidden comes back from Item() as text; Int()
// and its kin convert it again.
std::string Hide(const Value& value) {
  const std::string text = engine::ToText(value);
  return substitution ? substitution->Encode(text) : text;
}

std::string Restore(const Value& value) {
  const std::string text = engine::ToText(value);
  return substitution ? substitution->Decode(text) : text;
}

// Writes registered objects as their members.
class ReflectionJsonStrategy : public JsonConversionStrategy {
 public:
  // False for an unregistered class makes the writer fail with the path to it. The conversion
  // covers the whole tree below the object, so an unregistered object inside a registered one
  // throws from the mapper instead.
  bool TryConvertForWrite(const Value& value, Value& converted) const override {
    const Object* object = value.As<Object>();
    if (!object || !engine::TypeInfo::Of(*object)) return false;
    converted = JsonMapper::ToJsonValue(value);
    return true;
  }
};

// Only JSON nodes are cloned; an object of another class is handed on as it is.
Value DeepCopy(const Value& value) {
  if (const auto* object = value.As<JsonObject>()) return object->Clone();
  if (const auto* array = value.As<JsonArray>()) {
    const Ref<JsonArray> copy = Make<JsonArray>();
    for (const Value& item : array->items) copy->Add(DeepCopy(item));
    return copy;
  }
  return value;
}

}  // namespace

void JsonObject::SetSubstitution(const DigitSubstitution* digits) { substitution = digits; }
const DigitSubstitution* JsonObject::Substitution() { return substitution; }

const Value* JsonObject::FindHidden(std::string_view key) const {
  // The flag spares most lookups the building of a second key. It is never cleared, so true only
  // means that a search is worth while.
  return mayHide_ ? Find("#" + std::string(key)) : nullptr;
}

Value JsonObject::Item(std::string_view key) const {
  if (const Value* hidden = FindHidden(key)) return Restore(*hidden);
  return Map::Get(key);
}

void JsonObject::SetItem(std::string_view key, Value value) {
  SetItem(engine::SharedText(key), std::move(value));
}

void JsonObject::SetItem(const engine::SharedText& key, Value value) {
  // Once "#gold" is there, SetItem("gold", 5) stores the hidden 5 under "#gold" and adds no plain
  // "gold". The twin has to exist first, put there under its full key.
  if (FindHidden(key.View())) {
    Map::Set("#" + std::string(key.View()), Hide(value));
    return;
  }
  if (key.View().starts_with('#')) mayHide_ = true;
  Map::Set(key, std::move(value));
}

std::string JsonObject::Text(std::string_view key) const { return engine::ToText(Item(key)); }
int32_t JsonObject::Int(std::string_view key) const { return engine::ToInt(Item(key)); }
int64_t JsonObject::Long(std::string_view key) const { return engine::ToLong(Item(key)); }
float JsonObject::Float(std::string_view key) const { return engine::ToFloat(Item(key)); }

JsonObject* JsonObject::Child(std::string_view key) const {
  const Value* value = Find(key);
  return value ? value->As<JsonObject>() : nullptr;
}

JsonArray* JsonObject::Array(std::string_view key) const {
  const Value* value = Find(key);
  return value ? value->As<JsonArray>() : nullptr;
}

void JsonObject::Add(std::string_view key, Value value) {
  // Only the key as given is checked: Add("gold") succeeds beside "#gold", and Item("gold") still
  // returns the hidden value.
  if (Contains(key)) throw std::invalid_argument("the key is there already: " + std::string(key));
  if (key.starts_with('#')) mayHide_ = true;
  Map::Set(key, std::move(value));
}

Value JsonObject::At(int64_t position) const {
  if (position < 0) return {};
  const Entry* entry = Map::At(static_cast<size_t>(position));
  if (!entry) throw std::out_of_range("index");
  return entry->value;
}

Ref<JsonObject> JsonObject::Clone() const {
  const Ref<JsonObject> copy = Make<JsonObject>();
  // Map::Set below goes around the code that raises this flag, so without this line the copy would
  // never look for its hidden members.
  copy->mayHide_ = mayHide_;
  copy->Reserve(Count());
  // SetItem would redirect a plain member into its "#" twin if that was copied earlier; the raw
  // Set keeps both as they were.
  for (const Entry& entry : *this) copy->Map::Set(entry.key, DeepCopy(entry.value));
  return copy;
}

std::string JsonObject::ToText() const { return JsonParser::ToJson(this); }
std::string JsonArray::ToText() const { return JsonParser::ToJson(this); }

bool JsonParser::TryParse(std::string_view text, Value& value) {
  return JsonReader(text).ReadValue(value);
}

Value JsonParser::Parse(std::string_view text) {
  Value value;
  if (!TryParse(text, value)) throw std::invalid_argument("Invalid JSON string");
  return value;
}

Value JsonParser::ParseFile(std::string_view content) {
  JsonReader reader(content);
  Value value;
  if (reader.ReadValue(value)) return value;
  // This is where the reader gave up, which can be well behind the mistake: a text that is never
  // closed is noticed only at the end of the content.
  const auto offset = static_cast<size_t>(reader.Position() - content.data());
  const int line = engine::text::LineAt(content, offset);
  throw std::invalid_argument("line " + std::to_string(line) + ": Invalid JSON string");
}

Ref<Object> JsonParser::ParseNode(std::string_view text) {
  const Value value = Parse(text);
  const Ref<Object> node = value.As<Object>();
  if (!node && !value.IsNone()) throw std::invalid_argument("the JSON text holds a plain value");
  return node;
}

std::string JsonParser::ToJson(const Value& value) {
  static const ReflectionJsonStrategy strategy;
  return ToJson(value, strategy);
}

std::string JsonParser::ToJson(const Value& value, const JsonConversionStrategy& strategy) {
  JsonWriter writer(strategy);
  // The writer collects the keys on its way out of the failed value, so the message reads like
  // "/heroes/3 is no JSON value" for the fourth item of "heroes".
  if (!writer.Write(value)) throw std::invalid_argument("can't write JSON: " + writer.Fault());
  return writer.Text();
}
