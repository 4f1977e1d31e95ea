// How often the player used what is limited, and how often something failed that is sure to succeed
// in the end.
#pragma once

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class Role;
class Thing;

class ThingSystem : public GameSystem {
 public:
  ThingSystem();
  ~ThingSystem() override;

  int32_t Count(std::string_view id) const { return uses_.Get(id); }
  void SetCount(std::string_view id, int32_t uses) { uses_.Set(id, uses); }
  bool CanUse(std::string_view id) const;

  int32_t Fails(std::string_view id, int32_t missing = 0) const;
  void SetFails(std::string_view id, int32_t fails) { fails_.Set(id, fails); }
  int32_t AddFail(std::string_view id, int32_t fails = 1);  // how many there are then
  bool CanFail(std::string_view id, int32_t limit) const;   // false: this one succeeds
  void ClearFails(std::string_view id) { fails_.Remove(id); }

  void OnThingUse(Thing& thing);
  void OnRoleSetThing(Role& role, Thing& thing, int32_t amount);

  void Fields(Saved& saved) override;

 private:
  engine::TextMap<int32_t> uses_, fails_;
};

inline ThingSystem& Uses() { return GameSystem::Of<ThingSystem>(); }
