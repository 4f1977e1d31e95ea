// Settings that are no part of the code and no choice of the player: pass phrases, keys, addresses.
// They stand in the file settings.json beside the assets.
#pragma once

#include <string>
#include <string_view>

class Settings {
 public:
  // Empty when the file or the setting is missing.
  static std::string Text(std::string_view name);

  // Reads another file from now on.
  static void SetFile(const std::string& path);
};
