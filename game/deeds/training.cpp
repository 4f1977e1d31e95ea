#include "game/deeds/training.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"
#include "game/things/thing_system.h"

namespace {

constexpr int32_t kNoLevelAbove = 3136, kNoStarAbove = 3611, kBetter = 3079;
constexpr int32_t kSuccessSound = 9;

bool Refuse(int32_t textId, const Args& args = {}) {
  Screen::Tip(textId, args);
  return false;
}

// Of a list by stars: the last entry holds for all stars beyond it.
int32_t ByStar(int setting, int32_t star, int32_t otherwise) {
  const std::string list = GameConfig::GlobalText(setting);
  if (list.empty()) return otherwise;
  const std::vector<std::string> entries = engine::text::Split(list, ';');
  const auto last = static_cast<int32_t>(entries.size()) - 1;
  return ValueConvert::ToInt(entries[static_cast<size_t>(std::clamp(star, 0, last))]);
}

int32_t BestSkillStar(const Role& role) {
  int32_t best = 0;
  for (const Ref<Thing>& thing : role.things->All(ThingKind::Skill)) {
    const auto* skill = dynamic_cast<const SkillRecord*>(thing.get());
    if (skill) best = std::max(best, skill->Star());
  }
  return best;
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

// ---- its next star ----

int32_t Training::SpareFor(const SkillRecord& skill, const SkillRecord& other) {
  if (other.SubKind() != skill.SubKind()) return 0;
  const bool isNeeded = other.Equipped() || &other == &skill;
  return other.Count() - (isNeeded ? 1 : 0);
}

int64_t Training::WorthFor(const SkillRecord& skill, const SkillRecord& other, int64_t count) {
  const int64_t worth = count * other.QualityStarCost();
  if (other.tid == skill.tid) return worth * GameConfig::GlobalInt(144);
  if (other.WeaponKind() == skill.WeaponKind()) return worth;
  return std::max<int64_t>(worth / 2, 1);
}

int32_t Training::StarChance(const SkillRecord& skill) {
  constexpr int32_t kNever = std::numeric_limits<int32_t>::max();
  const bool canFail = Uses().CanFail(skill.tid, ByStar(202, skill.Star(), kNever));
  return canFail ? ByStar(145, skill.Star(), 0) : 100;
}

bool Training::TryStar(SkillRecord& skill, const CountList& given) {
  constexpr int32_t kLevelFirst = 3923, kTooLittle = 3641, kRisen = 3642, kMissed = 3643,
                    kTitle = 3624;
  const Ref<SkillRecord> self(&skill);
  Role& player = Player::Get();
  std::vector<std::pair<Ref<SkillRecord>, int32_t>> others;
  int64_t worth = 0;
  for (const auto& [key, count] : given) {
    const Ref<SkillRecord> other = dynamic_cast<SkillRecord*>(player.things->FindByKey(key));
    const int32_t taken = other ? std::min(count, SpareFor(skill, *other)) : 0;
    if (taken < 1) continue;
    others.emplace_back(other, taken);
    worth += WorthFor(skill, *other, taken);
  }
  if (skill.Star() >= skill.MaxStar()) return Refuse(kNoStarAbove);
  if (skill.Level() < skill.LevelCap()) return Refuse(kLevelFirst, {skill.LevelCap()});
  if (worth < skill.StarUpCost()) return Refuse(kTooLittle);
  if (!Trade::Pay(player, skill.StarMoneyCost(), skill.StarItemCost())) return false;

  for (const auto& [other, count] : others) player.things->RemoveObject(*other, count);
  if (const int32_t chance = StarChance(skill); chance < 100 && !AppUtil::ChanceInt(chance, 100)) {
    News::Bad(kMissed, {}, skill.Name());
    Uses().AddFail(skill.tid);
    return true;
  }
  const int32_t power = skill.Power();
  skill.SetStar(skill.Star() + 1);
  AppUtil::EmitEvent("equip_up", {&skill});
  News::Good(kRisen,
             {skill.Name(), GameText::Stars(skill.Star()), GameText::Signed(skill.Power() - power)},
             kTitle);
  Screen::PlaySound(kSuccessSound);
  Uses().ClearFails(skill.tid);
  return true;
}

// ---- somebody's next star ----

Training::Awakening Training::NextAwakening(const Role& role) {
  const int32_t star = role.growth->Star();
  const std::string next = std::to_string(star + 1);
  if (star >= RoleGrowth::MaxStar() || !App::Config()->HasRow("role_star", next)) return {};
  const JsonObject& row = *App::Config()->GetJson("role_star", next);
  return {row.Int("potential"), row.Int("wake_num"), row.Text("wake_id"), row.Int("chance"),
          row.Int("fail")};
}

bool Training::Awaken(Role& role) {
  constexpr int32_t kLevel = 4013, kSkillStar = 3922, kPower = 3921, kTooLittle = 3608,
                    kMissed = 3609, kRisen = 3610;
  const RoleGrowth& growth = *role.growth;
  if (growth.Star() >= RoleGrowth::MaxStar()) return Refuse(kNoStarAbove);
  if (growth.Level() < RoleGrowth::MaxLevel()) return Refuse(kLevel, {RoleGrowth::MaxLevel()});
  if (BestSkillStar(role) < growth.StarSkillMax()) {
    return Refuse(kSkillStar, {GameText::Stars(growth.StarSkillMax())});
  }
  if (role.Power() < growth.StarPower()) {
    return Refuse(kPower, {GameText::BigNumber(growth.StarPower())});
  }
  const Awakening cost = NextAwakening(role);
  if (role.pot->Count() < cost.potential || role.things->Count(cost.thingId) < cost.things) {
    return Refuse(kTooLittle);
  }
  role.pot->Spend(cost.potential);
  role.things->Remove(cost.thingId, cost.things);
  if (Uses().CanFail(role.tid, cost.failMax) && !AppUtil::ChanceInt(cost.chance, 100)) {
    Uses().AddFail(role.tid);
    Screen::Tip(kMissed);
    return true;
  }
  const int64_t before = role.Power();
  role.growth->SetStar(growth.Star() + 1);
  Screen::Tip(kRisen, {GameText::Stars(growth.Star()), GameText::Signed(role.Power() - before)});
  Screen::PlaySound(kSuccessSound);
  Uses().ClearFails(role.tid);
  return true;
}
