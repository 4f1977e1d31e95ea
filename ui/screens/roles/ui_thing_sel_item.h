// A cell out of which the player picks a thing: its picture and name, a mark when it is chosen, and
// a number. The list hears "item_sel" at each touch, with the cell and whether it is chosen now.
#pragma once

#include <vector>

#include "ui/framework/lists/list_ctrl_item.h"

class Thing;
class UIDialog;

class UIThingSelItem : public ListCtrlItem {
 public:
  static constexpr std::string_view kEvent = "item_sel";

  bool Sel() const { return selected_; }
  void SetSel(bool on);  // tells nobody
  int64_t Number() const { return number_; }
  void SetNumber(int64_t number);  // below 0: none shows
  std::string NumberString() const;
  void SetNumberString(const std::string& text);  // in place of a number
  void SetNumberColor(engine::Color color);
  // "Cancel" there takes the choice back, as another touch does. Null: nothing is asked.
  void DropOnCancel(UIDialog* question);
  Thing* GetThing() const;  // null: the entry is only an id

  void OnInit() override;
  void OnSelect(const std::string& button) override;
  void OnReset() override;

 private:
  bool selected_ = false;
  int64_t number_ = 0;
};

// The chosen cells of a list, in the order in which they were chosen.
class ThingSelection {
 public:
  static std::vector<UIThingSelItem*> AllOf(const ListCtrl& list);
  // Those with such a thing, the weakest first. Pieces that somebody left behind share an id, from
  // boots to oars: what is alike has the same name, too.
  static std::vector<UIThingSelItem*> Alike(const ListCtrl& list, const Thing& thing);

  std::vector<UIThingSelItem*> Items() const;
  void Set(UIThingSelItem& item, bool on);  // marks it too
  void Clear() { items_.clear(); }          // for a list that is filled anew

 private:
  std::vector<Weak<UIThingSelItem>> items_;
};
