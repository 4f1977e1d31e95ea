#include "game/battle/battle_system.h"

#include <algorithm>
#include <exception>

#include "engine/core/numbers.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/storage/data_system.h"
#include "game/battle/fight.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/log/event_log.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/roles/role.h"
#include "ui/framework/windows/ui_system.h"

namespace {
const auto type = engine::Register<BattleSystem, BaseScript>("BattleSystem");
}

BattleSystem::BattleSystem() : GameSystem("battle") {}
BattleSystem::~BattleSystem() = default;

int32_t BattleSystem::MaxRounds() { return Fight::kMaxRounds; }

bool BattleSystem::CompareFp(int64_t a, int64_t b, float factor) {
  const double sum = static_cast<double>(a) + static_cast<double>(b);
  const double share = sum == 0 ? 0 : static_cast<double>(a) / sum * factor;
  return AppUtil::Chance(static_cast<float>(share + share * (1 - share)), 1);
}

// ---- from the first blow to the last ----

static bool ShowWindow() {
  static constexpr const char* kWindow = "UIBattle";
  if (!Screen::hooks.show) return App::UI() && App::UI()->Show(kWindow);
  Screen::Show(kWindow);
  return true;
}

int32_t BattleSystem::Start(const Ref<BattleRecord>& battle, const BattleCallback& done) {
  Close();  // a battle that somebody still looks at is cut short
  current_ = battle;
  done_ = done;
  try {
    Begin();
    if (done && winGroup_ == kWatched && App::Data()->ShowBattle()) {
      isWatched_ = true;
      if (ShowWindow()) return kWatched;
      isWatched_ = false;  // nobody would ever end it
    }
    Skip();
  } catch (...) {
    Forget();
    throw;
  }
  const int32_t winGroup = winGroup_;
  Close();
  return winGroup;
}

void BattleSystem::Begin() {
  SetDuring(true);
  groups_ = BattleGroup::LineUp(current_->Groups(), current_->Type());
  current_->SetGroups(groups_);
  current_->Begin(current_->GroupOf(kPlayerId));
  round_ = 0;
  winGroup_ = kWatched;
  if (current_->Type() == BattleType::ClassMember) DecideByPower();
}

// Whoever is three times as strong as the next one doesn't have to fight.
void BattleSystem::DecideByPower() {
  GroupList ranking = groups_;
  std::ranges::stable_sort(ranking, std::greater(),
                           [](const BattleGroup* g) { return g->Power(); });
  if (ranking.size() > 1 && ranking[0]->Power() > 3 * ranking[1]->Power()) {
    winGroup_ = ranking[0]->Key();
  }
}

int32_t BattleSystem::Skip() {
  while (const Ref<Fight> pair = NextPair()) pair->Run();
  return winGroup_;
}

void BattleSystem::Close() {
  if (!current_) return;
  Skip();
  const Ref<BattleRecord> battle = current_;
  const BattleCallback done = done_;
  const int32_t winGroup = winGroup_;
  battle->Settle(winGroup, round_);
  Forget();
  const News::Page page;
  try {
    battle->Finish();
    done(winGroup);
  } catch (const std::exception& error) {
    Log::Error(std::string("BattleEnded error: ") + error.what());
  }
}

void BattleSystem::Forget() {
  current_ = nullptr;
  done_ = {};
  groups_.clear();
  order_.clear();
  next_ = 0;
  fight_ = nullptr;
  isWatched_ = false;
  SetDuring(false);
}

void BattleSystem::SetDuring(bool during) {
  if (during == during_) return;
  during_ = during;
  EventLog::SetDisabled(during);
}

// ---- pair after pair ----

Ref<Fight> BattleSystem::NextPair() {
  if (winGroup_ != kWatched) return nullptr;
  if (fight_ && !fight_->IsOver()) return fight_;
  if (fight_) round_ = fight_->Round();
  fight_ = nullptr;
  for (;;) {
    while (next_ < order_.size()) {
      BattleGroup* group = FindGroup(order_[next_++]);
      BattleGroup* enemy = group->IsDefeated() ? nullptr : FindEnemy(*group);
      if (!enemy) continue;
      if (enemy->Key() < group->Key()) std::swap(group, enemy);
      fight_ = Make<Fight>(*group, *enemy, Walls());
      if (isWatched_) fight_->SetAim(Fight::Aim::Nearest);
      return fight_;
    }
    if (Decide()) return nullptr;
    std::vector<int> speeds;
    for (const Ref<BattleGroup>& group : groups_) speeds.push_back(group->Speed());
    order_ = AppUtil::DrawIndicesWeighted(static_cast<int>(groups_.size()), -1, speeds);
    next_ = 0;
  }
}

// True when there are no two left who could fight.
bool BattleSystem::Decide() {
  int32_t standing = 0, winner = BattleRecord::kNobody;
  for (const Ref<BattleGroup>& group : groups_) {
    if (group->IsDefeated()) continue;
    ++standing;
    winner = group->Key();
  }
  if (standing > 1) return false;
  winGroup_ = winner;
  return true;
}

// A besieged place fights back.
int32_t BattleSystem::Walls() const {
  const Role* defender = current_->IsClassBattle() ? current_->FindSecondRole() : nullptr;
  const Place* place = defender ? Place::Of(*defender) : nullptr;
  return place ? place->land->DurableTenth() : 0;
}

BattleGroup* BattleSystem::FindGroup(int32_t key) const {
  const bool isThere = key >= 0 && key < static_cast<int32_t>(groups_.size());
  return isThere ? groups_[static_cast<size_t>(key)].get() : nullptr;
}

BattleGroup* BattleSystem::FindEnemy(const BattleGroup& group) const {
  for (const Ref<BattleGroup>& other : groups_) {
    if (other.get() != &group && !other->IsDefeated()) return other.get();
  }
  return nullptr;
}

int32_t BattleSystem::PlayerGroup() const { return current_ ? current_->PlayerGroup() : -1; }

// ---- a game's life ----

// The game was left in the middle of a battle: it is fought again from the beginning.
void BattleSystem::Start() {
  GameSystem::Start();
  const Ref<BattleRecord> battle = std::exchange(current_, nullptr);
  if (!battle) return;
  battle->Rewind();
  Start(battle);
}

void BattleSystem::Stop() {
  Forget();
  GameSystem::Stop();
}

void BattleSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("curBattle", current_);
}
