/*
 * Checks the small language of the event scripts: paths are read, sums are worked out in order,
 * and tags in texts are filled. All three work on the event variables, so each test builds a game
 * first and sets the variables before it reads or formats. Results are compared as text, because a
 * missing value and a zero are told apart there.
 */
#include "game/events/script_text.h"

#include <gtest/gtest.h>

#include "game/events/game_event_system.h"
#include "tests/support/test_game.h"

TEST(ScriptText, PathsNameTheWorld) {
  TestGame game;
  Role& role = game.AddRole(R"({"level":7})");
  game.AddForce(role, R"({"money":70})");
  Events().SetVar("2", role.tid);
  Events().SetVar("song", "9");
  // A chain of v's follows it again and again, and has to end in an empty text instead of going on
  // forever.
  Events().SetVar("8", "v8");  // names itself

  // A leading v is replaced by its variable before the rest is read, so vr2.lv asks for the level
  // of the role whose id variable 2 holds. Unset variables give 0, missing roles nothing, and
  // plain words themselves.
  const std::pair<std::string, std::string> cases[] = {
      {"r" + role.tid + ".lv", "7"},
      {"vr2.lv", "7"},
      {"r.id", "99998"},
      {"f1.money", "70"},
      {"v2", role.tid},
      {"v.song", "9"},
      {"v3", "0"},
      {".y", "0"},
      {"d1", "0"},
      {"goose", "goose"},
      {"abc.def", "abc"},
      {"-7", "-7"},
      {"add5", ""},
      {"r98765.lv", ""},
      {"vvvvvvvvvv8", ""},
  };
  for (const auto& [path, value] : cases) EXPECT_EQ(EventVarScript::GetValue(path), value) << path;
}

TEST(ScriptText, RemembersSmallSums) {
  TestGame game;
  // Sums run from left to right on variable 1. 7 / -2 is cut to -3, dividing by zero leaves
  // nothing, and a sum of exactly zero is kept as an empty text.
  const struct {
    const char *before, *sums, *variable, *after;
  } cases[] = {
      {"3", "add4=1", "1", "7"},          {"3", "add-5=1", "1", "-2"},
      {"3", "v2=4,addv2=1", "1", "7"},    {"7", "div-2=1", "1", "-3"},
      {"7", "div0=1", "1", ""},           {"5", "v2=6,switch9=1", "9", "6"},
      {"5", "v2=6,v9=3,if9=3", "9", "6"}, {"5", "v9=3,if9=4", "9", "5"},
      {"3", "add-3=1", "1", ""},          {"1", "split1=a", "1", "a"},
  };
  for (const auto& [before, sums, variable, after] : cases) {
    Events().SetVar("1", before);
    Events().SetVars(sums);
    EXPECT_EQ(Events().VarText(variable), after) << sums;
  }
}

TEST(ScriptText, FillsTagsOnceAndLeavesNamesAlone) {
  TestGame game;
  // The name looks like tags itself, so filling the result a second time would spoil it.
  game.AddRole(R"({"name":"{0} {v1}"})");
  Events().SetVar("1", "25000");
  game.AddRow("lang", "700001", R"({"10":"{r100001.name}: {v1} {0} {d6}{d6}"})");

  EXPECT_EQ(EventVarScript::FormatText("{v1} {Name} {0}"), "25K {Name} {0}");
  const std::string text = EventVarScript::FormatText(700001, {"soup"});
  EXPECT_NE(text.find("{0} {v1}"), std::string::npos) << text;
  EXPECT_NE(text.find(": 25K soup "), std::string::npos) << text;
  // Both tags for a draw have to show the same number within one text.
  const size_t draws = text.find("soup ") + 5;
  EXPECT_EQ(text[draws], text[draws + 1]);
}
