// Tabs: the toggles below the control, numbered in order. The page of the selected one shows.
//
//   <Tabs name="tab" pages="all gear"> <Tab text="All"/> <Tab text="Gear"/> </Tabs>
//   <Group name="all"> … </Group>
//   <Group name="gear" active="false"> … </Group>
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/template_event.h"
#include "ui/framework/binding/base_ctrl.h"

namespace engine {
class Toggle;
class ToggleGroup;
}  // namespace engine

class TabCtrl : public BaseCtrl {
 public:
  // ---- settings ----
  Weak<engine::ToggleGroup> toggleGroup;         // none: the one on the same object
  bool isMultiCheck = false;                     // any number can be on
  std::vector<Weak<engine::SceneObject>> pages;  // none: what lies in the child "page"
  int initSel = -1;
  // With the number of the tab. A listener of the template does the showing of pages itself.
  engine::TemplateEvent onSelectChanged;

  // Whether the tab that is being reported went on, while it is reported.
  static inline bool currentValue = false;

  // ---- the selected tab; -1: none ----
  int CurSel() const { return curSel_; }
  void SetCurSel(int index);
  int Value() const;
  void SetValue(int index);
  ::Value Click() const { return Value(); }
  static const Ref<DependencyProperty> ValueProperty;
  static const Ref<DependencyProperty> ClickProperty;

  // ---- tabs and pages ----
  engine::Toggle* GetToggle(int index) const;
  engine::Toggle* GetToggle(std::string_view name) const;
  bool IsOn(int index) const;
  bool IsOn(std::string_view name) const;
  std::vector<engine::Toggle*> ActiveToggles() const;  // those that are on
  std::vector<int> ActiveIndex() const;                // their places among their siblings
  void ShowPage(int index, bool shown);

  void Init() override;
  void Remove() override;

 private:
  struct Tab {
    Weak<engine::Toggle> toggle;
    EventCallback listener;
  };

  std::vector<engine::Toggle*> FindToggles() const;
  void InitToggles();
  void ReleaseToggles();
  void Select(int index);
  void EmitChange(int index, bool on);
  void OnSelectChangedDef(int index, bool on);
  void UpdateLogic() override;

  std::vector<Tab> tabs_;
  int curSel_ = -1;
};

// Tabs that are whole windows, opened inside the one that holds the control.
class TabUICtrl : public BaseCtrl {
 public:
  std::vector<std::string> uiNames;  // the window of each tab
  int initIndex = 0;                 // where every visit starts

  int Value() const;
  void SetValue(int index);
  void CmdTab(int index) { SetValue(index); }
  static const Ref<DependencyProperty> ValueProperty;

  void Enter() override;
  void Exit() override;

 private:
  void Show(int index, bool shown);
  Task<> ShowCo(std::string name);
};
