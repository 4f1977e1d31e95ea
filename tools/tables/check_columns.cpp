// Holds the tables against columns.txt.
#include <algorithm>

#include "engine/core/convert.h"
#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "tools/tables/tables.h"

namespace text = engine::text;

namespace {

using Words = std::vector<std::string>;

struct Rule {
  std::string table, row, column;
  std::string form, argument;
  bool mustBeFilled = false;
  std::vector<std::pair<std::string, Words>> conditions;
};

bool IsId(std::string_view word) { return !word.empty() && word[0] >= '0' && word[0] <= '9'; }

Words SplitAtAny(std::string_view cell, std::string_view separators) {
  Words words(1);
  for (const char c : cell) {
    if (separators.find(c) == separators.npos) {
      words.back() += c;
    } else {
      words.emplace_back();
    }
  }
  return words;
}

// "+2003-1-3.5" and "?2003" name the row 2003; variables and signs name none.
std::string IdOf(std::string_view entry) {
  const size_t start = entry.find_first_not_of("+?x");
  if (start == entry.npos || !IsId(entry.substr(start))) return {};
  entry.remove_prefix(start);
  const std::string id(entry.substr(0, entry.find_first_of("-=_@")));
  return id == "0" ? std::string() : id;
}

class ColumnCheck {
 public:
  ColumnCheck(Tables& tables, const Rule& rule) : tables_(tables), rule_(rule) {}

  void Run() {
    const JsonObject* rows = tables_.Find(rule_.table);
    if (!rows) return;  // its content has not been written yet
    for (const auto& [id, value] : *rows) {
      const JsonObject* row = value.As<JsonObject>();
      if (!row || (!rule_.row.empty() && rule_.row != id.View()) || !IsMeant(*row)) continue;
      if (!rule_.column.ends_with('*')) {
        Check(id.View(), rule_.column, *row);
        continue;
      }
      const std::string stem = rule_.column.substr(0, rule_.column.size() - 1);
      for (const auto& [column, cell] : *row) {
        const std::string_view name = column.View();
        if (name.starts_with(stem) && IsId(name.substr(stem.size()))) {
          Check(id.View(), std::string(name), *row);
        }
      }
    }
  }

 private:
  bool IsMeant(const JsonObject& row) const {
    return std::all_of(
        rule_.conditions.begin(), rule_.conditions.end(), [&](const auto& condition) {
          const std::string value = std::to_string(row.Int(condition.first));
          return std::find(condition.second.begin(), condition.second.end(), value) !=
                 condition.second.end();
        });
  }

  void Check(std::string_view id, const std::string& column, const JsonObject& row) {
    place_ = rule_.table + " " + std::string(id) + " " + column + ": ";
    const std::string cell = row.Text(column);
    if (cell.empty()) {
      if (!rule_.argument.empty() && !engine::ParseLong(rule_.argument) &&
          !tables_.Has(rule_.argument)) {
        return;  // there is nothing yet to refer to
      }
      if (rule_.mustBeFilled || rule_.form == "filled") tables_.Complain(place_ + "is empty");
      return;
    }
    static const std::map<std::string, void (ColumnCheck::*)(const std::string&)> forms{
        {"filled", &ColumnCheck::Any},      {"display", &ColumnCheck::Display},
        {"text", &ColumnCheck::Text},       {"ids", &ColumnCheck::Ids},
        {"gifts", &ColumnCheck::Gifts},     {"rewards", &ColumnCheck::Rewards},
        {"options", &ColumnCheck::Options}, {"people", &ColumnCheck::People},
        {"drops", &ColumnCheck::Drops},     {"formulas", &ColumnCheck::Formulas},
        {"color", &ColumnCheck::Color},     {"number", &ColumnCheck::Number},
        {"picture", &ColumnCheck::Picture}, {"sound", &ColumnCheck::Sound}};
    const auto form = forms.find(rule_.form);
    if (form == forms.end()) throw std::runtime_error("columns.txt: unknown form " + rule_.form);
    (this->*form->second)(cell);
  }

  void Refer(const std::string& table, const std::string& id) {
    if (!id.empty() && tables_.Has(table) && !tables_.Row(table, id)) {
      tables_.Complain(place_ + table + " has no row " + id);
    }
  }

  void Any(const std::string&) {}

  void Display(const std::string& cell) {
    if (engine::ParseLong(cell)) Refer("lang", cell);
  }

  void Text(const std::string& cell) {
    Refer("lang", cell);
    const int given = engine::ToInt(rule_.argument);
    if (tables_.Placeholders(cell) > given) {
      tables_.Complain(place_ + "text " + cell + " wants more than " + rule_.argument +
                       " arguments");
    }
  }

