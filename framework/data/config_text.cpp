/*
 * Turns the columns of a row into names, descriptions and icons. Column gives an empty text for a
 * missing row, so its callers pass null on unchecked. Names and descriptions then go through
 * ResolveText, icons through the function set by SetIconSource.
 */
#include "framework/data/config_text.h"

#include "engine/render/sprite.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"

namespace {

std::string Column(const JsonObject* row, std::string_view name) {
  return row ? row->Text(name) : std::string();
}

ConfigText::IconSource iconSource = nullptr;

}  // namespace

std::string ConfigText::Name(const JsonObject* row) { return ResolveText(Column(row, "name")); }
std::string ConfigText::Desc(const JsonObject* row) { return ResolveText(Column(row, "desc")); }
std::string ConfigText::ResolveText(std::string_view text) { return GameConfig::TextOrId(text); }
std::string ConfigText::IconName(const JsonObject* row) { return Column(row, "icon"); }

void ConfigText::SetIconSource(IconSource source) { iconSource = source; }

Ref<engine::Sprite> ConfigText::Icon(const JsonObject* row) { return IconOf(IconName(row)); }

Ref<engine::Sprite> ConfigText::IconOf(const std::string& name) {
  // Until a source is set there are no pictures, and callers get null.
  return iconSource ? iconSource(name) : nullptr;
}

bool ConfigText::IsMarry(const JsonObject* row) { return row && row->Int("marry") == 1; }

bool ConfigText::IsSpecialPlace(const JsonObject* row) {
  const int place = row ? row->Int("place") : 0;
  // So -1 is special, while -4, 0 and 5 are not; a missing row counts as 0.
  return place < 0 && place != -4;
}

std::string ConfigText::SexText(int sex) {
  switch (sex) {
    case 0:
      return GameConfig::Text(2097);
    case 1:
      return GameConfig::Text(2098);
    case 2:
      return GameConfig::Text(3527);
    default:
      // Any other number shows the text with id 0.
      return GameConfig::Text(0);
  }
}
