/*
 * Keeps what somebody can still take on as a drawn number, to which Total() adds Base(), so a
 * change in power or appointments counts without a write here. The draw is made at the first
 * reading after Forget(), so even a const call can change drawn_ and send an event. Add(), Sub()
 * and SetRatio() go through SetTotal().
 */
#include "game/roles/role_mind.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"

int64_t RoleMind::Total() const {
  if (drawn_ == kNone) Set(int64_t{role_.Power()} * (100 + AppUtil::RandomFrom(101, -50)) / 100);
  return std::max<int64_t>(drawn_ + Base(), 0);
}

void RoleMind::SetTotal(int64_t total) {
  const int64_t before = Total();
  // Total() above has made the draw, so drawn_ is a real number here. With 100 drawn and a base of
  // 50 the total is 150; setting 120 stores 70.
  Set(engine::AddSaturated(total, drawn_ - before));
}

void RoleMind::Add(int64_t amount) {
  if (amount > 0) SetTotal(engine::AddSaturated(Total(), amount));
}

void RoleMind::Sub(int64_t amount) {
  if (amount > 0) SetTotal(engine::AddSaturated(Total(), -amount));
}

int32_t RoleMind::Base() const { return engine::Saturate(role_.Power() - role_.appoints->Cost()); }

float RoleMind::Ratio() const {
  const double best = 2.0 * role_.Power();
  return best > 0 ? static_cast<float>(static_cast<double>(Total()) / best) : 0;
}

void RoleMind::SetRatio(float ratio) {
  if (ratio == Ratio()) return;
  SetTotal(engine::TruncateLong(static_cast<float>(2 * int64_t{role_.Power()}) * ratio));
}

void RoleMind::Set(int64_t drawn) const {
  if (drawn == drawn_) return;
  drawn_ = drawn;
  AppUtil::EmitEvent("role_set_appoint", {Value(), &role_});
}

void RoleMind::Forget() { Set(kNone); }

void RoleMind::Fields(Saved& saved) { saved("roundAppointValue", drawn_, kNone); }
