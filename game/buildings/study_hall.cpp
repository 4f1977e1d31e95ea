/*
 * Spends mind and money on finding out more about one skill, and keeps the result with the place's
 * studies. The student sets the cost factor and limits the mind of the round, but the place pays.
 * Spending works out the steps until the highest level is reached or a step can't be paid.
 */
#include "game/buildings/study_hall.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "game/buildings/spending.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/places/place_studies.h"
#include "game/roles/role.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/skill_record.h"

namespace {
constexpr int32_t kFullCost = 1010;  // what the halls hold comes off it
}  // namespace

float StudyHall::CostFactor(const Role& student) const {
  // A TotalN of 10 leaves 1000; from 1009 on it stays at 1, so the cost does not turn negative.
  return student.traits->StudyFactor() * static_cast<float>(std::max(kFullCost - TotalN(), 1));
}

void StudyHall::Work(Place& place) {
  Role& self = place.self->GetRole();
  const Role* student = StudentId().empty() ? nullptr : Role::Find(StudentId());
  const auto* skill = SkillKey().empty()
                          ? nullptr
                          : dynamic_cast<const SkillRecord*>(self.things->FindByKey(SkillKey()));
  if (!student || !skill) return;

  const float factor = CostFactor(*student);
  const auto most = static_cast<float>(skill->MaxLevel());
  Spending budget{std::min<int64_t>(student->mind->Total(), Mind()), Money(), 0.2f};
  const float before = place.studies->Progress(skill->tid);
  float reached = before;
  while (reached < most) {
    const int32_t level = engine::Truncate(reached);
    // At 2.25 the level is 2 and 0.75 is missing; the costs are read again in each pass, as they
    // belong to the level.
    const Spending::Step step =
        budget.Next(1 - (reached - static_cast<float>(level)), skill->ItemCostAt(level, factor),
                    skill->MoneyCostAt(level, factor));
    // Sway can turn the last step negative; it is dropped here, before anything is paid.
    if (step.progress <= 0 || self.money->Count() < step.money) break;
    budget.Take(step);
    self.mind->Sub(step.mind);  // the place's: the student only leads the work
    place.self->SpendMoney(step.money);
    reached = std::min(reached + step.progress, most);
    place.studies->SetProgress(skill->tid, reached);
  }
  if (reached > before) {
    News::Good(3739, {student->Name(), skill->Name(), engine::FixedText(reached, 3)}, Name());
  } else if (reached < most) {
    News::Bad(3740, {student->Name(), skill->Name()}, Name());
  }
}
