// The command line.
#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>

#include "framework/core/language.h"

struct Options {
  std::optional<LanguageCode> language;
  int width = 1280, height = 720;
  std::string scene;
  std::string data;
  std::optional<uint32_t> seed;
  bool offscreen = false;
  int frames = 0;  // 0: until the program is closed
  std::string picture;
  std::string walk;
  bool help = false;
};

// What was wrong with the command line, in one line.
class UsageError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

Options ReadOptions(int count, char** arguments);
std::string HelpText();
