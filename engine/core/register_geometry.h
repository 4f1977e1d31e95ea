// Points and colours as registered members: "12 24", "#f0d79a".
#pragma once

#include "engine/core/geometry.h"
#include "engine/core/register.h"
#include "engine/core/text.h"

namespace engine {

// Reads up to `count` numbers parted by blanks or commas. One number counts for all. Throws for
// what is none.
void ReadNumbers(std::string_view text, float* numbers, int count);
std::string WriteNumbers(const float* numbers, int count);

template <>
struct ValueTraits<Vec2> {
  static ValueType Type() { return {ValueType::Kind::Text, typeid(Vec2)}; }
  static Value From(const Vec2& v) {
    const float numbers[] = {v.x, v.y};
    return WriteNumbers(numbers, 2);
  }
  static Vec2 To(const Value& v) {
    float numbers[2] = {};
    ReadNumbers(ToText(v), numbers, 2);
    return {numbers[0], numbers[1]};
  }
};

template <>
struct ValueTraits<Vec3> {
  static ValueType Type() { return {ValueType::Kind::Text, typeid(Vec3)}; }
  static Value From(const Vec3& v) {
    const float numbers[] = {v.x, v.y, v.z};
    return WriteNumbers(numbers, 3);
  }
  static Vec3 To(const Value& v) {
    float numbers[3] = {};
    ReadNumbers(ToText(v), numbers, 3);
    return {numbers[0], numbers[1], numbers[2]};
  }
};

// The theme knows colours by names.
inline Color (*namedColor)(std::string_view name) = nullptr;

template <>
struct ValueTraits<Color> {
  static ValueType Type() { return {ValueType::Kind::Text, typeid(Color)}; }
  static Value From(const Color& v) { return "#" + text::ColorText(v, true); }
  static Color To(const Value& v) {
    Color color;
    const std::string text = ToText(v);
    const bool isName = !text::ParseColor(text, color) && !text.empty();
    return isName && namedColor ? namedColor(text) : color;
  }
};

}  // namespace engine
