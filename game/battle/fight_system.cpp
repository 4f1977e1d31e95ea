#include "game/battle/fight_system.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "game/battle/duel.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/maps/dungeon.h"
#include "game/maps/map_system.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/drop_system.h"

namespace {

constexpr int32_t kDuelTitle = 3090;

// What a row of the table "fight" is.
enum class RowType : int32_t { None, Die, Marry, Single, Group };

RowType TypeOf(const JsonObject& row) { return static_cast<RowType>(row.Int("type")); }

BattleType BattleTypeOf(const JsonObject& row) {
  switch (TypeOf(row)) {
    case RowType::Die:
      return BattleType::Die;
    case RowType::Single:
      return BattleType::Single;
    case RowType::Group:
      return BattleType::Group;
    default:
      return BattleType::Default;
  }
}

template <class Visitor>
void ForRows(RowType type, Visitor visit) {
  for (const auto& [id, value] : *App::Config()->GetJson("fight")) {
    const JsonObject* row = value.template As<JsonObject>();
    if (row && TypeOf(*row) == type) visit(*row);
  }
}

bool Has(const Ids& ids, std::string_view id) { return std::ranges::find(ids, id) != ids.end(); }

// Friends, lovers, family, teachers and pupils don't want each other's life.
bool IsClose(const Role& role) {
  return RelationKindText::IsGood(Relations().KindOf(Player::Get(), role));
}

void SetIn(Ids& ids, const std::string& id, bool isIn) {
  if (isIn == Has(ids, id)) return;
  isIn ? ids.push_back(id) : static_cast<void>(std::erase(ids, id));
}

}  // namespace

namespace {
const auto type = engine::Register<FightSystem, BaseScript>("FightSystem");
}

FightSystem::FightSystem() : GameSystem("fight") {}
FightSystem::~FightSystem() = default;

// ---- levels ----

const JsonObject* FightSystem::LevelRow(std::string_view id) {
  return App::Config()->GetJson("fight", id);
}

namespace {
int32_t LevelInt(std::string_view id, const char* column) {
  const JsonObject* row = FightSystem::LevelRow(id);
  return row ? row->Int(column) : 0;
}
}  // namespace

int32_t FightSystem::LevelTimes(std::string_view id) const {
  const int32_t* left = levelTimes_.Find(id);
  return left ? *left : LevelInt(id, "times");
}

void FightSystem::SetLevelTimes(std::string_view id, int32_t times) { levelTimes_.Set(id, times); }

void FightSystem::GiveBack(std::string_view id) {
  if (!id.empty()) SetLevelTimes(id, LevelTimes(id) + 1);
}

int32_t FightSystem::LevelNeedStar(std::string_view id) { return LevelInt(id, "star"); }

int64_t FightSystem::LevelNeedMind(std::string_view id) {
  const JsonObject* row = LevelRow(id);
  if (!row) return 0;
  if (const int32_t mind = row->Int("mind"); mind != 0) return mind;
  int64_t sum = 0;
  for (const std::string& role : LevelRoles(*row)) sum += AllRoles().rows->PowerOf(role);
  return sum;
}

Ids FightSystem::LevelRoles(const JsonObject& row) {
  if (const std::string role = row.Text("role"); !role.empty()) return {role};
  const JsonObject* map = App::Config()->GetJson("map", row.Text("map"));
  Ids roles;
  if (!map) return roles;
  for (const std::string& entry : engine::text::Split(map->Text("role"), ' ')) {
    const JsonObject* object =
        App::Config()->GetJson("map_obj", engine::text::Split(entry, '-').front());
    if (object) roles.push_back(object->Text("tid"));
  }
  return roles;
}

void FightSystem::FightLevel(const std::string& id, const BattleCallback& done, bool force) {
  const JsonObject* row = LevelRow(id);
  if (!row) return;
  const std::string mapId = row->Text("map");
  const std::string current = Maps().CurrentId();
  const int32_t times = LevelTimes(id);
  if (times < 1) {  // what was begun can be finished
    if (!current.empty() && current == mapId) Maps().Show(mapId)->SetParam(id);
    return;
  }
  if (Role* enemy = Role::Find(row->Text("role"))) {
    SetLevelTimes(id, times - 1);
    const BattleTexts texts{.title = 3673, .type = BattleTypeOf(*row)};
    Duel::Fight(Player::Get(), *enemy, texts, BattleCallback(this, [this, id, done](int32_t won) {
                  done(won);
                  if (won == 0) OnLevelWin(id);
                }));
    return;
  }
  if (mapId.empty()) return;
  if (current.empty() || current == mapId || force) return StartLevelMap(id, mapId);
  Screen::Ask({.text = GameConfig::Format(4000, {Maps().FindCurrent()->Name()}),
               .no = "",
               .onYes = VoidCallback(this, [this, id, mapId] { StartLevelMap(id, mapId); })});
}

void FightSystem::StartLevelMap(const std::string& id, const std::string& mapId) {
  Dungeon* dungeon = Maps().Show(mapId);
  if (!dungeon) return;  // which costs no try
  SetLevelTimes(id, LevelTimes(id) - 1);
  dungeon->SetParam(id);
}

