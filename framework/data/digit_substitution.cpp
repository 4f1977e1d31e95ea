#include "framework/data/digit_substitution.h"

namespace {

// The character that stands in `to` where `character` stands in `from`; itself when there is none.
char Swap(char character, std::string_view from, std::string_view to) {
  const size_t place = from.find(character);
  return place < to.size() ? to[place] : character;
}

std::string SwapAll(std::string_view text, std::string_view from, std::string_view to) {
  std::string result(text);
  for (char& character : result) character = Swap(character, from, to);
  return result;
}

}  // namespace

std::string DigitSubstitution::Encode(std::string_view text) const {
  return SwapAll(text, source, target);
}

std::string DigitSubstitution::Decode(std::string_view text) const {
  return SwapAll(text, target, source);
}
