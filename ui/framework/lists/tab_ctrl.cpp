/*
 * Keeps a row of toggles, the selected number and the shown page in step. A toggle that changes
 * and a value set from outside both lead to EmitChange, which has the page shown, tells the
 * listener and stores the value; the checks against curSel_ and Value() end the circle between
 * them. UpdateLogic builds the list anew when the number of toggles differs. TabUICtrl does the
 * like with whole windows, which it loads in a task that hiding the tab stops.
 */
#include "ui/framework/lists/tab_ctrl.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/register_ui.h"
#include "engine/ui/toggle.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "ui/framework/binding/describe.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

using engine::SceneObject;
using engine::Toggle;

// The properties are passed by address because they are filled further down: at this point of the
// static initialization ValueProperty and ClickProperty are still empty.
static const auto type = engine::Register<TabCtrl, BaseCtrl>("TabCtrl")
                             .Fields<&TabCtrl::toggleGroup, &TabCtrl::isMultiCheck, &TabCtrl::pages,
                                     &TabCtrl::initSel, &TabCtrl::onSelectChanged>()
                             .Property<&TabCtrl::Value, &TabCtrl::SetValue>()
                             .Properties<&TabCtrl::Click>()
                             .Static("ValueProperty", &TabCtrl::ValueProperty)
                             .Static("ClickProperty", &TabCtrl::ClickProperty);
static const auto windowTabsType = engine::Register<TabUICtrl, BaseCtrl>("TabUICtrl")
                                       .Fields<&TabUICtrl::uiNames, &TabUICtrl::initIndex>()
                                       .Property<&TabUICtrl::Value, &TabUICtrl::SetValue>()
                                       .Static("ValueProperty", &TabUICtrl::ValueProperty)
                                       .Methods<&TabUICtrl::CmdTab>();

static Ref<DependencyProperty> DescribeSelection() {
  // Starting at -1 makes tab 0 a real change: from 0, SetValue(0) would return at its first check.
  return Describe<int>("Value", {.mode = BindInfo::Mode::Both, .initial = -1});
}

const Ref<DependencyProperty> TabCtrl::ValueProperty = DescribeSelection();
const Ref<DependencyProperty> TabCtrl::ClickProperty = Describe<void>("Click");
const Ref<DependencyProperty> TabUICtrl::ValueProperty = DescribeSelection();

// ---- the toggles ----

void TabCtrl::Init() {
  BaseCtrl::Init();
  // The pages have to be known before InitToggles, since FindToggles leaves out the toggles that
  // lie below them.
  if (pages.empty()) {
    const std::vector<SceneObject*> found = CommonUtil::ChildObjects(Owner()->FindChild("page"));
    pages.assign(found.begin(), found.end());
  }
  InitToggles();
}

void TabCtrl::Remove() {
  BaseCtrl::Remove();
  ReleaseToggles();
}

// Those of a page are no tabs. A hidden one keeps its number, and its page.
std::vector<Toggle*> TabCtrl::FindToggles() const {
  std::vector<Toggle*> toggles = Owner()->GetAll<Toggle>(true);
  std::erase_if(toggles, [this](const Toggle* toggle) {
    return std::any_of(pages.begin(), pages.end(), [toggle](const Weak<SceneObject>& page) {
      return page && toggle->Owner()->IsBelow(*page);
    });
  });
  return toggles;
}

void TabCtrl::ReleaseToggles() {
  // tabs_ is emptied before the loop runs over the old entries. A toggle may have been destroyed
  // meanwhile, and then there is no listener to take away.
  for (const Tab& tab : std::exchange(tabs_, {})) {
    if (tab.toggle) tab.toggle->onValueChanged.Remove(tab.listener);
  }
}

void TabCtrl::InitToggles() {
  // curSel_ goes back to -1 because SetCurSel ignores the number it already holds: with tab 2
  // selected, initSel becomes 2 and SetCurSel(2) below selects it again.
  if (curSel_ != -1) initSel = std::exchange(curSel_, -1);  // tabs came or went: it stays selected
  ReleaseToggles();
  if (!toggleGroup) toggleGroup = Owner()->Get<engine::ToggleGroup>();

  std::vector<int> toReport;
  for (Toggle* toggle : FindToggles()) {
    const int index = static_cast<int>(tabs_.size());
    toggle->Owner()->SetName(std::to_string(index));
    if (toggle->IsOn() && isMultiCheck) {
      toReport.push_back(index);
    } else if (toggle->IsOn()) {
      // Switched off without a report, so that SetCurSel below can switch the chosen one on as a
      // change. With 1 and 2 on and no initSel, both go off and 1 becomes initSel.
      toggle->SetIsOnSilently(false);
      if (initSel == -1) toReport.push_back(initSel = index);
    }
    toggle->SetGroup(isMultiCheck ? nullptr : toggleGroup.get());
    // The listener holds the tab's number as it is now, so a changed set of toggles needs new
    // listeners, not just a longer list.
    const EventCallback listener = Hears(this, [this, index](bool on) { EmitChange(index, on); });
    toggle->onValueChanged.Add(listener);
    tabs_.push_back({toggle, listener});
  }

  if (initSel == -1 && !isMultiCheck && !tabs_.empty()) initSel = 0;
  if (initSel != -1) {
    // In a multi-check control initSel may already be listed as a toggle that was on; it must not
    // be listed twice.
    if (std::find(toReport.begin(), toReport.end(), initSel) == toReport.end()) {
      toReport.push_back(initSel);
    }
    SetCurSel(initSel);
  }
  for (const int index : toReport) EmitChange(index, true);
}

