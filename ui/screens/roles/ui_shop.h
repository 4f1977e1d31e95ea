// What somebody has for sale: the general shop, and whoever the player trades with.
#pragma once

#include <string>

#include "game/core/kinds.h"
#include "ui/framework/windows/ui_window.h"

class ListCtrl;
class Role;
class TabCtrl;
class TextCtrl;
class Thing;

namespace engine {
class Toggle;
}

class UIShop : public UIWindow {
 public:
  static inline bool autoUse = true;    // what is bought takes effect at once
  static inline std::string patientId;  // who has soup and cures then; empty: the player

  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TabCtrl> tab;  // none: the shop of a person
  Weak<TextCtrl> textMoney, textTitle;
  Weak<engine::Toggle> toggleAutoUse;

  void OnTab(int index);
  void OnAutoUseChanged(bool on) { autoUse = on; }

  void Init() override;
  void OnShow() override;

 private:
  void ShowType();
  void UpdateMoney();
  void OnRoleSetThing(const Role& role, const Thing& thing);
  void OnShopThing(const std::string& id, int32_t left);
  bool IsOffered(const Thing& thing) const;

  Weak<Role> seller_;
  ThingKind kinds_ = ThingKind::All;
  int32_t shopType_ = -1;  // the column "shop" of items; -1: any
};
