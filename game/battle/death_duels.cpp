#include "game/battle/death_duels.h"

#include <memory>
#include <utility>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/battle_system.h"
#include "game/battle/duel.h"
#include "game/battle/fight_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"

namespace {

constexpr int32_t kTitle = 3090;

// Friends, lovers, family, teachers, pupils and companions don't want each other's life. Nor does
// whoever serves the player, maybe out of his own prison.
bool IsClose(const Role& role) {
  const Role& player = Player::Get();
  const bool isServant = Force::IsLeader(player) && Player::InForce(role);
  return isServant || Player::InTeam(role) ||
         RelationKindText::IsGood(Relations().KindOf(player, role));
}

}  // namespace

const std::vector<DeathDuels::Slot>& DeathDuels::Slots() const {
  if (std::exchange(slotsRead_, true)) return slots_;
  for (const JsonObject* row : FightSystem::Rows(FightSystem::RowType::Die)) {
    slots_.push_back({row->Int("round_appoint"), row->Int("round_fight"),
                      engine::text::Split(row->Text("role"), ';')});
  }
  return slots_;
}

void DeathDuels::CheckSlot() {
  if (current_ < 0 || current_ >= static_cast<int32_t>(Slots().size())) return;
  const Slot& slot = Slots()[static_cast<size_t>(current_)];
  if (Game().Round() != slot.appointRound) return;
  const auto drawn = static_cast<size_t>(AppUtil::RandomFrom(static_cast<int>(slot.roles.size())));
  const Role* enemy = Role::Find(slot.roles[drawn]);
  if (!enemy || enemy->location->IsInPrison() || IsClose(*enemy)) return;
  const std::string refusal = Player::Get().appoints->Make(*enemy, slot.fightRound);
  if (refusal.empty()) return News::Great(EventLogKind::Bad, 2031, {enemy->Name()}, kTitle);
  Screen::Ask(
      {.text = News::Line(2005).Text({enemy->Name(), refusal}), .title = GameConfig::Text(2004)});
}

void DeathDuels::Next(bool check) {
  if (current_ + 1 < static_cast<int32_t>(Slots().size())) ++current_;
  if (check) CheckSlot();
}

// Whose day has come or gone makes room for the next one.
void DeathDuels::PassSlots() {
  const auto last = static_cast<int32_t>(Slots().size()) - 1;
  while (current_ < last && Slots()[static_cast<size_t>(current_)].fightRound <= Game().Round()) {
    Next();
  }
}

void DeathDuels::CallOff() {
  constexpr int32_t kCalledOff = 84802;
  RoleAppoints& appoints = *Player::Get().appoints;
  for (const Ref<AppointRecord>& appoint : appoints.Except(AppointRecord::kStanding)) {
    const Role* enemy = appoint->FindRole();
    if (appoint->HasFought() || !enemy || !IsClose(*enemy)) continue;
    appoints.Cancel(*enemy, appoint->Round());
    News::Good(kCalledOff, {enemy->Name()}, kTitle);
  }
}

// Whatever he has fought before: on the day, and when he comes earlier by himself, he has caught
// his breath.
void DeathDuels::Fight(AppointRecord& duel, const BattleCallback& done) {
  Role& player = Player::Get();
  player.body->SetSp(player.body->Hp());
  Duel::RunAppoint(player, duel, {.title = kTitle, .type = BattleType::Die}, done);
}

// The player may look on, and the round waits for him. What a defeat means the battle tells by
// itself: also when the game was left in the middle of it.
Task<> DeathDuels::FightDue() {
  constexpr int32_t kSurvived = 84805;
  CallOff();
  const AppointList duels = Player::Get().appoints->Except(AppointRecord::kStanding);
  for (const Ref<AppointRecord>& appoint : duels) {
    const Ref<Role> enemy(appoint->FindRole());
    if (!enemy || !appoint->IsDue()) continue;
    const auto winner = std::make_shared<int32_t>(BattleSystem::kWatched);
    Fight(*appoint, [winner](int32_t winGroup) { *winner = winGroup; });
    const auto isOver = [&] { return *winner != BattleSystem::kWatched || Game().Ending(); };
    co_await Until(isOver);
    if (Game().Ending()) co_return;
    if (*winner == 0) News::Great(EventLogKind::Good, kSurvived, {enemy->Name()}, kTitle);
  }
}

void DeathDuels::OnResult(int32_t winGroup, const Role& enemy) {
  if (winGroup == 0) return;
  if (IsClose(enemy)) return News::Good(3510, {enemy.Name()}, kTitle);
  News::Bad(3101, {}, kTitle);
  Player::Get().SetLastOpponent(Role::Find(enemy.tid));  // after a load nobody else knows
  Game().GameOver("fight");
}

void DeathDuels::OnRoleRemove(Role& role) {
  RoleAppoints& appoints = *Player::Get().appoints;
  for (const Ref<AppointRecord>& appoint : AppointList(appoints.All())) {
    if (appoint->RoleId() == role.tid) appoints.Cancel(role, appoint->Round());
  }
}

// Until the round after the next one: so the player hears of them in time, whoever frees them.
void DeathDuels::PutOff() const {
  const int32_t round = Game().Round();
  for (const Ref<AppointRecord>& appoint : Player::Get().appoints->Until(round + 1)) {
    if (!appoint->HasFought() && appoint->IsHeldUp()) appoint->SetRound(round + 2);
  }
}

// It was agreed on long ago, and may be the end.
void DeathDuels::TellOfNext() const {
  constexpr int32_t kComes = 85036, kCrowd = 85037;
  const Role& player = Player::Get();
  const auto powerOf = [](const Role& role) { return role.Power() + role.team->Power(); };
  for (const Ref<AppointRecord>& appoint : player.appoints->At(Game().Round() + 1)) {
    const Role* enemy = appoint->FindRole();
    if (!enemy || appoint->HasFought() || appoint->IsHeldUp() || IsClose(*enemy)) continue;
    const bool isCrowd = player.team->MemberIds().size() > enemy->team->MemberIds().size();
    if (powerOf(*enemy) < powerOf(player) / (isCrowd ? 3 : 2)) continue;  // no danger
    News::Great(EventLogKind::Warn, kComes,
                {enemy->Name(), GameText::BigNumber(powerOf(*enemy)),
                 GameText::BigNumber(powerOf(player)), isCrowd ? GameConfig::Text(kCrowd) : ""},
                kTitle);
  }
}

Task<> DeathDuels::UpdateRound() {
  CheckSlot();
  co_await FightDue();
  PassSlots();
}

void DeathDuels::Fields(Saved& saved) { saved("curFight", current_); }
