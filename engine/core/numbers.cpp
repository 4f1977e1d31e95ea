/*
 * Turns real numbers into integers, and numbers into text and back, with a defined result for
 * input that does not fit. The integer conversions round first and then pass one range test, which
 * leads either to a clamped number or to an empty optional. The text forms split a finite value
 * into decimal digits and a point, round those digits instead of the binary value, and lay them
 * out plainly or with an exponent. The parsers strip blanks and a leading plus, then demand that
 * from_chars uses up the rest.
 */
#include "engine/core/numbers.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace engine {
namespace {

// The first real number above the type's range; its negation is the lowest one inside.
template <class Int>
constexpr double kLimit = sizeof(Int) == 8 ? 0x1p63 : 0x1p31;

// The upper test is strict because 2^31 and 2^63 are exact doubles, while INT64_MAX is not: it
// would round up to 2^63 and let through a number whose cast is undefined. NaN fails both
// comparisons.
template <class Int>
bool Fits(double whole) {
  return whole >= -kLimit<Int> && whole < kLimit<Int>;
}

template <class Int>
Int Clamp(double whole) {
  // NaN fails Fits and is not below zero, so without this line it would come out as the maximum.
  if (std::isnan(whole)) return 0;
  if (Fits<Int>(whole)) return static_cast<Int>(whole);
  return whole < 0 ? std::numeric_limits<Int>::min() : std::numeric_limits<Int>::max();
}

template <class Int>
std::optional<Int> Checked(double whole) {
  if (!Fits<Int>(whole)) return std::nullopt;
  return static_cast<Int>(whole);
}

// The decimal digits of a number: 0.d1d2d3… times ten to the `point`.
struct Digits {
  bool negative = false;
  std::string digits;
  int point = 0;

  // Scientific form gives `count` significant digits: 1234.5 with a count of 7 prints as
  // 1.234500e+03, which ends as digits "12345" and point 4. The value must be finite, since "inf"
  // has no exponent to split at.
  Digits(double value, int count) : negative(std::signbit(value)) {
    char buffer[40];
    const auto end = std::to_chars(buffer, buffer + sizeof(buffer), std::fabs(value),
                                   std::chars_format::scientific, count - 1)
                         .ptr;
    const std::string_view text(buffer, end - buffer);
    const size_t e = text.find('e');
    for (const char c : text.substr(0, e)) {
      if (c != '.') digits += c;
    }
    // from_chars reads a minus but no plus, so the plus is skipped and the minus stays.
    const std::string_view exponent = text.substr(e + (text[e + 1] == '+' ? 2 : 1));
    std::from_chars(exponent.data(), exponent.data() + exponent.size(), point);
    ++point;
    DropZeros();
  }

  void DropZeros() {
    // With nothing but zeros the search gives npos, and npos + 1 is 0, so zero is held as no
    // digits at all.
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.empty()) point = 0;
  }

  // Keeps that many digits after the point; halves go away from zero.
  void RoundTo(int decimals) {
    // The index of the first digit to drop. It is negative when the number starts more than one
    // place below the last one kept.
    const int keep = point + decimals;
    if (keep >= static_cast<int>(digits.size())) return;
    // With a negative `keep` the first dropped digit is a leading zero, so 0.0009 to two decimals
    // (digits "9", point -3, keep -1) becomes zero.
    const bool up = keep >= 0 && digits[keep] >= '5';
    digits.resize(keep > 0 ? keep : 0);
    if (up) {
      while (!digits.empty() && digits.back() == '9') digits.pop_back();
      if (digits.empty()) {
        digits = "1";
        // All kept digits were nines, or none were kept. 9.99 to one decimal carries into a new
        // place and gives 10.0; 0.006 to two decimals has keep 0 and becomes one unit of the last
        // place, 0.01.
        point = keep > 0 ? point + 1 : 1 - decimals;
      } else {
        // The nines taken off read as zeros through At: 1.299 to two decimals goes from "129" to
        // "12" to "13", which prints as 1.30.
        ++digits.back();
      }
    }
    DropZeros();
  }

  // Places outside the stored digits are zeros, both those between the point and the first digit
  // and those after the last.
  char At(int place) const {
    return place >= 0 && place < static_cast<int>(digits.size()) ? digits[place] : '0';
  }
};

const char* NonFiniteText(double value) {
  if (std::isnan(value)) return "NaN";
  return value < 0 ? "-Infinity" : "Infinity";
}

// Digits beyond `decimals` are cut and not rounded, so callers round first or ask for enough
// places. The sign goes when no digit is left: -0.001 to two decimals is "0.00".
std::string PlainText(const Digits& number, int decimals) {
  std::string text = number.negative && !number.digits.empty() ? "-" : "";
  if (number.point <= 0) text += '0';
  for (int i = 0; i < number.point; ++i) text += number.At(i);
  if (decimals > 0) text += '.';
  for (int i = 0; i < decimals; ++i) text += number.At(number.point + i);
  return text;
}

