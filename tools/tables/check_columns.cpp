// Holds the tables against columns.txt.
#include <algorithm>

#include "engine/core/convert.h"
#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "game/core/kinds.h"
#include "tools/tables/columns.h"
#include "tools/tables/script_check.h"
#include "tools/tables/tables.h"

namespace text = engine::text;

namespace {

// Looks at the first character alone, so "12-3" passes, while a sign or a variable does not.
bool IsId(std::string_view word) { return !word.empty() && word[0] >= '0' && word[0] <= '9'; }

// "+2003-1-3.5" and "?2003" name the row 2003; variables and signs name none.
std::string IdOf(std::string_view entry) {
  // In "+2003-1-3.5" the sign is skipped and the cut falls at the first "-", which leaves 2003.
  // "0" stands for no row and gives an empty id, which Refer passes over.
  const size_t start = entry.find_first_not_of("+?x");
  if (start == entry.npos || !IsId(entry.substr(start))) return {};
  entry.remove_prefix(start);
  const std::string id(entry.substr(0, entry.find_first_of("-=_@")));
  return id == "0" ? std::string() : id;
}

// Holds one rule against its table. Run picks rows and columns, Check hands each filled cell to
// the method for the rule's form, and those report through Complain and Refer. It keeps references
// only, so tables, rule and script must outlive it.
class ColumnCheck {
 public:
  ColumnCheck(Tables& tables, const ColumnRule& rule, ScriptCheck& script)
      : tables_(tables), rule_(rule), script_(script) {}

