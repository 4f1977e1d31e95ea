// The shipped configuration tables, read from their folder as the game does.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "framework/data/json.h"

class Columns;

class Tables {
 public:
  // From their folder, and the one with the pictures and sounds that they name. Throws.
  Tables(const std::string& folder, const std::string& assets);

  bool Has(std::string_view table) const { return tables_.contains(std::string(table)); }
  const JsonObject* Find(std::string_view table) const;  // null when the index doesn't list it
  const JsonObject* Row(std::string_view table, std::string_view id) const;
  const std::map<std::string, Ref<JsonObject>>& All() const { return tables_; }

  // How many arguments the text needs in either language.
  int Placeholders(std::string_view id) const;

  bool HasFile(const std::string& path) const;     // below the assets
  bool HasPicture(const std::string& name) const;  // among the icons
  const std::set<std::string>& Pictures() const { return pictures_; }
  bool HasControl(const std::string& name) const;  // in the templates of windows

  // Which columns ("event sid") refer to a row; pictures are rows of "icons".
  void Use(const std::string& table, const std::string& row, const std::string& column) {
    uses_[table][row].insert(column);
  }
  const std::set<std::string>& UsesOf(const std::string& table, const std::string& row) const;

  // What is wrong, a line each. Equal lines count once.
  void Complain(const std::string& line) { problems_.insert(line); }
  const std::set<std::string>& Problems() const { return problems_; }

 private:
  std::string assets_;
  std::map<std::string, Ref<JsonObject>> tables_;
  std::map<std::string, std::map<std::string, std::set<std::string>>> uses_;
  std::set<std::string> pictures_;
  std::set<std::string> problems_;
};

// The checks. Each adds its complaints; the columns come first, since they tell what is used.
void CheckColumns(Tables& tables, const Columns& columns);
void CheckRows(Tables& tables, const Columns& columns);
void CheckTexts(Tables& tables, const Columns& columns);
void CheckEvents(Tables& tables);
void CheckWorld(Tables& tables, const std::string& lengthsFile);
void CheckSources(Tables& tables, const Columns& columns, const std::string& sourceFolder);
void CheckPictures(Tables& tables, const std::string& sourceFolder);

// The file with the lengths of all roads, for places that lie there ("1": "478 318").
std::string MeasureRoads(const JsonObject& paths, const JsonObject& positions);
