#include "game/deeds/training.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/roles/role.h"
#include "game/things/skill_record.h"

namespace {

constexpr int32_t kNoLevelAbove = 3136, kBetter = 3079;
constexpr int32_t kSuccessSound = 9;

bool Refuse(int32_t textId, const Args& args = {}) {
  Screen::Tip(textId, args);
  return false;
}

}  // namespace

// ---- a skill's next level ----

Training::Price Training::PriceOfLevel(const SkillRecord& skill) {
  constexpr double kTolerance = 1e-4;  // keeps 0.6 from costing 61 of 100
  const double rest = 1 - static_cast<double>(skill.Progress());
  const auto part = [rest](int32_t whole) {
    return std::max(1, engine::Ceil(whole * rest - kTolerance));
  };
  return {.coin = part(skill.MoneyCost()), .mind = part(skill.ItemCost())};
}

bool Training::Practise(SkillRecord& skill) {
  constexpr int32_t kStarFirst = 4206;
  const Ref<SkillRecord> self(&skill);
  if (!skill.CanLevelUp()) return Refuse(kNoLevelAbove);
  if (skill.Level() >= skill.LevelCap()) return Refuse(kStarFirst);
  if (!skill.CheckConditions()) {
    skill.LogUnmetConditions();
    return false;
  }
  const Price price = PriceOfLevel(skill);
  if (!Trade::Pay(Player::Get(), price.coin, price.mind)) return false;
  skill.SetProgress(1);
  AppUtil::EmitEvent("equip_up", {&skill});
  Screen::Tip(kBetter);
  Screen::PlaySound(kSuccessSound);
  return true;
}
