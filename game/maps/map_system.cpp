/*
 * Keeps the one dungeon that is being explored and passes on to it what happens elsewhere, such as
 * the results of fights. Show goes on with the current level or makes a new one, and opens the
 * window once it is ready. Finish reports a win but leaves the level in place; Close lets go of
 * it.
 */
#include "game/maps/map_system.h"

#include "framework/data/value_convert.h"
#include "game/battle/fight_levels.h"
#include "game/battle/fight_system.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/maps/dungeon.h"
#include "game/roles/role.h"

namespace {
const auto type = engine::Register<MapSystem, BaseScript>("MapSystem");
constexpr const char* kWindow = "UIMap";
}  // namespace

MapSystem::MapSystem() : GameSystem("map") {}
MapSystem::~MapSystem() = default;

// ---- the one that is explored ----

Dungeon* MapSystem::Show(const std::string& mapId, bool anew, const VoidCallback& onFinished) {
  // This replaces the earlier callback even when the same level goes on.
  onFinished_ = onFinished;
  if (!current_ || anew || current_->MapId() != mapId) {
    if (current_) current_->Leave();
    current_ = Make<Dungeon>();
    // Create may call back before it returns and clear current_; this reference keeps the level
    // alive during that call.
    const Ref<Dungeon> made = current_;
    made->Create(mapId, {this, [this, made = made.get()](bool isMade) {
                           if (made != current_.get()) return;  // another one was chosen meanwhile
                           if (isMade) return Screen::Show(kWindow);
                           current_ = nullptr;
                           Fights().levels->GiveBack(made->Param());
                           Screen::Tip(3530);
                         }});
    return current_.get();
  }
  Screen::Show(kWindow);
  return current_.get();
}

void MapSystem::Close(Dungeon& dungeon) {
  dungeon.Leave();
  // This may destroy the dungeon, so it must not be touched afterwards.
  if (current_ == &dungeon) current_ = nullptr;
  Screen::Hide(kWindow);
}

void MapSystem::Finish(Dungeon& dungeon) {
  if (!dungeon.Param().empty()) Fights().levels->OnWin(dungeon.Param());
  // Taken out first, so that it runs once and may itself call Show with a new callback.
  const VoidCallback done = std::exchange(onFinished_, {});
  done();
}

std::string MapSystem::CurrentId() const { return current_ ? current_->MapId() : ""; }
bool MapSystem::IsPlayerBelow() const { return current_ && current_->IsVisible(); }

int32_t MapSystem::Practise() const {
  constexpr int32_t kLevels = 50;
  // With loop_ at 2, level "7" gives 106: two rounds of 50 and six levels before this one.
  return loop_ * kLevels + (current_ ? ValueConvert::ToInt(current_->MapId()) - 1 : 0);
}

void MapSystem::OnFightResult(int32_t winGroup, const Role& role) {
  // The extra reference keeps the dungeon alive should its own handling lead to Close.
  if (current_) Ref<Dungeon>(current_)->OnFightResult(winGroup, role);
}

void MapSystem::OnPlayerRole(Role& role) {
  if (current_ && !role.IsPlayer()) Ref<Dungeon>(current_)->OnWonOver(role);
}

// ---- a game's life ----

void MapSystem::Start() {
  GameSystem::Start();
  // Before the window is opened, which would otherwise show a level without a row.
  if (current_ && !current_->Row()) current_ = nullptr;  // the tables have changed since
  if (IsPlayerBelow()) Screen::Show(kWindow);
}

void MapSystem::Stop() {
  if (current_) current_->Drop();
  GameSystem::Stop();
}

void MapSystem::Over(const std::string& reason) {
  GameSystem::Over(reason);
  Screen::Hide(kWindow);
}

void MapSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("loop", loop_);
  saved("map", current_);
}
