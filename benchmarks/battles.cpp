/*
 * Fights battles between two fixed sides for at least two seconds and gives the number fought per
 * second of real time. The sides are picked once, before the clock starts, and each pass makes a
 * new record for them. The clock is read after each battle, so the last one counts with its full
 * time.
 */
#include <chrono>
#include <stdexcept>

#include "benchmarks/figures.h"
#include "game/battle/battle_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "tests/support/shipped_game.h"

// Automatic fights of six against six people of the world, all about as strong, and what they leave
// behind.
FIGURE(battles, "/s") {
  using Clock = std::chrono::steady_clock;
  const ShippedGame game;
  const std::vector<JsonObject*> people = AllRoles().rows->Humans();  // the weakest first
  RoleList sides[2];
  for (size_t i = 0; i < 12; ++i) {
    // Neighbours in strength go to different sides: of 100 people, numbers 50, 52 and so on to 60
    // meet 51, 53 and so on to 61. There must be at least 23 people.
    sides[i % 2].push_back(&Role::Get(people[people.size() / 2 + i]->Text("id")));
  }
  const auto start = Clock::now();
  double seconds = 0;
  int battles = 0;
  while (seconds < 2) {
    for (const RoleList& side : sides) {
      // The same roles fight in every pass, so they must not start with what the last battle left
      // of them.
      for (Role* role : side) role->body->Refill();
    }
    const Ref<BattleRecord> battle = Make<BattleRecord>(
        BattleTexts(), GroupList{Make<BattleGroup>(sides[0]), Make<BattleGroup>(sides[1])});
    Battles().Start(battle);
    if (battle->Round() < 2) throw std::runtime_error("they don't fight");
    ++battles;
    seconds = std::chrono::duration<double>(Clock::now() - start).count();
  }
  return battles / seconds;
}
