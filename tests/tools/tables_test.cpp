// The check of the tables finds what is wrong in them: each fault is put into the shipped ones.
#include "tools/tables/tables.h"

#include <gtest/gtest.h>

#include "engine/platform/files.h"
#include "tests/support/temp_folder.h"
#include "tools/tables/columns.h"

namespace {

using engine::Files;

// One change to a table: the first place where right stands is replaced by wrong, and the check
// must then give exactly this complaint.
struct Fault {
  const char *table, *right, *wrong, *complaint;
};
// The complaint may name another row, or another table, than the one changed. Without "112021
// 12021;" in one event it is event 12021 that nothing calls, and a place named 2001 is told as a
// matter of lang 2001.
constexpr Fault kFaults[] = {
    {"event", "v.map=0,.y>1", "v.mapp=0,.y>1", "event: nothing sets v.mapp"},
    {"event", "11013 11012;r.wisdom>=55", "11013 11012;r.wisdum>=55",
     "event 11011 param0: nobody has a wisdum"},
    {"event", "112011 12011;112012 12012", "112011 12011;112012 12010",
     "event 12010: never ends, it leads back to itself"},
    {"event", "112021 12021;", "", "event 12021: never happens, nothing calls it"},
    {"event", "\"param0\": \"5002,v1\"", "\"param0\": \"5005,v1\"",
     "event 11102: nobody owns mind, it is changed by type 2"},
    {"event", "\"3104 3110 3122", "\"3104 3999 3122", "event 10601 param0: thing has no row 3999"},
    {"lang", "\"You are at {0}.\"", "\"\"", "lang 2001: no text in language 10"},
    {"role", "\"id\": 100001, ", "\"id\": 100001, \"levl\": 3, ", "role: no column is called levl"},
    {"role", "\"age\": 18, \"life\": 82", "\"age\": 17, \"life\": 82",
     "role 99998: is below eighteen"},
    {"thing", "\"icon\": \"3001\"", "\"icon\": \"9999\"",
     "thing 3001 icon: there is no picture 9999"},
    {"event", "\"param0\": \"6202,1\"", "\"param0\": \"6201,1\"", "thing 6202: nobody gets it"},
    {"event", ".role_alive100056=1,.role_alive100002=1", ".role_alive100956=1",
     "event 18010 cond: role has no row 100956"},
    {"guide", "\"ui\": \"UIPlace\"", "\"ui\": \"UIPalace\"",
     "guide 402 ui: there is no window UIPalace"},
    {"guide", "\"hi\": \"BtnTalk\"", "\"hi\": \"BtnTlak\"",
     "guide 104 hi: no window has a BtnTlak"},
    {"drop", "\"mid\": \"70\"", "\"mid\": \"79\"", "drop 701: nobody drops it"},
    {"place", "\"name\": 60010,", "\"name\": 2001,",
     "lang 2001: is the program's own, but place name uses it"},
};

TEST(CheckOfTables, FindsEachFault) {
  // All changes are made in one copy of the tables and checked in one go, so none may hide the
  // trace of another.
  TempFolder folder;
  for (const std::string& name : Files::List(SOURCE_DIR "/assets/Config")) {
    std::string table = Files::ReadText(SOURCE_DIR "/assets/Config/" + name);
    // Changes to the same table build on each other in the order of the list. A later right must
    // still be found in the text that the earlier ones have left.
    for (const Fault& fault : kFaults) {
      if (name != fault.table + std::string(".json")) continue;
      const size_t at = table.find(fault.right);
      // When the shipped table has changed and the text is no longer there, the test stops here
      // instead of blaming the check.
      ASSERT_NE(at, table.npos) << "write another fault in place of " << fault.right;
      table.replace(at, std::string(fault.right).size(), fault.wrong);
    }
    // Tables without a change are written too, since rows refer to rows of other tables and would
    // otherwise seem to point nowhere.
    Files::Write(folder / name, engine::AsBytes(table));
  }

  Tables tables(folder.Path(), BINARY_DIR "/assets/");
  const Columns columns(SOURCE_DIR "/tools/tables/columns.txt");
  CheckColumns(tables, columns);
  CheckRows(tables, columns);
  CheckTexts(tables, columns);
  CheckEvents(tables);
  for (const Fault& fault : kFaults) {
    // Looks only for the expected complaint, because one change may well cause others besides.
    EXPECT_TRUE(tables.Problems().contains(fault.complaint)) << fault.complaint;
  }
}

// A misspelt column would read as 0 without a word.
TEST(CheckOfTables, FindsNamesInTheCodeThatNoTableHas) {
  TempFolder sources;
  Files::MakeFolder(sources / "game");
  // Two names are right, power and role, and three are misspelt, each reached by another way of
  // reading: Int on a row, RowText and GetJson.
  Files::Write(sources / "game/bell.cpp", engine::AsBytes(R"(
      Row()->Int("power") + row->Int("powr") + RowText("nmae");
      App::Config()->GetJson("role", id), App::Config()->GetJson("rolle", id);)"));
  Tables tables(SOURCE_DIR "/assets/Config/", BINARY_DIR "/assets/");
  CheckSources(tables, Columns(SOURCE_DIR "/tools/tables/columns.txt"), sources.Path());
  // The whole set is compared, so a complaint about one of the right names, or about the shipped
  // tables, would fail the test as well.
  EXPECT_EQ(tables.Problems(), (std::set<std::string>{"game/bell.cpp: no table has a column nmae",
                                                      "game/bell.cpp: no table has a column powr",
                                                      "game/bell.cpp: there is no table rolle"}));
}

TEST(CheckOfTables, FindsPicturesThatNothingShows) {
  TempFolder folder;
  Files::MakeFolder(folder / "icons");
  // One picture for each case: bell is named in the code, 3001 is used by a table, and gong by
  // neither.
  for (const char* name : {"icons/bell.svg", "icons/gong.svg", "icons/3001.svg"}) {
    Files::Write(folder / name, engine::AsBytes("<svg/>"));
  }
  Files::MakeFolder(folder / "ui");
  // The word gong does stand in the source, but only in a remark behind the call, which must not
  // count as showing it.
  Files::Write(folder / "ui/bell.cpp", engine::AsBytes(R"(image->SetIcon("bell");  // no gong)"));
  Tables tables(SOURCE_DIR "/assets/Config/", folder / "");
  // Marks the picture as used by hand, as this test doesn't run the check of the rows; it has to
  // come before CheckPictures.
  tables.Use("icons", "3001", "thing icon");
  CheckPictures(tables, folder.Path());
  EXPECT_EQ(tables.Problems(), std::set<std::string>{"icons.txt: nothing shows the picture gong"});
}

}  // namespace
