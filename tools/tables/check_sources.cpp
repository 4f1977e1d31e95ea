// Looks up the ids that stand in the code and in the window templates, and pictures that don't.
#include <algorithm>
#include <cctype>
#include <filesystem>
#include <regex>
#include <set>

#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "tools/tables/columns.h"
#include "tools/tables/tables.h"

namespace {

// Functions that take the id of a row as a plain number or text, and which argument that is.
struct Call {
  std::string_view name;
  std::string_view table;
  // Counted from 0, as ArgumentsAt returns them.
  size_t argument;
};
// A function that takes several ids has an entry for each, so a search must not stop at the first
// entry with its name.
constexpr Call kCalls[] = {{"Text", "lang", 0},
                           {"Format", "lang", 0},
                           {"S", "lang", 0},
                           {"F", "lang", 0},
                           {"ShowTip", "lang", 0},
                           {"ShowDialog1", "lang", 0},
                           {"ShowDialog1", "lang", 1},
                           {"ShowDialog1", "lang", 2},
                           {"ShowDialog2", "lang", 0},
                           {"ShowDialog2", "lang", 1},
                           {"ShowDialog2", "lang", 2},
                           {"ShowDialog2", "lang", 4},
                           {"GlobalText", "global", 0},
                           {"GlobalInt", "global", 0},
                           {"GlobalFloat", "global", 0},
                           {"PlayEffect", "sound", 0},
                           {"PlayMusic", "sound", 0}};

bool IsNumber(std::string_view word) {
  // all_of is true of an empty text, hence the test before it.
  return !word.empty() &&
         std::all_of(word.begin(), word.end(), [](char c) { return c >= '0' && c <= '9'; });
}

// isalnum is undefined for negative values, which a plain char has beyond ASCII; the cast prevents
// that.
bool IsNameCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// The arguments between an opening bracket and its closing one.
Words ArgumentsAt(std::string_view code, size_t open) {
  // There is one argument from the start, so "()" gives a single empty text and not an empty list.
  // CheckCall allows for that when it counts.
  Words arguments(1);
  int depth = 0;
  // The mark that opened the present literal, or 0 outside of one. Brackets and commas inside a
  // literal separate nothing.
  char quote = 0;
  for (size_t i = open; i < code.size(); ++i) {
    const char c = code[i];
    if (quote) {
      // The backslash is added here and the character after it below, so an escaped quotation mark
      // doesn't end the literal.
      if (c == '\\') {
        arguments.back() += c;
        ++i;
      } else if (c == quote) {
        quote = 0;
      }
    } else if (c == '"' || c == '\'') {
      quote = c;
    } else if (c == '(' || c == '{' || c == '[') {
      // The outermost bracket is dropped, inner ones are kept. "(7, {a, f(b)})" gives "7" and "{a,
      // f(b)}", since the comma inside the braces is at depth 2.
      if (depth++ == 0) continue;
    } else if (c == ')' || c == '}' || c == ']') {
      if (--depth == 0) break;
    } else if (c == ',' && depth == 1) {
      arguments.emplace_back();
      continue;
    }
    arguments.back() += code[i];
  }
  for (std::string& argument : arguments) argument = engine::text::Trim(argument);
  return arguments;
}

void CheckCall(Tables& tables, const std::string& place, std::string_view name,
               const Words& arguments) {
  for (const Call& call : kCalls) {
    // Calls with fewer arguments than the entry asks for are passed over, which leaves room for
    // default arguments.
    if (call.name != name || call.argument >= arguments.size()) continue;
    std::string id = arguments[call.argument];
    // The size must exceed 2, so an empty literal keeps its marks and then fails as a number.
    const bool isQuoted = id.size() > 2 && id.front() == '"' && id.back() == '"';
    if (isQuoted) id = id.substr(1, id.size() - 2);
    // Variables and expressions can't be looked up, so only plain numbers go on. A 0 is looked up
    // in lang alone; for other tables it passes without a row.
    if (!IsNumber(id) || (id == "0" && call.table != "lang")) continue;
    if (!tables.Row(call.table, id)) {
      tables.Complain(place + std::string(call.table) + " has no row " + id);
    }

    const bool isFormat = name == "Format" || name == "F";
    // The values can be counted only where they are written out in braces. A variable in that
    // place is left alone.
    if (!isFormat || arguments.size() < 2 || !arguments[1].starts_with('{')) continue;
    const Words given = ArgumentsAt(arguments[1], 0);
    // "{}" comes back as one empty argument, which means 0 values; "{a, b}" means 2.
    const int count = given.size() == 1 && given[0].empty() ? 0 : static_cast<int>(given.size());
    if (tables.Placeholders(id) > count) {
      tables.Complain(place + "text " + id + " wants more than " + std::to_string(count) +
                      " arguments");
    }
  }
}

void CheckCode(Tables& tables, const std::string& place, std::string_view code) {
  // Goes from one opening bracket to the next and reads the name backwards from it. Calls inside
  // the arguments of another call are found too, as the search goes on right behind each bracket.
  for (size_t open = code.find('('); open != code.npos; open = code.find('(', open + 1)) {
    size_t start = open;
    while (start > 0 && IsNameCharacter(code[start - 1])) --start;
    const std::string_view name = code.substr(start, open - start);
    // Texts and constants are asked of a class; an object's Text(1) is something else.
    const bool isOfObject = start > 0 && (code[start - 1] == '.' || code[start - 1] == '>');
    // A call on an object counts for sounds only. One character before the name is enough to tell,
    // as "->" ends in '>'.
    const bool isKnown = std::any_of(std::begin(kCalls), std::end(kCalls), [&](const Call& call) {
      return call.name == name && (!isOfObject || call.table == "sound");
    });
    if (isKnown) CheckCall(tables, place, name, ArgumentsAt(code, open));
  }
}

// Rows are asked for their columns by name: row.Int("level"), Row()->Text("place"), RowInt("age").
void CheckColumnNames(Tables& tables, const Columns& columns, const std::string& place,
                      const std::string& code) {
  // Static, so the pattern is built once and not for each file. The part before the dot or arrow
  // must end in "row" or "Row", with or without a call. The column must be a literal with the
  // closing bracket right after it; other calls are not looked at.
  static const std::regex kRead(
      R"re((?:\w*[rR]ow(?:\([^()]*\))?(?:\.|->)|Row)(?:Int|Long|Float|Text|Has|Child|Array)\("(\w+)"\))re");
  // The iterator points into the code, which must stay alive and unchanged during the loop. The
  // one made without arguments marks the end.
  for (std::sregex_iterator found(code.begin(), code.end(), kRead), end; found != end; ++found) {
    const std::string column = (*found)[1];
    // The code doesn't show which table a row is from, so a column passes if any table has it.
    if (!columns.HasAnywhere(column)) tables.Complain(place + "no table has a column " + column);
  }
  // No closing bracket is asked for, so that a name which the code goes on to extend is found as
  // well.
  static const std::regex kTable(R"(\b(?:GetJson|GetTable)\("(\w+)\")");
  for (std::sregex_iterator found(code.begin(), code.end(), kTable), end; found != end; ++found) {
    const std::string table = (*found)[1];
    const bool isWhole = !table.ends_with('_');  // else the code adds the rest of the name
    if (isWhole && !columns.HasTable(table)) {
      tables.Complain(place + "there is no table " + table);
    }
  }
}

// text="#2064", but not color="#206400".
void CheckTemplate(Tables& tables, const std::string& place, std::string_view xml) {
  // The place found is that of the equals sign: the attribute's name ends before it and the id
  // begins three characters later. From text="#2064" come "text" and "2064".
  for (size_t at = xml.find("=\"#"); at != xml.npos; at = xml.find("=\"#", at + 1)) {
    size_t start = at;
    while (start > 0 && IsNameCharacter(xml[start - 1])) --start;
    const std::string_view attribute = xml.substr(start, at - start);
    const std::string id(xml.substr(at + 3, xml.find('"', at + 3) - at - 3));
    // The first letter is left out, so that both "color" and "textColor" match. Without this a
    // color of digits alone would be taken for a text.
    const bool isColor = attribute.ends_with("olor") || attribute.ends_with("int");
    if (!isColor && IsNumber(id) && !tables.Row("lang", id)) {
      tables.Complain(place + "lang has no row " + id);
    }
  }
}

// What stands between quotation marks.
void AddQuoted(std::string_view text, std::set<std::string>& words) {
  // The loop moves the position itself, past the closing mark, or that mark would be taken for the
  // next opening one.
  for (size_t at = text.find('"'); at != text.npos; at = text.find('"', at)) {
    // A line's end stops the search too, so a lone quotation mark upsets no more than its own
    // line.
    const size_t end = text.find_first_of("\"\n", ++at);
    if (end == text.npos) return;
    if (text[end] == '"') words.emplace(text.substr(at, end - at));
    at = end + 1;
  }
}

}  // namespace

