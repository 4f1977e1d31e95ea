// How the player makes what he has better, for a price that he hears first. Whatever can't be done
// takes nothing, and he is told why.
//
//   const Training::Price price = Training::PriceOfLevel(skill);  // shown, and taken by Practise
#pragma once

#include <string>

#include "framework/core/types.h"
#include "framework/data/count_list.h"
#include "game/core/kinds.h"

class EquipThing;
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

// ---- somebody's next star: an awakening, for potential and a rare thing ----
struct Awakening {
  int32_t potential = 0, things = 0;
  std::string thingId = "5020";
  int32_t chance = 0;   // in percent
  int32_t failMax = 0;  // the attempt that always succeeds
};
Awakening NextAwakening(const Role& role);  // costs nothing at the last star
// True when it was tried: all is used up then.
bool Awaken(Role& role);

// ---- gear: other pieces of the player's go into one, by their keys ----
int32_t SpareFor(const EquipThing& piece, const EquipThing& other);  // 0: it is of other stuff
int32_t FeeFor(const EquipThing& piece, const CountList& given);
int32_t LevelWith(const EquipThing& piece, const CountList& given);
bool Improve(EquipThing& piece, const CountList& given);

// ---- what has grown too good for that is forged again, a level higher ----
std::string WhyNotReforged(const EquipThing& piece);  // "": it can be
// The kept values come out no lower. A favour may make all of it better.
bool Reforge(EquipThing& piece, const Ids& kept, bool withFavour);

}  // namespace Training
