/*
 * Runs console commands and checks what listeners hear, what is logged and what is remembered. The
 * fixture gives each test its own folder for preferences and clears the event bus afterwards. The
 * formatting of log lines needs neither and is tested without it.
 */
#include "framework/debug/debug_console.h"

#include <gtest/gtest.h>

#include "engine/platform/files.h"
#include "engine/platform/preferences.h"
#include "framework/core/app_util.h"
#include "framework/core/event_bus.h"
#include "framework/data/settings.h"
#include "tests/support/temp_folder.h"

namespace {

class DebugConsoleTest : public testing::Test {
 protected:
  DebugConsoleTest() {
    // An open store is closed before the folder changes, so that the next use opens one in the
    // temporary folder.
    engine::Preferences::CloseShared();
    engine::Files::SetFolders({.persistent = folder_.Path()});
    Settings::SetFile(SOURCE_DIR "/assets/settings.json");
  }
  ~DebugConsoleTest() override {
    engine::Preferences::CloseShared();
    engine::Files::SetFolders({.persistent = before_});
    Settings::SetFile({});
    // The callbacks hold references to locals of a test that has ended by now.
    EventBus::Global().Clear();
  }

  const std::string before_ = engine::Files::PersistentFolder();
  TempFolder folder_;
};

TEST_F(DebugConsoleTest, ACommandIsEmittedWordByWordAndRemembered) {
  std::vector<Args> commands;
  AppUtil::OnEvent("debug_cmd", EventCallback([&](const Args& args) { commands.push_back(args); }));
  // Two spaces leave an empty word between them. The empty command is neither emitted nor
  // remembered.
  DebugConsole::RunCommand("give  money");
  DebugConsole::RunCommand("");
  EXPECT_EQ(commands, (std::vector<Args>{{"give", "", "money"}}));
  EXPECT_EQ(DebugConsole::LastCommand(), "give  money");
}

TEST_F(DebugConsoleTest, AFailingCommandIsLoggedAndKept) {
  AppUtil::OnEvent("debug_cmd",
                   EventCallback([](const Args&) { throw std::runtime_error("no such thing"); }));
  std::string logged;
  const int hook =
      Log::AddHook([&](const engine::LogLine& line) { logged = line.text + line.stack; });
  DebugConsole::RunCommand("break");
  // The hook writes to a local, so it must go before the test returns.
  Log::RemoveHook(hook);
  EXPECT_NE(logged.find("cmd error:"), std::string::npos) << logged;
  EXPECT_NE(logged.find("no such thing"), std::string::npos) << logged;
  EXPECT_EQ(DebugConsole::LastCommand(), "break");
}

TEST(DebugLog, LinesCarryTheTimeAndTheirColour) {
  const std::string line = DebugConsole::FormatLog("late");
  // The time differs at each run, so only the length is compared: 14 characters for the time in
  // its brackets, 4 for the word and 1 for the line break.
  EXPECT_EQ(line.size(), std::string("<12:30:05.250>late\n").size()) << line;
  EXPECT_TRUE(line.starts_with("<") && line.ends_with(">late\n")) << line;
  const std::string red = DebugConsole::FormatLog("late", "#FF0000");
  EXPECT_TRUE(red.starts_with("<color=#FF0000><"));
  EXPECT_TRUE(red.ends_with(">late</color>\n"));
  const auto colors = DebugConsole::LevelColors(DebugConsole::DefaultLogTypes());
  EXPECT_EQ(colors.at(engine::LogLevel::Warning), "#FFEB04");
}

}  // namespace
