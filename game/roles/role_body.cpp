/*
 * Keeps health, stamina, force points and morale within their limits and tells the power and the
 * screen when they change. Limits come from the level's row, from wisdom and from attributes. The
 * setters lean on one another: health moves stamina, and a new limit of force points also checks
 * that of health. During a fight TakeDamage goes past the setters, and RestoreAfterBattle makes up
 * for that at the end.
 */
#include "game/roles/role_body.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/battle_system.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_power.h"
#include "game/roles/role_traits.h"

// ---- health and stamina ----

void RoleBody::SetHp(int32_t hp) {
  // The excess is taken before the limit is applied. With health 80 of 100 and stamina 50,
  // SetHp(130) makes health 100, stamina 70 by the gain of 20, and then 100 by the excess of 30.
  const int64_t excess = int64_t{hp} - hpMax_;
  hp = std::max(std::min(hp, hpMax_), 0);
  if (hp != hp_) {
    const int32_t gain = hp - hp_;
    hp_ = hp;
    role_.power->SetChanged();
    if (!Battles().DuringBattle()) AppUtil::EmitEvent("role_set_hp", {&role_});
    SetSp(engine::Saturate(int64_t{sp_} + gain));
  }
  if (excess > 0) SetSp(engine::Saturate(sp_ + excess));
}

void RoleBody::SetHpMax(int32_t hpMax) {
  // A lower limit is ignored, so callers may pass LevelHp at any time.
  if (hpMax <= hpMax_) return;
  const int32_t gain = hpMax - hpMax_;
  hpMax_ = hpMax;
  AppUtil::EmitEvent("role_set_hpmax", {&role_});
  SetHp(hp_ + gain);
  SetSp(engine::Saturate(int64_t{sp_} + gain));
}

int32_t RoleBody::LevelHp() const { return role_.growth->LevelRow().Int("hp"); }

int32_t RoleBody::HpPercent() const {
  // A limit of 0 would divide by zero. The product is made in 64 bits and the result rounded down:
  // 2 of 3 gives 66.
  return hpMax_ == 0 ? 0 : static_cast<int32_t>(int64_t{hp_} * 100 / hpMax_);
}

void RoleBody::SetSp(int32_t sp) {
  sp = std::min(sp, hp_);
  if (sp == sp_) return;
  sp_ = sp;
  AppUtil::EmitEvent("role_set_sp", {&role_});
}

// A blow of 50 takes 50 stamina and 10 health, one of 4 no health at all. Stamina loses at least
// as much as health until it is empty, so it stays no higher than health. No events go out.
void RoleBody::TakeDamage(int32_t amount) {
  amount = std::max(amount, 0);
  sp_ = std::max(engine::Saturate(int64_t{sp_} - amount), 0);
  hp_ = std::max(hp_ - amount / 5, 0);
}

void RoleBody::Relax() {
  // With health 100, stamina 70 and 20 force points the gain is 20; with 50 points it is 30, and
  // 20 are left.
  const int32_t gain = std::min(hp_ - sp_, fp_);
  SetSp(sp_ + gain);
  SetFp(fp_ - gain);
}

void RoleBody::Refill() {
  SetHp(hpMax_);
  SetFp(FpMax());
}

void RoleBody::RestoreAfterBattle() {
  role_.power->SetChanged();  // blows don't tell
  if (role_.IsPlayer()) {
    // The player always leaves a fight with at least 1 of each.
    hp_ = std::max(hp_, 1);
    sp_ = std::max(sp_, 1);
    AppUtil::EmitEvent("role_set_hp", {&role_});
    AppUtil::EmitEvent("role_set_fp", {&role_});
  }
  ResetLinkRatio();
}

// ---- force points ----

void RoleBody::SetFp(int32_t fp) {
  fp = std::max(std::min(fp, FpMax()), 0);
  if (fp == fp_) return;
  fp_ = fp;
  role_.power->SetScoreChanged();
  AppUtil::EmitEvent("role_set_fp", {&role_});
}

int32_t RoleBody::FpMax() const {
  const int64_t wisdom = role_.traits->Wisdom();
  // Wisdom counts squared, with 100 as the full measure: 200 points in the level's row and a
  // wisdom of 50 give 50.
  const int64_t own = int64_t{role_.growth->LevelRow().Int("fp")} * wisdom * wisdom / 10000;
  return engine::Saturate(own + role_.GetAttr("fpmax"));
}

void RoleBody::SetFpMax(int32_t fpMax) {
  const int32_t before = FpMax();
  if (fpMax == before) return;
  // The level's share can't be set, so the difference goes into the attribute.
  role_.AddAttr("fpmax", engine::Saturate(int64_t{fpMax} - before));
  if (fpMax < fp_) {
    SetFp(fpMax);
  } else {
    // SetFp sends this event itself; here the points stay and just their limit has changed.
    AppUtil::EmitEvent("role_set_fp", {&role_});
  }
  SetHpMax(LevelHp());
}

void RoleBody::RefreshFp() {
  AppUtil::EmitEvent("role_set_fp", {&role_});
  SetHpMax(LevelHp());
}

int32_t RoleBody::FpLimit() const { return role_.GetAttr("fplimit"); }

void RoleBody::SetFpLimit(int32_t limit) {
  const int32_t before = FpLimit();
  if (limit != before) role_.AddAttr("fplimit", engine::Saturate(int64_t{limit} - before));
}

void RoleBody::SetFpPos(int32_t value) { fpPos_ = std::max(value, 0); }
void RoleBody::SetFpNeg(int32_t value) { fpNeg_ = std::max(value, 0); }

// ---- morale ----

int32_t RoleBody::MoraleMax() { return GameConfig::GlobalInt(311); }

void RoleBody::SetMorale(int32_t morale) {
  morale = std::max(std::min(morale, MoraleMax()), 0);
  if (morale == morale_) return;
  morale_ = morale;
  role_.power->SetChanged();
  AppUtil::EmitEvent("role_set_morale", {&role_});
}

void RoleBody::Fields(Saved& saved) {
  // The limit isn't saved. Health comes before stamina, whose line uses it.
  if (saved.IsReading()) hpMax_ = LevelHp();
  saved("hp", hp_, LevelHp());
  saved("sp", sp_, hp_);
  saved("fp", fp_);
  saved("fp_pos", fpPos_);
  saved("fp_neg", fpNeg_);
  saved("fp_add", fpAdd_);
  saved("morale", morale_, 100);
}

void RoleBody::Init() {
  hpMax_ = hp_ = sp_ = LevelHp();
  // Follows the level's values and is worked out by FpMax, so the points start full.
  fp_ = FpMax();
}
