/*
 * Keeps level, stars, age and life, and passes changes on to the score, the maximum health and the
 * listeners. Experience arrives through OnExpChanged(), which lets LevelUpByExp() spend it and
 * clears what is left at the last level. SetAge() and SetLife() both end in DieOfAge(), since
 * either can bring the player to his end.
 */
#include "game/roles/role_growth.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "game/core/game_base.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_power.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"

namespace {
const JsonObject& RowOf(const char* table, int32_t id) {
  // Stands in for a missing row, so callers can read columns without a null check.
  static const Ref<JsonObject> none = Make<JsonObject>();
  const JsonObject* row = App::Config()->GetJson(table, std::to_string(id));
  return row ? *row : *none;
}
}  // namespace

// ---- level and experience ----

void RoleGrowth::SetLevel(int32_t level) {
  if (level == level_) return;
  level_ = level;
  role_.power->SetScoreChanged();
  role_.body->SetHpMax(role_.body->LevelHp());
  AppUtil::EmitEvent("role_set_lv", {&role_, level_});
}

int32_t RoleGrowth::MaxLevel() { return GameConfig::GlobalInt(96); }

const JsonObject& RoleGrowth::LevelRow() const {
  // The inner max keeps the upper bound from falling below 1, as std::clamp must not get bounds
  // that cross.
  return RowOf("role_lv", std::clamp(level_, 1, std::max(MaxLevel(), 1)));
}

int32_t RoleGrowth::ExpNeed(int32_t level) const {
  if (level >= MaxLevel()) return 1;
  const float need = RowOf("role_lv", level).Float("exp");
  return engine::Truncate(need * role_.things->UseItemRatio(TalentKind::RoleLevel, true));
}

int32_t RoleGrowth::ExpTwoLevels() const {
  return engine::Saturate(int64_t{ExpNeed(level_)} + ExpNeed(level_ + 1));
}

void RoleGrowth::LevelUpByExp(int32_t amount) {
  if (amount == 0) amount = role_.exp->Count();
  const int32_t before = level_;
  const int32_t last = MaxLevel();
  int32_t rest = amount;
  // The need is read again after each level because it depends on level_. With 500 to spend and
  // levels that cost 100, 300 and 600, it climbs two and leaves a rest of 100.
  for (int32_t need = ExpToNext(); rest >= need && level_ < last; need = ExpToNext()) {
    rest -= need;
    ++level_;
  }
  if (level_ == before) return;
  role_.power->SetScoreChanged();
  {
    const News::PlayerMode mode(Player::InTeam(role_) || Player::InForce(role_));
    News::Good(3603, {role_.Name(), level_}, 2026);
  }
  role_.body->SetHpMax(role_.body->LevelHp());
  role_.body->Refill();
  AppUtil::EmitEvent("role_set_lv", {&role_, level_});
  // Takes off what the levels cost, which is amount less rest, so experience held beyond a given
  // amount stays. With 800 held, 500 given and 100 left over, 400 remains.
  role_.exp->SetCount(engine::Saturate(int64_t{rest} + role_.exp->Count() - amount));
}

void RoleGrowth::OnExpChanged(const Thing& thing) {
  // A count of 0 returns here, so a report of the clearing below starts nothing.
  if (thing.tid != kExpId || thing.Count() <= 0) return;
  if (level_ < MaxLevel()) LevelUpByExp();
  if (level_ >= MaxLevel() && role_.exp->Count() > 0) role_.exp->SetCount(0);
}

// ---- stars ----

void RoleGrowth::SetStar(int32_t star) {
  if (star == star_) return;
  star_ = star;
  role_.power->SetScoreChanged();
  AppUtil::EmitEvent("role_set_star", {&role_, star_});
}

int32_t RoleGrowth::StarValue(const char* column) const {
  return star_ > 0 ? 0 : RowOf("role_star", star_).Int(column);
}

int32_t RoleGrowth::StarPower() const { return StarValue("power"); }
int32_t RoleGrowth::StarSkillMax() const { return StarValue("max_skill_star"); }

// ---- age ----

void RoleGrowth::SetAge(int32_t age) {
  if (age == age_) return;
  age_ = std::max(age, 0);
  role_.body->SetHpMax(role_.body->LevelHp());
  AppUtil::EmitEvent("role_set_age", {&role_});
  DieOfAge();
}

void RoleGrowth::SetLife(int32_t life) {
  if (life == life_) return;
  life_ = life;
  AppUtil::EmitEvent("role_set_age", {&role_});
  DieOfAge();
}

void RoleGrowth::DieOfAge() {
  // Life is 0 until it is set or loaded, and any age has reached that, so a player in a running
  // game needs his life before his age is set.
  if (role_.IsPlayer() && age_ >= life_ && GameBase::Running())
    GameBase::Running()->GameOver("age");
}

void RoleGrowth::Fields(Saved& saved) {
  saved("level", level_, std::max(saved.row.Int("level"), 1));
  saved("star", star_, saved.row.Int("star"));
  saved("age", age_, saved.row.Int("age"));
  saved("life", life_, saved.row.Int("life"));
}
