// What somebody wears, and the skills it has chosen to fight with.
#pragma once

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class EquipThing;
class Role;
class SkillRecord;
class Thing;

class RoleGear : public Part {
 public:
  explicit RoleGear(Role& role) : role_(role) {}

  // Only what it has put on; a sub-kind of -1 is any.
  Thing* Find(ThingKind kind, int32_t subKind = -1) const;
  std::vector<Ref<Thing>> All(ThingKind kind, int32_t subKind = -1) const;
  EquipThing* FindEquip(EquipSlot slot) const;
  SkillRecord* FindSkill(SkillType type) const;

  // His fighting power with this piece in place of what he wears there.
  int32_t PowerWith(const EquipThing& piece) const;
  bool GainsBy(const EquipThing& piece) const;  // also when it wears nothing there

  std::vector<Ref<SkillRecord>> Skills(SkillType type) const;  // all that it knows
  void SetEquipped(std::string_view key, bool equipped);

  // How readily it uses a skill by itself, and joins another's attack with the same one. The seat
  // is its own in the formation, -1 for none. 0 without the skill.
  float SkillAutoRatio(std::string_view skillId, int32_t seat = -1) const;
  float SkillLinkRatio(const SkillRecord& skill, int32_t seat = -1) const;

 private:
  const SkillRecord* FindReady(std::string_view skillId) const;

  // not saved
  Role& role_;
};
