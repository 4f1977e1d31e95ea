/*
 * Runs a timed state whose row decides what it does. The column param1 is the mode and param2 the
 * clock; the meaning of param3 and param6 depends on the mode. For a blocking state they say which
 * things are kept away: those already owned are removed at its first act, later ones are refused
 * as they come. Otherwise param6 is applied at the first act and param3 as Advance moves the time
 * on, until the duration is over.
 */
#include "game/things/buffer_state.h"

#include <cmath>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_factory.h"

int32_t BufferState::Mode() const { return RowInt("param1"); }
// The mode shifts the key, so that a range of keys, as Blocks reads it, can tell states of
// different modes apart.
int32_t BufferState::KindKey() const { return RoleStateThing::KindKey() + Mode(); }

// ---- its time ----

const BufferState::Clock& BufferState::GetClock() const {
  if (!clock_) {
    // "10;2" lasts 10 seconds with a turn every 2; "10" alone has a period of 0. The row is split
    // once and the result kept.
    const Ids times = engine::text::Split(RowText("param2"), ';');
    clock_ = {ValueConvert::ToFloat(times[0]),
              times.size() > 1 ? ValueConvert::ToFloat(times[1]) : 0};
  }
  return *clock_;
}

bool BufferState::Advance(float seconds) {
  // Keeps the state alive to the end of the call, even if its owner lets go of it on the way.
  const Ref<Thing> self(this);
  const float before = elapsed_, now = elapsed_ + seconds, period = Period();
  const auto turns = [period](float time) { return period > 0 ? std::floor(time / period) : 0; };
  // Acts on the first step and then whenever a multiple of the period is passed: with a period of
  // 2, going from 1.5 to 2.5 acts. A long step over several multiples acts once. A period of 0
  // leaves only the first step, a negative one none.
  if (!IsBlocking() && period >= 0 && (before == 0 || turns(now) > turns(before))) {
    ApplyForNow("param3");
  }
  elapsed_ = now;
  // A duration of 0 never runs out.
  if (Duration() <= 0 || now < Duration()) return false;
  Expire();
  return true;
}

void BufferState::Act(bool isFirst) {
  if (isFirst) IsBlocking() ? LoseBlocked() : ApplyForNow("param6");
}

// ---- what it keeps away ----

bool BufferState::Blocks(std::string_view id) const {
  if (Lists("param6", id)) return true;
  const std::string range = RowText("param3");
  if (range.empty() || range == "0") return false;
  // Made only to ask for its kind. An unknown id counts as -1, which lies outside ranges that
  // start at 0 or above. With a single number both bounds are the same.
  const Ref<Thing> thing = ThingFactory::MakeBare(id);
  const Ids bounds = engine::text::Split(range, ';');
  const int32_t key = thing ? thing->KindKey() : -1;
  return key >= ValueConvert::ToInt(bounds.front()) && key <= ValueConvert::ToInt(bounds.back());
}

void BufferState::LoseBlocked() {
  const Ref<Role> owner(FindOwner());
  if (!owner) return;
  // The loop runs over the list that All returns by value, so removing things does not disturb it.
  for (const Ref<Thing>& thing : owner->things->All()) {
    if (thing == this || !Blocks(thing->tid)) continue;
    // Read before the removal, since the event has to tell how many were lost.
    const int32_t count = thing->Count();
    owner->things->RemoveByKey(thing->Key(), count);
    AppUtil::EmitEvent("role_state_dontadd", {this, thing->tid, count});
  }
}

void BufferState::OnWatchedThingAdded(Role& role, const std::string& id, int32_t count) {
  // The role is compared by address: gains of anyone but the owner pass.
  if (!IsBlocking() || &role != FindOwner() || !Blocks(id)) return;
  AppUtil::EmitEvent("role_state_dontadd", {this, id, count});
  role.things->BlockGain();
}

// ---- how it is described ----

std::string BufferState::EffectText() const {
  constexpr int32_t kStunned = 3986, kEvery = 3984;
  // In this mode param3 holds a range of kinds, which cannot be described as effects.
  if (IsBlocking()) return Thing::ConfigDesc();
  const std::string often = Describe("param3");
  const std::string effects =
      Effects(often.empty() ? "" : GameConfig::Format(kEvery, {Period(), often}));
  if (!IsStun()) return effects;
  const std::string stunned = GameConfig::Text(kStunned);
  return effects.empty() ? stunned : GameText::List({stunned, effects});
}

// Within what somebody's skill does.
std::string BufferState::ConfigDesc() const {
  constexpr int32_t kFor = 3989;
  return GameText::List(
      {GameConfig::Format(kFor, {engine::GeneralText(Duration())}), EffectText()});
}

std::string BufferState::Desc() const {
  constexpr int32_t kSeconds = 3985;
  return Sentence(GameConfig::Format(kSeconds, {engine::GeneralText(Duration())}), EffectText());
}

void BufferState::Fields(Saved& saved) {
  // The order matters: the time goes into the first text before the base class handles the texts,
  // and is read back afterwards, when a load has filled them.
  if (elapsed_ > 0) SetParam1(engine::GeneralText(elapsed_));  // only the number runs in a fight
  RoleStateThing::Fields(saved);
  elapsed_ = ValueConvert::ToFloat(Param1());
}
