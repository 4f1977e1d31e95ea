// Where everybody of a team sits in a fight, and in which formation. Two change places when one is
// dragged onto the other, or when they are touched one after the other.
//
//   UIFormation::Arrange(leader, {this, &VMPlaceFight::Refresh});
#pragma once

#include <vector>

#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_window.h"

namespace engine {
class Dropdown;
}

class ListCtrl;
class Role;
class TextCtrl;

class UIFormationItem : public ListCtrlItem {
 public:
  int32_t Seat() const { return seat_; }
  void SetSeat(int32_t seat) { seat_ = seat; }
  Role* GetRole() const { return role_; }
  void SetRole(Role* role);  // null: nobody sits there
  bool Sel() const { return isSelected_; }
  void SetSel(bool on);
  void SetFactor(float factor);  // how strong the formation makes who sits there

  void Init() override;
  void OnSelect(const std::string& button) override;

 private:
  void OnDrop(const engine::SceneObject& dropped);

  int32_t seat_ = 0;
  Weak<Role> role_;
  bool isSelected_ = false;
};

// Its parameter is the id of the team's leader; without one it is the player's.
class UIFormation : public UIWindow {
 public:
  // `done` hears when the player has confirmed what he changed.
  static void Arrange(const Role& leader, VoidCallback done);

  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<engine::Dropdown> dropFormation;
  Weak<TextCtrl> textFormationDesc;

  void OnBtnOK();
  void Touch(UIFormationItem& seat);
  void Exchange(UIFormationItem& seat, UIFormationItem& other);

  void Init() override;
  void OnShow() override;
  void OnHide() override;

 private:
  void MakeSeats();
  void Refresh();
  void ShowFormation();

  static inline VoidCallback done_;

  Weak<Role> leader_;
  std::vector<Weak<UIFormationItem>> seats_;
};
