// Localised texts and the tuning constants of the table "global".
#pragma once

#include <string>
#include <string_view>

#include "framework/core/types.h"

class GameConfig {
 public:
  static std::string TextByKey(std::string_view key);
  static std::string Text(int id);
  static std::string FormatText(std::string_view format, const Args& args);
  static std::string Format(int id, const Args& args);

  // A whole number is a text id; any other text is meant as it stands.
  static std::string TextOrId(std::string_view text);

  static bool IsValidName(std::string_view name);

  // Constants by row id and by name; an unknown name gives 0.
  static std::string GlobalText(int id);
  static int GlobalInt(int id);
  static float GlobalFloat(int id);
  static float GlobalFloat(std::string_view name);
};
