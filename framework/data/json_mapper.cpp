/*
 * Converts between registered objects and JSON nodes by walking the members that TypeInfo lists.
 * Writing follows the values themselves, while reading follows the declared types: FromJsonValue
 * chooses by kind, and for a class it creates an object and calls Fill, which calls FromJsonValue
 * again for each member. The mapping mode is handed down all the way, so leniency holds at every
 * depth. Input that does not fit ends in std::invalid_argument.
 */
#include "framework/data/json_mapper.h"

#include <stdexcept>

#include "engine/core/numbers.h"

using engine::List;
using engine::Map;
using engine::Member;
using engine::TypeInfo;
using engine::ValueType;

namespace {

const TypeInfo& RegisteredType(const Object& object) {
  const TypeInfo* type = TypeInfo::Of(object);
  if (!type) throw std::invalid_argument("JSON mapping of an unregistered class");
  return *type;
}

bool IsSaved(const Member& member) {
  return member.kind == Member::Kind::Property ||
         (member.kind == Member::Kind::Field && !member.isStatic);
}

// A missing value or a text that is no number is a broken file here, not a zero.
Value ToBase(const Value& json, const ValueType& type) {
  // A text member takes any plain value, null and numbers included; only nodes are refused. The
  // value is returned unconverted.
  if (type.kind == ValueType::Kind::Text) {
    if (json.As<Object>()) throw std::invalid_argument("JSON mapping: a node in place of a text");
    return json;
  }
  if (json.IsNone()) throw std::invalid_argument("JSON mapping: null in place of a value");
  // Texts for a bool or an enum are let through unchecked. For the number types "12" passes and
  // "abc" throws.
  const bool isNumber = type.kind != ValueType::Kind::Bool && type.kind != ValueType::Kind::Enum;
  if (isNumber && json.IsText() && !engine::ParseDouble(json.AsText())) {
    throw std::invalid_argument("JSON mapping: no number: " + std::string(json.AsText()));
  }
  return json;
}

template <class Node>
const Node& NodeOf(const Value& json) {
  const Node* node = json.As<Node>();
  if (!node) throw std::invalid_argument("JSON mapping: a node of the wrong kind");
  return *node;
}

}  // namespace

JsonMapper::Kind JsonMapper::KindOf(const ValueType& type) {
  switch (type.kind) {
    case ValueType::Kind::Bool:
    case ValueType::Kind::Int:
    case ValueType::Kind::Long:
    case ValueType::Kind::Float:
    case ValueType::Kind::Double:
    case ValueType::Kind::Text:
    case ValueType::Kind::Enum:
      return Kind::Base;
    case ValueType::Kind::List:
      return Kind::Array;
    case ValueType::Kind::Map:
      return Kind::Object;
    // Also takes in types that name no class at all; FromJsonValue finds no object type for those
    // and hands the JSON over unchanged.
    default:
      return Kind::Class;
  }
}

Value JsonMapper::ToJsonValue(const Value& value) {
  const Object* object = value.As<Object>();
  if (!object) return value;
  // JsonArray is a List and JsonObject a Map, so JSON nodes inside an object are rebuilt here as
  // well and the result shares no containers with the source.
  if (const auto* list = value.As<List>()) {
    const Ref<JsonArray> array = Make<JsonArray>();
    for (const Value& item : list->items) array->Add(ToJsonValue(item));
    return array;
  }
  const Ref<JsonObject> json = Make<JsonObject>();
  if (const auto* map = value.As<Map>()) {
    for (const auto& [key, entry] : *map) json->SetItem(key, ToJsonValue(entry));
    return json;
  }
  // The objects have to form a tree: the recursion keeps no record of where it has been, and a
  // reference back to an owner would never end.
  for (const Member* member : RegisteredType(*object).Members()) {
    if (!IsSaved(*member)) continue;
    json->SetItem(member->name, ToJsonValue(member->Get(const_cast<Object*>(object))));
  }
  return json;
}

std::string JsonMapper::ToText(const Value& value) {
  return JsonParser::ToJson(ToJsonValue(value));
}

Value JsonMapper::FromJsonValue(const Value& json, const ValueType& type) {
  return FromJsonValue(json, type, Mapping::Strict);
}

Value JsonMapper::FromJsonValue(const Value& json, const ValueType& type, Mapping mapping) {
  switch (KindOf(type)) {
    case Kind::Base:
      return ToBase(json, type);
    case Kind::Array: {
      const Ref<List> list = Make<List>();
      // Null gives an empty list, and further down an empty map, so the member never ends up
      // without a container.
      if (json.IsNone()) return list;
      for (const Value& item : NodeOf<JsonArray>(json).items) {
        list->items.push_back(FromJsonValue(item, *type.element, mapping));
      }
      return list;
    }
    case Kind::Object: {
      const Ref<Map> map = Make<Map>();
      if (json.IsNone()) return map;
      // Goes through the stored entries into a plain Map, so "#" keys and their hidden values
      // arrive as they are, not restored.
      for (const auto& [key, value] : NodeOf<JsonObject>(json)) {
        map->Set(key, FromJsonValue(value, *type.element, mapping));
      }
      return map;
    }
    case Kind::Class:
      break;
  }
  const TypeInfo* objectType = type.ObjectType();
  if (!objectType) return json;  // any value, or a JSON node itself
  const Ref<Object> object = objectType->Create();
  if (!object) throw std::invalid_argument("JSON mapping: the class cannot be made by name");
  // Fill returns at once for null, so a null in place of an object yields a newly created one with
  // its initial values.
  Fill(*object, json, mapping);
  return object;
}

void JsonMapper::Populate(std::string_view text, Object& target) {
  Fill(target, JsonParser::ParseAs<JsonObject>(text));
}

void JsonMapper::FillKnown(Object& target, const JsonObject& json) {
  Fill(target, &json, Mapping::Known);
}

void JsonMapper::Fill(Object& target, const Value& json, Mapping mapping) {
  if (json.IsNone()) return;
  const TypeInfo& type = RegisteredType(target);
  // Driven by the JSON, not by the class: members that the JSON does not mention keep the value
  // they have in the target.
  for (const auto& [key, value] : NodeOf<JsonObject>(json)) {
    const Member* member = type.Find(key.View());
    // In this mode {"level": null, "mood": 3} changes nothing in a class without "mood". A known
    // member with a node of the wrong kind still throws.
    if (mapping == Mapping::Known && (!member || !IsSaved(*member) || value.IsNone())) continue;
    if (!member) {
      throw std::invalid_argument("JSON mapping: " + std::string(type.Name()) + " has no member " +
                                  std::string(key.View()));
    }
    // A nested object is built anew and replaces the old one instead of being merged into it.
    // Given {"pet": {"age": 2}}, the other members of "pet" go back to their initial values, in
    // the lenient mode too.
    member->Set(&target, FromJsonValue(value, member->type, mapping));
  }
}
