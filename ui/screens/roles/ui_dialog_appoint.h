// Somebody stands before the player: who he is, what he carries, and what the two can do together.
//
//   UIDialogAppoint::ShowAppoint(role, {this, [this, id = role.tid] { Appoint(id); }});
#pragma once

#include "ui/framework/windows/ui_dialog.h"

class ListCtrl;
class RelationRecord;
class Role;

// Its parameter is the person's id; or a list of that and of a callback for the red button, which
// then leads to a fight.
class UIDialogAppoint : public UIDialog {
 public:
  // Null when the window can't be shown. The callback runs when the red button was pressed.
  static UIDialogAppoint* ShowInteract(Role& role);                           // no more than that
  static UIDialogAppoint* ShowAppoint(Role& role, VoidCallback onArrange);    // to meet him later
  static UIDialogAppoint* ShowAppointed(Role& role, VoidCallback onMeeting);  // it is time
  static UIDialogAppoint* ShowOnly(Role& role);  // to look at, without anything to do together

  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<engine::Image> icon;
  Weak<TextCtrl> textPower, textPlace, textFeel, textInvite;
  Weak<engine::SceneObject> btnTeam, btnMakeLove, btnInvite, btnAttack;
  Weak<engine::SceneObject> goInteract;

  void SetInteractable(bool on);  // until the next show

  // ---- buttons ----
  void OnBtnTalk();
  void OnBtnPlay();
  void OnBtnLove();
  void OnBtnTeam();
  void OnBtnInvite();
  void OnBtnGive();
  void OnBtnAttack();
  void OnBtnBuy();
  void OnBtnProperty();

  void Init() override;
  void OnShow() override;
  void OnHide() override;

 private:
  static UIDialogAppoint* ShowRole(Role& role, int32_t positiveText, VoidCallback onPositive);

  void UpdateLogic() override;
  void ShowPlace();
  void ShowThings();
  void ShowButtons();
  void ShowTeamAndInvite();
  void ShowPower();
  void ShowFeeling();
  void TakeAlong(void (*ask)(Role& role));  // once he has heard what it costs

  void OnPlayerFeel(const RelationRecord& record);
  void OnSetThing(const Role& role);
  void OnSetPower(const Role& role);

  // What a win would bring, in place of what he carries. The next one is shown the same way.
  static inline bool showDrop_ = false;

  Weak<Role> role_;
  bool isNew_ = false;          // since the last frame
  bool thingsChanged_ = false;  // to be shown with the next frame, however many they were
};
