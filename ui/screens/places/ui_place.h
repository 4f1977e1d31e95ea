// A place seen close: whose it is and how strong, who is there, and what you can do.
#pragma once

#include "game/core/kinds.h"
#include "ui/framework/windows/ui_dialog.h"

class Force;
class IconCtrl;
class ListCtrl;
class Place;

// Its parameter is the place's id.
class UIPlace : public UIDialog {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<engine::Image> icon, land, house, flag;
  Weak<TextCtrl> textGoodType, textFeel, textHp, textRole, textPeople, textGrain, textPower;
  // For who commands there, for its head, and for strangers.
  std::vector<Weak<engine::SceneObject>> officerObjs, leaderObjs, leaderObjsOther;

  // What the button beside somebody does: here one deals with him, elsewhere one only talks.
  static inline bool isHere = false;

  // ---- buttons ----
  void OnBtnPositive() override;  // go there
  void OnBtnFight();
  void OnBtnEnter();
  void OnBtnDiplo();
  void OnBtnRole();
  void OnBtnBuild();
  void OnBtnSoldier();
  void OnBtnSkill();
  void OnBtnMgr();
  void OnBtnBag();
  void OnBtnPlace();
  void OnBtnForce();
  void OnBtnGive();
  void OnBtnProperty();

  void Init() override;
  void OnShow() override;
  void OnChangeLanguage(const Args& args) override;

  // The question before an attack: who would stand there, and what victory would mean. The first of
  // the army leads it.
  static std::string AttackQuestion(Place& target, const RoleList& army);
  static Ids CostsOfWar(const Place& target);  // fame, a friend, the peace of a young house

 private:
  void UpdateLogic() override;
  void Refresh();
  void ShowView(const Place& place);
  void ShowGrain(const Force* force);
  void UpdateButtons();
  void OpenFor(const char* window);
  void OnChanged();

  Weak<Place> place_;
  bool isDirty_ = false;  // something of the place has changed in this frame
};
