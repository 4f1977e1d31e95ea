// What a place may still put into a skill in this round, and how far that goes.
#pragma once

#include <cstdint>

struct Spending {
  int64_t mind = 0;
  int32_t money = 0;
  float sway = 0;  // what money can do for the last of the mind, or its lack against it

  struct Step {
    int32_t mind = 0, money = 0;
    float progress = 0;  // 0: it goes no further
  };
  // Towards a level of which `left` is missing. It costs each of those who learn so much.
  Step Next(float left, int32_t mindCost, int32_t moneyCost, int32_t learners = 1) const;
  void Take(const Step& step) { mind -= step.mind, money -= step.money; }
};
