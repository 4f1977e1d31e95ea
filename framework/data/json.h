// JSON values: tables and their rows, saved games, records and messages are trees of these nodes.
//
// A node holds engine values: none, bool, 64-bit integer, double, text, JsonObject, JsonArray.
//
//   const Ref<JsonObject> row = JsonParser::ParseAs<JsonObject>(text);
//   row->Int("power");                  // 0 when missing
//   row->SetItem("name", "Old Oak");
//   JsonParser::ToJson(row);
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/core/types.h"

class DigitSubstitution;
class JsonArray;

// Members in the order in which they were added; a removed one leaves its place to the next new
// one.
//
// A member whose key is "#" + name holds the value of `name` in hidden form. Item() and SetItem()
// restore and hide it; everything else takes keys as they are.
class JsonObject : public engine::Map {
 public:
  // Null for a missing key.
  Value Item(std::string_view key) const;
  void SetItem(std::string_view key, Value value);
  void SetItem(const engine::SharedText& key, Value value);

  // Item() converted as value_convert.h describes.
  std::string Text(std::string_view key) const;
  int32_t Int(std::string_view key) const;
  int32_t Int(std::string_view key, int32_t missing) const {
    return ContainsKey(key) ? Int(key) : missing;
  }
  int64_t Long(std::string_view key) const;
  float Float(std::string_view key) const;

  // The child node under a plain key; null when there is none or it is of the other kind.
  JsonObject* Child(std::string_view key) const;
  JsonArray* Array(std::string_view key) const;

  void Add(std::string_view key, Value value);  // throws when the key is there already
  bool ContainsKey(std::string_view key) const { return Contains(key); }
  Value At(int64_t position) const;  // throws beyond the end; null before the start

  // A copy down to the leaves.
  Ref<JsonObject> Clone() const;

  std::string ToText() const override;  // the JSON text

  // Hides and restores the "#" members; null leaves them as they are.
  static void SetSubstitution(const DigitSubstitution* digits);
  static const DigitSubstitution* Substitution();

 private:
  using Map::Get;  // Item() knows of hidden members
  using Map::Set;

  const Value* FindHidden(std::string_view key) const;

  bool mayHide_ = false;  // it has, or had, a "#" member
};

class JsonArray : public engine::List {
 public:
  using List::List;

  size_t Count() const { return items.size(); }
  void Add(Value value) { items.push_back(std::move(value)); }

  std::string ToText() const override;  // the JSON text
};

// Lets the writer write what is no JSON value.
class JsonConversionStrategy {
 public:
  virtual ~JsonConversionStrategy() = default;
  virtual bool TryConvertForWrite(const Value& value, Value& converted) const = 0;
};

class JsonParser {
 public:
  // Reads one value; what follows it is not looked at, and commas are free. Throws
  // std::invalid_argument for anything else.
  static Value Parse(std::string_view text);
  static bool TryParse(std::string_view text, Value& value);
  static Value ParseFile(std::string_view content);  // the error names the line

  // The object or array of a text; null for the text "null" and for a node of the other kind.
  // Throws for a plain value.
  template <class Node = JsonObject>
  static Ref<Node> ParseAs(std::string_view text) {
    return Ref<Node>(dynamic_cast<Node*>(ParseNode(text).get()));
  }

  // The shortest text, without blanks. Registered objects are written with their members. Throws
  // std::invalid_argument with the keys that lead to a value that cannot be written.
  static std::string ToJson(const Value& value);
  static std::string ToJson(const Value& value, const JsonConversionStrategy& strategy);

 private:
  static Ref<Object> ParseNode(std::string_view text);
};
