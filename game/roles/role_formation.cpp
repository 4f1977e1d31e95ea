/*
 * Works out which formation somebody's team fights in, what it gives, and who sits in which seat.
 * An id of its own comes first, then the leader's; Row() looks that id up afresh on each call, and
 * Skill() and SeatFactor() read from it. The seats are kept by role id in a map that starts out
 * empty and gets its owner, at seat 0, on first reading.
 */
#include "game/roles/role_formation.h"

#include <algorithm>

#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_team.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"

namespace {
constexpr int32_t kSeats = 6;
}

std::string RoleFormation::Id() const {
  if (!form_.empty()) return form_;
  return role_.team->IsMember() && &role_.team->GetLeader() != &role_
             ? role_.team->GetLeader().formation->Id()
             : "0";
}

void RoleFormation::Set(std::string_view id) {
  // "0" is what Id() gives for none, so it is stored as empty and the leader's formation applies
  // again.
  if (id == "0") id = "";
  if (id == form_) return;
  form_ = id;
  AppUtil::EmitEvent("role_set_form", {&role_});
}

const JsonObject* RoleFormation::Row() const { return App::Config()->GetJson("formation", Id()); }

std::string RoleFormation::Skill() const { return Row() ? Row()->Text("skill") : ""; }

std::string RoleFormation::Desc(const JsonObject& row) {
  Ids parts;
  if (const float ratio = row.Float("auto_ratio"); ratio > 1) {
    const std::string weapon = ThingFactory::WeaponKindName(row.Int("skill_type"));
    parts.push_back(GameConfig::Format(5223, {weapon, ratio}));
  }
  if (const float ratio = row.Float("link_ratio"); ratio > 1) {
    parts.push_back(GameConfig::Format(5224, {ratio}));
  }
  std::string text = GameText::List(parts);
  if (const std::string skill = row.Text("skill"); !skill.empty()) {
    text += "\n" + ConfigText::Desc(ThingId::Row(skill));
  }
  return text;
}

const engine::TextMap<int32_t>& RoleFormation::Seats() const {
  if (seats_.Empty()) seats_.Set(role_.tid, 0);
  return seats_;
}

void RoleFormation::SetSeat(const Role& role, int32_t seat) {
  const auto isTaken = [this](int32_t number) {
    return std::ranges::any_of(Seats(), [&](const auto& entry) { return entry.value == number; });
  };
  if (seat == -1) {
    // Counts up from -1 to the first number that no entry holds: with 0 and 1 taken it stops at 2.
    // With 0 to 5 taken it runs to 6, and the role is entered at -1, which SeatFactor() treats as
    // no seat.
    while (++seat < kSeats && isTaken(seat)) {
    }
    if (seat == kSeats) seat = -1;
  }
  seats_.Set(role.tid, seat);
}

void RoleFormation::FreeSeat(std::string_view roleId) { seats_.Remove(roleId); }

float RoleFormation::SeatFactor(int32_t seat) const {
  const JsonObject* row = seat < 0 ? nullptr : Row();
  return row ? row->Float("seat" + std::to_string(seat)) : 1;
}

void RoleFormation::Fields(Saved& saved) {
  saved("form", form_);
  saved("seat", seats_);
}
