/*
 * Keeps the state of a switch and lets one that goes on push the rest of its group off. Clicks and
 * submits go through Press to Set, which changes the state, clears the others and reports last.
 * The group holds weak references, so toggles that have died are skipped when it is read.
 */
#include "engine/ui/toggle.h"

#include "engine/ui/register_ui.h"

namespace engine {

static const auto groupType =
    Register<ToggleGroup, Script>("ToggleGroup")
        .Property("allowsNone", &ToggleGroup::AllowsNone, &ToggleGroup::SetAllowsNone);
static const auto toggleType = Register<Toggle, Control>("Toggle")
                                   .Fields<&Toggle::onValueChanged>()
                                   .Property("group", &Toggle::Group, &Toggle::SetGroup)
                                   .Property("stacked", &Toggle::IsStacked, &Toggle::SetStacked)
                                   .Property("icon", &Toggle::Icon, &Toggle::SetIcon)
                                   .Property("text", &Toggle::Caption, &Toggle::SetCaption)
                                   .Property("on", &Toggle::IsOn, &Toggle::SetIsOnSilently);

std::vector<Toggle*> ToggleGroup::Toggles() const {
  std::vector<Toggle*> toggles;
  for (const Weak<Toggle>& toggle : toggles_) {
    if (toggle) toggles.push_back(toggle);
  }
  return toggles;
}

Toggle* ToggleGroup::Active() const {
  for (const Weak<Toggle>& toggle : toggles_) {
    if (toggle && toggle->IsOn()) return toggle;
  }
  return nullptr;
}

Toggle::Toggle() : Control({EventKind::PointerClick, EventKind::Submit}) {}

void Toggle::SetGroup(ToggleGroup* group) {
  if (group == group_) return;
  if (group_) std::erase(group_->toggles_, Weak<Toggle>(this));
  group_ = group;
  if (!group) return;
  std::erase(group->toggles_, Weak<Toggle>());  // what has died meanwhile
  group->toggles_.push_back(this);
  // A toggle that joins while on wins: the one that was on before goes off and reports it.
  if (on_) SwitchOthersOff(true);
}

void Toggle::Set(bool on, bool report) {
  if (on == on_) return;
  // Changed before the others are touched, so their listeners already see this one on. With A on,
  // pressing B reports A off, then B on.
  on_ = on;
  ShowState();
  if (on) SwitchOthersOff(report);
  if (report) onValueChanged.Invoke(Owner(), {on});
}

void Toggle::SwitchOthersOff(bool report) {
  if (!group_) return;
  for (Toggle* other : group_->Toggles()) {
    if (other != this) other->Set(false, report);
  }
}

void Toggle::Press() {
  if (!IsInteractable()) return;
  // Where the group doesn't allow none, pressing the toggle that is on does nothing.
  // SetIsOn(false) from code isn't held back by this.
  const bool isLast = on_ && group_ && !group_->AllowsNone();
  if (!isLast) SetIsOn(!on_);
}

void Toggle::OnPointerClick(PointerData& data) { Press(); }
void Toggle::OnSubmit(EventData& data) { Press(); }

}  // namespace engine
