/*
 * Answers for a team by asking the roles among its things, afresh at each call: the best
 * attribute, the sum of the powers.
 */
#include "game/roles/team_role.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "game/roles/role_things.h"

RoleList TeamRole::Members() const {
  RoleList members;
  for (const Ref<Thing>& thing : things->All(ThingKind::Role)) {
    if (Role* role = dynamic_cast<Role*>(thing.get())) members.push_back(role);
  }
  return members;
}

int32_t TeamRole::GetAttr(std::string_view key) const {
  // Also the answer for an empty team, or when all values are negative.
  int32_t best = 0;
  for (const Role* member : Members()) best = std::max(best, member->GetAttr(key));
  return best;
}

int32_t TeamRole::CombatPower() const {
  // Added up in 64 bits and only then cut to the range of the result.
  int64_t sum = 0;
  for (const Role* member : Members()) sum += member->Power();
  return engine::Saturate(sum);
}
