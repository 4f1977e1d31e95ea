// A tick or a tab: on or off, alone or one of a group.
#pragma once

#include <vector>

#include "engine/ui/control.h"

namespace engine {

class Toggle;

// Of the toggles in a group at most one is on.
class ToggleGroup : public Script {
 public:
  bool AllowsNone() const { return allowsNone_; }  // whether a click can switch the last one off
  void SetAllowsNone(bool on) { allowsNone_ = on; }
  std::vector<Toggle*> Toggles() const;
  Toggle* Active() const;  // the one that is on

 private:
  friend class Toggle;
  std::vector<Weak<Toggle>> toggles_;
  bool allowsNone_ = false;
};

class Toggle : public Control {
 public:
  Toggle();

  bool IsOn() const { return on_; }
  void SetIsOn(bool on) { Set(on, true); }  // reports a change
  void SetIsOnSilently(bool on) { Set(on, false); }

  ToggleGroup* Group() const { return group_; }
  void SetGroup(ToggleGroup* group);

  TemplateEvent onValueChanged;  // with the new state

  void OnPointerClick(PointerData& data) override;
  void OnSubmit(EventData& data) override;

 protected:
  bool ShowsSelected() const override { return on_; }

 private:
  void Set(bool on, bool report);
  void SwitchOthersOff(bool report);
  void Press();

  bool on_ = false;
  Weak<ToggleGroup> group_;
};

}  // namespace engine
