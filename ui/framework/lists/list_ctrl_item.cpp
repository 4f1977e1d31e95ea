/*
 * Carries a press on a button inside an item to whoever handles it. Active hooks the buttons that
 * FindItem traces back to this item, and EmitSelect hands the pressed one to the list or, without
 * a list, to OnSelect, which invokes the template's event.
 */
#include "ui/framework/lists/list_ctrl_item.h"

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/button.h"
#include "engine/ui/register_ui.h"
#include "framework/core/hears.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_system.h"

static const auto type =
    engine::Register<ListCtrlItem, BaseCtrl>("ListCtrlItem").Fields<&ListCtrlItem::onSelect>();

// The buttons of a list inside the item belong to that list's own items.
void ListCtrlItem::Active() {
  BaseCtrl::Active();
  if (!list) Owner()->SetTag(std::string(UISystem::ITEM_TAG));  // a row that stands by itself
  // A row by itself needs its tag before this loop: without it FindItem would climb past the row,
  // and none of its buttons would be hooked.
  for (engine::Button* button : Owner()->GetAll<engine::Button>(true)) {
    if (FindItem(button->Owner()) != this) continue;
    button->onClick.Add(
        Hears(this, [this, pressed = Weak(button->Owner())] { EmitSelect(*pressed); }));
  }
}

int ListCtrlItem::Index() const { return list ? list->GetItemIndex(Owner()) : -1; }

void ListCtrlItem::EmitSelect(engine::SceneObject& button) {
  list ? list->OnItemSelect(button) : OnSelect(button.Name());
}

void ListCtrlItem::OnSelect(const std::string& button) {
  if (onSelect.HasCall()) onSelect.Invoke(Owner(), {button});
}

ListCtrlItem* ListCtrlItem::FindItem(const engine::SceneObject* inside) {
  while (inside && inside->Tag() != UISystem::ITEM_TAG) inside = inside->Parent();
  // Null when nothing up to the root is tagged, and also when the nearest tagged object has no
  // ListCtrlItem.
  return inside ? inside->Get<ListCtrlItem>() : nullptr;
}
