// Keeps single values out of sight in tables and memory: digits and separators of number lists are
// swapped for other characters. It hides, it does not protect.
#pragma once

#include <string>
#include <string_view>

class DigitSubstitution {
 public:
  std::string source = "0123456789";
  std::string target;

  // Characters outside both alphabets pass unchanged.
  std::string Encode(std::string_view text) const;
  std::string Decode(std::string_view text) const;
};
