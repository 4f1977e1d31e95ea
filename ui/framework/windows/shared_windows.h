// Two windows that many screens share: the ground behind them, and the wait for an answer.
#pragma once

#include <vector>

#include "ui/framework/windows/ui_window.h"

// Stays up while at least one screen holds it.
class UIBackground : public UIWindow {
 public:
  // Takes it, gives it back. Who is shown again while it shows, still holds it once.
  static void Display(const UIWindow& screen, bool on);
  void OnRemove() override;

 private:
  static inline std::vector<const UIWindow*> screens_;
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
