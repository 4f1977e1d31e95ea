/*
 * Checks the conversion of reals to integers, sums that stop at the limits, and numbers written as
 * text. Results out of range become the nearest limit and NaN becomes 0; RoundLongChecked reports
 * failure instead. GeneralText picks plain or exponent form by size, FixedText keeps to a given
 * number of decimals.
 */
#include "engine/core/numbers.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>

#include "engine/core/random.h"

namespace engine {
namespace {

const double kNan = std::nan("");
const double kInfinity = HUGE_VAL;

TEST(Numbers, RealToIntegerSaturates) {
  EXPECT_EQ(Truncate(-2.9), -2);
  EXPECT_EQ(Floor(-2.1), -3);
  EXPECT_EQ(Ceil(2.1), 3);
  // Halves go to the even neighbour, so 2.5 gives 2 and -3.5 gives -4.
  EXPECT_EQ(Round(2.5), 2);
  EXPECT_EQ(Round(-3.5), -4);
  for (const auto convert : {Truncate, Floor, Ceil, Round}) {
    EXPECT_EQ(convert(kNan), 0);
    EXPECT_EQ(convert(kInfinity), INT32_MAX);
    EXPECT_EQ(convert(-1e30), INT32_MIN);
  }
  EXPECT_EQ(TruncateLong(9.3e18), INT64_MAX);
  EXPECT_EQ(RoundLong(-9223372036854775808.0), INT64_MIN);
  // This is 2^63, one more than INT64_MAX, while -2^63 in the line above is exactly INT64_MIN and
  // fits.
  EXPECT_EQ(RoundLongChecked(9223372036854775808.0), std::nullopt);
}

TEST(Numbers, SumsAndProductsSaturate) {
  EXPECT_EQ(Saturate(int64_t{1} << 40), INT32_MAX);
  EXPECT_EQ(AddSaturated(INT64_MAX, 1), INT64_MAX);
  EXPECT_EQ(AddSaturated(INT64_MIN, -1), INT64_MIN);
  // The sign of the true product chooses the limit. INT64_MIN times -1 would be 2^63, so it stops
  // at INT64_MAX.
  EXPECT_EQ(MultiplySaturated(INT64_MAX, -2), INT64_MIN);
  EXPECT_EQ(MultiplySaturated(INT64_MIN, -1), INT64_MAX);
}

// Plain digits reach down to 0.00001 and stop below 1e15; the exponent has a sign and at least two
// digits. Negative zero loses its sign.
TEST(Numbers, GeneralTextOfDoubles) {
  const std::pair<double, const char*> cases[] = {
      {0.0, "0"},
      {-0.0, "0"},
      {0.1, "0.1"},
      {2.0, "2"},
      {-1234.5, "-1234.5"},
      {1e20, "1E+20"},
      {1e14, "100000000000000"},
      {1e15, "1E+15"},
      {1.5e-7, "1.5E-07"},
      {0.00001, "0.00001"},
      {0.1 + 0.2, "0.30000000000000004"},
      {1e-300, "1E-300"},
      {kNan, "NaN"},
      {-kInfinity, "-Infinity"},
      {123456789012345678.0, "1.2345678901234568E+17"},
  };
  for (const auto& [value, text] : cases) EXPECT_EQ(GeneralText(value), text);
}

// Floats get at most seven significant digits, so 12345678 is rounded to 1.234568E+07 and doesn't
// read back the same, as doubles do.
TEST(Numbers, GeneralTextOfFloats) {
  const std::pair<float, const char*> cases[] = {
      {0.1f, "0.1"},           {1.5f, "1.5"},
      {1234567.0f, "1234567"}, {12345678.0f, "1.234568E+07"},
      {1.0f / 3, "0.3333333"}, {3.4028235e38f, "3.402823E+38"},
  };
  for (const auto& [value, text] : cases) EXPECT_EQ(GeneralText(value), text);
}

TEST(Numbers, DoublesReadBackTheSame) {
  Random random(3);
  for (int i = 0; i < 20000; ++i) {
    // Random bits reach every magnitude, which evenly drawn numbers would not. The fixed seed
    // repeats the same values in each run.
    const auto value = std::bit_cast<double>(uint64_t{random.Next()} << 32 | random.Next());
    if (!std::isfinite(value)) continue;
    ASSERT_EQ(ParseDouble(GeneralText(value)), value);
  }
}

// Rounding starts from the decimal text, not the stored binary value: 1.005 is stored slightly
// below that and still gives 1.01. A carry may add a digit, as from 9.996 to 10.00, and what
// rounds to zero has no minus sign.
TEST(Numbers, FixedTextRoundsHalvesAwayFromZero) {
  const struct {
    double value;
    int decimals;
    const char* text;
  } cases[] = {
      {2.5, 0, "3"},
      {0.125, 2, "0.13"},
      {1.005, 2, "1.01"},
      {9.996, 2, "10.00"},
      {0.996, 2, "1.00"},
      {0.05, 1, "0.1"},
      {0.04, 1, "0.0"},
      {-0.04, 1, "0.0"},
      {0.5, 0, "1"},
      {0.4, 0, "0"},
      {-1.5, 0, "-2"},
      {99.95, 1, "100.0"},
      {1e20, 1, "100000000000000000000.0"},
      {0.001, 2, "0.00"},
      {0.0096, 2, "0.01"},
  };
  for (const auto& each : cases) EXPECT_EQ(FixedText(each.value, each.decimals), each.text);
  EXPECT_EQ(FixedText(0.45f, 1), "0.5");
  EXPECT_EQ(FixedText(16777216.0f, 0), "16777216");
}

}  // namespace
}  // namespace engine