void CheckSources(Tables& tables, const Columns& columns, const std::string& sourceFolder) {
  for (const char* folder : {"framework", "ui", "net", "platform", "game", "devscenes", "app",
                             "assets/ui", "assets/scenes"}) {
    const std::filesystem::path root = std::filesystem::path(sourceFolder) / folder;
    if (!std::filesystem::exists(root)) continue;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
      const std::string kind = entry.path().extension();
      // The path from the source folder serves twice: it opens each complaint, and its first
      // folder decides below whether columns are checked.
      const std::string place =
          std::filesystem::relative(entry.path(), sourceFolder).string() + ": ";
      if (kind == ".cpp" || kind == ".h") {
        const std::string code = engine::Files::ReadText(entry.path());
        CheckCode(tables, place, code);
        const bool readsRows = place.starts_with("game/") || place.starts_with("ui/");
        if (readsRows) CheckColumnNames(tables, columns, place, code);
      }
      if (kind == ".xml") CheckTemplate(tables, place, engine::Files::ReadText(entry.path()));
    }
  }
}

// Tables have told of theirs by now.
void CheckPictures(Tables& tables, const std::string& sourceFolder) {
  std::set<std::string> named;
  for (const char* folder :
       {"engine", "framework", "ui", "game", "devscenes", "app", "assets", "tests"}) {
    const std::filesystem::path root = std::filesystem::path(sourceFolder) / folder;
    if (!std::filesystem::exists(root)) continue;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
      const std::string kind = entry.path().extension();
      if (kind != ".cpp" && kind != ".h" && kind != ".xml") continue;
      AddQuoted(engine::Files::ReadText(entry.path()), named);
    }
  }
  for (const std::string& name : tables.Pictures()) {
    // The whole literal must equal the picture's name, so a name that the code puts together from
    // parts is not found here. A use in a table is enough by itself.
    if (named.contains(name) || !tables.UsesOf("icons", name).empty()) continue;
    tables.Complain("icons.txt: nothing shows the picture " + name);
  }
}
