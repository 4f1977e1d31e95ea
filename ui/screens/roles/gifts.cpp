/*
 * Collects what a role can part with: everything except role states is fetched, CanGive strikes
 * out what must stay, and the rest is sorted for display.
 */
#include "ui/screens/roles/gifts.h"

#include <algorithm>

#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"

namespace {

// Widened before multiplying, as a large stack of a dear thing could overflow 32 bits.
int64_t ValueOf(const Thing& thing) { return int64_t{thing.Price()} * thing.Count(); }

// Whoever gives the only copy of what he has practised has forgotten it.
bool IsKnown(const Thing& thing) {
  // With two copies, or at level 0, nothing practised is lost and the skill may be given.
  const auto* skill = dynamic_cast<const SkillRecord*>(&thing);
  return skill && skill->Level() > 0 && skill->Count() == 1;
}

bool CanGive(const Thing& thing) {
  const bool isWorn = thing.IsEquipable() && thing.Equipped();
  return thing.Price() >= 1 && thing.Count() >= 1 && !isWorn && !IsKnown(thing);
}

}  // namespace

std::vector<Ref<Thing>> Gifts::Of(const Role& giver) {
  ThingList things = giver.things->AllExcept(ThingKind::RoleState);
  std::erase_if(things, [](const Ref<Thing>& thing) { return !CanGive(*thing); });
  std::ranges::stable_sort(things, [](const Ref<Thing>& a, const Ref<Thing>& b) {
    const bool aIsMoney = a->tid == kMoneyId, bIsMoney = b->tid == kMoneyId;
    // Money leads whatever it is worth; things of equal value keep the order in which they came,
    // thanks to the stable sort.
    return aIsMoney != bIsMoney ? aIsMoney : ValueOf(*a) > ValueOf(*b);
  });
  return things;
}
