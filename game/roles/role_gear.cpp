/*
 * Picks out what somebody has put on, weighs a new piece against the worn one, and works out how
 * readily its skills are used. Nothing is stored here: the answers are read from the role's things
 * on each call, so what SetEquipped() changes shows in the next one. Skill ratios start from the
 * skill itself or from the distance between two personalities, and the formation then multiplies
 * them.
 */
#include "game/roles/role_gear.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "game/roles/role.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_power.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/equip_thing.h"
#include "game/things/skill_record.h"

namespace {
bool IsWorn(const Thing& thing, ThingKind kind, int32_t subKind) {
  return thing.Equipped() && thing.Kind() & kind && (subKind == -1 || thing.SubKind() == subKind);
}
}  // namespace

Thing* RoleGear::Find(ThingKind kind, int32_t subKind) const {
  for (const auto& [key, thing] : role_.things->ByKey()) {
    if (IsWorn(*thing, kind, subKind)) return thing;
  }
  return nullptr;
}

std::vector<Ref<Thing>> RoleGear::All(ThingKind kind, int32_t subKind) const {
  std::vector<Ref<Thing>> worn;
  for (const auto& [key, thing] : role_.things->ByKey()) {
    if (IsWorn(*thing, kind, subKind)) worn.push_back(thing);
  }
  return worn;
}

EquipThing* RoleGear::FindEquip(EquipSlot slot) const {
  return dynamic_cast<EquipThing*>(Find(ThingKind::Equipment, static_cast<int32_t>(slot)));
}

// Rates count by what they multiply, so a piece is worth more to one than to another.
int32_t RoleGear::PowerWith(const EquipThing& piece) const {
  const EquipThing* worn = FindEquip(piece.Slot());
  const auto sum = Make<VarObject>();
  for (const auto& keys : {VarObject::MainAttrs(), VarObject::SubAttrs()}) {
    for (const std::string& key : keys) {
      // What is added to the role's present value is the difference to the worn piece. A piece
      // with 120 against a worn 100 gains 20, and a rate of 100 permille on that attribute makes
      // it 22.
      const int64_t gain = int64_t{piece.GetAttr(key)} - (worn ? worn->GetAttr(key) : 0);
      sum->SetAttr(key, engine::Saturate(role_.GetAttr(key) + role_.power->WithRate(key, gain)));
    }
  }
  return sum->CombatPower();
}

bool RoleGear::GainsBy(const EquipThing& piece) const {
  const int32_t level = role_.growth->Level();
  // A piece above the role's level is no gain, except at the last level, where waiting would not
  // help.
  if (level < piece.Level() && level < RoleGrowth::MaxLevel()) return false;
  const EquipThing* worn = FindEquip(piece.Slot());
  // The worn piece goes through the same sum with a gain of 0, so both numbers are rounded and
  // saturated alike.
  return !worn || PowerWith(piece) > PowerWith(*worn);
}

SkillRecord* RoleGear::FindSkill(SkillType type) const {
  return dynamic_cast<SkillRecord*>(Find(ThingKind::Skill, static_cast<int32_t>(type)));
}

std::vector<Ref<SkillRecord>> RoleGear::Skills(SkillType type) const {
  std::vector<Ref<SkillRecord>> skills;
  for (const auto& [key, thing] : role_.things->ByKey()) {
    auto* skill = dynamic_cast<SkillRecord*>(thing.get());
    if (skill && skill->Type() == type) skills.emplace_back(skill);
  }
  return skills;
}

void RoleGear::SetEquipped(std::string_view key, bool equipped) {
  if (Thing* thing = role_.things->FindByKey(key)) thing->SetEquipped(equipped);
}

const SkillRecord* RoleGear::FindReady(std::string_view skillId) const {
  const auto* skill = dynamic_cast<const SkillRecord*>(role_.things->FindByKey(skillId));
  return skill && skill->Equipped() ? skill : nullptr;
}

float RoleGear::SkillAutoRatio(std::string_view skillId, int32_t seat) const {
  const SkillRecord* skill = FindReady(skillId);
  if (!skill) return 0;
  const float ratio = skill->AutoRatio();
  const JsonObject* form = role_.formation->Row();
  // The formation helps one kind of skill; for the others its seats do not count either.
  if (!form || form->Int("skill_type") != skill->SubKind()) return ratio;
  return ratio * form->Float("auto_ratio") * role_.formation->SeatFactor(seat);
}

float RoleGear::SkillLinkRatio(const SkillRecord& skill, int32_t seat) const {
  const Role* other = skill.FindOwner();
  if (!other || !FindReady(skill.tid)) return 0;
  const auto distance = static_cast<float>(role_.traits->PersonalityDistance(*other));
  // Nearer personalities join in more readily: a distance of 30 gives 0.6. The limits keep a
  // distance of 0 from giving 1, and one of 75 or more from giving 0, before the formation's
  // factors come in.
  const float ratio = std::clamp(1 - distance / 75, 0.1f, 0.9f);
  const JsonObject* form = role_.formation->Row();
  return form ? ratio * form->Float("link_ratio") * role_.formation->SeatFactor(seat) : ratio;
}
