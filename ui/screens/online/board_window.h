// A window with the players of several boards: a tab for each, and the rows that the server sends.
#pragma once

#include <string>

#include "engine/ui/image.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_window.h"

class BoardWindow : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TabCtrl> tab;
  Weak<engine::Image> icon;           // who is first
  Weak<engine::SceneObject> nothing;  // shows when nobody is there
  Weak<engine::SceneObject> silence;  // shows until the server has answered

  void OnTab(int index);
  void Init() override;
  void OnShow() override;

 protected:
  virtual void Ask(int index) = 0;  // the server, for the rows of a tab
  void AskAgain() { isDue_ = true; }
  void ShowFirst(const std::string& name, const std::string& face);  // no face: there is nobody

  void UpdateLogic() override;

 private:
  bool isDue_ = false;  // the server has to be asked
  int shown_ = -1;      // the tab whose rows stand there
};
