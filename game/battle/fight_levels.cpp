/*
 * Runs the levels of the `fight` table, where a row leads to a duel with one role or into a
 * dungeon map, and starting either costs a try. times_ holds the tries of levels that have been
 * touched; for others the row's own number counts, and UpdateRound restores that by removing the
 * entry. Wins are noted once in won_ and saved along with the tries. Numbers of a row that doesn't
 * exist read as 0.
 */
#include "game/battle/fight_levels.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "game/battle/duel.h"
#include "game/battle/fight_system.h"
#include "game/battle/loot.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/maps/dungeon.h"
#include "game/maps/map_system.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"

namespace {

BattleType BattleTypeOf(const JsonObject& row) {
  switch (static_cast<FightSystem::RowType>(row.Int("type"))) {
    case FightSystem::RowType::Die:
      return BattleType::Die;
    case FightSystem::RowType::Single:
      return BattleType::Single;
    case FightSystem::RowType::Group:
      return BattleType::Group;
    default:
      return BattleType::Default;
  }
}

// Who stands in its dungeon: rows of `map_obj`.
std::vector<const JsonObject*> Guards(const JsonObject& level) {
  const JsonObject* map = App::Config()->GetJson("map", level.Text("map"));
  std::vector<const JsonObject*> guards;
  if (!map) return guards;
  // Entries are parted by blanks, and what stands before the first dash is the id: "12-3 15" gives
  // 12 and 15. One that is named twice is listed twice.
  for (const std::string& entry : engine::text::Split(map->Text("role"), ' ')) {
    const JsonObject* object =
        App::Config()->GetJson("map_obj", engine::text::Split(entry, '-').front());
    if (object) guards.push_back(object);
  }
  return guards;
}

int32_t RowInt(std::string_view id, const char* column) {
  const JsonObject* row = FightLevels::Row(id);
  return row ? row->Int(column) : 0;
}

}  // namespace

// ---- the row ----

const JsonObject* FightLevels::Row(std::string_view id) {
  return App::Config()->GetJson("fight", id);
}

int32_t FightLevels::NeedStar(std::string_view id) { return RowInt(id, "star"); }

int64_t FightLevels::NeedMind(std::string_view id) {
  const JsonObject* row = Row(id);
  if (!row) return 0;
  // A fixed price goes first; 0 means the summed power of all who stand there, the same role
  // counted as often as it appears.
  if (const int32_t mind = row->Int("mind"); mind != 0) return mind;
  int64_t sum = 0;
  for (const std::string& role : Roles(*row)) sum += AllRoles().rows->PowerOf(role);
  return sum;
}

Ids FightLevels::Roles(const JsonObject& row) {
  // A role in the row hides the guards of its map, while Power looks at both.
  if (const std::string role = row.Text("role"); !role.empty()) return {role};
  Ids roles;
  for (const JsonObject* guard : Guards(row)) roles.push_back(guard->Text("tid"));
  return roles;
}

int32_t FightLevels::Power(const JsonObject& row) {
  int32_t most = AllRoles().rows->PowerOf(row.Text("role"));
  for (const JsonObject* guard : Guards(row)) {
    const int32_t power = guard->Int("power");  // or as strong as whom he is like
    // A guard without a power of his own counts as his role: 300 beside a 0 whose role has 450
    // gives 450.
    most = std::max(most, power > 0 ? power : AllRoles().rows->PowerOf(guard->Text("tid")));
  }
  return most;
}

// ---- tries ----

int32_t FightLevels::Times(std::string_view id) const {
  // A stored 0 means used up, which is not the same as no entry.
  const int32_t* left = times_.Find(id);
  return left ? *left : RowInt(id, "times");
}

int32_t FightLevels::RoundsToMore(std::string_view id) {
  const int32_t refresh = RowInt(id, "refresh");
  // With a refresh of 10, round 23 leaves 7 and round 30 a full 10. 0 means that no more will
  // come.
  return refresh > 0 ? refresh - Game().Round() % refresh : 0;
}

void FightLevels::SetTimes(std::string_view id, int32_t times) { times_.Set(id, times); }

void FightLevels::GiveBack(std::string_view id) {
  if (!id.empty()) SetTimes(id, Times(id) + 1);
}

void FightLevels::UpdateRound() {
  // Walks over a copy, because Remove changes the map itself.
  for (const auto& [id, left] : engine::TextMap<int32_t>(times_)) {
    const int32_t refresh = RowInt(id, "refresh");
    if (refresh > 0 && Game().Round() % refresh == 0) times_.Remove(id);
  }
}

// ---- fighting ----

void FightLevels::Fight(const std::string& id, const BattleCallback& done, bool force) {
  const JsonObject* row = Row(id);
  if (!row) return;
  const std::string mapId = row->Text("map");
  const std::string current = Maps().CurrentId();
  const int32_t times = Times(id);
  if (times < 1) {  // what was begun can be finished
    if (!current.empty() && current == mapId) Maps().Show(mapId)->SetParam(id);
    return;
  }
  if (Role* enemy = Role::Find(row->Text("role"))) {
    // Paid before the duel, as the result may come much later; a defeat costs the try as well.
    SetTimes(id, times - 1);
    const BattleTexts texts{.title = 3673, .type = BattleTypeOf(*row)};
    Duel::Fight(Player::Get(), *enemy, texts,
                BattleCallback(&system_, [this, id, done](int32_t won) {
                  done(won);
                  // The player was passed first, so 0 is his victory.
                  if (won == 0) OnWin(id);
                }));
    return;
  }
  if (mapId.empty()) return;
  // Asks only if he would leave another dungeon for this one. The try is spent in StartMap, so
  // declining costs nothing.
  if (current.empty() || current == mapId || force) return StartMap(id, mapId);
  Screen::Ask({.text = GameConfig::Format(4000, {Maps().FindCurrent()->Name()}),
               .no = "",
               .onYes = VoidCallback(&system_, [this, id, mapId] { StartMap(id, mapId); })});
}

void FightLevels::StartMap(const std::string& id, const std::string& mapId) {
  Dungeon* dungeon = Maps().Show(mapId);
  if (!dungeon) return;  // which costs no try
  // Reads the tries afresh, since the question may have stood open for a while.
  SetTimes(id, Times(id) - 1);
  dungeon->SetParam(id);
}

void FightLevels::Sweep(const std::string& id) {
  const JsonObject* row = Row(id);
  const int32_t times = Times(id);
  // Looks at the row and the tries alone; whether the level was won, or its mind paid, is for the
  // caller to ask.
  if (!row || times < 1) return;
  SetTimes(id, times - 1);
  const Loot loot(row->Text("sweep_drop"), Player::Get());
  loot.GivePieces();
  News::Good(4211, {loot.Text()}, 4212);
  loot.Give();
}

void FightLevels::OnWin(const std::string& id) {
  // Levels without a price for sweeping aren't noted as won.
  if (RowInt(id, "sweep_mind") > 0) AddWon(id);
}

bool FightLevels::IsWon(std::string_view id) const {
  return std::ranges::find(won_, id) != won_.end();
}

void FightLevels::AddWon(const std::string& id) {
  // Keeps the list free of duplicates and the event to the first win.
  if (IsWon(id)) return;
  won_.push_back(id);
  AppUtil::EmitEvent("level_win", {id});
}

// After this the next win counts as new, and AddWon sends its event again.
void FightLevels::RemoveWon(std::string_view id) { std::erase(won_, id); }

void FightLevels::Fields(Saved& saved) {
  saved("level", times_);
  saved("win", won_);
}
