// How the player makes what he has better, for a price that he hears first. Whatever can't be done
// takes nothing, and he is told why.
//
//   text = Training::PriceOfLevel(skill).coin;  // what Practise takes
#pragma once

#include "framework/core/types.h"

class SkillRecord;

namespace Training {

// ---- a skill's next level ----
struct Price {
  int32_t coin = 0, mind = 0;
};
Price PriceOfLevel(const SkillRecord& skill);  // of what is left of it
bool Practise(SkillRecord& skill);

}  // namespace Training
