// A round: the year goes on, the player moves, and each system has its turn.
#include "engine/core/spare_time.h"
#include "engine/core/stopwatch.h"
#include "framework/assets/asset_system.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "game/core/game_small.h"
#include "game/core/game_system.h"
#include "game/log/event_log.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_system.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_team.h"

namespace {
std::string RandomPlaceId() {
  const Ids& ids = AllPlaces().PlaceIds();
  return ids.empty() ? "" : ids[AppUtil::RandomFrom(static_cast<int>(ids.size()))];
}
// His children, lovers and friends get older with him, as far as people get.
void AddYear(Role& player) {
  constexpr int32_t kOldest = 100;
  for (const std::string& id : Relations().RoleIds(player, RelationKindText::kGrowOldTogether)) {
    Role* other = Role::Find(id);
    if (other && other->growth->Age() < kOldest) {
      other->growth->SetAge(other->growth->Age() + 1);
    }
  }
  player.growth->SetAge(player.growth->Age() + 1);  // which may be the last one
  constexpr int32_t kLastYear = 86265, kYourDays = 2054;
  if (player.growth->Age() == player.growth->Life() - 1) {
    News::Great(EventLogKind::Bad, kLastYear, {}, kYourDays);
  }
}
}  // namespace

void GameSmall::NextRoundAsync(const std::string& placeId, VoidCallback done) {
  turnTask_.Stop();  // of a round that never ended
  StopTask("round");
  roundCallback_ = std::move(done);
  inRound_ = true;
  ++round_;
  News::BeginRound();

  AllPlaces().CarryOutPlans();  // before all are free again, and the player leaves
  const bool isRandom = placeId.empty() || placeId == "-1";
  Role* player = FindPlayer();
  engine::Guarded("the start of a round", [&] {
    if (!isRandom && IsNewYear() && player) AddYear(*player);
    const bool isBegunAgain = round_ == 0 && FindPlace();  // it was saved in its first round
    SetPlaceId(!isRandom ? placeId : isBegunAgain ? placeId_ : RandomPlaceId());
    if (Place* place = FindPlace(); place && player) player->team->MoveTo(*place);
  });
  if (Over() || Ending()) return EndRound(false);

  const News::Page page;
  if (const Place* place = FindPlace()) News::Log(2001, {place->Name()}, 2002);
  StartTask(PlayRound(), "round");
}

// The turns follow each other within a frame as long as it has time.
Task<> GameSmall::PlayRound() {
  for (const Weak<GameSystem>& system : std::vector(systems_)) {
    engine::Stopwatch watch;
    watch.Start();
    BeginTurn(*system);
    co_await engine::SpareTime();
    if (!turnTask_.IsDone()) co_await turnTask_;
    // In a game that is about to stop nobody has a turn any more: the stop ends the round.
    while (Ending()) co_await EndOfFrame();
    EventLog::Print();  // no later turn decides whether these lines are worth a dialog
    Log::Info(AppUtil::Format("{0} update used {1}ms.", {system->Name(), watch.Milliseconds()}));
  }
  EndRound(true);
}

// A system that fails has had its turn.
void GameSmall::BeginTurn(GameSystem& system) {
  turn_ = &system;
  turnTask_ = {};
  engine::Guarded("the round of " + system.Name(), [&] {
    EMIT(GameSystem::eUpdateRoundStart, {&system, ""});
    turnTask_ = system.StartTask(system.UpdateRound());
  });
}

// The game ends in the middle: whoever waits for the round has to go on.
void GameSmall::AbortRound() {
  if (!inRound_) return;
  if (turn_) turn_->EmitEvent("update_stop");
  turnTask_.Stop();
  StopTask("round");
  EndRound(false);
}

void GameSmall::EndRound(bool lived) {
  inRound_ = false;
  turn_ = nullptr;
  App::Asset()->ClearUnused();
  engine::Guarded("the end of a round", [&] {
    EMIT(eUpdateRoundEnd, {this});
    if (lived) EMIT("next_round", {round_});
  });
  std::exchange(roundCallback_, {})();
}
