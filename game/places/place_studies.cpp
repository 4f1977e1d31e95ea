/*
 * Keeps how far a place has got with each skill, as a level with a fraction, and sorts the skills
 * of the place's role by it. Skills gives those of the Advance type, Studied those among them with
 * progress above 0.
 */
#include "game/places/place_studies.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_factory.h"
#include "game/things/upgradable_thing.h"

void PlaceStudies::SetProgress(std::string_view skillId, float progress) {
  progress_.Set(skillId, progress);
}

bool PlaceStudies::IsStudied(const Thing& skill) const { return Progress(skill.tid) > 0; }

int32_t PlaceStudies::PowerOf(std::string_view skillId) const {
  // A skill is created just for this sum, so none in the stock has its grade changed.
  const Ref<Thing> made = ThingFactory::Create(skillId);
  auto* skill = dynamic_cast<UpgradableThing*>(made.get());
  if (!skill) return 0;
  const float level = Progress(skillId);
  // At level 12.5 with 10 levels to a star the second figure is 12 / 10 = 1. The lower bound of 1
  // keeps the division from failing.
  skill->SetGrade(level, engine::Truncate(level) / std::max(skill->LevelsPerStar(), 1));
  return skill->Power();
}

std::vector<Ref<Thing>> PlaceStudies::Skills() const {
  std::vector<Ref<Thing>> skills = place_.self->GetRole().things->All(ThingKind::Skill);
  std::erase_if(skills, [](const Ref<Thing>& skill) {
    return skill->SubKind() != static_cast<int32_t>(SkillType::Advance);
  });
  return skills;
}

std::vector<Ref<Thing>> PlaceStudies::Studied() const {
  std::vector<Ref<Thing>> skills = Skills();
  std::erase_if(skills, [this](const Ref<Thing>& skill) { return !IsStudied(*skill); });
  return skills;
}

void PlaceStudies::Fields(Saved& saved) { saved("skill", progress_); }
