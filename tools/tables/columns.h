// What columns.txt says of the tables: their columns, what those refer to, and what must be there.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

using Words = std::vector<std::string>;

struct ColumnRule {
  std::string table, row, column;  // no row stands for all; the column may end in "*"
  std::string form;
  Words arguments;
  bool mustBeFilled = false;
  std::vector<std::pair<std::string, Words>> conditions;  // the values that a column may have
};

class Columns {
 public:
  explicit Columns(const std::string& file);  // throws

  const std::vector<ColumnRule>& Rules() const { return rules_; }
  // The lines that begin with "need", "used", "gives" or "own", without that word.
  const std::vector<Words>& Lines(const std::string& kind) const { return lines_.at(kind); }

  bool HasTable(std::string_view table) const;
  bool Has(std::string_view table, std::string_view column) const;
  bool HasAnywhere(std::string_view column) const;

  // Whether scripts may name it.
  bool IsWord(const std::string& vocabulary, std::string_view word) const;

 private:
  std::vector<ColumnRule> rules_;
  std::map<std::string, std::vector<Words>> lines_{
      {"need", {}}, {"used", {}}, {"gives", {}}, {"own", {}}};
  std::map<std::string, std::set<std::string>, std::less<>> columns_;  // by table
  std::map<std::string, std::set<std::string>> words_;
};

// The parts between any of these characters.
Words SplitAtAny(std::string_view text, std::string_view separators);

// Whether the row is in a list of them: "1001-1006" stands for all between.
bool IsInRanges(const Words& ranges, std::string_view row);