void FightSystem::SweepLevel(const std::string& id) {
  const JsonObject* row = LevelRow(id);
  const int32_t times = LevelTimes(id);
  if (!row || times < 1) return;
  SetLevelTimes(id, times - 1);
  CountList things;
  for (const std::string& drop : engine::text::Split(row->Text("sweep_drop"), ';')) {
    for (const auto& [thing, count] : Drops().Roll(drop)) {
      things.Set(thing, things.Get(thing) + count);
    }
  }
  News::Good(4211, {GameText::Things(things)}, 4212);
  for (const auto& [thing, count] : things) Player::Get().things->Add(thing, count);
}

void FightSystem::OnLevelWin(const std::string& id) {
  if (LevelInt(id, "sweep_mind") > 0) AddLevelWin(id);
}

bool FightSystem::IsLevelWin(std::string_view id) const { return Has(wonLevels_, id); }

void FightSystem::AddLevelWin(const std::string& id) {
  if (IsLevelWin(id)) return;
  wonLevels_.push_back(id);
  AppUtil::EmitEvent("level_win", {id});
}

void FightSystem::RemoveLevelWin(std::string_view id) { std::erase(wonLevels_, id); }

void FightSystem::RefreshLevels() {
  for (const auto& [id, left] : engine::TextMap<int32_t>(levelTimes_)) {
    const int32_t refresh = LevelInt(id, "refresh");
    if (refresh > 0 && Game().Round() % refresh == 0) levelTimes_.Remove(id);
  }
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

// ---- duels to the death ----

const std::vector<FightSystem::Slot>& FightSystem::Slots() const {
  if (std::exchange(slotsRead_, true)) return slots_;
  ForRows(RowType::Die, [this](const JsonObject& row) {
    slots_.push_back({row.Int("round_appoint"), row.Int("round_fight"),
                      engine::text::Split(row.Text("role"), ';')});
  });
  return slots_;
}

void FightSystem::CheckSlot() {
  if (fight_ < 0 || fight_ >= static_cast<int32_t>(Slots().size())) return;
  const Slot& slot = Slots()[static_cast<size_t>(fight_)];
  if (Game().Round() != slot.appointRound) return;
  const auto drawn = static_cast<size_t>(AppUtil::RandomFrom(static_cast<int>(slot.roles.size())));
  const Role* enemy = Role::Find(slot.roles[drawn]);
  if (!enemy || IsClose(*enemy)) return;
  const std::string refusal = Player::Get().appoints->Make(*enemy, slot.fightRound);
  if (refusal.empty()) return News::Bad(2031, {enemy->Name()}, kDuelTitle);
  Screen::Ask({.text = GameConfig::Format(2005, {enemy->Name(), refusal}),
               .title = GameConfig::Text(2004)});
}

void FightSystem::NextFight(bool check) {
  if (fight_ + 1 < static_cast<int32_t>(Slots().size())) ++fight_;
  if (check) CheckSlot();
}

// Whose day has come or gone makes room for the next one.
void FightSystem::PassSlots() {
  const auto last = static_cast<int32_t>(Slots().size()) - 1;
  while (fight_ < last && Slots()[static_cast<size_t>(fight_)].fightRound <= Game().Round()) {
    NextFight();
  }
}

void FightSystem::FightDueDuels() {
  Role& player = Player::Get();
  for (const Ref<AppointRecord>& appoint : player.appoints->Except(AppointRecord::kStanding)) {
    if (appoint->HasFought() || appoint->Round() > Game().Round()) continue;
    const Ref<Role> enemy(appoint->FindRole());
    if (!enemy) continue;
    OnFightResult(Duel::RunAppoint(player, *appoint, {.title = kDuelTitle}), *enemy);
    if (Game().Ending()) return;
  }
}

void FightSystem::OnFightResult(int32_t winGroup, const Role& enemy) {
  if (winGroup == 0) return;
  if (IsClose(enemy)) return News::Good(3510, {enemy.Name()}, kDuelTitle);
  News::Bad(3101, {}, kDuelTitle);
  Game().GameOver("fight");
}

// ---- what happens elsewhere ----

void FightSystem::OnRoleBattle(Role& first, Role& second, int32_t, const BattleRecord&) {
  if (first.IsPlayer() || second.IsPlayer()) ++playerFights_;
}

void FightSystem::OnRoleRemove(Role& role) {
  if (role.tid == marryChallenger_) marryChallenger_.clear();
  if (role.tid == marryWinner_) marryWinner_ = std::exchange(marryChallenger_, "");
  RoleAppoints& appoints = *Player::Get().appoints;
  for (const Ref<AppointRecord>& appoint : AppointList(appoints.All())) {
    if (appoint->RoleId() == role.tid) appoints.Cancel(role, appoint->Round());
  }
}

// ---- its life ----

Task<> FightSystem::UpdateRound() {
  playerFights_ = 0;
  CheckSlot();
  FightDueDuels();
  PassSlots();
  if (!Game().Ending()) UpdateMarry();
  RefreshLevels();
  attacked_.clear();
  co_return;
}

void FightSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("curFight", fight_);
  saved("curMarry", marry_);
  saved("marryRole", marryRole_);
  saved("marryChallRole", marryChallenger_);
  saved("marryWinRole", marryWinner_);
  saved("marryRemainRound", marryRounds_);
  saved("marryFighted", marryFought_);
  saved("hasFighted", beaten_);
  saved("hasFightedRole", attacked_);
  saved("level", levelTimes_);
  saved("pfr", playerFights_);
  saved("win", wonLevels_);
}
