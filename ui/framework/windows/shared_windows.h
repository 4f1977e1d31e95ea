// Two windows that many screens share: the ground behind them, and the wait for an answer.
#pragma once

#include "ui/framework/windows/ui_window.h"

// Stays up while at least one screen holds it.
class UIBackground : public UIWindow {
 public:
  static void Display(bool on);  // takes it, gives it back
  void OnRemove() override;

 private:
  static inline int showCount_ = 0;
};

// Blocks the screen, and gives up when it takes too long. While the server hasn't even picked up it
// only says so, and the game goes on.
class UILoading : public UIWindow {
 public:
  float timeoutSec = 0;  // 0 or less: never
  void OnShow() override;
  void OnHide() override;
  void OnTimeout();
};
