// The shipped configuration tables, read from their folder as the game does.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "framework/data/json.h"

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

  // What is wrong, a line each. Equal lines count once.
  void Complain(const std::string& line) { problems_.insert(line); }
  const std::set<std::string>& Problems() const { return problems_; }

 private:
  std::string assets_;
  std::map<std::string, Ref<JsonObject>> tables_;
  std::set<std::string> pictures_;
  std::set<std::string> problems_;
};

// The checks. Each adds its complaints.
void CheckLanguages(Tables& tables);
void CheckColumns(Tables& tables, const std::string& columnsFile);
void CheckSources(Tables& tables, const std::string& sourceFolder);
