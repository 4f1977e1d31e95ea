/*
 * Turns the program's arguments into an Options by way of one table, which also yields the help
 * text. ReadOptions looks up an argument by its name and hands its value to the entry's read
 * function, which checks the text and writes it into the Options. The read functions throw a
 * UsageError without the option's name, and ReadOptions puts the name in front. A new option needs
 * an entry in the table and a place in Options.
 */
#include "app/options.h"

#include <filesystem>
#include <vector>

#include "engine/core/numbers.h"

namespace fs = std::filesystem;

namespace {

// The text is read as 64 bits, so a number too large for an int fails the range check instead of
// wrapping: 3000000000 is refused. The bounds themselves must fit an int, or the cast would cut
// the result.
int ReadNumber(const std::string& text, int64_t least, int64_t most) {
  const std::optional<int64_t> number = engine::ParseLong(text);
  if (!number || *number < least || *number > most) {
    throw UsageError("wants a number from " + std::to_string(least) + " to " +
                     std::to_string(most) + ", not \"" + text + "\"");
  }
  return static_cast<int>(*number);
}

void ReadSize(Options& options, const std::string& text) {
  const size_t cross = text.find('x');
  if (cross == text.npos) throw UsageError("wants a size such as 1280x720, not \"" + text + "\"");
  options.width = ReadNumber(text.substr(0, cross), 64, 16384);
  options.height = ReadNumber(text.substr(cross + 1), 64, 16384);
}

void ReadLanguage(Options& options, const std::string& text) {
  if (text == "en") {
    options.language = LanguageCode::English;
  } else if (text == "zh") {
    options.language = LanguageCode::ChineseSimplified;
  } else {
    throw UsageError("knows en and zh, not \"" + text + "\"");
  }
}

void ReadPicture(Options& options, const std::string& text) {
  // Made absolute first, because the parent of a bare name such as a.png is empty and would not
  // count as a folder.
  const fs::path folder = fs::absolute(text).parent_path();
  if (!fs::is_directory(folder)) throw UsageError("finds no folder " + folder.string());
  options.picture = text;
}

void ReadWalk(Options& options, const std::string& text) {
  // A dash stands for steps that are asked for, so there is no file to look for.
  if (text != "-" && !fs::is_regular_file(text)) throw UsageError("finds no file " + text);
  options.walk = text;
}

struct Option {
  const char* name;
  const char* value;  // null for a switch
  const char* help;
  void (*read)(Options& options, const std::string& value);
};

const std::vector<Option> known{
    {"--lang", "en|zh", "the language; else the one chosen before, or the system's", ReadLanguage},
    {"--size", "WxH", "the window's size, 1280x720 by itself", ReadSize},
    {"--scene", "NAME", "opens this scene first",
     [](Options& options, const std::string& value) { options.scene = value; }},
    {"--data", "DIR", "where saves and settings are kept, ~/.local/share/quillmere by itself",
     [](Options& options, const std::string& value) { options.data = value; }},
    {"--seed", "N", "begins the game's random numbers here",
     [](Options& options, const std::string& value) {
       options.seed = static_cast<uint32_t>(ReadNumber(value, 0, INT32_MAX));
     }},
    {"--offscreen", nullptr, "runs without a window",
     [](Options& options, const std::string&) { options.offscreen = true; }},
    {"--frames", "N", "ends after so many frames",
     [](Options& options, const std::string& value) {
       options.frames = ReadNumber(value, 1, INT32_MAX);
     }},
    {"--picture", "FILE.png", "writes the last frame", ReadPicture},
    {"--walk", "FILE", "plays a walk-through from tests/play; - asks for steps", ReadWalk},
    {"--help", nullptr, "shows this",
     [](Options& options, const std::string&) { options.help = true; }},
};

const Option& Find(std::string_view name) {
  for (const Option& option : known) {
    if (name == option.name) return option;
  }
  throw UsageError("unknown option " + std::string(name) + " (--help lists them)");
}

}  // namespace

Options ReadOptions(int count, char** arguments) {
  Options options;
  // The value is whatever comes next, even another option's name. When an option is given twice,
  // the later value wins.
  for (int i = 1; i < count; ++i) {
    const Option& option = Find(arguments[i]);
    if (option.value && i + 1 == count) {
      throw UsageError(std::string(option.name) + " wants " + option.value);
    }
    try {
      option.read(options, option.value ? arguments[++i] : "");
    } catch (const UsageError& fault) {
      throw UsageError(std::string(option.name) + " " + fault.what());
    }
  }
  return options;
}

std::string HelpText() {
  std::string text;
  for (const Option& option : known) {
    std::string line = std::string("  ") + option.name;
    if (option.value) line += std::string(" ") + option.value;
    // Pads the names to a column: "  --picture FILE.png" has 20 characters and gets 4 spaces. A
    // longer entry must stay below 24, or it would touch its help or be cut.
    line.resize(24, ' ');
    text += line + option.help + "\n";
  }
  return text;
}