// Plain from 0.00001 up to `precision` integer digits, else with an exponent of at least two
// digits: 0.000001 is "1E-06", and 12345678 at precision 7 is "1.234568E+07".
std::string GeneralText(const Digits& number, int precision) {
  const int exponent = number.point - 1;
  const int count = static_cast<int>(number.digits.size());
  if (number.digits.empty() || (exponent >= -5 && exponent < precision)) {
    return PlainText(number, count > number.point ? count - number.point : 0);
  }
  std::string text = number.negative ? "-" : "";
  text += number.digits[0];
  if (count > 1) text.append(".").append(number.digits, 1);
  text += exponent < 0 ? "E-" : "E+";
  if (std::abs(exponent) < 10) text += '0';
  return text + std::to_string(std::abs(exponent));
}

bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// Without the blanks around it and a leading plus, which from_chars does not know.
std::string_view NumberPart(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  // A plus before a minus stays, so that from_chars refuses "+-5" instead of reading -5.
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  return text;
}

}  // namespace

int32_t Truncate(double value) { return Clamp<int32_t>(std::trunc(value)); }
int64_t TruncateLong(double value) { return Clamp<int64_t>(std::trunc(value)); }
int32_t Floor(double value) { return Clamp<int32_t>(std::floor(value)); }
int32_t Ceil(double value) { return Clamp<int32_t>(std::ceil(value)); }
// nearbyint follows the current rounding mode, by default to even: 2.5 gives 2 and 3.5 gives 4.
int32_t Round(double value) { return Clamp<int32_t>(std::nearbyint(value)); }
int64_t RoundLong(double value) { return Clamp<int64_t>(std::nearbyint(value)); }

// NaN gives an empty result here, where Round gives 0.
std::optional<int32_t> RoundChecked(double value) {
  return Checked<int32_t>(std::nearbyint(value));
}
std::optional<int64_t> RoundLongChecked(double value) {
  return Checked<int64_t>(std::nearbyint(value));
}

int32_t Saturate(int64_t value) {
  if (value > INT32_MAX) return INT32_MAX;
  return value < INT32_MIN ? INT32_MIN : static_cast<int32_t>(value);
}

int64_t AddSaturated(int64_t a, int64_t b) {
  int64_t sum;
  if (!__builtin_add_overflow(a, b, &sum)) return sum;
  // A sum overflows only when both signs agree, so the sign of `a` tells the direction.
  return a < 0 ? INT64_MIN : INT64_MAX;
}

int64_t MultiplySaturated(int64_t a, int64_t b) {
  int64_t product;
  if (!__builtin_mul_overflow(a, b, &product)) return product;
  return (a < 0) != (b < 0) ? INT64_MIN : INT64_MAX;
}

std::string FixedText(double value, int decimals) {
  if (!std::isfinite(value)) return NonFiniteText(value);
  // Fifteen digits forgive what binary fractions miss: 1.005 rounds up to 1.01.
  Digits number(value, std::fabs(value) < 1e15 ? 15 : 17);
  number.RoundTo(decimals);
  return PlainText(number, decimals);
}

std::string FixedText(float value, int decimals) {
  if (!std::isfinite(value)) return NonFiniteText(value);
  // Widening shows digits that a float never had, 0.1f being about 0.10000000149; seven digits
  // hide them. From 1e7 on, seven would already round the integer part.
  Digits number(value, std::fabs(value) < 1e7f ? 7 : 17);
  number.RoundTo(decimals);
  return PlainText(number, decimals);
}

std::string GeneralText(float value) {
  if (!std::isfinite(value)) return NonFiniteText(value);
  return GeneralText(Digits(value, 7), 7);
}

std::string GeneralText(double value) {
  if (!std::isfinite(value)) return NonFiniteText(value);
  // The shortest text that reads back is the one of 15 digits whenever it has no more than these.
  char shortest[32];
  const char* const end = std::to_chars(shortest, shortest + sizeof(shortest), value).ptr;
  const std::string_view plain(shortest, end - shortest);
  // Fifteen characters hold at most 15 digits. Zero takes the longer way because to_chars writes
  // "-0" for a negative zero.
  if (value != 0 && plain.size() <= 15 && plain.find('e') == plain.npos) return std::string(plain);

  const std::string text = GeneralText(Digits(value, 15), 15);
  // 0.1 + 0.2 prints as 0.3 with 15 digits, which reads back as another number, so 17 digits give
  // 0.30000000000000004.
  if (ParseDouble(text) == value) return text;
  return GeneralText(Digits(value, 17), 17);
}

std::optional<int64_t> ParseLong(std::string_view text) {
  const std::string_view part = NumberPart(text);
  int64_t number = 0;
  const auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), number);
  // Overflow and empty text set the error; "12a" sets none but stops before the end.
  if (error != std::errc() || end != part.data() + part.size()) return std::nullopt;
  return number;
}

std::optional<double> ParseDouble(std::string_view text) {
  const std::string_view part = NumberPart(text);
  if (part.find_first_not_of("0123456789.+-eE") != part.npos) return std::nullopt;  // "inf", "nan"
  double number = 0;
  const auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), number);
  if (end != part.data() + part.size()) return std::nullopt;
  if (error == std::errc::result_out_of_range) {
    // from_chars reports overflow and underflow alike, so the exponent's sign tells them apart:
    // 1e-999 reads as 0, 1e999 as empty.
    const bool tiny = part.find("e-") != part.npos || part.find("E-") != part.npos;
    return tiny ? std::optional(0.0) : std::nullopt;
  }
  if (error != std::errc()) return std::nullopt;
  return number;
}

}  // namespace engine
