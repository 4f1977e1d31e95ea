#include "game/places/place_studies.h"

#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"

void PlaceStudies::SetProgress(std::string_view skillId, float progress) {
  progress_.Set(skillId, progress);
}

bool PlaceStudies::IsStudied(const Thing& skill) const { return Progress(skill.tid) > 0; }

std::vector<Ref<Thing>> PlaceStudies::CanStudy() const {
  return place_.self->GetRole().things->All(ThingKind::Skill);
}

std::vector<Ref<Thing>> PlaceStudies::Studied() const {
  std::vector<Ref<Thing>> skills = CanStudy();
  std::erase_if(skills, [this](const Ref<Thing>& skill) { return !IsStudied(*skill); });
  return skills;
}

void PlaceStudies::Fields(Saved& saved) { saved("skill", progress_); }
