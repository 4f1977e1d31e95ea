/*
 * Draws a cell that can be chosen and keeps track of which cells are. An entry is either a thing,
 * with quality and level, or a bare id whose name and picture come from the config. A touch turns
 * the choice over and tells the list, whereas SetSel changes it silently, so that a window can
 * correct the choice without hearing itself. ThingSelection gathers cells from a list and
 * remembers the chosen ones in order.
 */
#include "ui/screens/roles/ui_thing_sel_item.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/data/config_text.h"
#include "game/core/game_text.h"
#include "game/things/thing.h"
#include "game/things/thing_id.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/screens/game_helper.h"

static const auto type = engine::Register<UIThingSelItem, ListCtrlItem>("UIThingSelItem");

Thing* UIThingSelItem::GetThing() const { return Entry<Thing>(); }

void UIThingSelItem::OnInit() {
  TextCtrl* name = Get<TextCtrl>("name");
  IconCtrl* icon = Get<IconCtrl>("icon");
  if (const Thing* thing = GetThing()) {
    name->SetTextRaw(thing->ConfigName());
    name->SetColor(GameHelper::QualityColor(thing->Quality()));
    icon->SetSprite(thing->IconSprite());
    icon->SetQuality(thing->Quality());
    const auto rank = thing->IconRank();
    // A thing without a rank gets 0, or the level of the last thing would stay on the icon.
    icon->SetLevel(rank ? rank->level : 0);
  } else if (data.IsText()) {
    const JsonObject* row = ThingId::Row(engine::ToText(data));
    name->SetTextRaw(ConfigText::Name(row));
    icon->SetSprite(ConfigText::Icon(row));
  }
}

void UIThingSelItem::OnSelect(const std::string&) {
  // The choice is turned over before the event goes out, so those who hear it find the new state
  // in Sel() as well.
  SetSel(!selected_);
  if (list) list->EmitEvent(kEvent, {this, selected_});
}

void UIThingSelItem::OnReset() {
  SetSel(false);
  SetNumber(-1);
  // An entry that is only an id sets no colour, so white has to be restored here after a thing
  // that coloured the name by its quality.
  Get<TextCtrl>("name")->SetColor({255, 255, 255, 255});
  Get<IconCtrl>("icon")->SetLevel(0);
}

void UIThingSelItem::SetSel(bool on) {
  selected_ = on;
  Get<engine::Image>("sel")->Owner()->SetActive(on);
}

void UIThingSelItem::SetNumber(int64_t number) {
  number_ = number;
  // 0 is a number like others and shows. Only below it, as with the -1 from OnReset, does the
  // field hide.
  Get<TextCtrl>("power")->SetVisible(number >= 0);
  Get<TextCtrl>("power")->SetTextRaw(GameText::BigNumber(number));
}

std::string UIThingSelItem::NumberString() const { return Get<TextCtrl>("power")->Text(); }
void UIThingSelItem::SetNumberString(const std::string& text) {
  // This changes the text alone: Number() still gives what SetNumber stored last.
  Get<TextCtrl>("power")->SetVisible(!text.empty());
  Get<TextCtrl>("power")->SetTextRaw(text);
}
void UIThingSelItem::SetNumberColor(engine::Color color) {
  Get<TextCtrl>("power")->SetColor(color);
}

void UIThingSelItem::DropOnCancel(UIDialog* question) {
  // Cancelling goes through OnSelect and not SetSel, because the list has to hear that the choice
  // is gone.
  if (question) question->SetNegativeButton("", {this, [this] { OnSelect(""); }});
}

// ---- the chosen ones ----

std::vector<UIThingSelItem*> ThingSelection::AllOf(const ListCtrl& list) {
  std::vector<UIThingSelItem*> items;
  for (const engine::SceneObject* object : list.Items()) {
    auto* item = object->Get<UIThingSelItem>();
    // Empty cells and bare ids are left out, so callers may use GetThing() of each result without
    // a check.
    if (item && item->GetThing()) items.push_back(item);
  }
  return items;
}

std::vector<UIThingSelItem*> ThingSelection::Alike(const ListCtrl& list, const Thing& thing) {
  std::vector<UIThingSelItem*> items = AllOf(list);
  std::erase_if(items, [&thing](const UIThingSelItem* item) {
    const Thing& other = *item->GetThing();
    return other.tid != thing.tid || other.ConfigName() != thing.ConfigName();
  });
  // The sort is stable: powers of 5, 2 and 5 become 2, 5, 5, and the two equal ones stay in the
  // order of the list.
  std::ranges::stable_sort(items, {},
                           [](const UIThingSelItem* item) { return item->GetThing()->Power(); });
  return items;
}

std::vector<UIThingSelItem*> ThingSelection::Items() const {
  std::vector<UIThingSelItem*> items;
  for (const Weak<UIThingSelItem>& item : items_) {
    // The references are weak, so a cell that has been destroyed or emptied since it was chosen is
    // passed over.
    if (item && item->GetThing()) items.push_back(item.get());
  }
  return items;
}

void ThingSelection::Set(UIThingSelItem& item, bool on) {
  item.SetSel(on);
  const auto known = std::ranges::find(items_, &item, &Weak<UIThingSelItem>::get);
  // A cell that is marked twice is entered once and keeps its place. One that is dropped and
  // chosen again goes to the end.
  if (on && known == items_.end()) items_.emplace_back(&item);
  if (!on && known != items_.end()) items_.erase(known);
}
