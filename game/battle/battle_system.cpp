/*
 * Fights battles between groups as a series of paired fights until no more than one group stands.
 * The battle in hand lives in now_: Run fills it, Begin lines up the groups, NextPair hands out
 * the fights, and End settles the result and clears it. Without an onlooker all this happens
 * within one call; with one, Run returns kWatched and the pairs are drawn from outside until
 * Close. Meanwhile a battle with a callback queues in waiting_, and one without is fought in
 * between.
 */
#include "game/battle/battle_system.h"

#include <algorithm>
#include <exception>

#include "engine/core/log.h"
#include "engine/core/numbers.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/storage/data_system.h"
#include "game/battle/fight.h"
#include "game/core/saved.h"
#include "game/core/screen_windows.h"
#include "game/log/event_log.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/roles/role.h"

namespace {
const auto type = engine::Register<BattleSystem, BaseScript>("BattleSystem");
}

BattleSystem::BattleSystem() : GameSystem("battle") {}
BattleSystem::~BattleSystem() = default;

int32_t BattleSystem::MaxRounds() { return Fight::kMaxRounds; }

// With s as the first force's share times the factor, the chance is s + s * (1 - s): equal forces
// at factor 1 give 0.5 + 0.25 = 0.75. Two zeros count as share 0, which avoids a division by zero.
bool BattleSystem::CompareFp(int64_t a, int64_t b, float factor) {
  const double sum = static_cast<double>(a) + static_cast<double>(b);
  const double share = sum == 0 ? 0 : static_cast<double>(a) / sum * factor;
  return AppUtil::Chance(static_cast<float>(share + share * (1 - share)), 1);
}

// ---- from the first blow to the last ----

int32_t BattleSystem::Start(const Ref<BattleRecord>& battle, const BattleCallback& done) {
  if (now_.isWatched && done) {
    waiting_.push_back({battle, done});
    return kWatched;
  }
  // Nobody fights in two places: what he is in already is decided first.
  while (now_.battle && IsWantedHere(*battle)) Close();
  if (!now_.battle) return Run(battle, done);
  // The battle under way shares nobody with the new one, so its course is put aside while Run uses
  // now_. The result stays kNobody if the new battle fails before it has a winner.
  Course watched = std::exchange(now_, {});
  int32_t winGroup = BattleRecord::kNobody;
  engine::Guarded("a battle beside another", [&] { winGroup = Run(battle, done); });
  now_ = std::move(watched);
  // The inner Run ended in Forget, which cleared the flag, but the outer battle still goes on.
  SetDuring(true);
  return winGroup;
}

bool BattleSystem::IsWantedHere(const BattleRecord& other) const {
  return std::ranges::any_of(other.RoleIds(), [this](const auto& group) {
    return std::ranges::any_of(
        group.second, [this](const std::string& id) { return now_.battle->GroupOf(id) >= 0; });
  });
}

int32_t BattleSystem::Run(const Ref<BattleRecord>& battle, const BattleCallback& done) {
  now_ = {};
  now_.battle = battle;
  now_.done = done;
  try {
    Begin();
    if (done && now_.winGroup == kWatched && App::Data()->ShowBattle()) {
      now_.isWatched = true;
      if (Screen::TryShow("UIBattle")) return kWatched;
      now_.isWatched = false;  // nobody would ever end it
    }
    Skip();
  } catch (...) {
    Forget();
    throw;
  }
  // End empties now_, so the winner has to be read first.
  const int32_t winGroup = now_.winGroup;
  End();
  return winGroup;
}

void BattleSystem::Begin() {
  SetDuring(true);
  now_.groups = BattleGroup::LineUp(now_.battle->Groups(), now_.battle->Type());
  now_.battle->SetGroups(now_.groups);
  now_.battle->Begin(now_.battle->GroupOf(kPlayerId));
  if (now_.battle->Type() == BattleType::ClassMember) DecideByPower();
}

// Whoever is three times as strong as the next one doesn't have to fight.
void BattleSystem::DecideByPower() {
  // Only a copy is sorted: FindGroup uses a key as an index into now_.groups, so that order must
  // stay.
  GroupList ranking = now_.groups;
  std::ranges::stable_sort(ranking, std::greater(),
                           [](const BattleGroup* g) { return g->Power(); });
  // Power 301 against 100 decides it, 300 against 100 doesn't. With the winner set here, Run opens
  // no window and NextPair returns null at once.
  if (ranking.size() > 1 && ranking[0]->Power() > 3 * ranking[1]->Power()) {
    now_.winGroup = ranking[0]->Key();
  }
}

int32_t BattleSystem::Skip() {
  while (const Ref<Fight> pair = NextPair()) pair->Run();
  return now_.winGroup;
}

