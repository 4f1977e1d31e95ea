// The roads of the world map have lengths in a file of their own.
#include <map>

#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "tools/tables/columns.h"
#include "tools/tables/tables.h"

namespace {

// Two lords of one place would both rule it.
void CheckLords(Tables& tables, const JsonObject& forces) {
  std::map<std::string, std::string> lords;
  for (const auto& [id, row] : forces) {
    for (const std::string& place : engine::text::Split(row.As<JsonObject>()->Text("place"), ';')) {
      // An empty part names no place, and two forces without any would otherwise seem to share
      // one.
      if (place.empty()) continue;
      // emplace keeps the lord who is there already and returns him, so the complaint can name
      // both. The first force in the table's order stays the lord if a third comes.
      const auto [lord, isFirst] = lords.emplace(place, id.View());
      if (!isFirst) {
        tables.Complain("force: both " + lord->second + " and " + std::string(id.View()) +
                        " hold the place " + place);
      }
    }
  }
}

}  // namespace

void CheckWorld(Tables& tables, const std::string& lengthsFile) {
  const JsonObject* paths = tables.Find("place_path");
  const JsonObject* places = tables.Find("place");
  if (!paths || !places) return;
  if (const JsonObject* forces = tables.Find("force")) CheckLords(tables, *forces);
  // Kept as it was read, since the comparison at the end needs the very text and not just its
  // values.
  const std::string text = engine::Files::ReadText(lengthsFile);
  const auto world = JsonParser::ParseAs<JsonObject>(text);
  for (const auto& [id, row] : *places) {
    const std::string position = world->Child("p")->Text(id.View());
    if (engine::text::Split(position, ' ').size() != 2) {
      tables.Complain("en_worlddist: place " + std::string(id.View()) + " has no position");
    }
  }
  // Builds the file anew from the roads and the file's own positions. The whole text is compared,
  // so a difference in layout or order counts as a change too.
  if (MeasureRoads(*paths, *world->Child("p")) != text) {
    tables.Complain(
        "en_worlddist: a road or a place has changed: use tables_tool measure assets/Config");
  }
}
