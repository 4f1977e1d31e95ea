// What a thing does for whoever has it: its strength, and its values one by one. A piece of
// equipment can be put back into the fire there, which draws its values anew.
//
//   UIPropertyThing::ShowEquip(equip, {this, &UIPageBag::Sell}, {this, &UIPageBag::Wear});
#pragma once

#include "game/core/kinds.h"
#include "ui/framework/windows/ui_dialog.h"

class EquipThing;
class ListCtrl;
class Thing;

// Its parameter is the thing.
class UIPropertyThing : public UIDialog {
 public:
  // Null when there is nothing to tell of it. A person gets the window of people.
  static UIPropertyThing* ShowThing(Thing& thing, const std::string& window = "UIPropertyThing");
  // The buttons sell it or wear it; when it is worn they take it off or look for another.
  static UIPropertyThing* ShowEquip(EquipThing& equip, VoidCallback onNegative,
                                    VoidCallback onPositive);

  // "Hat: Defence +12, Speed +3"; without values its story.
  static std::string Summary(const EquipThing& equip);
  // The same, or that it is made to measure for whoever gets it; "" for what isn't worn.
  static std::string WorthOfGear(const Thing& thing);
  static int SlotName(EquipSlot slot);         // a text
  static bool IsRate(const std::string& key);  // a value in percent

  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TextCtrl> textPower;

  void OnShow() override;

 protected:
  virtual void Refresh();

  Ref<Thing> thing_;
};
