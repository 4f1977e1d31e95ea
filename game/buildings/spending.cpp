/*
 * Works out one step towards a level: mind for the missing part is set first, money follows in
 * proportion and rounded up, and nothing is deducted until the caller passes the step to Take.
 */
#include "game/buildings/spending.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"

Spending::Step Spending::Next(float left, int32_t mindCost, int32_t moneyCost,
                              int32_t learners) const {
  if (mind < 1 || money < 1) return {};
  const float whole = static_cast<float>(mindCost) * static_cast<float>(learners);
  int64_t spend = std::min<int64_t>(std::max(engine::Ceil(left * whole), 1), mind);
  const bool isLastMind = spend == mind;
  if (!isLastMind) spend = std::min(spend, int64_t{money} * mindCost / std::max(moneyCost, 1));
  Step step;
  step.mind = engine::Saturate(spend);
  step.money = engine::Saturate((spend * moneyCost + mindCost - 1) / mindCost);  // never free
  step.progress = std::min(static_cast<float>(spend) / whole, left);
  if (isLastMind) {
    // The step may cost more than the money left: (10 - 12) / 10 = -0.2, clamped to -0.1 at a sway
    // of 0.1, so the random part is taken off.
    const float more = static_cast<float>(int64_t{money} - step.money) / static_cast<float>(money);
    const float most = std::clamp(more, -sway, sway);
    step.progress += std::copysign(AppUtil::RandomFromF(std::abs(most)), most);
    step.money = money;
  }
  return step;
}
