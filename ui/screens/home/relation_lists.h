// The people whom the player has to do with, tab by tab, and what he can do with all of a tab at
// once. It stands in a window of its own and on a page of the role window.
#pragma once

#include <string>
#include <vector>

#include "game/core/kinds.h"
#include "ui/framework/binding/base_ctrl.h"

class JsonObject;
class ListCtrl;
class TabCtrl;

class RelationLists : public BaseCtrl {
 public:
  enum class Source { Team, Place, Friend, Master, Lover, Relative, Hatred };

  // ---- settings, from the template ----
  std::string tabs;  // what each of them lists: "team friend master lover relative hatred"
  Weak<ListCtrl> list;
  Weak<TabCtrl> tab;

  Source Shown() const;
  RelationKind Kind() const;  // that the tab is about; none: the team and the place

  static bool IsSpecialPlace(const Role& role);  // he can't be sought out

  void OnTab(int) { isStale_ = true; }

  // ---- buttons ----
  void OnBtnTalk();
  void OnBtnTeam();
  void OnBtnPlay();
  void OnBtnLove();
  void OnBtnTrain();
  void OnBtnFormation();

  void Init() override;
  void Enter() override { isStale_ = true; }

 private:
  void UpdateLogic() override;
  void Show();
  void ShowButtons();
  Ids Load() const;
  RoleList Reachable(int32_t kinds = kNoRelation) const;
  RoleList Idle() const;

  void OnChange() { isStale_ = true; }
  void OnFeel() { areRowsStale_ = true; }

  Ids shown_;
  bool isStale_ = true;  // who is listed
  bool areRowsStale_ = false;
};
