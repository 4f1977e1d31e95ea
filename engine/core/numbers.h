// Number rules that the game relies on: nothing wraps around, nothing is undefined, no locale.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// The integer part of a real number and its neighbours. NaN gives 0, out of range saturates.
int32_t Truncate(double value);
int64_t TruncateLong(double value);
int32_t Floor(double value);
int32_t Ceil(double value);
int32_t Round(double value);  // halves to the even neighbour
int64_t RoundLong(double value);

// Empty when the rounded number does not fit.
std::optional<int32_t> RoundChecked(double value);
std::optional<int64_t> RoundLongChecked(double value);

// Clamps a 64-bit result into a 32-bit store.
int32_t Saturate(int64_t value);
int64_t AddSaturated(int64_t a, int64_t b);
int64_t MultiplySaturated(int64_t a, int64_t b);

// Text forms, always with "." and never with the machine's locale.
std::string FixedText(double value, int decimals);  // halves away from zero
std::string FixedText(float value, int decimals);
std::string GeneralText(float value);   // at most 7 digits, E notation beyond them
std::string GeneralText(double value);  // the fewest of 15 or 17 digits that read back the same

// The whole text as a decimal number, blanks around it and a sign allowed; else empty.
std::optional<int64_t> ParseLong(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);

}  // namespace engine
