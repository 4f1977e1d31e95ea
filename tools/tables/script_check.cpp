/*
 * Checks the expressions, conditions and orders that stand in the tables as text. Each check
 * returns the first fault it meets, or an empty text if there is none. Condition and Script cut
 * their text into parts, and most of these end up in Value, which hands on to OfGame or Member to
 * look up rows and words. On the way the names of variables are gathered, those that are read in
 * Value and those that are written in Order.
 */
#include "tools/tables/script_check.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"

namespace text = engine::text;

namespace {

constexpr std::string_view kDigits = "0123456789";

// "role_alive100034" is the word "role_alive" with the argument "100034".
struct Word {
  explicit Word(std::string_view text) {
    // The minus sign belongs to the argument. A word without either has no argument and is all
    // name.
    const size_t number = text.find_first_of("0123456789-");
    name = text.substr(0, number);
    if (number != text.npos) argument = text.substr(number);
  }
  std::string name, argument;
};

bool IsNumber(std::string_view value) { return engine::ParseDouble(value).has_value(); }

}  // namespace

bool ScriptCheck::IsKey(std::string_view key) const {
  // The ending is taken off before the lookup, so the vocabularies need just the plain name.
  if (key.ends_with("_p")) key.remove_suffix(2);
  return columns_.IsWord("attribute", key) || columns_.IsWord("value", key);
}

std::string ScriptCheck::Value(std::string_view value) {
  // This must come before the search for a dot, or 1.5 would be cut into a head and a field.
  if (IsNumber(value)) return {};
  const size_t dot = value.find('.');
  const std::string_view field = dot == value.npos ? std::string_view() : value.substr(dot + 1);
  const Word head(value.substr(0, dot));

  // Nothing before the dot, as in ".place", means the game itself.
  if (head.name.empty() && head.argument.empty()) return OfGame(field);
  // "v.name" is remembered as read. A number alone, as in "v1", is accepted as it is.
  if (head.name == "v") {
    if (!field.empty()) read_.insert(std::string(field));
    return {};
  }
  if ((head.name == "d" || head.name == "wt") && IsNumber(head.argument)) return {};
  // The head goes on uncut, as Member splits the number from the name itself.
  return Member(value.substr(0, dot), field);
}

// ".place", or ".role_alive100034" with the row that it asks about.
std::string ScriptCheck::OfGame(std::string_view field) const {
  const Word word(field);
  if (!columns_.IsWord("game", word.name)) return "the game has no ." + word.name;
  // Only these words ask about a row. For the others the table stays empty and no lookup is made.
  const std::string table = word.name == "role_alive"   ? "role"
                            : word.name == "f_alive"    ? "force"
                            : word.name == "give_thing" ? "thing"
                                                        : "";
  const bool isThere = table.empty() || tables_.Row(table, word.argument);
  return isThere ? "" : table + " has no row " + word.argument;
}

// A field of a character, a force, a thing …, which may be named by a variable.
std::string ScriptCheck::Member(std::string_view head, std::string_view field) {
  Word word(head);
  // "vr2" becomes "r" with the argument 2. "gv" is not touched, as its v comes second.
  const bool isNamedByVariable = word.name.size() == 2 && word.name[0] == 'v';
  if (isNamedByVariable) word.name.erase(0, 1);
  struct Kind {
    const char *name, *table, *words;
  };
  // The last entry is the vocabulary for the fields, which several kinds share with the roles.
  constexpr Kind kKinds[] = {{"r", "role", "role"},
                             {"f", "force", "force"},
                             {"t", "thing", "role"},
                             {"s", "lang", "role"},
                             {"gv", "global", "role"}};
  for (const Kind& kind : kKinds) {
    if (word.name != kind.name) continue;
    // In "r2" the number is a row of role and must exist. In "vr2" it tells which variable holds
    // the id, so there is nothing to look up.
    if (!isNamedByVariable && !word.argument.empty() && !tables_.Row(kind.table, word.argument)) {
      return std::string(kind.table) + " has no row " + word.argument;
    }
    const Word member(field);
    const bool isKnown = field.empty() || IsKey(field) || columns_.IsWord(kind.words, member.name);
    if (!isKnown) return "nobody has a " + std::string(field);
    // Here the field has a row of its own: "r5.t7" needs the rows role 5 and thing 7.
    const bool isOfThing = member.name == "t" || member.name == "t_lv";
    if (isOfThing && !tables_.Row("thing", member.argument)) {
      return "thing has no row " + member.argument;
    }
    return {};
  }
  return "not a value: " + std::string(head);
}

