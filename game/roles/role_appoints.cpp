/*
 * Keeps the fights that somebody has agreed on and tells which of them are due. A record names its
 * opponent by id and looks him up when needed, so it holds nobody in memory and must allow for his
 * being gone. Its round is either a date or kStanding, the greatest number there is, which
 * therefore never comes due by date. The opponent and the round together tell one record from
 * another, and Make refuses a second with the same pair.
 */
#include "game/roles/role_appoints.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_small.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"

// ---- one of them ----

AppointRecord::AppointRecord(const Role& role, int32_t round)
    : roleId_(role.tid), round_(round), appointRound_(Game().Round()) {}

Role* AppointRecord::FindRole() const { return Role::Find(roleId_); }

bool AppointRecord::IsExpired() const {
  // One agreed on in round 7 counts from round 8 on.
  return round_ == kStanding && appointRound_ < Game().Round();
}

bool AppointRecord::IsHeldUp() const {
  const Role* role = FindRole();
  return role && role->location->IsInPrison();
}
bool AppointRecord::IsDue() const {
  // The round may also be past: one dated 12 whose opponent sits in prison until 14 becomes due
  // then.
  return round_ <= Game().Round() && !HasFought() && !IsHeldUp();
}

int32_t AppointRecord::CostFor(const Role& role, int32_t round) {
  return round == kStanding ? role.Power() : 0;
}

int32_t AppointRecord::Cost() const {
  if (round_ != kStanding) return 0;
  const Role* role = FindRole();
  // Worked out from the opponent's power as it is now, so the cost may change after the agreement.
  return role ? CostFor(*role, round_) : 0;
}

void AppointRecord::Fields(Saved& saved) {
  saved("tid", roleId_);
  saved("round", round_);
  saved("appointRound", appointRound_, -1);
  saved("fighted", fought_);
}

// ---- all that somebody has ----

std::string RoleAppoints::Make(const Role& other, int32_t round) {
  // The mind is compared with the cost but not reduced here; what is bound can be asked for with
  // Cost.
  if (role_.mind->Total() < AppointRecord::CostFor(other, round)) return GameConfig::Text(2010);
  if (Find(other, round)) return GameConfig::Text(2011);
  appoints_.push_back(engine::Make<AppointRecord>(other, round));
  AppUtil::EmitEvent("role_set_appoint", {appoints_.back(), &role_});
  return {};
}

void RoleAppoints::Cancel(std::string_view roleId, int32_t round) {
  const auto isMeant = [&](const AppointRecord* appoint) {
    return appoint->RoleId() == roleId && appoint->Round() == round;
  };
  // The event goes out only when something was removed, and carries an empty value in place of the
  // record.
  if (std::erase_if(appoints_, isMeant) > 0) {
    AppUtil::EmitEvent("role_set_appoint", {Value(), &role_});
  }
}
void RoleAppoints::Cancel(const Role& other, int32_t round) { Cancel(other.tid, round); }

template <class Test>
AppointList RoleAppoints::Select(Test test) const {
  // The result is a list of its own, so the caller may cancel records while going through it.
  AppointList found;
  for (const Ref<AppointRecord>& appoint : appoints_) {
    if (test(*appoint)) found.push_back(appoint);
  }
  return found;
}

AppointRecord* RoleAppoints::Find(const Role& other, int32_t round) const {
  for (const Ref<AppointRecord>& appoint : appoints_) {
    if (appoint->RoleId() == other.tid && appoint->Round() == round) return appoint;
  }
  return nullptr;
}

AppointList RoleAppoints::At(int32_t round) const {
  return Select([round](const AppointRecord& appoint) { return appoint.Round() == round; });
}
// Takes in fought and overdue ones as well, as it looks at nothing but the round.
AppointList RoleAppoints::Until(int32_t round) const {
  return Select([round](const AppointRecord& appoint) { return appoint.Round() <= round; });
}
AppointList RoleAppoints::Except(int32_t round) const {
  return Select([round](const AppointRecord& appoint) { return appoint.Round() != round; });
}

int64_t RoleAppoints::Cost() const {
  int64_t cost = 0;
  // A negative cost counts as 0, so that one record can't make up for another.
  for (const Ref<AppointRecord>& appoint : appoints_) cost += std::max(appoint->Cost(), 0);
  return cost;
}

void RoleAppoints::ForgetFought() {
  // One fought in round 5 stays until round 6, so it can still be seen in its own round. Those
  // that were not fought stay however old they are.
  std::erase_if(appoints_, [round = Game().Round()](const AppointRecord* appoint) {
    return appoint->HasFought() && appoint->Round() < round;
  });
}

void RoleAppoints::Fields(Saved& saved) { saved("appoints", appoints_); }