  void Run() {
    const JsonObject* rows = tables_.Find(rule_.table);
    if (!rows) return tables_.Complain(rule_.table + ": the table is missing");
    for (const auto& [id, value] : *rows) {
      const JsonObject* row = value.As<JsonObject>();
      // Values that are no objects, rows the rule does not name and rows that fail its conditions
      // are passed over without complaint.
      if (!row || (!rule_.row.empty() && rule_.row != id.View()) || !IsMeant(*row)) continue;
      if (!rule_.column.ends_with('*')) {
        Check(id.View(), rule_.column, *row);
        continue;
      }
      // "param*" covers param0 and param12 but not params, since a digit must follow the stem. The
      // loop sees only columns the row has, so an absent one is not reported as empty.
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
  // Every condition, a column with its allowed values, must hold; a rule without conditions takes
  // all rows. Numbers are compared as text, so a rule has to write 4, not 04.
  bool IsMeant(const JsonObject& row) const {
    return std::all_of(
        rule_.conditions.begin(), rule_.conditions.end(), [&](const auto& condition) {
          const std::string value = std::to_string(row.Int(condition.first));
          return std::find(condition.second.begin(), condition.second.end(), value) !=
                 condition.second.end();
        });
  }

  void Check(std::string_view id, const std::string& column, const JsonObject& row) {
    // Set before the form's method runs, since Complain puts it in front of each fault.
    place_ = rule_.table + " " + std::string(id) + " " + column + ": ";
    const std::string cell = row.Text(column);
    // Empty cells end here, so the methods for the forms can count on some text.
    if (cell.empty()) {
      if (rule_.mustBeFilled || rule_.form == "filled") Complain("is empty");
      return;
    }
    // The forms that columns.txt may name. A new one needs an entry here and a method that takes
    // the cell.
    static const std::map<std::string, void (ColumnCheck::*)(const std::string&)> forms{
        {"filled", &ColumnCheck::Any},        {"display", &ColumnCheck::Display},
        {"text", &ColumnCheck::Text},         {"ids", &ColumnCheck::Ids},
        {"row", &ColumnCheck::Row},           {"windows", &ColumnCheck::Windows},
        {"gifts", &ColumnCheck::Gifts},       {"rewards", &ColumnCheck::Rewards},
        {"names", &ColumnCheck::Names},       {"options", &ColumnCheck::Options},
        {"groups", &ColumnCheck::Groups},     {"lesson", &ColumnCheck::Lesson},
        {"record", &ColumnCheck::Record},     {"people", &ColumnCheck::People},
        {"drops", &ColumnCheck::Drops},       {"condition", &ColumnCheck::Condition},
        {"levels", &ColumnCheck::Levels},     {"script", &ColumnCheck::Script},
        {"chances", &ColumnCheck::Chances},   {"amounts", &ColumnCheck::Amounts},
        {"key", &ColumnCheck::Key},           {"props", &ColumnCheck::Props},
        {"formulas", &ColumnCheck::Formulas}, {"color", &ColumnCheck::Color},
        {"number", &ColumnCheck::Number},     {"picture", &ColumnCheck::Picture},
        {"portrait", &ColumnCheck::Portrait}, {"sound", &ColumnCheck::Sound},
        {"control", &ColumnCheck::Control}};
    const auto form = forms.find(rule_.form);
    // A mistake in the rules, not in the tables, so it is thrown and not collected with the
    // complaints. It shows only once a filled cell meets the rule.
    if (form == forms.end()) throw std::runtime_error("columns.txt: unknown form " + rule_.form);
    (this->*form->second)(cell);
  }

  // An empty fault means none, so the answers of script_ can be passed on without a test.
  void Complain(const std::string& fault) {
    if (!fault.empty()) tables_.Complain(place_ + fault);
  }

  // Notes the use before it looks for the row, so a missing row is noted too. `isTaken` adds "
  // away" to the note.
  void Refer(const std::string& table, const std::string& id, bool isTaken = false) {
    if (id.empty()) return;
    tables_.Use(table, id, rule_.table + " " + rule_.column + (isTaken ? " away" : ""));
    if (!tables_.Row(table, id)) Complain(table + " has no row " + id);
  }

  // Check has already dealt with the empty cell, and this form asks no more.
  void Any(const std::string&) {}

  // A number has to be a row of lang; other text passes as it stands.
  void Display(const std::string& cell) {
    if (engine::ParseLong(cell)) Refer("lang", cell);
  }

  void Text(const std::string& cell) {
    Refer("lang", cell);
    // The rule says how many arguments the text will get. With "2", a text with three placeholders
    // is a fault and one with a single placeholder is not.
    const std::string& given = rule_.arguments.at(0);
    if (tables_.Placeholders(cell) > engine::ToInt(given)) {
      Complain("text " + cell + " wants more than " + given + " arguments");
    }
  }

  void Ids(const std::string& cell) {
    // A second argument marks the whole column as taking away, "=-" a single entry: "2003=-1"
    // notes 2003 as taken.
    const bool isTaken = rule_.arguments.size() > 1;  // "away"
    for (const std::string& entry : SplitAtAny(cell, ";, ")) {
      Refer(rule_.arguments.at(0), IdOf(entry), isTaken || entry.find("=-") != entry.npos);
    }
  }

  // The cell is looked up whole, without IdOf, so a sign or an amount would count as part of the
  // id.
  void Row(const std::string& cell) { Refer(rule_.arguments.at(0), cell); }

  // The ids stand behind the last "=" of an entry; what comes before it is not checked.
  void Rewards(const std::string& cell) {
    for (const std::string& entry : text::Split(cell, ' ')) Ids(text::Split(entry, '=').back());
  }

  // "2003 2004,5;2005" refers to 2003, 2004 and 2005; what follows a comma within an entry is not
  // checked.
  void Gifts(const std::string& cell) {
    for (const std::string& entry : text::Split(cell, ';')) {
      for (const std::string& id : text::Split(text::Split(entry, ',')[0], ' ')) {
        Refer(rule_.arguments.at(0), IdOf(id));
      }
    }
  }

  // The cell holds names, not ids, so the values of the column arguments[1] in the table
  // arguments[0] are gathered first. That table has to exist.
  void Names(const std::string& cell) {
    std::set<std::string> names;
    for (const auto& [id, row] : *tables_.Find(rule_.arguments.at(0))) {
      names.insert(row.As<JsonObject>()->Text(rule_.arguments.at(1)));
    }
    for (const std::string& entry : text::Split(cell, ';')) {
      const std::string name = text::Split(entry, '-')[0];
      if (!names.contains(name)) Complain("nothing is called " + name);
    }
  }

  // In "101 2003,2004" the label is 101 and the events are 2003 and 2004. EventGraph::CalledBy
  // splits the options of a question in the same way, so a change of notation concerns both.
  void Options(const std::string& cell) {
    for (const std::string& option : text::Split(cell, ';')) {
      const Words words = SplitAtAny(option, " ,");
      Display(words[0]);
      for (size_t i = 1; i < words.size(); ++i) Refer("event", IdOf(words[i]));
    }
  }

  // Events, and after a ";" what chooses among their groups.
  void Groups(const std::string& cell) {
    const Words halves = text::Split(cell, ';');
    for (const std::string& entry : SplitAtAny(halves[0], ", ")) Refer("event", IdOf(entry));
    if (halves.size() > 1) Complain(script_.Condition(halves[1]));
  }

  // The blank separates label and text, so either can be a lang id or a single word.
  void Lesson(const std::string& cell) {
    const Words texts = text::Split(cell, ' ');
    if (texts.size() != 2) return Complain("not a label and a text: " + cell);
    for (const std::string& id : texts) Display(id);
  }

  void Record(const std::string& cell) {
    const int id = engine::ToInt(cell);
    Refer(IsPersonId(id) ? "role" : IsPlaceId(id) ? "place" : "thing", cell);
  }

  void People(const std::string& cell) {
    for (const std::string& entry : text::Split(cell, ';')) {
      const std::string id = IdOf(entry);
      // The id decides the table: 99 is looked up in place, 100 in role.
      Refer(engine::ToInt(id) < 100 ? "place" : "role", id);
    }
  }

  void Drops(const std::string& cell) {
    for (const std::string& name : text::Split(cell, ';')) {
      bool isThere = name == "0";
      // Several rows may share one `mid`, so the search goes on after a hit and refers to each of
      // them. "0" needs no row.
      for (const auto& [id, row] : *tables_.Find("drop")) {
        if (row.As<JsonObject>()->Text("mid") != name) continue;
        isThere = true;
        Refer("drop", std::string(id.View()));
      }
      if (!isThere) Complain("there is no drop list " + name);
    }
  }

  void Condition(const std::string& cell) { Complain(script_.Condition(cell)); }
  void Script(const std::string& cell) { Complain(script_.Script(cell)); }

  void Levels(const std::string& cell) {
    for (const std::string& entry : text::Split(cell, ' ')) {
      Complain(script_.Condition(text::Split(entry, '@').back()));
    }
  }

  // The first entry is a bare number, each later one a place or a state with its number: "0.5
  // 12-0.2 wet-0.1" looks up 12 in place and wet in place_state.
  void Chances(const std::string& cell) {
    const Words entries = text::Split(cell, ' ');
    for (size_t i = 0; i < entries.size(); ++i) {
      const Words entry = text::Split(entries[i], '-');
      if (entry.size() != (i == 0 ? 1 : 2) || !engine::ParseDouble(entry.back())) {
        Complain("not a chance: " + entries[i]);
      } else if (i > 0) {
        Refer(IsId(entry[0]) ? "place" : "place_state", entry[0]);
      }
    }
  }

  void Amounts(const std::string& cell) {
    for (const std::string& entry : text::Split(cell, ';')) Complain(script_.Amount(entry));
  }

  void Key(const std::string& cell) {
    if (!script_.IsKey(cell)) Complain("nobody has a " + cell);
  }

  // Key and value are judged separately, so one entry can draw two complaints.
  void Props(const std::string& cell) {
    for (const std::string& entry : text::Split(cell, ';')) {
      const Words prop = text::Split(entry, '=');
      Key(prop[0]);
      if (prop.size() != 2 || !engine::ParseDouble(prop[1])) Complain("not a value: " + entry);
    }
  }

  // "0" alone means no formula. Otherwise an entry has two to four fields, and all after the first
  // must be numbers.
  void Formulas(const std::string& cell) {
    if (cell == "0") return;
    for (const std::string& entry : text::Split(cell, ';')) {
      const Words fields = text::Split(entry, ' ');
      const bool isKnown = fields.size() < 4 || (fields[3] >= "1" && fields[3] <= "3");
      bool isRight = fields.size() >= 2 && fields.size() <= 4 && isKnown;
      for (size_t i = 1; i < fields.size(); ++i) {
        isRight &= engine::ParseDouble(fields[i]).has_value();
      }
      if (!isRight) Complain("not a formula: " + entry);
    }
  }

  void Color(const std::string& cell) {
    engine::Color color;
    if (cell.size() != 7 || cell[0] != '#' || !text::ParseColor(cell, color)) {
      Complain("not a colour: " + cell);
    }
  }

  void Number(const std::string& cell) {
    if (!engine::ParseDouble(cell)) Complain("not a number: " + cell);
  }

  void Picture(const std::string& cell) {
    for (const std::string& name : text::Split(cell, ';')) {
      if (!tables_.HasPicture(name)) Complain("there is no picture " + name);
      // Pictures are looked for with HasPicture and not as rows, so the use is noted here instead
      // of in Refer.
      tables_.Use("icons", name, rule_.table + " " + rule_.column);
    }
  }

  // 1 to 50 are men's, 101 to 150 women's.
  void Portrait(const std::string& cell) {
    const int number = engine::ToInt(cell);
    if (number < 1 || number > 150 || (number > 50 && number < 101)) {
      Complain("no face has the number " + cell);
    }
  }

  void Windows(const std::string& cell) {
    for (const std::string& name : text::Split(cell, ';')) {
      if (!tables_.HasFile("ui/" + name + ".xml")) Complain("there is no window " + name);
    }
  }

  void Control(const std::string& cell) {
    // Without a "/" the whole cell is the name.
    const std::string name = cell.substr(0, cell.find('/'));  // what follows counts its rows
    if (!tables_.HasControl(name)) Complain("no window has a " + name);
  }

  void Sound(const std::string& cell) {
    if (!tables_.HasFile(cell + ".wav")) Complain("there is no sound " + cell);
  }

  Tables& tables_;
  const ColumnRule& rule_;
  ScriptCheck& script_;
  std::string place_;
};

}  // namespace

// One ScriptCheck serves all rules, so a variable read in one table may be set in another. The
// comparison waits for the last rule, as the setting may come after the reading.
void CheckColumns(Tables& tables, const Columns& columns) {
  ScriptCheck script(tables, columns);
  for (const ColumnRule& rule : columns.Rules()) ColumnCheck(tables, rule, script).Run();
  for (const std::string& name : script.Read()) {
    if (!script.Written().contains(name)) tables.Complain("event: nothing sets v." + name);
  }
}
