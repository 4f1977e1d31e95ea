/*
 * Passes text lookups on to AppUtil and reads tuning numbers from the rows of a config table.
 * Lookups by row id read the row's text on each call and convert it, while lookups by name go
 * through a static cache that is rebuilt when the config hands out another table.
 */
#include "framework/data/game_config.h"

#include "engine/core/numbers.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/value_convert.h"

std::string GameConfig::TextByKey(std::string_view key) { return AppUtil::Text(key); }
std::string GameConfig::Text(int id) { return AppUtil::Text(id); }

std::string GameConfig::FormatText(std::string_view format, const Args& args) {
  return AppUtil::Format(format, args);
}
std::string GameConfig::Format(int id, const Args& args) { return AppUtil::Format(id, args); }

std::string GameConfig::TextOrId(std::string_view text) {
  const std::optional<int64_t> id = engine::ParseLong(text);
  // A number that does not survive Saturate is no usable id and comes back as text: "12" fetches
  // text 12, "99999999999" is returned unchanged.
  if (!id || *id != engine::Saturate(*id)) return std::string(text);
  return Text(static_cast<int>(*id));
}

bool GameConfig::IsValidName(std::string_view name) { return true; }

std::string GameConfig::GlobalText(int id) {
  const JsonObject* row = App::Config()->GetJson("global", id);
  return row ? row->Text("value") : std::string();
}

int GameConfig::GlobalInt(int id) { return ValueConvert::ToInt(GlobalText(id)); }
float GameConfig::GlobalFloat(int id) { return ValueConvert::ToFloat(GlobalText(id)); }

// Fighters' power asks for twenty of these each time, so the numbers are read once per table.
float GameConfig::GlobalFloat(std::string_view name) {
  static Ref<JsonObject> table;
  static engine::TextMap<float> values;
  // Only a change of table object is noticed, not an edit within it. Holding a Ref keeps the old
  // table alive, so a new one cannot turn up at the same address.
  if (JsonObject* now = App::Config()->GetJson("global"); now != table) {
    table = now;
    values.Clear();
    if (!table) return 0;
    for (const auto& [id, value] : *table) {
      const JsonObject* row = value.As<JsonObject>();
      if (row && row->ContainsKey("name")) values.Set(row->Text("name"), row->Float("value"));
    }
  }
  return values.Get(name);
}
