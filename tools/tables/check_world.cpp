// The roads of the world map have lengths in a file of their own.
#include <algorithm>
#include <map>

#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "tools/tables/columns.h"
#include "tools/tables/tables.h"

namespace {

std::string RoadBetween(const std::string& a, const std::string& b) {
  return std::min(a, b) + " and " + std::max(a, b);
}

std::set<std::string> RoadsOfMap(const JsonObject& paths) {
  std::set<std::string> roads;
  for (const auto& [id, value] : paths) {
    const JsonObject* row = value.As<JsonObject>();
    for (int i = 0;; ++i) {
      const std::string end = row->Text("dest" + std::to_string(i));
      if (end.empty() || end == "0") break;
      roads.insert(RoadBetween(row->Text("src"), end));
    }
  }
  return roads;
}

// Two lords of one place would both rule it.
void CheckLords(Tables& tables, const JsonObject& forces) {
  std::map<std::string, std::string> lords;
  for (const auto& [id, row] : forces) {
    for (const std::string& place : engine::text::Split(row.As<JsonObject>()->Text("place"), ';')) {
      if (place.empty()) continue;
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
  const auto world = JsonParser::ParseAs<JsonObject>(engine::Files::ReadText(lengthsFile));

  std::set<std::string> roads = RoadsOfMap(*paths);
  for (const auto& [number, value] : *world->Child("l")) {
    const JsonObject* line = value.As<JsonObject>();
    const std::string road = RoadBetween(line->Text("a"), line->Text("b"));
    if (roads.erase(road) == 0) tables.Complain("en_worlddist: no road joins " + road);
    if (line->Float("d") <= 0) tables.Complain("en_worlddist: no length between " + road);
  }
  for (const std::string& road : roads) {
    tables.Complain("en_worlddist: the road between " + road + " is missing");
  }
  for (const auto& [id, row] : *places) {
    const std::string position = world->Child("p")->Text(id.View());
    if (engine::text::Split(position, ' ').size() != 2) {
      tables.Complain("en_worlddist: place " + std::string(id.View()) + " has no position");
    }
  }
}
