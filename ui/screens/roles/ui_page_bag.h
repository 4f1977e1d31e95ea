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
  Weak<engine::SceneObject> goSell, goSellList;
  Weak<TextCtrl> textNum;

  // What a host shows of it; none: everything.
  std::function<std::vector<Ref<Thing>>(std::vector<Ref<Thing>> things)> filter;

  void SetRole(Role* role) { role_ = role; }  // null: the player
  void UpdateList();

  void OnTab(int index);
  void OnBtnSellList();
  void OnBtnSell(int index);

  void Init() override;
  void OnActivate() override;

 private:
  void OnRoleSetThing(const Args& args);
  void ShowCount();

  Weak<Role> role_;
  ThingKind kinds_ = ThingKind::Equipment;
};
