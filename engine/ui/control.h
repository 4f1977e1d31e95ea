// What all controls share: they can be switched off, and show in the theme's looks whether the
// pointer is over them, presses them, or has selected them.
#pragma once

#include <string>

#include "engine/scene/script.h"
#include "engine/ui/pointer.h"
#include "engine/ui/template_event.h"

namespace engine {

class Image;
class Label;
class LineLayout;

class Control : public Script, public EventReceiver {
 public:
  bool IsInteractable() const { return interactable_; }
  void SetInteractable(bool on);

  // A style of the theme. Its picture lies behind the control; a mark, as of a tick, stands before
  // the text instead. Empty leaves all looks alone.
  const std::string& Style() const { return style_; }
  void SetStyle(std::string name);
  bool HasMark() const { return hasMark_; }
  void SetHasMark(bool on);

  // Text and icon stand in the control's middle, side by side or the icon on top.
  const std::string& Caption() const;
  void SetCaption(std::string text);
  const std::string& Icon() const;
  void SetIcon(std::string name);
  const std::string& Font() const { return font_; }
  void SetFont(std::string font);  // a kind of text of the theme in place of the style's own
  bool IsStacked() const;
  void SetStacked(bool on);
  Label& CaptionLabel();  // both are made when first asked for
  Image& IconImage();

  void OnPointerEnter(PointerData& data) override;
  void OnPointerExit(PointerData& data) override;
  void OnPointerDown(PointerData& data) override;
  void OnPointerUp(PointerData& data) override;
  void OnSelect(EventData& data) override;
  void OnDeselect(EventData& data) override;
  void OnMove(AxisData& data) override;  // selects the nearest control in that direction

 protected:
  explicit Control(EventKinds more);
  void OnCreated() override;
  void OnDisabled() override;

  bool IsPressed() const { return pressed_; }
  bool ShowsKeys() const;  // it has the keys, and that has to be seen
  virtual bool ShowsSelected() const { return ShowsKeys(); }
  virtual void ShowState();

  // A child that belongs to the control; null when it isn't made yet.
  SceneObject* Part(std::string_view name) const;
  SceneObject& NeedPart(std::string_view name);
  LineLayout& Line();  // which places the parts
  virtual void ApplyStyle();

 private:
  Image* Picture() const;

  std::string style_;
  std::string font_;
  bool hasMark_ = false;
  bool interactable_ = true;
  bool hovered_ = false;
  bool pressed_ = false;
  bool selected_ = false;
};

}  // namespace engine
