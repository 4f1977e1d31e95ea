// How long the roads of the world map are, which follows from where the places lie on it.
#include <cmath>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "tools/tables/tables.h"

namespace {

double Length(const std::string& from, const std::string& to, int kind) {
  constexpr int kPass = 2;  // over a mountain, which takes longer
  const auto a = engine::text::Split(from, ' '), b = engine::text::Split(to, ' ');
  if (a.size() != 2 || b.size() != 2) return 0;
  const double width = std::stod(a[0]) - std::stod(b[0]);
  const double height = std::stod(a[1]) - std::stod(b[1]);
  return std::hypot(width, height) * (kind == kPass ? 0.5 : 0.4);
}

// A row a line, as in all tables.
void AddRow(std::string& rows, const std::string& key, const std::string& value) {
  rows += (rows.empty() ? "  \"" : ",\n  \"") + key + "\": " + value;
}

}  // namespace

std::string MeasureRoads(const JsonObject& paths, const JsonObject& positions) {
  std::string roads, points;
  int count = 0;
  for (const auto& [id, value] : paths) {
    const JsonObject* row = value.As<JsonObject>();
    const std::string from = row->Text("src");
    for (int i = 0;; ++i) {
      const std::string number = std::to_string(i), to = row->Text("dest" + number);
      if (to.empty() || to == "0") break;
      const double length =
          Length(positions.Text(from), positions.Text(to), row->Int("param" + number));
      AddRow(
          roads, std::to_string(count++),
          "{\"a\": " + from + ", \"b\": " + to + ", \"d\": " + engine::FixedText(length, 1) + "}");
    }
  }
  for (const auto& [id, position] : positions) {
    AddRow(points, std::string(id.View()), "\"" + std::string(position.AsText()) + "\"");
  }
  return "{\n\"l\": {\n" + roads + "\n},\n\"p\": {\n" + points + "\n}\n}\n";
}
