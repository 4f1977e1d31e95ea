/*
 * Ties levels, duels and the contest into one system: it passes the events of the game on to them
 * and keeps the marks that they share with other code. Beaten ids stay until they are unset, while
 * attacked places and the count of the player's fights last for one round. Loot divides a chance
 * by that count, so it goes up with each battle of his and back to 0 when the round is updated.
 */
#include "game/battle/fight_system.h"

#include <algorithm>

#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "game/battle/death_duels.h"
#include "game/battle/fight_levels.h"
#include "game/battle/marry_contest.h"
#include "game/core/game_small.h"
#include "game/core/saved.h"
#include "game/roles/role.h"

namespace {

const auto type = engine::Register<FightSystem, BaseScript>("FightSystem");

bool Has(const Ids& ids, std::string_view id) { return std::ranges::find(ids, id) != ids.end(); }

// Changes the list only when the mark differs, so setting it twice doesn't add an id twice.
void SetIn(Ids& ids, const std::string& id, bool isIn) {
  if (isIn == Has(ids, id)) return;
  isIn ? ids.push_back(id) : static_cast<void>(std::erase(ids, id));
}

}  // namespace

FightSystem::FightSystem() : GameSystem("fight"), levels(*this), duels(*this), contest(*this) {}
FightSystem::~FightSystem() = default;

std::vector<const JsonObject*> FightSystem::Rows(RowType type) {
  std::vector<const JsonObject*> rows;
  for (const auto& [id, value] : *App::Config()->GetJson("fight")) {
    const JsonObject* row = value.As<JsonObject>();
    if (row && row->Int("type") == static_cast<int32_t>(type)) rows.push_back(row);
  }
  return rows;
}

// ---- who was beaten, and what attacked ----

bool FightSystem::HasBeaten(std::string_view roleId) const { return Has(beaten_, roleId); }
void FightSystem::SetHasBeaten(const std::string& roleId, bool beaten) {
  SetIn(beaten_, roleId, beaten);
}
bool FightSystem::HasAttacked(std::string_view placeId) const { return Has(attacked_, placeId); }
void FightSystem::SetHasAttacked(const std::string& placeId, bool attacked) {
  SetIn(attacked_, placeId, attacked);
}

// ---- what happens elsewhere ----

void FightSystem::OnRoleBattle(Role& first, Role& second, int32_t, const BattleRecord&) {
  if (first.IsPlayer() || second.IsPlayer()) ++playerFights_;
}

void FightSystem::OnRoleRemove(Role& role) {
  contest->OnRoleRemove(role);
  duels->OnRoleRemove(role);
}

// When all have come home: who is on the road with others, is stronger there.
void FightSystem::OnNextRound() {
  duels->PutOff();
  duels->TellOfNext();
}

// ---- its life ----

Task<> FightSystem::UpdateRound() {
  // Before the duels are awaited, so that the player's fights in them count for the new round.
  playerFights_ = 0;
  co_await duels->UpdateRound();
  // The duels may have ended the game while they were awaited; then no contest goes on.
  if (!Game().Ending()) contest->UpdateRound();
  levels->UpdateRound();
  attacked_.clear();
}

void FightSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("hasFighted", beaten_);
  // Despite its key this holds ids of places.
  saved("hasFightedRole", attacked_);
  saved("pfr", playerFights_);
}