std::string ScriptCheck::Condition(std::string_view condition) {
  if (condition.find(' ') != condition.npos) return "a condition with a blank";
  // Commas and semicolons must not be mixed. A single comparison has neither, and the split
  // returns it whole.
  const bool isAll = condition.find(',') != condition.npos;
  if (isAll && condition.find(';') != condition.npos) return "a condition with both , and ;";
  for (const std::string& comparison : text::Split(condition, isAll ? ',' : ';')) {
    const size_t start = comparison.find_first_of("<>=!:");
    const size_t end = comparison.find_first_not_of("<>=!:", start);
    // Without a sign it is a bare value, which must be right by itself.
    if (start == comparison.npos) {
      if (const std::string fault = Value(comparison); !fault.empty()) return fault;
      continue;
    }
    constexpr std::string_view kOperators[] = {">=", "<=", "!=", ">", "<", "=", ":", "!:"};
    // Takes the whole run of signs, so "a>=3" gives ">=" and not ">". A run such as "=<" is not in
    // the list and is refused.
    const std::string sign = comparison.substr(start, end - start);
    if (end == comparison.npos ||
        std::find(std::begin(kOperators), std::end(kOperators), sign) == std::end(kOperators)) {
      return "not a comparison: " + comparison;
    }
    for (const std::string& side : {comparison.substr(0, start), comparison.substr(end)}) {
      if (const std::string fault = Value(side); !fault.empty()) return fault;
    }
  }
  return {};
}

std::string ScriptCheck::Script(std::string_view script) {
  for (const std::string& order : text::Split(script, ',')) {
    const Words sides = text::Split(order, '=');
    // Exactly one '=' is allowed. The right side must not be empty, as Order looks at its first
    // character.
    if (sides.size() != 2 || sides[1].empty()) return "not an order: " + order;
    if (const std::string fault = Order(sides[0], sides[1]); !fault.empty()) return fault;
  }
  return {};
}

std::string ScriptCheck::Order(std::string_view target, std::string_view value) {
  const Word function(target);
  // A function is a known word with its argument attached, so "div2" is one and "div" is not.
  if (!function.argument.empty() && columns_.IsWord("function", function.name)) {
    if (function.name == "div" && function.argument == "0") return "a division by 0";
    if (function.name == "switch" || function.name == "split") return Value(value);
    // For the other functions the right side is the name of a variable that is written, not a
    // value to check.
    written_.insert(std::string(value));
    return {};
  }

  const size_t dot = target.find('.');
  const std::string_view head = target.substr(0, dot);
  const std::string_view field = dot == target.npos ? std::string_view() : target.substr(dot + 1);
  if (head == "v") {
    written_.insert(std::string(field));
  } else if (head.empty()) {
    // A target that begins with a dot is an order to the game, and only its word is looked up, not
    // its number.
    if (!columns_.IsWord("order", Word(field).name)) return "no order: " + std::string(target);
  } else if (!field.empty()) {
    if (!IsKey(field) && !columns_.IsWord("order_role", Word(field).name)) {
      return "no order: " + std::string(target);
    }
  } else if (Word(head).name != "v") {
    // Left here is a target without a dot, where only a numbered variable such as "v1" will do.
    return "sets nothing, write v." + std::string(target);
  }
  // Words and whole numbers without a dot are taken as they stand. "1.5" does go to Value, but
  // passes there as a number.
  const bool isPlain = value.find('.') == value.npos && value[0] != 'v';
  return isPlain ? std::string() : Value(value);
}

std::string ScriptCheck::Amount(std::string_view amount) const {
  const Words words = text::Split(amount, ' ');
  if (!IsKey(words[0])) return "nobody has a " + words[0];
  // A key must be followed by one or two numbers.
  bool isRight = words.size() == 2 || words.size() == 3;
  for (size_t i = 1; i < words.size(); ++i) {
    std::string_view number = words[i];
    // The percent sign may stand before the first number only; before the second it makes the
    // amount wrong.
    if (i == 1 && number.starts_with('%')) number.remove_prefix(1);
    // Both "v.name" and "v12" are variables, a lone "v" is not.
    const bool isVariable =
        number.size() > 1 && number[0] == 'v' &&
        (number[1] == '.' || number.find_first_not_of(kDigits, 1) == number.npos);
    isRight &= isVariable || IsNumber(number);
  }
  return isRight ? "" : "not an amount: " + std::string(amount);
}
