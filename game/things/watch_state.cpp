/*
 * Stops watched things on their way to the player. The count being added is compared with the
 * capacity: the gain is blocked, or cut down to what goes beyond it, and a state whose capacity is
 * reached removes itself. The news and an event tell of it in either case.
 */
#include "game/things/watch_state.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"

bool WatchState::Watches(std::string_view id, const JsonObject& row) const {
  // Type 1 is bit 0 and type 5 is bit 4, worth 16 in the mask of param1. The & 31 keeps the shift
  // within 32 bits, also for type 0.
  const uint32_t type = 1u << ((row.Int("type") - 1) & 31);
  return Lists("param2", id) || (static_cast<uint32_t>(RowInt("param1")) & type) != 0;
}

void WatchState::OnWatchedThingAdded(Role& role, const std::string& id, int32_t count) {
  const JsonObject* row = ThingId::Row(id);
  if (!role.IsPlayer() || !row || !Watches(id, *row)) return;

  // RemoveByKey may let go of this state, which is still needed for the news and the event.
  const Ref<Thing> self(this);
  const int32_t capacity = Capacity();
  // With capacity 5, adding 8 keeps 5, uses the state up and lets 3 through; adding 5 uses it up
  // and lets nothing through; adding 3 is blocked and the state stays.
  const int32_t kept = capacity == 0 ? count : std::min(count, capacity);
  const bool isUsedUp = capacity >= 1 && capacity <= count;
  if (isUsedUp) role.things->RemoveByKey(Key(), 1);
  const Args told = {Name(), GameText::Amount(id, kept), kept,
                     isUsedUp ? GameConfig::Text(3088) : ""};
  const bool isHarmKept = ThingId::Kind(id) == ThingKind::RoleState;
  isHarmKept ? News::Good(3087, told, kTitle) : News::Bad(86251, told, kTitle);
  AppUtil::EmitEvent("role_state_dontadd", {this, id, count});
  if (capacity != 0 && capacity < count) {
    role.things->ReplaceGain(count - capacity);
  } else {
    role.things->BlockGain();
  }
}

std::string WatchState::Desc() const {
  const std::string first = engine::text::Split(RowText("param2"), ';').front();
  const std::string watched = first.empty() ? "" : ThingId::Name(first) + GameConfig::Text(4088);
  return GameConfig::Format(4086, {std::max(RoundLimit(), 0), watched, Capacity()});
}
