/*
 * Turns rows of floats into text and back for the registered vector types; numbers that
 * WriteNumbers parts by single spaces are split at those spaces again by ReadNumbers.
 */
#include "engine/core/register_geometry.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/numbers.h"

namespace engine {

void ReadNumbers(std::string_view text, float* numbers, int count) {
  constexpr std::string_view kBetween = " ,\t\n";
  int read = 0;
  while (read < count) {
    const size_t start = text.find_first_not_of(kBetween);
    if (start == text.npos) break;
    text.remove_prefix(start);
    const size_t end = std::min(text.find_first_of(kBetween), text.size());
    const std::optional<double> number = ParseDouble(text.substr(0, end));
    if (!number) throw std::invalid_argument("no number: " + std::string(text.substr(0, end)));
    numbers[read++] = static_cast<float>(*number);
    text.remove_prefix(end);
  }
  // "2" read for three numbers gives 2 2 2, but "2 3" leaves the third as the caller set it.
  if (read == 1) std::fill(numbers + 1, numbers + count, numbers[0]);
}

std::string WriteNumbers(const float* numbers, int count) {
  std::string text;
  for (int i = 0; i < count; ++i) text += (i ? " " : "") + GeneralText(numbers[i]);
  return text;
}

}  // namespace engine
