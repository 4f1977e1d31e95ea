/*
 * Raises a skill of the place with the people at hand, up to the whole levels that the place's
 * studies have reached. Work counts those who can train, gives Spending a budget of mind that
 * grows with their number, then pays and applies one step after another to the skill record
 * itself. The round kept in param3_ serves IsReady and MarkStart; Work does not ask for it.
 */
#include "game/buildings/training_ground.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/buildings/spending.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/places/place_studies.h"
#include "game/roles/role.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"

namespace {
constexpr int32_t kLevelsPerStar = 4;
}  // namespace

bool TrainingGround::IsReady() const {
  const int32_t start = ValueConvert::ToInt(param3_);
  const int32_t now = Game().Round();
  // With a start in round 10 and a setting of 3, it is ready in round 10 itself and again from
  // round 14; 0 stands for no start.
  return start == 0 || start == now || start + GameConfig::GlobalInt(201) < now;
}

void TrainingGround::MarkStart() { param3_ = std::to_string(Game().Round()); }

int32_t TrainingGround::Trainees(const SkillRecord& skill) const {
  const Role& self = *FindOwner();
  int32_t trainees = std::min(People(), self.Count());
  if (skill.WeaponKind() == 0) return trainees;
  const Thing* weapon = WeaponKey().empty() ? nullptr : self.things->FindByKey(WeaponKey());
  // 20 trainees with 12 weapons make 12.
  return weapon ? std::min(trainees, self.things->Count(weapon->tid)) : 0;
}

void TrainingGround::Work(Place& place) {
  Role& self = place.self->GetRole();
  const Ref<SkillRecord> skill =
      SkillKey().empty() ? nullptr : dynamic_cast<SkillRecord*>(self.things->FindByKey(SkillKey()));
  if (People() < 1 || self.Count() < 1 || !skill) return;
  const int32_t trainees = Trainees(*skill);
  if (trainees < 1) return News::Bad(4037, {People()}, Name());

  // Studies at 3.7 allow training up to level 3.
  const int32_t cap = engine::Truncate(place.studies->Progress(skill->tid));
  const int64_t powerBefore = self.Power();
  Spending budget{engine::MultiplySaturated(self.mind->Total(), trainees), Money(), 0.1f};
  float gained = 0;
  while (skill->Level() < cap) {
    const Spending::Step step =
        budget.Next(1 - skill->Progress(), skill->ItemCost(), skill->MoneyCost(), trainees);
    if (step.progress <= 0 || self.money->Count() < step.money) break;
    budget.Take(step);
    self.mind->Sub(step.mind);
    place.self->SpendMoney(step.money);

    const float reached = static_cast<float>(skill->Level()) + skill->Progress();
    // Sway may carry a step past the cap: at 2.95 with a cap of 3, a step of 0.1 counts as 0.05,
    // though it is paid in full.
    const float progress = std::min(step.progress, static_cast<float>(cap) - reached);
    skill->SetProgress(skill->Progress() + progress);
    // Comes after SetProgress, as the level may have risen: levels 4 to 7 give star 1.
    skill->SetStar(skill->Level() / kLevelsPerStar);
    gained += progress;
  }
  if (gained > 0) {
    const float reached = static_cast<float>(skill->Level()) + skill->Progress();
    News::Good(3741,
               {trainees, skill->Name(), engine::FixedText(reached, 3),
                GameText::BigNumber(self.Power() - powerBefore, 1, true)},
               Name());
  } else if (skill->Level() < cap) {
    News::Bad(3742, {trainees, skill->Name()}, Name());
  }
}
