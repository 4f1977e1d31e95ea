// Everything about one person, on pages. Arrows lead through the team.
#pragma once

#include <string>

#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"

class Role;
class TabCtrl;

// Its parameter is the id of the person ("": the player), and perhaps the number of a page:
// "106;2".
class UIRole : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> title, alias;
  Weak<TabCtrl> tab;
  Weak<engine::SceneObject> goLeft, goRight;

  Weak<Role> role;  // whom the pages show
  // Of the window around a page: the player when there is none, or nobody.
  static Role& RoleOf(const BaseCtrl& page);

  void OnBtnLeft() { Step(-1); }
  void OnBtnRight() { Step(1); }

  void OnShowBefore() override;
  void OnShow() override;
  void OnHide() override;

 private:
  void ShowName();
  void ShowArrowsAndTabs();
  void Step(int by);
};
