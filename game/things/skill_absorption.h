// A skill takes in others that were practised: part of what they cost pays for its next levels, and
// their stars come back as copies of them.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/types.h"

class SkillRecord;

namespace SkillAbsorption {

// What has gone into a skill, as far as it can be brought back.
struct Worth {
  int64_t money = 0, mind = 0;
  int64_t star = 0;

  Worth& operator+=(const Worth& other);
  bool HasCosts() const { return money > 0 || mind > 0; }
};
Worth Of(const SkillRecord& skill);

// They begin again from nothing. Returns the coin and mind that are left of it, which the owner of
// the skill gets.
Worth Absorb(SkillRecord& skill, const std::vector<Ref<SkillRecord>>& others);

}  // namespace SkillAbsorption
