/*
 * Works out a single blow in steps that the caller puts together: RollHit draws the kind of hit,
 * Calc turns it into numbers, and Apply carries these out on both roles. Attributes are read as
 * percentages through Share, with a separate set of names for physical and magic damage.
 * RollLowerShare is a contest apart from these steps.
 */
#include "game/battle/damage_calc.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"

namespace {

float Share(const Role& role, const char* key) {
  return static_cast<float>(role.GetAttr(key)) / 100;
}

struct Keys {
  const char *atk, *def, *crit, *critTimes, *add, *sub, *back;
};
// In the order of DamageType, whose value is the index.
constexpr Keys kKeys[] = {
    {"atk", "def", "crit", "crit_times", "dmg_add", "dmg_sub", "dmg_back"},
    {"atk_m", "def_m", "crit_m", "crit_times_m", "dmg_add_m", "dmg_sub_m", "dmg_back_m"}};

const Keys& KeysOf(DamageType type) { return kKeys[static_cast<size_t>(type)]; }

int32_t TakeShare(float share, int32_t value) {
  return share > 0 ? engine::Truncate(share * static_cast<float>(value)) : 0;
}

}  // namespace

// Lays the outcomes end to end from 0 to 1 and sees where one draw falls. Hit 90, evd 20, blk 10
// and crit 30 take 0.1, 0.2, 0.1 and 0.3, which leaves 0.3 for a plain hit. With 50, 40, 30 and 20
// the first two take 0.9, a block gets the last 0.1, and Crit and Hit drop out. Accuracy above 100
// makes the first weight negative and so eats into evasion.
HitResult DamageCalc::RollHit(const Role& attacker, const Role& defender, DamageType type) {
  // In the order of HitResult. What is too much for certainty leaves no room for the last ones.
  std::array<float, 5> weights{1 - Share(attacker, "hit"), Share(defender, "evd"),
                               Share(defender, "blk"), Share(attacker, KeysOf(type).crit)};
  size_t last = weights.size() - 1;
  const auto sum = [&] { return std::accumulate(weights.begin(), weights.begin() + last, 0.f); };
  while (last > 0 && sum() > 1) --last;
  weights[last] = 1 - sum();
  const float drawn = AppUtil::RandomFromF(1);
  float start = 0;
  for (size_t i = 0; i <= last; ++i) {
    if (start <= drawn && drawn < start + weights[i]) {
      // A miss is reported as an evasion, so Miss is never returned.
      return i == 0 ? HitResult::Evd : static_cast<HitResult>(i);
    }
    start += weights[i];
  }
  // Reached when rounding leaves the draw outside all the ranges.
  return HitResult::Hit;
}

Damage DamageCalc::Calc(Role& attacker, const Role& defender, HitResult result, float rate,
                        DamageType type) {
  const Keys& keys = KeysOf(type);
  Damage damage;
  if (result == HitResult::Crit) damage.critFactor += Share(attacker, keys.critTimes);
  const float force = 0.8f + AppUtil::RandomFromF(0.2f);
  int64_t strength = engine::Truncate(force * static_cast<float>(attacker.GetAttr(keys.atk)));
  if (rate != 1) strength = engine::Truncate(static_cast<float>(strength) * rate);
  const int64_t both = defender.GetAttr(keys.def) + strength;
  // Strength 100 against defence 100 gives 100 * 100 / 200 = 50, against defence 300 only 25. A
  // sum of zero or less gives 0 instead of being divided by.
  const int32_t base = both <= 0 ? 0 : engine::Saturate(strength * strength / both);
  if (attacker.body->LinkRatio() > 1) {
    damage.critFactor *= attacker.body->LinkRatio();
    attacker.body->ResetLinkRatio();
  }
  const float factor =
      (1 - Share(defender, keys.sub)) * ((1 + Share(attacker, keys.add)) * damage.critFactor);
  // A reduction above 100 percent would turn the factor negative; the blow then does nothing
  // rather than heal.
  damage.value = std::max(engine::Truncate(factor * static_cast<float>(base)), 0);
  // Taken from the full value, then subtracted from it: 50 with 25 percent gives back 12 and
  // leaves 38. The drains below count from those 38, and magic has none.
  damage.back = TakeShare(Share(defender, keys.back), damage.value);
  damage.value = std::max(damage.value - damage.back, 0);
  if (type == DamageType::Magic) return damage;
  damage.hp = TakeShare(Share(attacker, "drain"), damage.value);
  damage.fp = TakeShare(Share(attacker, "drain_m"), damage.value);
  return damage;
}

void DamageCalc::Apply(Role& attacker, Role& target, const Damage& damage) {
  Hurt(attacker, target, damage.value);
  RoleBody& body = *attacker.body;
  // Added in 64 bits and then saturated, so a large gain can't wrap around.
  if (damage.hp > 0) body.SetHp(engine::Saturate(int64_t{body.Hp()} + damage.hp));
  if (damage.fp > 0) body.SetFp(engine::Saturate(int64_t{body.Fp()} + damage.fp));
}

void DamageCalc::Hurt(Role& attacker, Role& target, int32_t damage) {
  // Comes before the event, so listeners find the damage already dealt.
  target.body->TakeDamage(damage);
  AppUtil::EmitEvent("role_hit", {&attacker, &target, damage});
}

// The chance comes to (1 - share) squared: 30 against 10 gives 0.25 * 0.25 = 0.0625, equal values
// 0.25. Two zeros give certainty.
bool DamageCalc::RollLowerShare(int32_t a, int32_t b) {
  const int64_t sum = int64_t{a} + b;
  const float share = sum == 0 ? 0 : static_cast<float>(a) / static_cast<float>(sum);
  return AppUtil::Chance(1 - (share + share * (1 - share)), 1);
}

bool DamageCalc::RollLowerShare(const Role& attacker, const Role& defender) {
  return RollLowerShare(attacker.Hit(), defender.Evd());
}
