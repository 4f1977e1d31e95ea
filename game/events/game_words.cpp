// What event scripts can ask of the running game, and tell it: ".role_alive100023".
#include "engine/core/numbers.h"
#include "framework/data/value_convert.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/events/game_event_system.h"
#include "game/events/script_text.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_passes.h"
#include "game/roles/role_system.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_system.h"
#include "platform/sdk_system.h"

namespace {
// Who sits in a cell has no stories either.
bool CanTurnUp(std::string_view roleId) {
  // Only a role that has been made can show a cell here; for one that hasn't, being alive is
  // enough.
  const Role* made = Role::FindMade(roleId);
  return AllRoles().IsAlive(roleId) && !(made && made->location->IsInPrison());
}
}  // namespace

std::string GameSmall::GetVar(std::string_view key) const {
  // "role_alive100023" becomes "role_alive" and "100023", and words without a number get an empty
  // argument.
  const auto [head, argument] = EventVarScript::SplitAtNumber(key);
  const auto flag = [](bool value) { return std::string(value ? "1" : "0"); };
  if (head == "give_thing") return std::to_string(Events().GivenCount(argument));
  if (head == "player") return flag(Events().RoleId() == kPlayerId);
  if (head == "role_alive") return flag(CanTurnUp(argument));
  if (head == "f_alive") return flag(!AllForces().IsGone(argument));
  // Empty when there is no such place, or when no force holds it.
  if (head == "lord") {
    const Place* place = Place::Find(argument);
    const Force* force = place ? Force::Of(*place) : nullptr;
    return force ? force->LeaderId() : "";
  }
  if (head == "place") return placeId_;
  if (head == "mode") return IsEasyMode() ? "1" : "0";
  if (head == "y") return std::to_string(round_);
  if (head == "ads_ok") {  // may be offered again; asking counts as offering
    constexpr int32_t kRoundsBetween = 12;
    // The last round of offering is remembered under the argument itself. After an offer in round
    // 20 the answer stays empty up to round 31, and round 32 gives "1" and starts the wait anew.
    // With nothing remembered the count runs from 0, so the first offer comes in round 12.
    if (round_ - Events().Var(argument) < kRoundsBetween) return {};
    Events().SetVar(argument, std::to_string(round_));
    return "1";
  }
  if (head == "ads_ready") {
    // An argument that is no number counts as kind 0.
    const int64_t kind = engine::ParseLong(argument).value_or(0);
    return flag(SDKSystem::IsAdsReady(static_cast<AdKind>(kind)));
  }
  return {};
}

void GameSmall::SetVar(std::string_view key, const std::string& value) {
  const auto [head, argument] = EventVarScript::SplitAtNumber(key);
  if (head == "role_remove") {
    Role* role = Role::Find(value);
    if (!role) return;
    // His force is looked up and left before he is taken off the list of all roles, since both
    // steps need him.
    if (Force* force = Force::Of(*role)) force->members->Leave(*role, true);
    AllRoles().Remove(*role);
  } else if (head == "role_pass") {
    Player::Get().passes->Get(argument).SetProgress(ValueConvert::ToFloat(value));
  } else if (head == "over") {
    GameOver(value);
  } else if (head == "last_f") {
    // An id that finds nobody passes null on.
    Player::Get().SetLastOpponent(Role::Find(value));
  }
}
