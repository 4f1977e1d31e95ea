// One thing in a list, with all that the player can do with it: look at it, use it, wear it, raise
// it, rename it, learn it from its owner.
#pragma once

#include <string>

#include "ui/framework/lists/list_ctrl_item.h"

class IconCtrl;
class TextCtrl;
class Thing;

class UIThingItem : public ListCtrlItem {
 public:
  // ---- parts, from the template ----
  Weak<IconCtrl> icon;
  Weak<TextCtrl> nameText, desc, num, btnName;
  Weak<engine::SceneObject> use;  // the button
  Weak<engine::SceneObject> on;   // the mark of what is worn
  bool showsProperty = false;     // a press on the icon opens the properties

  void OnInit() override;
  void OnReset() override;
  void OnSelect(const std::string& button) override;

  void UpdateThing();  // its count
  void ShowUseButton(bool show);

 protected:
  Thing* FindThing() const;
  bool IsPlayers() const;

 private:
  void ShowPlayers(Thing& thing);  // what only its owner needs
  void ShowPower(const Thing& thing);
  void ShowValue(const Thing& thing);
  void ShowRank(const Thing& thing);
  void UpdateUseButton();
  void Follow(std::string_view event, void (UIThingItem::*handler)());
  void StopFollowing();

  void OnEquip();
  void OnEquipUp();
  void OnItemProg();
  void OnThingName();

  std::string numFormat_, btnText_;  // as the template has them
  std::vector<std::pair<std::string, EventCallback>> followed_;
};
