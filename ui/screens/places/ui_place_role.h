// A member of a place: his office, his post and pay, and what he is under way for.
#pragma once

#include <vector>

#include "game/core/kinds.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"

class IconCtrl;
class PlaceMember;
class TabCtrl;

// Its parameter is the id of the person.
class UIPlaceRole : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textTitle, textPost, textPower;
  Weak<IconCtrl> icon;
  Weak<TabCtrl> tab;

  // Of the window around a page. Null: he has left.
  static PlaceMember* MemberOf(const BaseCtrl& page);

  void Init() override;
  void OnShowBefore() override;
  void OnShow() override;
  void OnHide() override;
  void OnChangeLanguage(const Args&) override { isDirty_ = IsShowing(); }

 private:
  PlaceMember* FindMember() const;
  void ShowTabs(int wanted);
  void UpdateLogic() override;
  void Refresh();

  Weak<Role> role_;
  bool isDirty_ = false;
};
