// What a configuration row shows: name, description and icon, where a whole number stands for a
// text id. Without a row all is empty.
#pragma once

#include <string>
#include <string_view>

#include "framework/core/types.h"

class JsonObject;
namespace engine {
class Sprite;
}

class ConfigText {
 public:
  static std::string Name(const JsonObject* row);
  static std::string Desc(const JsonObject* row);
  static std::string ResolveText(std::string_view text);

  static std::string IconName(const JsonObject* row);
  static Ref<engine::Sprite> Icon(const JsonObject* row);

  static bool IsMarry(const JsonObject* row);
  static bool IsSpecialPlace(const JsonObject* row);
  static std::string SexText(int sex);  // 0 male, 1 female, 2 neutral

  // Pictures by icon name. Which sheet holds an icon is the game's business: it sets the source.
  using IconSource = Ref<engine::Sprite> (*)(const std::string& name);
  static void SetIconSource(IconSource source);
  static Ref<engine::Sprite> IconOf(const std::string& name);
};
