// Reads the small language of events, and says what is wrong: nothing, when nothing is.
#pragma once

#include <set>
#include <string>
#include <string_view>

#include "tools/tables/columns.h"
#include "tools/tables/tables.h"

class ScriptCheck {
 public:
  ScriptCheck(const Tables& tables, const Columns& columns) : tables_(tables), columns_(columns) {}

  std::string Value(std::string_view value);          // "r.wisdom", ".y", "vr2.name", "-1"
  std::string Condition(std::string_view condition);  // "r.lv>5,.y>=12"
  std::string Script(std::string_view script);        // "v1=r.power,div50=1"
  std::string Amount(std::string_view amount) const;  // "hp %-10 -5"
  bool IsKey(std::string_view key) const;             // an attribute or a value, "def_p" too

  // The story's own variables, as they were met.
  const std::set<std::string>& Written() const { return written_; }
  const std::set<std::string>& Read() const { return read_; }

 private:
  std::string OfGame(std::string_view field) const;
  std::string Member(std::string_view head, std::string_view field);
  std::string Order(std::string_view target, std::string_view value);

  const Tables& tables_;
  const Columns& columns_;
  std::set<std::string> written_, read_;
};
