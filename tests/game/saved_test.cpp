// Whatever a record holds outlives the program, or says that it need not.
#include "game/core/saved.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "game/roles/role.h"
#include "tests/support/test_game.h"

namespace {

using Words = std::set<std::string>;

// The members in a line: the words that end in "_".
void AddMembers(const std::string& line, Words& members) {
  std::string word;
  for (const char c : line.substr(0, line.find("//")) + " ") {
    if (std::isalnum(c) || c == '_') {
      word += c;
    } else {
      if (word.ends_with('_')) members.insert(word);
      word.clear();
    }
  }
}

// A member stands in Fields(), or in its header below the line "// not saved".
TEST(Saved, NoFieldIsForgotten) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator("game/")) {
    const std::string header = entry.path();
    if (!header.ends_with(".h") || header.starts_with("game/core/")) continue;
    Words members, excused;
    bool hasFields = false, isExcused = false;
    std::ifstream text(header);
    for (std::string line; std::getline(text, line);) {
      hasFields |= line.find("Fields(Saved& saved)") != line.npos ||
                   line.find(" : public Part") != line.npos;
      isExcused = (isExcused || line.find("// not saved") != line.npos) && !line.starts_with("};");
      AddMembers(line, isExcused ? excused : members);
    }
    std::ifstream body(header.substr(0, header.size() - 1) + "cpp");
    bool isInFields = false;
    for (std::string line; std::getline(body, line);) {
      isInFields = (isInFields || line.find("::Fields(Saved& saved)") != line.npos) && line != "}";
      if (isInFields) AddMembers(line, excused);
    }
    for (const std::string& member : members) {
      EXPECT_TRUE(!hasFields || excused.contains(member)) << member << " of " << header;
    }
  }
}

}  // namespace
