// Who may include whom: each room knows those above it in this table, and only the engine's headers
// show types of other libraries.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>
#include <string>
#include <vector>

namespace {

constexpr const char* kEverybody = "";
const struct Room {
  std::string folder;
  std::vector<std::string> knows;  // besides itself
} rooms[] = {
    {"engine/", {}},
    {"framework/core/", {"engine/"}},
    {"framework/", {"engine/"}},
    {"ui/framework/", {"engine/", "framework/"}},
    {"net/", {"engine/", "framework/"}},
    {"platform/", {"engine/", "framework/"}},
    {"game/", {"engine/", "framework/", "ui/framework/", "net/", "platform/"}},
    {"ui/screens/", {"engine/", "framework/", "ui/framework/", "net/", "platform/", "game/"}},
    {"devscenes/", {kEverybody}},
    {"app/", {kEverybody}},
};

// What a line includes without being allowed to; else empty.
std::string FaultOf(const Room& room, bool isHeader, const std::string& line) {
  constexpr std::string_view kInclude = "#include ";
  if (!line.starts_with(kInclude)) return {};
  const bool isOurs = line[kInclude.size()] == '"';
  const std::string name =
      line.substr(kInclude.size() + 1, line.find_last_of(">\"") - kInclude.size() - 1);
  if (!isOurs) {
    const bool isForeign = name.find('.') != name.npos;  // the standard's own have no ending
    return isHeader && isForeign && room.folder != "engine/" ? name : "";
  }
  const auto holds = [&name](const std::string& folder) { return name.starts_with(folder); };
  const bool isKnown = holds(room.folder) || name.find('/') == name.npos ||
                       std::any_of(room.knows.begin(), room.knows.end(), holds);
  return isKnown ? "" : name;
}

TEST(Rooms, IncludesPointUpTheTable) {
  int lines = 0;
  for (const Room& room : rooms) {
    if (!std::filesystem::exists(room.folder)) continue;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(room.folder)) {
      const std::string file = entry.path();
      if (!file.ends_with(".h") && !file.ends_with(".cpp")) continue;
      std::ifstream text(file);
      for (std::string line; std::getline(text, line); ++lines) {
        EXPECT_EQ(FaultOf(room, file.ends_with(".h"), line), "") << "is no business of " << file;
      }
    }
  }
  EXPECT_GT(lines, 10000);
}

// Only the screen knows windows, so that the rules run without any. What the others may include has
// none in it: what an icon asks of a thing, and how amounts and qualities are written.
TEST(Rooms, TheRulesReachWindowsThroughTheScreen) {
  const std::set<std::string> windowless = {"#include \"ui/framework/controls/icon_subject.h\"",
                                            "#include \"ui/framework/windows/game_helper_base.h\""};
  for (const auto& entry : std::filesystem::recursive_directory_iterator("game/")) {
    const std::string file = entry.path();
    if (file == "game/core/screen.cpp") continue;
    std::ifstream text(file);
    for (std::string line; std::getline(text, line);) {
      const bool isAllowed = !line.starts_with("#include \"ui/") || windowless.contains(line);
      EXPECT_TRUE(isAllowed) << file << ": " << line;
    }
  }
}

// A header of the rules knows its base class and game/core/, so that no circle can arise.
TEST(Rooms, HeadersOfTheRulesKnowOnlyTheirBase) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator("game/")) {
    const std::string file = entry.path();
    if (!file.ends_with(".h")) continue;
    int others = 0;
    std::ifstream text(file);
    for (std::string line; std::getline(text, line);) {
      if (line.starts_with("#include \"game/") && !line.starts_with("#include \"game/core/")) {
        ++others;
      }
    }
    EXPECT_LE(others, file.starts_with("game/core/") ? 0 : 1) << file;
  }
}

}  // namespace
