/*
 * Decides whether a thrown weapon hits, and puts on the target the state that a throw or a strike
 * causes. Use finds the weapon, rolls against the target and leaves the state to the weapon, while
 * ApplyState makes the state itself, tells the news and lets the skill work on it. Both return
 * null when nothing took hold.
 */
#include "game/battle/hide_weapon.h"

#include "game/battle/damage_calc.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_buffers.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_power.h"
#include "game/things/buffer_state.h"
#include "game/things/equip_thing.h"
#include "game/things/special_skill.h"
#include "game/things/thing_factory.h"

namespace {

// Of his best throw; of the weapon alone when he has learned none.
int32_t HitValue(const Role& role, const EquipThing& weapon) {
  // Stands for "none learned", so that a skill with a value of 0 still counts before the weapon's
  // own.
  int32_t best = -1;
  for (const Ref<SkillRecord>& skill : role.gear->Skills(SkillType::Special)) {
    const auto* special = dynamic_cast<const SpecialSkill*>(skill.get());
    if (!special || special->SpecialKind() != SpecialSkill::Special::HideWeapon) continue;
    best = std::max(best, special->HitValue());
  }
  return best < 0 ? weapon.HideWeaponValue() : best;
}

}  // namespace

Thing* HideWeapon::Use(Role& role, Role& target, EquipThing* weapon, SkillRecord* skill) {
  const Ref<EquipThing> thrown(weapon ? weapon : role.gear->FindEquip(EquipSlot::HideWeapon));
  if (!thrown) return nullptr;
  if (!skill && DamageCalc::RollLowerShare(HitValue(role, *thrown), target.Evd())) return nullptr;
  return thrown->ApplyStateTo(target);
}

Thing* HideWeapon::ApplyState(Role& role, Role& target, SkillRecord* skill) {
  const Ref<Thing> made = ThingFactory::Create(SpecialSkill::StateId);
  auto* state = dynamic_cast<BufferState*>(made.get());
  // From here on only what Add returns matters, not the state made above; null means that it was
  // refused, and then there is no news.
  BufferState* added = state ? target.buffers->Add(*state) : nullptr;
  if (!added) return nullptr;
  const EventLogKind kind = target.IsPlayer() ? EventLogKind::Bad : EventLogKind::Good;
  News::Tell(kind, 3620, {target.Name(), added->Name()}, 3621);
  if (skill) skill->ApplyToState(*added);
  target.power->SetChanged();
  return added;
}
