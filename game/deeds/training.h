// How the player makes what he has better, for a price that he hears first. Whatever can't be done
// takes nothing, and he is told why.
//
//   text = Training::PriceOfLevel(skill).coin;  // what Practise takes
#pragma once

#include "framework/core/types.h"
#include "framework/data/count_list.h"

class SkillRecord;

namespace Training {

// ---- a skill's next level ----
struct Price {
  int32_t coin = 0, mind = 0;
};
Price PriceOfLevel(const SkillRecord& skill);  // of what is left of it
bool Practise(SkillRecord& skill);

// ---- its next star: for other skills of its type and copies of it, which the player gives up ----
// How many there are to give; one stays of what is in use.
int32_t SpareFor(const SkillRecord& skill, const SkillRecord& other);
// Towards its StarUpCost().
int64_t WorthFor(const SkillRecord& skill, const SkillRecord& other, int64_t count);
int32_t StarChance(const SkillRecord& skill);  // in percent; after so many failures it is sure
// By their keys. True when it was tried: all is used up then, whatever came of it.
bool TryStar(SkillRecord& skill, const CountList& given);

}  // namespace Training
