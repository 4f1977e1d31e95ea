// How often the player used what, and what failed.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class Role;
class Thing;

class ThingSystem : public GameSystem {
 public:
  ThingSystem();
  ~ThingSystem() override;

  void OnThingUse(Thing& thing);
  void OnRoleSetThing(Role& role, Thing& thing, int32_t amount);

  void Fields(Saved& saved) override;
};

inline ThingSystem& Uses() { return GameSystem::Of<ThingSystem>(); }
