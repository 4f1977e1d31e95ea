// One blow: whether it hits, and how much it hurts.
#pragma once

#include <cstdint>

class Role;

enum class DamageType : int32_t { Physic, Magic };
enum class HitResult : int32_t { None = -1, Miss, Evd, Blk, Crit, Hit };

struct Damage {
  int32_t value = 0;  // what the defender loses
  int32_t back = 0;   // what comes back to the attacker
  int32_t hp = 0;     // what the attacker gains of it
  int32_t fp = 0;
  float critFactor = 1;
};

namespace DamageCalc {

HitResult RollHit(const Role& attacker, const Role& defender, DamageType type);
// Uses up the attacker's link ratio.
Damage Calc(Role& attacker, const Role& defender, HitResult result, float rate = 1,
            DamageType type = DamageType::Physic);

void Apply(Role& attacker, Role& target, const Damage& damage);  // but for what comes back
void Hurt(Role& attacker, Role& target, int32_t damage);

// A contest of two values: the more likely, the lower the first one is.
bool RollLowerShare(int32_t a, int32_t b);
bool RollLowerShare(const Role& attacker, const Role& defender);  // true: he evades

}  // namespace DamageCalc
