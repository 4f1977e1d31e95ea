/*
 * Gives a skill its special ways of acting, told apart by the column that a plain skill reads as
 * its weapon kind. For the two kinds that need a target the order is CanUse, RollHit, then UseOn,
 * which leaves the throw or the state to HideWeapon. Ratios are kept as whole thousandths in the
 * attributes.
 */
#include "game/things/special_skill.h"

#include "engine/core/numbers.h"
#include "game/battle/battle_system.h"
#include "game/battle/damage_calc.h"
#include "game/battle/hide_weapon.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"

namespace {

EquipThing* WeaponOf(const SpecialSkill& skill) {
  return skill.FindOwner() ? skill.FindOwner()->gear->FindEquip(EquipSlot::HideWeapon) : nullptr;
}

}  // namespace

SpecialSkill::Special SpecialSkill::SpecialKind() const {
  return static_cast<Special>(WeaponKind());
}

bool SpecialSkill::NeedsTarget() const {
  return SpecialKind() == Special::ClickPoint || SpecialKind() == Special::HideWeapon;
}

// Param1 holds the key of the chosen skill. Null also if the owner no longer has it or the key
// belongs to something else.
SkillRecord* SpecialSkill::FindRepeated() const {
  if (SpecialKind() != Special::AnotherSkillAtk || !FindOwner()) return nullptr;
  return dynamic_cast<SkillRecord*>(FindOwner()->things->FindByKey(Param1()));
}

int32_t SpecialSkill::KindKey() const {
  // Sorts the special kinds apart within their sub-kind: HideWeapon adds 40, which stays below the
  // 100 between sub-kinds.
  return SkillRecord::KindKey() + 10 * static_cast<int32_t>(SpecialKind());
}

void SpecialSkill::Init() {
  SkillRecord::Init();
  // Only when it is missing, so that a ratio already set isn't overwritten. 0.5 is stored as 500.
  if (NeedsTarget() && !attrs.Contains("use_ratio")) SetUseRatio(kUsualRatio);
}

// ---- its numbers ----

int32_t SpecialSkill::GetAttr(std::string_view key) const { return BaseAttrOr(key, 0); }

float SpecialSkill::AttrRatio(std::string_view key) const {
  return static_cast<float>(GetAttr(key)) / 1000;
}
void SpecialSkill::SetUseRatio(float ratio) {
  attrs.Set("use_ratio", engine::Truncate(ratio * 1000));
}

int32_t SpecialSkill::HitValue() const {
  const EquipThing* weapon = WeaponOf(*this);
  return GetAttr("hw_hit") + (weapon ? weapon->HideWeaponValue() : 0);
}

// ---- using it ----

bool SpecialSkill::CanUse() const {
  if (SpecialKind() == Special::HideWeapon && !WeaponOf(*this)) return false;
  return SkillRecord::CanUse();
}

bool SpecialSkill::RollHit(const Role& target) {
  if (!NeedsTarget() || !FindOwner()) return false;
  const bool isThrow = SpecialKind() == Special::HideWeapon;
  // A true draw here is a miss. A throw is measured by its own hit and the weapon's, a point
  // strike by "pt_hit" alone.
  if (DamageCalc::RollLowerShare(isThrow ? HitValue() : PointHit(), target.Evd())) return false;
  // A throw has landed by now; a point strike must also pass the comparison of the target's fp
  // with the owner's.
  return isThrow || !Battles().CompareFp(target.body->Fp(), FindOwner()->body->Fp(), 0.5f);
}

// Doesn't draw whether it hits: RollHit has to be asked before.
Thing* SpecialSkill::UseOn(Role& target) {
  if (!NeedsTarget() || !FindOwner()) return nullptr;
  if (SpecialKind() == Special::HideWeapon)
    return HideWeapon::Use(*FindOwner(), target, nullptr, this);
  return HideWeapon::ApplyState(*FindOwner(), target, this);
}
