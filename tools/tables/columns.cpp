/*
 * Reads the file of rules once, line by line, and answers questions about it from then on. The
 * first word of a line decides where it goes: to the lines kept by kind, to the extra columns, to
 * the vocabularies, or else to the rules for a column. Rules and extra columns feed the same lists
 * by table, so a table is known as soon as either names it. The helpers at the end cut texts and
 * compare ids with ranges.
 */
#include "tools/tables/columns.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/platform/files.h"

namespace text = engine::text;

namespace {

// "dest*" stands for dest0, dest1 …
bool Matches(std::string_view pattern, std::string_view column) {
  if (!pattern.ends_with('*')) return pattern == column;
  pattern.remove_suffix(1);
  // What follows the prefix may be digits only, or nothing. With "dest*", "dest" and "dest12"
  // match and "dest1a" doesn't.
  return column.starts_with(pattern) &&
         column.find_first_not_of("0123456789", pattern.size()) == column.npos;
}

// A rule is a table with an optional "#row", a column, a form, arguments, and conditions after
// "when". With fewer than three words at() throws.
ColumnRule ReadRule(const Words& words) {
  ColumnRule rule;
  const Words table = text::Split(words.at(0), '#');
  rule.table = table[0];
  if (table.size() > 1) rule.row = table[1];
  rule.column = words.at(1);
  rule.form = words.at(2);
  if (rule.form.ends_with('!')) {
    rule.form.pop_back();
    rule.mustBeFilled = true;
  }
  // Without "when" this is the end, so all the remaining words are arguments and the loop below
  // has nothing to do.
  const auto when = std::find(words.begin() + 3, words.end(), "when");
  rule.arguments = Words(words.begin() + 3, when);
  for (auto word = when; word != words.end(); ++word) {
    if (word == when) continue;
    const Words condition = text::Split(*word, '=');
    // "kind=1,2" becomes the column "kind" with the values "1" and "2". A condition without '='
    // throws.
    rule.conditions.emplace_back(condition.at(0), text::Split(condition.at(1), ','));
  }
  return rule;
}

}  // namespace

Columns::Columns(const std::string& file) {
  for (const std::string& line : text::Split(engine::Files::ReadText(file), '\n')) {
    if (line.empty() || line[0] == '#') continue;
    Words words = text::Split(line, ' ');
    // Columns lined up with several blanks leave empty words, which would shift all that is read
    // by position.
    std::erase(words, "");
    const std::string kind = words[0];
    const auto rest = words.begin() + 1;
    // The kinds are there from the start, so this must stay a lookup that adds none.
    if (lines_.contains(kind)) {
      lines_[kind].emplace_back(rest, words.end());
    } else if (kind == "also") {
      for (const std::string& table : text::Split(words.at(1), ',')) {
        // Skips the list of tables: "also role,force name" adds "name" to both.
        columns_[table].insert(rest + 1, words.end());
      }
    } else if (kind == "words") {
      words_[words.at(1)].insert(rest + 1, words.end());
    } else {
      rules_.push_back(ReadRule(words));
      columns_[rules_.back().table].insert(rules_.back().column);
    }
  }
}

bool Columns::HasTable(std::string_view table) const { return columns_.contains(table); }

bool Columns::Has(std::string_view table, std::string_view column) const {
  const auto found = columns_.find(table);
  return found != columns_.end() &&
         std::any_of(found->second.begin(), found->second.end(),
                     [&](const std::string& pattern) { return Matches(pattern, column); });
}

bool Columns::HasAnywhere(std::string_view column) const {
  return std::any_of(columns_.begin(), columns_.end(),
                     [&](const auto& table) { return Has(table.first, column); });
}

bool Columns::IsWord(const std::string& vocabulary, std::string_view word) const {
  // A vocabulary that the file doesn't have throws, whereas an unknown word is simply false.
  return words_.at(vocabulary).contains(std::string(word));
}

Words SplitAtAny(std::string_view text, std::string_view separators) {
  // Empty parts are kept: "a,,b" gives three words, and an empty text gives one.
  Words words(1);
  for (const char c : text) {
    if (separators.find(c) == separators.npos) {
      words.back() += c;
    } else {
      words.emplace_back();
    }
  }
  return words;
}

bool IsInRanges(const Words& ranges, std::string_view row) {
  const auto number = engine::ParseLong(row);
  return number && std::any_of(ranges.begin(), ranges.end(), [&](const std::string& range) {
           const Words ends = text::Split(range, '-');
           // If neither end is a number, the range runs from 1 to 0 and holds nothing. A single id
           // is both ends at once.
           return *number >= engine::ParseLong(ends.front()).value_or(1) &&
                  *number <= engine::ParseLong(ends.back()).value_or(0);
         });
}
