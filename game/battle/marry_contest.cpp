// The contest for somebody's hand. Whoever steps forward fights the one who would get it, until the
// time is up.
#include <algorithm>

#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "game/battle/duel.h"
#include "game/battle/fight_system.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/log/news.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"

namespace {

constexpr int32_t kTitle = 3091;
constexpr int32_t kMarryRow = 2;        // in the table "fight"
constexpr int32_t kRoundsBetween = 12;  // from the start of one to that of the next
constexpr int32_t kRounds = 5;          // that it takes

}  // namespace

std::vector<const JsonObject*> FightSystem::MarryData() {
  std::vector<const JsonObject*> rows;
  for (const auto& [id, value] : *App::Config()->GetJson("fight")) {
    const JsonObject* row = value.As<JsonObject>();
    if (row && row->Int("type") == kMarryRow) rows.push_back(row);
  }
  return rows;
}

bool FightSystem::MarryFighted(std::string_view roleId) const {
  return std::ranges::find(marryFought_, roleId) != marryFought_.end();
}

void FightSystem::MarryAppoint(bool byPlayer) {
  const JsonObject* row = Role::RowOf(marryRole_);
  if (!row) return;
  if (byPlayer) {
    marryChallenger_ = kPlayerId;
  } else {
    const int64_t power = row->Int("power");
    const Ids suitors = AllRoles().rows->Select(0, INT32_MAX, [&](const JsonObject& other) {
      const int64_t own = other.Int("power");
      const bool livesHere = other.Int("place") > 0;  // not in a dungeon
      return other.Text("id") != marryRole_ && livesHere && ConfigText::IsMarry(&other) &&
             own >= power * 80 / 100 && own <= power * 2 &&
             other.Int("sex") == 1 - row->Int("sex") && !MarryFighted(other.Text("id"));
    });
    if (suitors.empty()) return;
    const int drawn = AppUtil::RandomFrom(static_cast<int>(suitors.size()));
    marryChallenger_ = suitors[static_cast<size_t>(drawn)];
  }
  const std::string name = byPlayer ? Player::Get().Name() : Role::NameOf(marryChallenger_);
  marryFought_.push_back(marryChallenger_);
  const bool isFirst = marryWinner_.empty();
  if (isFirst) marryWinner_ = std::exchange(marryChallenger_, "");
  const News::PlayerMode mode(byPlayer);
  News::Tell(byPlayer ? EventLogKind::Good : EventLogKind::Bad, isFirst ? 3102 : 3100,
             {name, ConfigText::Name(row)}, kTitle);
}

void FightSystem::UpdateMarry() {
  if (!Marrying()) {
    if (Game().Round() > 0 && Game().Round() % kRoundsBetween == 0) StartMarry();
    return;
  }
  FightForMarry();
  if (--marryRounds_ < 1 || !AllRoles().IsAlive(marryRole_)) return EndMarry();
  if (!HasMarryChall()) MarryAppoint(false);
}

void FightSystem::StartMarry() {
  const std::vector<const JsonObject*> rows = MarryData();
  if (rows.empty()) return;
  const JsonObject& row = *rows[static_cast<size_t>(marry_++) % rows.size()];
  if (!AllRoles().IsAlive(row.Text("role"))) return;
  marryRole_ = row.Text("role");
  marryRounds_ = kRounds;
}

void FightSystem::FightForMarry() {
  Role *challenger = Role::Find(marryChallenger_), *winner = Role::Find(marryWinner_);
  if (!challenger || !winner) return;
  if (Duel::Fight(*challenger, *winner, {.title = kTitle}) == 0) marryWinner_ = marryChallenger_;
  marryChallenger_.clear();
}

void FightSystem::EndMarry() {
  Role *role = Role::Find(marryRole_), *winner = Role::Find(marryWinner_);
  if (role && winner) {
    constexpr int32_t kWedding = 87544;
    Relations().Get(*winner, *role).AddKind(kLover, 0, kWedding);
  }
  marryRole_.clear();
  marryChallenger_.clear();
  marryWinner_.clear();
  marryFought_.clear();
  marryRounds_ = 0;
}
