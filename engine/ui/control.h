// What all controls share: they can be switched off, and show in the theme's looks whether the
// pointer is over them, presses them, or has selected them.
#pragma once

#include <string>

#include "engine/scene/script.h"
#include "engine/ui/pointer.h"
#include "engine/ui/template_event.h"

namespace engine {

class Control : public Script, public EventReceiver {
 public:
  bool IsInteractable() const { return interactable_; }
  void SetInteractable(bool on);

  // A style of the theme. It draws the image on the control's object and colours the texts and
  // icons right below it. Empty leaves their looks alone.
  const std::string& Style() const { return style_; }
  void SetStyle(std::string name);

  void OnPointerEnter(PointerData& data) override;
  void OnPointerExit(PointerData& data) override;
  void OnPointerDown(PointerData& data) override;
  void OnPointerUp(PointerData& data) override;
  void OnSelect(EventData& data) override;
  void OnDeselect(EventData& data) override;
  void OnMove(AxisData& data) override;  // selects the nearest control in that direction

 protected:
  explicit Control(EventKinds more);
  void OnStarted() override;
  void OnDisabled() override;

  bool IsHovered() const { return hovered_; }
  bool IsPressed() const { return pressed_; }
  bool IsSelected() const { return selected_; }  // has the keys
  virtual bool ShowsSelected() const { return selected_; }
  virtual void ShowState();

 private:
  std::string style_;
  bool interactable_ = true;
  bool hovered_ = false;
  bool pressed_ = false;
  bool selected_ = false;
};

}  // namespace engine
