/*
 * Checks how configuration tables are loaded, looked up and reported when something is wrong, and
 * how GameConfig reads texts and constants from them. Each test builds a TestApp from tables
 * written in the code and then asks the running App::Config() or the static GameConfig functions.
 * Errors collects the log, since a missing table or row is logged and not thrown.
 */
#include "framework/data/config_system.h"

#include <gtest/gtest.h>

#include "engine/platform/files.h"
#include "framework/data/game_config.h"
#include "framework/storage/cipher.h"
#include "tests/support/test_app.h"

using engine::Files;

namespace {

// The lines of errors and exceptions that are logged while it lives.
class Errors {
 public:
  // The hook holds this object's address, so the object must stay where it was made until the
  // destructor removes the hook.
  Errors()
      : hook_(Log::AddHook([this](const engine::LogLine& line) {
          if (line.level >= engine::LogLevel::Error) text += line.text + "\n";
        })) {}
  ~Errors() { Log::RemoveHook(hook_); }
  std::string text;

 private:
  int hook_;
};

// Row 10 stands before row 9 to show that the order of the file is kept. Rows 7 and 8 are no
// objects and serve the failing lookups.
const TestApp::Tables kTables{
    {"thing", R"({"10":{"name":"bow"},"9":{"name":"axe"},"7":null,"8":5})"},
    {"en_map", R"({"size":3})"}};

}  // namespace

// One code path for both forms.
TEST(ConfigSystem, ReadsPlainAndEncodedTables) {
  for (const bool encoded : {false, true}) {
    const TestApp app({.tables = kTables, .encoded = encoded});
    EXPECT_EQ(App::Config()->GetJson("thing", 10)->Text("name"), "bow");
    // By position, not by id: the second row in the file is the one with id 9.
    EXPECT_EQ(App::Config()->GetJson("thing")->At(1).As<JsonObject>()->Text("name"), "axe");
    const bool isPlain =
        Files::ReadText(app / "Config/thing.json").find("axe") != std::string::npos;
    EXPECT_EQ(isPlain, !encoded);

    // Always enciphered, never compressed, read on demand.
    const engine::Bytes map = Files::ReadBytes(app / "Config/en_map.json");
    EXPECT_EQ(engine::AsText(App::Config()->CreateCrypt()->Decrypt(map)), R"({"size":3})");
    int size = 0;
    // The callback has run by the time GetJson returns, as the check right below needs.
    App::Config()->GetJson("en_map",
                           [&](const Args& args) { size = args[0].As<JsonObject>()->Int("size"); });
    EXPECT_EQ(size, 3);
    EXPECT_EQ(App::Config()->GetJson("en_map")->Int("size"), 3);
  }
}

TEST(ConfigSystem, AFileWinsOverATableInTheIndex) {
  // The index holds rows for both a and b, and b also has a file of its own. The value 3 comes
  // from that file, the 2 in the index is passed over.
  const TestApp app(
      {.tables = {{"__index", R"({"nodes":{"a":{"1":{"v":1}},"b":{"1":{"v":2}}},"names":["b"]})"},
                  {"b", R"({"1":{"v":3}})"}}});
  EXPECT_EQ(App::Config()->GetJson("a", 1)->Int("v"), 1);
  EXPECT_EQ(App::Config()->GetJson("b", 1)->Int("v"), 3);
}

TEST(ConfigSystem, LogsWhatIsMissing) {
  const TestApp app({.tables = kTables});
  Errors errors;
  EXPECT_EQ(App::Config()->GetJson("spell"), nullptr);
  EXPECT_EQ(App::Config()->GetJson("thing", 11), nullptr);
  // A row that is null counts as missing, with the same message as an id that does not exist.
  EXPECT_EQ(App::Config()->GetJson("thing", 7), nullptr);
  EXPECT_EQ(errors.text,
            "json table not found: spell\njson data not found: thing[11]\njson data not found: "
            "thing[7]\n");
  // A row that is there but is no object throws instead of giving null.
  EXPECT_THROW(App::Config()->GetJson("thing", 8), std::exception);
}

TEST(ConfigSystem, AnUnreadableTableStopsTheStartAndIsNamed) {
  // In turn: a text that breaks off, a list where an object is needed, an index that names a table
  // without a file, and an index that is empty although a table exists.
  const TestApp::Tables broken[] = {{{"place", "{\"1\":"}},
                                    {{"place", "[1]"}},
                                    {{"__index", R"({"names":["place"]})"}},
                                    {{"__index", "{}"}, {"place", "{}"}}};
  for (const TestApp::Tables& tables : broken) {
    // Made before the app starts, so that it hears the errors of the start.
    Errors errors;
    TestApp app({.tables = tables, .starts = false});
    EXPECT_FALSE(app.Start());
    // Only the last case has both tables, and there the index is to blame. When the index names a
    // table that is absent, the message must name that table.
    const char* blamed = tables.contains("__index") && tables.contains("place") ? "index" : "place";
    EXPECT_NE(errors.text.find(blamed), std::string::npos) << errors.text;
  }
}

TEST(ConfigSystem, FileTools) {
  const TestApp app({.tables = kTables, .encoded = true});
  const std::string path = app / "list.txt";
  const engine::Bytes written = App::Config()->EncryptFile("{\"version\":\"1.2\"}", path);
  EXPECT_EQ(Files::ReadBytes(path), written);
  // With no bytes given the file is read; below, with bytes given, no path is needed.
  EXPECT_EQ(App::Config()->DecryptFile({}, path), "{\"version\":\"1.2\"}");
  EXPECT_EQ(App::Config()->DecryptFile(written, ""), "{\"version\":\"1.2\"}");

  Files::Write(path, "plain");  // an empty text stands for the file's own
  // The file is now replaced by its own enciphered text, which the next line reads back.
  App::Config()->EncryptFile("", path);
  EXPECT_EQ(App::Config()->DecryptFile({}, path), "plain");
}

TEST(GameConfig, TextsAndConstants) {
  const TestApp app(
      {.tables = {{"lang", R"({"5":{"10":"{0} apples","40":"{0}个苹果"},"-3":{"10":"minus"}})"},
                  {"global", R"({"1":{"name":"atk","value":"1.5"},"2":{"name":"atk","value":2.5},
                                      "3":{"value":"7;8"}})"}}});
  EXPECT_EQ(GameConfig::Format(5, {4}), "4 apples");
  // Spaces around an id are ignored, and negative ids work too.
  EXPECT_EQ(GameConfig::TextOrId(" 5 "), "{0} apples");
  EXPECT_EQ(GameConfig::TextOrId("-3"), "minus");
  // What is no whole number of int size is taken as the text itself. The last one has only digits
  // but is too large for 32 bits.
  for (const char* plain : {"12a", "1.5", "", "99999999999"}) {
    EXPECT_EQ(GameConfig::TextOrId(plain), plain);
  }
  EXPECT_EQ(GameConfig::GlobalText(3), "7;8");
  EXPECT_EQ(GameConfig::GlobalFloat("atk"), 2.5f);  // the later row of that name
  // An unknown name gives 0 and does not throw.
  EXPECT_EQ(GameConfig::GlobalFloat("hp"), 0);
  EXPECT_EQ(GameConfig::GlobalText(4), "");
}