void TabCtrl::UpdateLogic() {
  if (FindToggles().size() != tabs_.size()) InitToggles();
}

Toggle* TabCtrl::GetToggle(int index) const {
  const bool exists = index >= 0 && index < static_cast<int>(tabs_.size());
  return exists ? tabs_[static_cast<size_t>(index)].toggle.get() : nullptr;
}

// InitToggles names the toggles by their numbers, so unless one was renamed since, "2" finds the
// third tab.
Toggle* TabCtrl::GetToggle(std::string_view name) const {
  for (const Tab& tab : tabs_) {
    if (tab.toggle && tab.toggle->Owner()->Name() == name) return tab.toggle;
  }
  return nullptr;
}

bool TabCtrl::IsOn(int index) const {
  const Toggle* toggle = GetToggle(index);
  return toggle && toggle->IsOn();
}

bool TabCtrl::IsOn(std::string_view name) const {
  const Toggle* toggle = GetToggle(name);
  return toggle && toggle->IsOn();
}

std::vector<Toggle*> TabCtrl::ActiveToggles() const {
  std::vector<Toggle*> active;
  for (const Tab& tab : tabs_) {
    if (tab.toggle && tab.toggle->IsOn()) active.push_back(tab.toggle);
  }
  return active;
}

std::vector<int> TabCtrl::ActiveIndex() const {
  std::vector<int> places;
  // A place among siblings is not the tab's number: with a label in front of the toggles, tab 0
  // has place 1.
  for (const Toggle* toggle : ActiveToggles()) places.push_back(toggle->Owner()->SiblingIndex());
  return places;
}

// ---- selecting ----

void TabCtrl::SetCurSel(int index) {
  if (index != curSel_) Select(index);
}

// A toggle that goes on reports itself.
void TabCtrl::Select(int index) {
  if (Toggle* toggle = GetToggle(index)) {
    toggle->SetIsOn(true);
  } else {
    // No toggle has this number, as with -1 for none. The report is made directly, so that the
    // value still follows.
    EmitChange(index, true);
  }
}

int TabCtrl::Value() const { return engine::ToInt(GetProperty(*ValueProperty)); }

void TabCtrl::SetValue(int index) {
  if (index == Value()) return;
  // Stored before selecting: EmitChange calls SetValue again with the same number, and that call
  // has to end at the check above.
  SetProperty(*ValueProperty, index);
  SetCurSel(index);
}

void TabCtrl::EmitChange(int index, bool on) {
  if (!on && !isMultiCheck) return;  // the tab that went on in its place reports itself
  currentValue = on;
  if (onSelectChanged.HasCall()) {
    // Set before the listener runs, so that CurSel() already gives it the new tab.
    curSel_ = index;
  } else {
    OnSelectChangedDef(index, on);
  }
  onSelectChanged.Invoke(Owner(), {index});
  if (isMultiCheck) curSel_ = index;  // or the value would switch on again what went off
  // After a click curSel_ already equals index, so SetCurSel in there does nothing and just the
  // value is stored.
  SetValue(index);
  PC(ClickProperty->propertyName);
  currentValue = false;
}

void TabCtrl::OnSelectChangedDef(int index, bool on) {
  if (!on || index == curSel_) return;
  // On the first selection curSel_ is -1 and nothing gets hidden, so the template has to start the
  // other pages inactive.
  ShowPage(curSel_, false);
  curSel_ = index;
  ShowPage(index, true);
}

void TabCtrl::ShowPage(int index, bool shown) {
  if (index < 0 || index >= static_cast<int>(pages.size())) return;
  if (SceneObject* page = pages[static_cast<size_t>(index)]) page->SetActive(shown);
}

// ---- tabs that are windows ----

int TabUICtrl::Value() const { return engine::ToInt(GetProperty(*ValueProperty)); }

void TabUICtrl::SetValue(int index) {
  if (index == Value()) return;
  // The old window is hidden first: hiding stops the task "show", which in the other order would
  // be the one loading the new window.
  Show(Value(), false);
  SetProperty(*ValueProperty, index);
  Show(index, true);
}

void TabUICtrl::Enter() {
  BaseCtrl::Enter();
  // SetValue would do nothing here, because Exit has already put the value back to initIndex; so
  // the window is shown directly.
  SetProperty(*ValueProperty, initIndex);
  Show(initIndex, true);
}

void TabUICtrl::Exit() {
  BaseCtrl::Exit();
  Show(Value(), false);
  SetProperty(*ValueProperty, initIndex);
}

void TabUICtrl::Show(int index, bool shown) {
  if (App::Stopped() || index < 0 || index >= static_cast<int>(uiNames.size())) return;
  const std::string& name = uiNames[static_cast<size_t>(index)];
  if (shown) {
    StartTask(ShowCo(name), "show");
  } else {
    StopTask("show");  // a window that is still being loaded must not pop up later
    App::UI()->Hide(name);
  }
}

// Ends with the visit, so that what it loads shows only where it belongs.
Task<> TabUICtrl::ShowCo(std::string name) {
  // The name is taken by value because the task goes on after Show has returned, when a reference
  // into uiNames might no longer hold.
  Task<Weak<UIWindow>> create = App::UI()->CreateWindowAsync(name, Window()->Owner(), {});
  const Weak<UIWindow> window = co_await create;
  if (window) App::UI()->Show(*window, Window()->Param());
}
