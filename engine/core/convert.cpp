/*
 * Turns a value of one kind into another, in two layers. The lower one is a function for each
 * plain target, which switches on the kind of the value and may throw. ConvertTo lies above it: a
 * value that already fits passes through unchanged, anything else goes to Converted, and what that
 * throws ends as DefaultOf the type. Nothing is remembered here between calls.
 */
#include "engine/core/convert.h"

#include <limits>
#include <stdexcept>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/core/type_info.h"

namespace engine {
namespace {

[[noreturn]] void NotANumber() {
  throw std::invalid_argument("an object was given where a number is wanted");
}

// Makes an exception of an empty result. Direct callers of ToLong see it, ConvertTo catches it.
template <class Int>
Int InRange(std::optional<Int> number) {
  if (!number) throw std::overflow_error("the number is out of range");
  return *number;
}

// Casting a double beyond the range of float is undefined, so such numbers become infinite first:
// 1e39 gives infinity, -1e39 minus infinity. NaN fails both comparisons and is cast as it is.
float Narrow(double value) {
  constexpr double kLargest = std::numeric_limits<float>::max();
  if (value > kLargest) return std::numeric_limits<float>::infinity();
  if (value < -kLargest) return -std::numeric_limits<float>::infinity();
  return static_cast<float>(value);
}

bool IsOf(const Value& value, const ValueType& type) {
  using Kind = ValueType::Kind;
  switch (type.kind) {
    case Kind::Void:
    case Kind::Any:
      return true;
    case Kind::Bool:
      return value.IsBool();
    case Kind::Int:
      // The value holds 64 bits, the type wants 32: 3000000000 is changed by Saturate, so it does
      // not fit.
      return value.IsInt() && value.AsInt() == Saturate(value.AsInt());
    case Kind::Enum:
    case Kind::Long:
      return value.IsInt();
    case Kind::Float:
      // The kind must match exactly: an integer for a float member does not fit and is converted.
      return value.GetKind() == Value::Kind::Float;
    case Kind::Double:
      return value.GetKind() == Value::Kind::Double;
    case Kind::Text:
      return value.IsText();
    case Kind::List:
      return value.As<List>() != nullptr;
    case Kind::Map:
      return value.As<Map>() != nullptr;
    case Kind::Callback:
      return value.GetKind() == Value::Kind::Callback;
    case Kind::Object: {
      const Object* object = value.As<Object>();
      // A null object never fits. Without an instance test, an object of any class does.
      return object && (!type.isInstance || type.isInstance(*object));
    }
  }
  return false;
}

// An unreadable text throws here, so that ConvertTo gives the default.
Value Converted(const Value& value, const ValueType& type) {
  using Kind = ValueType::Kind;
  switch (type.kind) {
    case Kind::Bool:
      return ToBool(value);
    case Kind::Int:
      return ToInt(value);
    case Kind::Long:
      return ToLong(value);
    case Kind::Float:
      return ToFloat(value);
    case Kind::Double:
      return ToDouble(value);
    case Kind::Text:
      return ToText(value);
    case Kind::Enum: {
      // Names come first; text that is no name of this enum is read as a number, so "3" works as
      // well.
      const int64_t* named = EnumNames::Find(type.cpp, value.AsText());
      return named ? *named : ToInt(value);
    }
    default:
      return DefaultOf(type);
  }
}

}  // namespace

std::string ToText(const Value& value) {
  switch (value.GetKind()) {
    case Value::Kind::None:
    case Value::Kind::NoResult:
      return {};
    case Value::Kind::Bool:
      return value.AsBool() ? "True" : "False";
    case Value::Kind::Int:
      return std::to_string(value.AsInt());
    case Value::Kind::Float:
      return GeneralText(value.AsFloat());
    case Value::Kind::Double:
      return GeneralText(value.AsDouble());
    case Value::Kind::Text:
      return std::string(value.AsText());
    case Value::Kind::Object: {
      const Object* object = value.As<Object>();
      return object ? object->ToText() : std::string();
    }
    case Value::Kind::Callback:
      return "EventCallback";
  }
  return {};
}

int64_t ToLong(const Value& value) {
  switch (value.GetKind()) {
    case Value::Kind::None:
      return 0;
    case Value::Kind::Bool:
      return value.AsBool();
    case Value::Kind::Int:
      return value.AsInt();
    case Value::Kind::Float:
      // Halves go to the even neighbour: 2.5 gives 2, 3.5 gives 4.
      return InRange(RoundLongChecked(value.AsFloat()));
    case Value::Kind::Double:
      return InRange(RoundLongChecked(value.AsDouble()));
    case Value::Kind::Text:
      return ParseLong(value.AsText()).value_or(0);
    default:
      NotANumber();
  }
}

// Narrows what ToLong gives. The text "3000000000" gives 0, while the number 3000000000 throws.
int32_t ToInt(const Value& value) {
  const int64_t number = ToLong(value);
  if (number == Saturate(number)) return static_cast<int32_t>(number);
  if (value.IsText()) return 0;  // as unreadable as any other text that is no 32-bit number
  throw std::overflow_error("the number is out of range");
}

double ToDouble(const Value& value) {
  switch (value.GetKind()) {
    case Value::Kind::None:
      return 0;
    case Value::Kind::Bool:
      return value.AsBool();
    case Value::Kind::Int:
      return static_cast<double>(value.AsInt());
    case Value::Kind::Float:
      return value.AsFloat();
    case Value::Kind::Double:
      return value.AsDouble();
    case Value::Kind::Text:
      return ParseDouble(value.AsText()).value_or(0);
    default:
      NotANumber();
  }
}

float ToFloat(const Value& value) {
  // Straight to float, since the way through double would round a large integer twice and could
  // end at another neighbour.
  if (value.IsInt()) return static_cast<float>(value.AsInt());
  const float number = Narrow(ToDouble(value));
  // The difference is 0 for a finite number and NaN for infinity or NaN. So the text "1e39" gives
  // 0, while the double 1e39 stays infinite.
  const bool isUnreadable = value.IsText() && number - number != 0;
  return isUnreadable ? 0 : number;
}

// Any number but zero is true, NaN included. Text must be one of three spellings, so the text "1"
// is false though the number 1 is true.
bool ToBool(const Value& value) {
  if (!value.IsText()) return ToDouble(value) != 0;
  const std::string_view word = text::Trim(value.AsText());
  return word == "true" || word == "True" || word == "TRUE";
}

Value ConvertTo(const Value& value, const ValueType& type) {
  if (type.kind == ValueType::Kind::Void || type.kind == ValueType::Kind::Any) return value;
  // Tested before the list rule below, or empty text given for a list of texts would become a list
  // with one empty element.
  if (value.IsText() && value.AsText().empty()) return DefaultOf(type);
  if (IsOf(value, type)) return value;
  if (value.IsNone()) return DefaultOf(type);
  if (type.kind == ValueType::Kind::List) {
    // One element stands for a list of one, when it is of the right type as it is.
    if (!type.element || !IsOf(value, *type.element)) return {};
    return Make<List>(std::vector<Value>{value});
  }
  try {
    return Converted(value, type);
  } catch (const std::exception&) {
    return DefaultOf(type);
  }
}

Value DefaultOf(const ValueType& type) {
  switch (type.kind) {
    case ValueType::Kind::Bool:
      return false;
    case ValueType::Kind::Int:
    case ValueType::Kind::Long:
    case ValueType::Kind::Enum:
      return 0;
    case ValueType::Kind::Float:
      return 0.0f;
    case ValueType::Kind::Double:
      return 0.0;
    case ValueType::Kind::Text:
      return "";
    default:
      return {};
  }
}

}  // namespace engine