void BattleSystem::Close() {
  End();
  // A waiting battle that is fought at once leaves now_ empty again, so the loop goes on to the
  // next; one that gets the window keeps now_.battle and stops it.
  while (!now_.battle && !waiting_.empty()) {
    const Waiting next = std::move(waiting_.front());
    waiting_.pop_front();
    Start(next.battle, next.done);
  }
}

void BattleSystem::End() {
  // Makes a second call harmless once the battle has been settled.
  if (!now_.battle) return;
  Skip();
  const Ref<BattleRecord> battle = now_.battle;
  const BattleCallback done = now_.done;
  const int32_t winGroup = now_.winGroup;
  battle->Settle(winGroup, now_.round);
  // Cleared before Finish and the callback, so that their news are no longer held back and the
  // callback can start another battle in an empty now_. What they need was copied above.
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
  now_ = {};
  SetDuring(false);
}

void BattleSystem::SetDuring(bool during) {
  if (during == during_) return;
  during_ = during;
  EventLog::SetDisabled(during);
}

// ---- pair after pair ----

Ref<Fight> BattleSystem::NextPair() {
  if (!now_.battle || now_.winGroup != kWatched) return nullptr;
  // An unfinished fight is handed out again, so Skip can take over a pair that has already begun.
  if (now_.fight && !now_.fight->IsOver()) return now_.fight;
  if (now_.fight) now_.round = now_.fight->Round();
  now_.fight = nullptr;
  for (;;) {
    // The place in the order is kept between calls. Groups beaten since the draw are passed over,
    // and when the order is used up, or still empty at the first call, Decide has its say before a
    // new one is drawn.
    while (now_.next < now_.order.size()) {
      BattleGroup* group = FindGroup(now_.order[now_.next++]);
      BattleGroup* enemy = group->IsDefeated() ? nullptr : FindEnemy(*group);
      if (!enemy) continue;
      // The lower key comes first in the Fight, whoever's turn it was: if group 2 meets group 0,
      // the pair is (0, 2).
      if (enemy->Key() < group->Key()) std::swap(group, enemy);
      now_.fight = Make<Fight>(*group, *enemy, Walls());
      if (now_.isWatched) now_.fight->SetAim(Fight::Aim::Nearest);
      return now_.fight;
    }
    if (Decide()) return nullptr;
    std::vector<int> speeds;
    // Beaten groups are listed too, so that each drawn index remains a key for FindGroup.
    for (const Ref<BattleGroup>& group : now_.groups) speeds.push_back(group->Speed());
    now_.order = AppUtil::DrawIndicesWeighted(static_cast<int>(now_.groups.size()), -1, speeds);
    now_.next = 0;
  }
}

// True when there are no two left who could fight.
bool BattleSystem::Decide() {
  // With nobody standing the winner remains kNobody; with one it is that group's key. With more,
  // the value is not used.
  int32_t standing = 0, winner = BattleRecord::kNobody;
  for (const Ref<BattleGroup>& group : now_.groups) {
    if (group->IsDefeated()) continue;
    ++standing;
    winner = group->Key();
  }
  if (standing > 1) return false;
  now_.winGroup = winner;
  return true;
}

// A besieged place fights back.
int32_t BattleSystem::Walls() const {
  const Role* defender = now_.battle->IsClassBattle() ? now_.battle->FindSecondRole() : nullptr;
  const Place* place = defender ? Place::Of(*defender) : nullptr;
  return place ? place->land->DurableTenth() : 0;
}

// Null for a key outside the list, such as kNobody.
BattleGroup* BattleSystem::FindGroup(int32_t key) const {
  const bool isThere = key >= 0 && key < static_cast<int32_t>(now_.groups.size());
  return isThere ? now_.groups[static_cast<size_t>(key)].get() : nullptr;
}

BattleGroup* BattleSystem::FindEnemy(const BattleGroup& group) const {
  for (const Ref<BattleGroup>& other : now_.groups) {
    if (other.get() != &group && !other->IsDefeated()) return other.get();
  }
  return nullptr;
}

int32_t BattleSystem::PlayerGroup() const { return now_.battle ? now_.battle->PlayerGroup() : -1; }

// ---- a game's life ----

// The game was left in the middle of a battle: it is fought again from the beginning.
void BattleSystem::Start() {
  GameSystem::Start();
  // Taken out of now_ first, or the call below would find its own fighters busy and close this
  // very battle. Without a callback it is then fought at once, with no window.
  const Ref<BattleRecord> battle = std::exchange(now_.battle, nullptr);
  if (!battle) return;
  battle->Rewind();
  Start(battle);
}

// Drops the current and the waiting battles without settling them or calling back.
void BattleSystem::Stop() {
  waiting_.clear();
  Forget();
  GameSystem::Stop();
}

void BattleSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  // Groups, order and pair are not saved; Begin and NextPair build them anew.
  saved("curBattle", now_.battle);
}
