/*
 * Lets a thing with a ratio replace whatever its owner wears of the same kind, and saves that
 * ratio.
 */
#include "game/things/small_things.h"

#include "framework/data/config_text.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"

Thing* NamedRatioThing::UnequipSameSlot() {
  Thing* last = nullptr;
  if (!FindOwner()) return last;
  // Sub-kinds aren't compared, unlike in Thing: wearing a Money one takes off an Fp one too.
  for (const Ref<Thing>& thing : FindOwner()->things->All(Kind())) {
    if (!thing->Equipped()) continue;
    TakeOff(*thing);
    last = thing;
  }
  return last;
}

std::string NamedRatioThing::IconName() const {
  // Param2 can name a role, whose icon is then shown.
  const JsonObject* role = Param2().empty() ? nullptr : Role::RowOf(Param2());
  return role ? ConfigText::IconName(role) : Thing::IconName();
}

void NamedRatioThing::Fields(Saved& saved) {
  Thing::Fields(saved);
  saved("ratio", ratio_, 1);
}
