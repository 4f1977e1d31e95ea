// What somebody owns, by what one does with it: a page for the bag, and for the store of a place.
#pragma once

#include <functional>
#include <vector>

#include "game/core/kinds.h"
#include "ui/framework/windows/page_base.h"

class ListCtrl;
class Role;
class TextCtrl;
class Thing;

class UIPageBag : public PageBase {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<engine::SceneObject> goSell, goSellList;  // none: nothing is sold
  Weak<engine::SceneObject> tip;                 // shows when there is nothing
  Weak<TextCtrl> textNum;

  // ---- what a host may set before the tabs begin ----
  std::vector<ThingKind> kinds;                    // of the tabs; none: those of the bag
  std::function<bool(const Thing& thing)> filter;  // none: everything
  std::function<bool(const Thing& a, const Thing& b)> comesFirst;  // none: as in the bag

  void SetRole(Role* role) { role_ = role; }  // null: the player
  void UpdateList();

  void OnTab(int index);
  void OnBtnSellList();
  void OnBtnSell(int index);

  void Init() override;
  void OnActivate() override;
  void OnMoveFront() override;
  void OnChangeLanguage(const Args& args) override;

 private:
  void OnRoleSetThing(const Role& role, const Thing& thing);
  void ShowCount();

  Weak<Role> role_;
  ThingKind shown_ = ThingKind::Equipment;
};
