// Every text in both languages, with no more placeholders than its callers fill, and in one place.
#include <algorithm>

#include "engine/core/text.h"
#include "tools/tables/columns.h"
#include "tools/tables/script_check.h"
#include "tools/tables/tables.h"

namespace {

// Takes the texts one at a time. Check sets place_ and uses_ for the present text, and the private
// methods rely on both, so they must not run before it.
class TextCheck {
 public:
  TextCheck(Tables& tables, const Columns& columns) : tables_(tables), script_(tables, columns) {
    for (const Words& words : columns.Lines("own")) {
      // The first word of an "own" line is the table, the others are ids or ranges. If several
      // lines name lang, the last one counts.
      if (words[0] == "lang") ownTexts_ = Words(words.begin() + 1, words.end());
    }
  }

  void Check(const std::string& id, const JsonObject& row) {
    place_ = "lang " + id + ": ";
    uses_ = tables_.UsesOf("lang", id);
    for (const char* language : {"10", "40"}) {
      const std::string text = row.Text(language);
      // Row 0 is the empty text and must stay so, all others must have words. The two sides differ
      // exactly when that is broken.
      if (text.empty() != (id == "0")) {
        Complain((text.empty() ? "no text" : "must stay empty") + std::string(" in language ") +
                 language);
      }
      CheckBraces(text);
    }
    // The column "args" says how many values the callers give; CheckCall compares the same
    // placeholders with the calls in the code.
    if (tables_.Placeholders(id) > row.Int("args")) {
      Complain("has a placeholder that is not filled, args is " + row.Text("args"));
    }
    if (id != "0") CheckUses(id);
  }

 private:
  void Complain(const std::string& fault) { tables_.Complain(place_ + fault); }

  // Only what events and tasks say may hold values of theirs: {v1}, {vr2.name}.
  void CheckBraces(std::string_view text) {
    for (size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1)) {
      const size_t end = text.find('}', at);
      if (end == text.npos) return Complain("a brace that nothing closes");
      const std::string_view inside = text.substr(at + 1, end - at - 1);
      // A digit marks a numbered placeholder such as {0}, which is no matter for the script check.
      if (!inside.empty() && inside[0] >= '0' && inside[0] <= '9') continue;
      const bool isOfEvent = std::any_of(uses_.begin(), uses_.end(), [](const std::string& use) {
        return use.starts_with("event ") || use == "map_obj sid" || use == "task desc";
      });
      // Value returns the fault as text, or nothing if the expression is right.
      const std::string fault =
          isOfEvent ? script_.Value(inside) : "{" + std::string(inside) + "} is for events only";
      if (!fault.empty()) Complain(fault);
    }
  }

  // A text that stands in two kinds of columns is changed for one and breaks the other.
  void CheckUses(const std::string& id) {
    constexpr std::string_view kPlaceRecord = "10995";  // the program asks for this very name
    const bool isOwn = IsInRanges(ownTexts_, id);
    std::set<std::string> columns;
    // A use is "table column", and only the column's name is kept. Columns of the same name in two
    // tables thus count as one kind.
    for (const std::string& use : uses_) columns.insert(engine::text::Split(use, ' ')[1]);
    if (isOwn && !uses_.empty() && id != kPlaceRecord) {
      Complain("is the program's own, but " + *uses_.begin() + " uses it");
    }
    // The set is sorted, so these are its first and last use, which may not be the only ones.
    if (columns.size() > 1)
      Complain("stands in both " + *uses_.begin() + " and " + *uses_.rbegin());
    // An id with other characters than digits gets no complaint for being unused.
    const bool isNumber = id.find_first_not_of("0123456789") == id.npos;
    if (isNumber && !isOwn && uses_.empty()) Complain("nothing shows it");
  }

  Tables& tables_;
  ScriptCheck script_;
  Words ownTexts_;
  std::string place_;
  std::set<std::string> uses_;
};

}  // namespace

void CheckTexts(Tables& tables, const Columns& columns) {
  const JsonObject* texts = tables.Find("lang");
  if (!texts) return tables.Complain("lang: the table is missing");
  TextCheck check(tables, columns);
  for (const auto& [key, value] : *texts) {
    // Values that are no rows are skipped without a word, as CheckNames complains of them.
    if (const JsonObject* row = value.As<JsonObject>()) check.Check(std::string(key.View()), *row);
  }
}
