/*
 * Serves named texts out of one JSON object that the first Text call reads and later calls share,
 * until SetFile drops it so that the next call reads the new path.
 */
#include "framework/data/settings.h"

#include <stdexcept>

#include "engine/platform/files.h"
#include "framework/data/json.h"

namespace {

std::string file;
Ref<JsonObject> settings;

Ref<JsonObject> Read() {
  const std::string path = file.empty() ? engine::Files::ShippedFolder() + "settings.json" : file;
  Ref<JsonObject> read;
  engine::Guarded("reading the settings in " + path, [&] {
    read = JsonParser::ParseFile(engine::Files::ReadText(path)).As<JsonObject>();
    if (!read) throw std::invalid_argument("they are no object");
  });
  // The empty object is kept as well, so a failed read is not repeated on each call.
  return read ? read : Make<JsonObject>();
}

}  // namespace

std::string Settings::Text(std::string_view name) {
  if (!settings) settings = Read();
  return settings->Text(name);
}

void Settings::SetFile(const std::string& path) {
  file = path;
  settings = nullptr;
}
