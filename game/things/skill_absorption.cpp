/*
 * Melts skills down to raise another one. Of values a skill in money, mind and stars; Absorb adds
 * up these values, resets the skills, lets Raise spend the sum level by level and gives the rest
 * to the owner. A skill has to be valued before BreakDown, which sets its level and stars to zero.
 */
#include "game/things/skill_absorption.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/things/skill_record.h"

namespace {

using SkillAbsorption::Worth;

// The stars are gone, but whoever could raise them has so many more to begin with.
void BreakDown(SkillRecord& skill) {
  const int32_t each = skill.QualityStarCost();
  // Taken before the stars are reset. A star worth of 6 at a cost of 2 each gives 3 copies; a
  // remainder of the division is lost.
  const int64_t copies = each > 0 ? SkillAbsorption::Of(skill).star / each : 0;
  skill.SetLevel(0);
  skill.SetStar(0);
  skill.SetCount(engine::Saturate(skill.Count() + copies));
  AppUtil::EmitEvent("equip_up", {&skill});
}

// Level by level, each of which has to leave something.
void Raise(SkillRecord& skill, Worth& pool) {
  while (pool.HasCosts() && skill.CanLevelUp() && skill.Level() < RoleGrowth::MaxLevel() &&
         skill.CheckConditions()) {
    // Only the open part of the level is paid: at progress 0.25 a cost of 100 becomes 75, and the
    // pool must then hold at least 76.
    const double rest = 1 - static_cast<double>(skill.Progress());
    const int64_t mind = std::max(1, engine::Truncate(rest * skill.ItemCost()));
    const int64_t money = std::max(1, engine::Truncate(rest * skill.MoneyCost()));
    if (pool.mind <= mind || pool.money <= money) return;
    pool.mind -= mind;
    pool.money -= money;
    skill.SetProgress(1);
  }
}

}  // namespace

Worth& Worth::operator+=(const Worth& other) {
  money += other.money;
  mind += other.mind;
  star += other.star;
  return *this;
}

Worth SkillAbsorption::Of(const SkillRecord& skill) {
  const auto done = static_cast<double>(skill.Progress());
  Worth worth{.money = engine::Truncate(done * skill.MoneyCost()),
              .mind = engine::Truncate(done * skill.ItemCost())};
  for (int32_t level = 0; level < skill.Level(); ++level) {
    worth.money += skill.MoneyCostAt(level, 1);
    worth.mind += skill.ItemCostAt(level, 1);
  }
  // The share applies to money and mind; stars keep their full worth.
  const auto share = static_cast<double>(GameConfig::GlobalFloat(170));
  worth.money = static_cast<int64_t>(share * static_cast<double>(worth.money));
  worth.mind = static_cast<int64_t>(share * static_cast<double>(worth.mind));
  for (int32_t star = 1; star <= skill.Star(); ++star) {
    worth.star += std::max(1, UpgradableThing::StarCostFactor(star));
  }
  return worth;
}

Worth SkillAbsorption::Absorb(SkillRecord& skill, const std::vector<Ref<SkillRecord>>& others) {
  const Ref<SkillRecord> self(&skill);
  Worth pool;
  for (const Ref<SkillRecord>& other : others) pool += Of(*other);
  for (const Ref<SkillRecord>& other : others) BreakDown(*other);
  Raise(skill, pool);
  // The pool now holds just what Raise left over; without an owner it is only returned.
  if (Role* owner = skill.FindOwner()) {
    owner->mind->Add(pool.mind);
    if (pool.money > 0) owner->money->Add(engine::Saturate(pool.money));
  }
  AppUtil::EmitEvent("equip_up", {&skill});
  return pool;
}
