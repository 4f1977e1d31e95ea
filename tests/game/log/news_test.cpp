/*
 * Checks how news is worded: names turned into an address to the player, variants that don't
 * repeat, and news that outlasts a life. Wording from News::Words is compared directly, while
 * logged news needs frames to reach the log's text or a dialog.
 */
#include "game/log/news.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/log/event_log.h"
#include "tests/support/test_game.h"

namespace {

TEST(News, ChineseSpeaksToThePlayerAndNamesEverybodyElse) {
  TestGame game;
  const Role& other = game.AddRole(R"({"name":"Cloud"})");
  AppUtil::SetLanguage(LanguageCode::ChineseSimplified);
  const std::string company = GameConfig::Text(3502);
  News::Log(game.Player().Name() + company + "胜了" + other.Name() + company + "。");
  game.Frames(2);
  const std::string log = EventLog::Instance()->Text();
  // The text has been taken in Chinese by now; the language is set back for the tests that follow.
  AppUtil::SetLanguage(LanguageCode::English);
  EXPECT_NE(log.find("你们胜了" + other.ConfigName() + company + "。"), log.npos) << log;
}

// Behind a dialog that is open still.
TEST(News, ThatWaitWhenALifeEndsAreToldAllTheSame) {
  TestGame game;
  News::Good("The soup is ready.");
  game.Frames(1);
  News::Bad("It has a hair in it.");
  game->GameOver("age");
  game.Frames(2);
  ASSERT_FALSE(game.questions.empty());
  const std::string& last = game.questions.back().text;
  EXPECT_NE(last.find("a hair in it"), last.npos) << last;
}

TEST(News, NeverTellTheSameTwiceInARow) {
  TestGame game;
  constexpr int32_t kBout = 2003;  // in several ways
  std::string last;
  // The rounds with 0 check that the last wording is remembered even when several rounds pass
  // without it.
  for (const int times : {2, 1, 0, 0, 0, 0, 3, 5, 30}) {  // in each round
    for (int i = 0; i < times; ++i) {
      const std::string words = News::Words(kBout);
      EXPECT_NE(words, last);
      last = words;
    }
    game.PlayRound();
  }
}

TEST(News, TellEachOfSeveralFriendsAllWaysInTime) {
  TestGame game;
  constexpr int32_t kDayOut = 77605;
  const size_t ways = engine::text::Split(GameConfig::Text(kDayOut), '|').size();
  for (const size_t friends : {4, 13}) {
    std::vector<std::set<std::string>> heard(friends);
    for (size_t round = 0; round < ways; ++round) {
      for (std::set<std::string>& words : heard) words.insert(News::Words(kDayOut));
      game.PlayRound();
    }
    // A friend hears one wording in each round, so a full set after that many rounds means that
    // none came to him twice.
    for (const std::set<std::string>& words : heard) EXPECT_EQ(words.size(), ways) << friends;
  }
}

}  // namespace
