// Which rows and columns are there, and which ought to be.
#include <algorithm>

#include "engine/core/convert.h"
#include "engine/core/text.h"
#include "tools/tables/columns.h"
#include "tools/tables/tables.h"

namespace text = engine::text;

namespace {

// A misspelt column is never read, and nobody would notice.
void CheckNames(Tables& tables, const Columns& columns) {
  for (const auto& [name, table] : tables.All()) {
    if (!columns.HasTable(name)) {
      tables.Complain(name + ": no such table is known");
      continue;
    }
    for (const auto& [id, value] : *table) {
      // A value that isn't an object gives null here. It gets a complaint and is passed over, so
      // the loop below can rely on a row.
      const JsonObject* row = value.As<JsonObject>();
      if (!row) {
        tables.Complain(name + " " + std::string(id.View()) + ": no row");
        continue;
      }
      for (const auto& [column, cell] : *row) {
        // Has also accepts numbered columns, so dest0 passes where the rule says "dest*".
        if (columns.Has(name, column.View())) continue;
        tables.Complain(name + ": no column is called " + std::string(column.View()));
      }
    }
  }
}

// The words are a table's name and then ids or ranges, as columns.txt has them after "need".
void CheckNeeded(Tables& tables, const Words& words) {
  std::string missing;
  for (size_t i = 1; i < words.size(); ++i) {
    // A single id has no dash, so front and back are the same part and the loop runs once.
    // "1001-1003" asks for 1001, 1002 and 1003.
    const Words ends = text::Split(words[i], '-');
    for (int id = engine::ToInt(ends.front()); id <= engine::ToInt(ends.back()); ++id) {
      // Gathered first, so that a line with many gaps makes one complaint that names them all.
      if (!tables.Row(words[0], std::to_string(id))) missing += " " + std::to_string(id);
    }
  }
  if (!missing.empty()) tables.Complain(words[0] + ": the program needs these rows:" + missing);
}

// A row that nothing refers to was meant for something.
void CheckUsed(Tables& tables, const Columns& columns, const std::string& name) {
  const JsonObject* table = tables.Find(name);
  if (!table) return;
  // Rows that a "need" line lists are asked for by the program itself, so they count as used
  // though no table refers to them.
  const auto isNeeded = [&](const std::string& id) {
    const std::vector<Words>& needed = columns.Lines("need");
    return std::any_of(needed.begin(), needed.end(), [&](const Words& words) {
      return words[0] == name && IsInRanges(Words(words.begin() + 1, words.end()), id);
    });
  };
  for (const auto& [key, row] : *table) {
    const std::string id(key.View());
    if (tables.UsesOf(name, id).empty() && !isNeeded(id)) {
      tables.Complain(name + " " + id + ": nothing uses it");
    }
  }
}

// What nobody ever gets was written for nothing.
void CheckGiven(Tables& tables, const Columns& columns, const std::string& name) {
  // Two ways to be given: by a column that refers to the row, or by standing in a list of ids.
  Words givers, ranges;
  for (const Words& words : columns.Lines("gives")) {
    if (words[0] != name) continue;
    for (size_t i = 1; i < words.size(); ++i) {
      // A word with a dot is a column, the others are ids. "drop_sub.sid" turns into "drop_sub
      // sid", which is how UsesOf writes a use.
      const size_t dot = words[i].find('.');
      if (dot == std::string::npos) {
        ranges.push_back(words[i]);
      } else {
        givers.push_back(words[i].substr(0, dot) + " " + words[i].substr(dot + 1));
      }
    }
  }
  const JsonObject* table = tables.Find(name);
  if (!table) return;
  for (const auto& [key, row] : *table) {
    const std::string id(key.View());
    const std::set<std::string>& uses = tables.UsesOf(name, id);
    const bool isGiven = std::any_of(givers.begin(), givers.end(),
                                     [&uses](const auto& giver) { return uses.contains(giver); });
    if (!isGiven && !IsInRanges(ranges, id)) tables.Complain(name + " " + id + ": nobody gets it");
  }
}

void CheckDrops(Tables& tables) {
  const JsonObject* drops = tables.Find("drop");
  if (!drops) return;
  for (const auto& [key, row] : *drops) {
    const std::string id(key.View());
    const std::set<std::string>& uses = tables.UsesOf("drop", id);
    const bool givesSomething = uses.contains("drop_sub sid");
    if (!givesSomething) tables.Complain("drop " + id + ": there is nothing in it");
    // The bool counts as 0 or 1, so this asks whether any use is left besides the one by drop_sub.
    // With only "drop_sub sid" it is 1 == 1 and nobody drops it; with a second use it is 2 against
    // 1 and all is well. A drop without any use gets both complaints.
    if (uses.size() == givesSomething) tables.Complain("drop " + id + ": nobody drops it");
  }
}

// Any man or woman may be courted.
void CheckAges(Tables& tables) {
  const JsonObject* roles = tables.Find("role");
  if (!roles) return;
  for (const auto& [id, value] : *roles) {
    const JsonObject& row = *value.As<JsonObject>();
    // Roles whose sex is 2 or more are left out of the check on age.
    const bool isPerson = row.Int("sex") < 2;
    if (isPerson && row.Int("age") < 18) {
      tables.Complain("role " + std::string(id.View()) + ": is below eighteen");
    }
  }
}

}  // namespace

void CheckRows(Tables& tables, const Columns& columns) {
  CheckNames(tables, columns);
  for (const Words& words : columns.Lines("need")) CheckNeeded(tables, words);
  for (const Words& words : columns.Lines("used")) {
    // Each word of a "used" line is a table, whereas a "need" line names one table and then its
    // rows.
    for (const std::string& table : words) CheckUsed(tables, columns, table);
  }
  CheckGiven(tables, columns, "thing");
  CheckGiven(tables, columns, "task");
  CheckDrops(tables);
  CheckAges(tables);
}
