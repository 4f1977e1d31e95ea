/*
 * Settles race tickets of two kinds, from a handful to many thousands. HandIn takes the tickets
 * from the player, lets Draw find the winnings, then tells him, logs the sum and pays it. Draw
 * itself changes no stock, and gives 0 for an id that is no ticket.
 */
#include "game/deeds/lottery.h"

#include <algorithm>
#include <iterator>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/goals/life_story.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"

namespace {

struct Race {
  std::string_view id;  // of its tickets
  int32_t block, blockPays;
  int32_t prizes[3];
};
// What a block pays is the sum of its three prizes, as 10000 + 1000 + 100 = 11100, so these
// numbers must change together.
constexpr Race kRaces[] = {{"3203", 11111, 11100, {10000, 1000, 100}},
                           {"3204", 1110111, 1110000, {1000000, 100000, 10000}}};
constexpr int32_t kLastTickets[] = {0, 10, 110};  // up to which each prize is won

}  // namespace

bool Lottery::IsTicket(std::string_view id) {
  return std::ranges::find(kRaces, id, &Race::id) != std::end(kRaces);
}

int64_t Lottery::Draw(std::string_view ticket, int32_t count) {
  const auto* race = std::ranges::find(kRaces, ticket, &Race::id);
  if (race == std::end(kRaces)) return 0;
  // 25000 tickets of the first kind make two blocks for 22200, and the other 2778 are drawn one by
  // one.
  int64_t total = int64_t{count / race->block} * race->blockPays;
  bool won[3] = {};
  for (int32_t left = count % race->block; left > 0 && !(won[0] && won[1] && won[2]); --left) {
    const int32_t drawn = AppUtil::RandomFrom(race->block);
    for (size_t i = 0; i < 3; ++i) {
      // A prize is won once at most among the drawn tickets. A draw of 0 after the first prize is
      // gone falls through to the second.
      if (won[i] || drawn > kLastTickets[i]) continue;
      won[i] = true;
      total += race->prizes[i];
      break;
    }
  }
  return total;
}

void Lottery::HandIn(const std::string& ticket, int32_t count) {
  constexpr int32_t kLost = 3064, kWon = 3065, kTitle = 2075;
  constexpr int32_t kPrizes = 3;  // how the story of his life calls it
  Role& player = Player::Get();
  player.things->Remove(ticket, count);
  const int32_t prize = engine::Saturate(Draw(ticket, count));
  if (prize < 1) return News::Bad(kLost, {}, kTitle);
  News::Good(kWon, {GameText::BigNumber(prize)}, kTitle);
  Story().Log(MoneyLogKind::MoneyMake, kPrizes, prize, 0);
  player.money->Add(prize);
}
