// The shipped events, as they befall a player who answers at random, life after life.
#include <gtest/gtest.h>

#include <set>

#include "framework/core/app_util.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/log/event_log.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_traits.h"
#include "game/world/force_positions.h"
#include "tests/support/shipped_game.h"

namespace {

const int kRounds = Setting("ROUNDS", 25);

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

TEST(Stories, FameLiftsALeaderTitleByTitle) {
  ShippedGame game(1);
  ASSERT_EQ(ForcePositions::Of(Player::Get()), ForcePositions::kLeader);
  Player::Get().traits->SetFame(600);
  for (int i = 0; i < 5; ++i) game.PlayRound(game->PlaceId());
  EXPECT_EQ(ForcePositions::Of(Player::Get()), 6);  // the next one asks for 800
}

// What happens in one life after the other, each played to its end. The player takes the first of
// all answers, and leaves an heir.
class Lives {
 public:
  Lives() : onEvent_([this](const Args& args) { told_.emplace(args.at(0).AsText()); }) {
    Screen::hooks.choose = [](const Screen::Choice& choice) { choice.onChosen(0); };
    AppUtil::OnEvent("game_event", onEvent_);
  }
  ~Lives() { AppUtil::OffEvent("game_event", onEvent_); }

  // `grown` rounds of his own, and then his last years.
  std::set<std::string> Live(int32_t grown) {
    told_.clear();
    if (game_->Over()) game_->StartGame();
    while (game_->IsInRound()) game_.Frame();
    Relations().SetHeir(Role::Get("100049"));
    RoleGrowth& growth = *Player::Get().growth;
    while (!game_->Over()) {
      if (game_->Round() == grown) growth.SetAge(std::max(growth.Age(), growth.Life() - 11));
      game_.SparePlayer();
      game_.PlayRound(game_->PlaceId());
      game_.Frame();  // a life ends a frame later
    }
    return told_;
  }

 private:
  ShippedGame game_{3};
  const EventCallback onEvent_;
  std::set<std::string> told_;
};

TEST(Stories, ReachIntoTheLifeOfTheHeir) {
  Lives lives;
  // A stranger lends an umbrella; it is time to sign, and to give it back; both are passed on.
  const std::set<std::string> first = lives.Live(12);
  for (const char* event : {"23050", "23081", "24010", "24050", "24081"}) {
    EXPECT_TRUE(first.contains(event)) << event;
  }
  // The same letter again, and fourteen chairs; somebody else stands in the rain.
  const std::set<std::string> second = lives.Live(50);
  for (const char* event : {"23060", "23070", "24060"}) {
    EXPECT_TRUE(second.contains(event)) << event;
  }
}

}  // namespace
