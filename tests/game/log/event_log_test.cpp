/*
 * Plays entries into an event log and checks the text it keeps and the dialogs it asks for. News
 * and EventLog::Add hand entries in, Frame() runs one main-loop step, and what the log wants shown
 * arrives in the fixture's Screen hooks, which only record it. A test answers by calling onYes,
 * onNo or onChosen on the recorded dialog, and then runs another Frame() to see what was waiting
 * behind it.
 */
#include "game/log/event_log.h"

#include <gtest/gtest.h>

#include "engine/scene/main_loop.h"
#include "game/core/screen.h"
#include "tests/support/test_app.h"

namespace {

// Text 3024 shapes a line: the title Sky and the words It rains. make [Sky] It rains., and an
// entry without a title keeps its empty brackets.
const TestApp::Tables tables{{"lang", R"({"3024":{"10":"[{0}] {1}"},"84951":{"10":"News"}})"}};

class EventLogTest : public testing::Test {
 protected:
  EventLogTest() {
    Screen::hooks = {.ask = [this](const Screen::Question& question) { asked.push_back(question); },
                     .choose = [this](const Screen::Choice& choice) { chosen = choice; }};
    log = engine::SceneObject::Create("log")->Add<EventLog>();
    AppUtil::OnEvent(EventLog::eAddLog, onAdd);
  }
  ~EventLogTest() override {
    AppUtil::OffEvent(EventLog::eAddLog, onAdd);
    // The hooks hold a pointer to this fixture, so they have to go before it does.
    Screen::hooks = {};
    log->Owner()->Destroy();
  }
  void Frame() { engine::MainLoop::RunFrame(); }

  // Members are built before the constructor body runs, so the app exists when the log is created
  // there, and it is still there when the destructor body destroys the log.
  TestApp app{{.tables = tables}};
  EventLog* log = nullptr;
  std::vector<Screen::Question> asked;
  Screen::Choice chosen;
  int additions = 0;
  const EventCallback onAdd{[this](const Args&) { ++additions; }};
};

TEST_F(EventLogTest, APageIsWrittenInOnePieceAndShownInOneDialog) {
  {
    const News::Page page;
    News::Log("It rains.", {}, "Sky");
    // Pages nest: the inner one ends first, and still the log is added to only once.
    const News::Page inner;
    News::Good("The ducks are pleased.", {}, "Pond");
  }
  Frame();
  EXPECT_EQ(log->Text(), "[Sky] It rains.\n<color=#7FDC95>[Pond] The ducks are pleased.</color>\n");
  EXPECT_EQ(additions, 1);
  ASSERT_EQ(asked.size(), 1u);
  EXPECT_EQ(asked[0].title, "News");  // of several kinds
}

TEST_F(EventLogTest, WhatFollowsADialogWaitsForItsAnswer) {
  bool answered = false;
  {
    const News::Page page;
    News::Bad("The roof leaks.");
    EventLog::Add({.kind = EventLogKind::Warn,
                   .text = "Mend it?",
                   .onYes = [&answered] { answered = true; },
                   .no = ""});
  }
  News::Log("Evening.");
  Frame();
  ASSERT_EQ(asked.size(), 1u);  // the page so far
  asked[0].onYes();
  Frame();
  ASSERT_EQ(asked.size(), 2u);
  EXPECT_TRUE(asked[1].mustAnswer);
  // The wait holds back the text as well as the dialog.
  EXPECT_EQ(log->Text().find("Evening."), std::string::npos);
  asked[1].onYes();
  Frame();
  EXPECT_TRUE(answered);
  EXPECT_NE(log->Text().find("Evening."), std::string::npos);
}

TEST_F(EventLogTest, ANoIsNoYes) {
  std::string answers;
  for (const bool agrees : {true, false}) {
    EventLog::Add({.kind = EventLogKind::Warn,
                   .text = "Mend it?",
                   .onYes = [&answers] { answers += 'y'; },
                   .no = "",
                   .onNo = [&answers] { answers += 'n'; }});
    Frame();
    agrees ? asked.back().onYes() : asked.back().onNo();
  }
  EXPECT_EQ(answers, "yn");
}

TEST_F(EventLogTest, AQuestionSurvivesATimeWithoutDialogs) {
  int32_t answer = -1;
  EventLog::SetDisabled(true);
  EventLog::SetDlgDisabled(true);
  // Plain news is dropped while the log is disabled, but the choice below has to be kept.
  News::Good("Lost.");
  EventLog::Add({.kind = EventLogKind::Choice,
                 .text = "Left or right?",
                 .options = {"Left", "Right"},
                 .onChosen = [&answer](int32_t option) { answer = option; }});
  Frame();
  EXPECT_EQ(log->Text(), "");
  EventLog::SetDisabled(false);
  Frame();
  // Only the dialogs are off by now, so the choice is written down before it can be asked.
  EXPECT_EQ(log->Text(), "<color=#F3C75A>[] Left or right?</color>\n");
  EXPECT_TRUE(chosen.options.empty());
  EventLog::SetDlgDisabled(false);
  News::Good("Home at last.");
  Frame();
  ASSERT_EQ(chosen.options.size(), 2u);
  EXPECT_TRUE(asked.empty());  // what came later waits for the answer
  chosen.onChosen(1);
  EXPECT_EQ(answer, 1);
  Frame();
  EXPECT_EQ(asked.size(), 1u);
}

TEST_F(EventLogTest, WhatOthersDoIsSetInItalics) {
  {
    const News::PlayerMode mode(false);
    News::Log("Somebody sneezes.");
  }
  News::Log("You sneeze.");
  Frame();
  EXPECT_EQ(log->Text(), "<i>[] Somebody sneezes.</i>\n[] You sneeze.\n");
}

TEST_F(EventLogTest, APlayersOwnStoryEndsARoundAndStandsAloneWithoutTheNews) {
  for (const char* day : {"Monday", "Tuesday"}) {
    EventLog::BeginRound();
    News::Log("Soup.", {}, day);
    const News::PlayerMode mode(false);
    News::Log("A wedding.", {}, day);
  }
  Frame();
  // The wedding was logged after the soup but stands above it, and a blank line parts the rounds.
  EXPECT_EQ(log->Text(),
            "<i>[Monday] A wedding.</i>\n[Monday] Soup.\n\n"
            "<i>[Tuesday] A wedding.</i>\n[Tuesday] Soup.\n");
  EXPECT_EQ(log->Text(false), "[Monday] Soup.\n\n[Tuesday] Soup.\n");
}

TEST_F(EventLogTest, ThePresentRoundIsKeptWholeAndEarlierOnesWhileTheyFit) {
  const std::string chapter(1000, 'x');
  for (const char* round : {"1", "2", "3"}) {
    EventLog::BeginRound();
    News::Log(chapter, {}, round);
    Frame();
  }
  // Each round has a little over 1000 characters, and the third has already pushed both earlier
  // ones out.
  EXPECT_TRUE(log->Text().starts_with("[3]"));
  News::Log(chapter, {}, "still 3");
  Frame();
  // Round 3 now has over 2000 characters and still begins with its own first entry.
  EXPECT_TRUE(log->Text().starts_with("[3]"));
  EventLog::BeginRound();
  News::Log("Short.", {}, "4");
  Frame();
  EXPECT_EQ(log->Text(), "[4] Short.\n");  // the third had become too long to stay
}

}  // namespace
