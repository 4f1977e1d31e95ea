// The household of a place: what stands on its land, and what its people are called.
#pragma once

#include "game/places/place.h"
#include "ui/framework/windows/ui_window.h"

class TabCtrl;

// Its parameter is the place's id, and perhaps the number of a tab: "9;1".
class UIPlaceMgr : public UIWindow {
 public:
  Weak<TabCtrl> tab;

  // Of the window around a page. Null: it has closed, or the place is another's by now.
  static Place* PlaceOf(const BaseCtrl& page);

  void Init() override;
  void OnShowBefore() override;
  void OnShow() override;
  void OnHide() override { place_ = nullptr; }

 private:
  void CheckOwner();

  Weak<Place> place_;
  int tabIndex_ = -1;  // to select; -1: the one of the last time
};
