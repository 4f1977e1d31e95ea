// The shipped events, as they befall a player who answers at random, life after life.
#include <gtest/gtest.h>

#include <set>

#include "framework/core/app_util.h"
#include "game/log/event_log.h"
#include "tests/support/shipped_game.h"

namespace {

const int kRounds = getenv("ROUNDS") ? atoi(getenv("ROUNDS")) : 25;

TEST(Stories, AreManyAndCompletelyTold) {
  std::set<std::string> events, unfilled;
  const EventCallback onEvent([&events](const Args& args) { events.emplace(args.at(0).AsText()); });
  const EventCallback onLog([&unfilled](const Args& args) {
    const std::string text(args.at(0).AsText());
    if (text.find_first_of("{}") != text.npos || text.find("Missing") != text.npos) {
      unfilled.insert(text);
    }
  });
  AppUtil::OnEvent("game_event", onEvent);
  AppUtil::OnEvent(EventLog::eAddLog, onLog);
  {
    ShippedGame game(3);
    for (int i = 0; i < kRounds; ++i) {
      game.PlayRound(game->PlaceId());
      if (!game->Over()) continue;
      game->StartGame();
      while (game->IsInRound()) game.Frame();
    }
    EXPECT_EQ(game.errors, std::vector<std::string>());
  }
  AppUtil::OffEvent("game_event", onEvent);
  AppUtil::OffEvent(EventLog::eAddLog, onLog);

  EXPECT_EQ(unfilled, std::set<std::string>());
  EXPECT_GE(events.size(), static_cast<size_t>(std::min(kRounds / 2, 100)));
  RecordProperty("events", static_cast<int>(events.size()));
}

}  // namespace
