// Lets the player choose one or more of some things.
//
//   UIThingSelect::Select({.things = candidates, .onChosen = {this, &UIPageSkill::Teach}});
#pragma once

#include <vector>

#include "framework/data/count_list.h"
#include "ui/framework/windows/ui_window.h"

class ListCtrl;
class TextCtrl;
class Thing;
class UIThingSelItem;

struct ThingChoice {
  std::vector<Ref<Thing>> things;  // in this order
  std::string title = {};          // "": the usual one
  int maxSel = 1;                  // one more takes the place of the first
  bool mayBeNone = false;          // the button also answers without a choice
  engine::Delegate<void(const std::vector<Ref<Thing>>& chosen)> onChosen = {};
  // In place of that: the player also says how many of each, and it gets them by their keys. What
  // it got the last time can be taken back.
  CountList counts = {};
  engine::Delegate<void(const CountList& counts)> onCounted = {};
};

class UIThingSelect : public UIWindow {
 public:
  static void Select(ThingChoice choice);

  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TextCtrl> title;

  void Init() override;
  void OnShow() override;
  void OnBtnChoose();

 private:
  void OnItemSel(UIThingSelItem& touched);
  void ShowButton();
  void AskHowMany(UIThingSelItem& item);
  void AskHowManyAlike(UIThingSelItem& item);
  void ShowCounts();
  void ShowRest();
  CountList Counts() const;

  static inline ThingChoice choice_;

  std::vector<Ref<Thing>> chosen_;
};