  void Ids(const std::string& cell) {
    for (const std::string& entry : SplitAtAny(cell, ";, ")) Refer(rule_.argument, IdOf(entry));
  }

  void Rewards(const std::string& cell) {
    for (const std::string& entry : text::Split(cell, ' ')) Ids(text::Split(entry, '=').back());
  }

  void Gifts(const std::string& cell) {
    for (const std::string& entry : text::Split(cell, ';')) {
      for (const std::string& id : text::Split(text::Split(entry, ',')[0], ' ')) {
        Refer(rule_.argument, IdOf(id));
      }
    }
  }

  void Options(const std::string& cell) {
    for (const std::string& option : text::Split(cell, ';')) {
      const Words words = SplitAtAny(option, " ,");
      Display(words[0]);
      for (size_t i = 1; i < words.size(); ++i) Refer("event", IdOf(words[i]));
    }
  }

  void People(const std::string& cell) {
    for (const std::string& entry : text::Split(cell, ';')) {
      const std::string id = IdOf(entry);
      Refer(engine::ToInt(id) < 100 ? "place" : "role", id);
    }
  }

  void Drops(const std::string& cell) {
    const JsonObject* rows = tables_.Find("drop");
    if (!rows) return;
    std::set<std::string> lists{"0"};
    for (const auto& [id, row] : *rows) lists.insert(row.As<JsonObject>()->Text("mid"));
    for (const std::string& name : text::Split(cell, ';')) {
      if (!lists.contains(name)) tables_.Complain(place_ + "there is no drop list " + name);
    }
  }

  void Formulas(const std::string& cell) {
    if (cell == "0") return;
    for (const std::string& entry : text::Split(cell, ';')) {
      const Words fields = text::Split(entry, ' ');
      const bool isKnown = fields.size() < 4 || (fields[3] >= "1" && fields[3] <= "3");
      bool isRight = fields.size() >= 2 && fields.size() <= 4 && isKnown;
      for (size_t i = 1; i < fields.size(); ++i) {
        isRight &= engine::ParseDouble(fields[i]).has_value();
      }
      if (!isRight) tables_.Complain(place_ + "not a formula: " + entry);
    }
  }

  void Color(const std::string& cell) {
    engine::Color color;
    if (cell.size() != 7 || cell[0] != '#' || !text::ParseColor(cell, color)) {
      tables_.Complain(place_ + "not a colour: " + cell);
    }
  }

  void Number(const std::string& cell) {
    if (!engine::ParseDouble(cell)) tables_.Complain(place_ + "not a number: " + cell);
  }

  void Picture(const std::string& cell) {
    if (!tables_.HasPicture(cell)) tables_.Complain(place_ + "there is no picture " + cell);
  }

  void Sound(const std::string& cell) {
    if (!tables_.HasFile(cell + ".wav")) tables_.Complain(place_ + "there is no sound " + cell);
  }

  Tables& tables_;
  const Rule& rule_;
  std::string place_;
};

Rule ReadRule(const Words& words) {
  Rule rule;
  const Words table = text::Split(words.at(0), '#');
  rule.table = table[0];
  if (table.size() > 1) rule.row = table[1];
  rule.column = words.at(1);
  rule.form = words.at(2);
  if (rule.form.ends_with('!')) {
    rule.form.pop_back();
    rule.mustBeFilled = true;
  }
  size_t next = 3;
  if (next < words.size() && words[next] != "when") rule.argument = words[next++];
  for (++next; next < words.size(); ++next) {
    const Words condition = text::Split(words[next], '=');
    rule.conditions.emplace_back(condition.at(0), text::Split(condition.at(1), ','));
  }
  return rule;
}

// "1001-1006" stands for all between.
void CheckNeededRows(Tables& tables, const Words& words) {
  if (!tables.Has(words.at(1))) return;
  std::string missing;
  for (size_t i = 2; i < words.size(); ++i) {
    const Words range = text::Split(words[i], '-');
    for (int id = engine::ToInt(range.front()); id <= engine::ToInt(range.back()); ++id) {
      if (!tables.Row(words[1], std::to_string(id))) missing += " " + std::to_string(id);
    }
  }
  if (!missing.empty()) tables.Complain(words[1] + ": the program needs these rows:" + missing);
}

}  // namespace

void CheckColumns(Tables& tables, const std::string& columnsFile) {
  for (const std::string& line : text::Split(engine::Files::ReadText(columnsFile), '\n')) {
    if (line.empty() || line[0] == '#') continue;
    Words words = text::Split(line, ' ');
    std::erase(words, "");
    if (words[0] == "need") {
      CheckNeededRows(tables, words);
    } else {
      const Rule rule = ReadRule(words);
      ColumnCheck(tables, rule).Run();
    }
  }
}
