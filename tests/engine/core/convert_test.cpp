/*
 * Checks how a Value becomes an int, a long, a float or text, and how ConvertTo picks among such
 * conversions by a type known at run time. The single functions give 0 for text that doesn't parse
 * but throw for lists, and the integer ones also for numbers out of range. ConvertTo gives the
 * wanted type's empty value instead.
 */
#include "engine/core/convert.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <limits>

#include "engine/core/register.h"

namespace engine {
namespace {

TEST(Convert, ToInt) {
  const struct {
    Value value;
    int expected;
  } cases[] = {{"12", 12},        {" -7\n", -7}, {"+5", 5},          {"1.5", 0},
               {"", 0},           {"12a", 0},    {"+-5", 0},         {"- 5", 0},
               {"5000000000", 0}, {2.5, 2},      {3.5, 4},           {-2.5f, -2},
               {true, 1},         {nullptr, 0},  {INT_MIN, INT_MIN}, {2147483647.4, INT_MAX}};
  for (const auto& each : cases) EXPECT_EQ(ToInt(each.value), each.expected) << ToText(each.value);
}

TEST(Convert, WhatIsNoNumberOrTooLargeThrows) {
  EXPECT_THROW(ToInt(int64_t{5000000000}), std::overflow_error);
  // The range is checked after rounding: 2147483647.4 still becomes INT_MAX in the table above,
  // while this half rounds up to 2147483648 and no longer fits.
  EXPECT_THROW(ToInt(2147483647.5), std::overflow_error);
  EXPECT_THROW(ToInt(std::nan("")), std::overflow_error);
  EXPECT_THROW(ToLong(1e19), std::overflow_error);
  EXPECT_THROW(ToLong(Make<List>()), std::invalid_argument);
  EXPECT_THROW(ToFloat(Make<List>()), std::invalid_argument);
}

// "1e60" would fit a double but not a float, so it gives 0 like other text out of range. 16777217
// is 2^24 + 1, the first whole number a float can't hold, and lands on 16777216.
TEST(Convert, ToFloat) {
  const struct {
    Value value;
    float expected;
  } cases[] = {{"1.5", 1.5f},       {" -2.5e-1 ", -0.25f},
               {".5", 0.5f},        {"5.", 5},
               {"1,5", 0},          {"nan", 0},
               {"inf", 0},          {"1e999", 0},
               {"1e60", 0},         {"1e-999", 0},
               {"0x10", 0},         {7, 7},
               {true, 1},           {nullptr, 0},
               {16777217, 16777216}};
  for (const auto& each : cases) {
    EXPECT_EQ(ToFloat(each.value), each.expected) << ToText(each.value);
  }
  // A number too large for a float becomes infinity, unlike the text "1e60".
  EXPECT_EQ(ToFloat(1e300), std::numeric_limits<float>::infinity());
}

TEST(Convert, ToText) {
  EXPECT_EQ(ToText(nullptr), "");
  EXPECT_EQ(ToText(true), "True");
  EXPECT_EQ(ToText(INT64_MIN), "-9223372036854775808");
  // The float must not be widened first: as a double it would be written 0.10000000149011612.
  EXPECT_EQ(ToText(0.1f), "0.1");
  EXPECT_EQ(ToText(0.1), "0.1");
}

TEST(Convert, ConvertToNeverThrows) {
  const Ref<List> list = Make<List>();
  const struct {
    Value value;
    const ValueType& type;
    Value expected;
  } cases[] = {
      {"", ValueTypeOf<int>(), 0},
      {"abc", ValueTypeOf<int>(), 0},
      {"12", ValueTypeOf<int>(), 12},
      {int64_t{5000000000}, ValueTypeOf<int>(), 0},
      {int64_t{5000000000}, ValueTypeOf<int64_t>(), int64_t{5000000000}},
      {list, ValueTypeOf<int>(), 0},
      {3, ValueTypeOf<float>(), 3.0f},
      {2.5, ValueTypeOf<std::string>(), "2.5"},
      {"True", ValueTypeOf<bool>(), true},
      {list, ValueTypeOf<std::vector<std::string>>(), list},
      {5, ValueTypeOf<std::vector<std::string>>(), nullptr},
      {list, ValueTypeOf<Ref<Map>>(), nullptr},
      {list, ValueTypeOf<Value>(), list},
      {7, ValueTypeOf<void>(), 7},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(ConvertTo(each.value, each.type), each.expected) << ToText(each.value);
  }
  // A single text becomes a list of one where a list of texts is wanted, while the number 5 in the
  // table gives null.
  const Value one = ConvertTo("ink", ValueTypeOf<std::vector<std::string>>());
  ASSERT_NE(one.As<List>(), nullptr);
  EXPECT_EQ(one.As<List>()->items, Args{"ink"});
}

}  // namespace
}  // namespace engine
