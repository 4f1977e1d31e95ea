// The button of windows: decides what counts as a press, makes the click heard, and tells of it.
//
// An activation goes to the listeners that the template names; without any, to the bound command
// and to the method "On" + the name of the button's object, of the page that it stands on or else
// of the window.
#pragma once

#include <string>

#include "engine/core/geometry.h"
#include "engine/ui/template_event.h"
#include "ui/framework/binding/base_ctrl.h"
#include "ui/framework/controls/pointer_events.h"

class ButtonCtrl : public BaseCtrl, public engine::EventReceiver {
 public:
  ButtonCtrl() : EventReceiver({engine::EventKind::Submit}) {}

  // ---- settings ----
  float activateInterval = 0;  // above 0: activates again and again while held
  float checkClickTime = 0;    // above 0: a press counts only when held for this long
  bool activateWhenUp = true;  // on release, else on the press
  bool isOK = false;           // is also the window's OK or cancel button
  bool isCancel = false;
  std::string virtualButton;  // a button of the input that this one presses
  bool notifyUpDown = false;  // tells the window and others of press and release too
  std::string soundId;        // empty: the usual click; "0": none
  engine::TemplateEvent onClick;
  std::string staticClickParam;  // goes before the bound parameter

  // ---- bindable ----
  bool Interactable() const;  // off, it can be pressed but does nothing
  void SetInteractable(bool on);
  Value Click() const { return GetClickParam(); }
  Value ClickParam() const { return GetProperty(*ClickParamProperty); }
  void SetClickParam(const Value& value) { SetProperty(*ClickParamProperty, value); }
  static const Ref<DependencyProperty> InteractableProperty;
  static const Ref<DependencyProperty> ClickProperty;
  static const Ref<DependencyProperty> ClickParamProperty;

  Value GetClickParam() const;
  // The page or window that has a method of that name; null when none has.
  BaseCtrl* Hearer(const std::string& method) const;
  bool Multiple() const { return activateInterval > 0; }
  bool Down() const { return down_; }
  void Activate();
  void LetGo();  // forgets the press: it has become something else

  virtual void OnPointerDown(engine::PointerData& data);
  virtual void OnPointerUp(engine::PointerData& data);
  virtual void OnPointerClick(engine::PointerData& data);
  virtual void OnPointerEnter(engine::PointerData& data) {}
  virtual void OnPointerExit(engine::PointerData& data) { OnBtnCancel(); }
  virtual void OnBtnDown();
  virtual void OnBtnUp();
  virtual void OnBtnCancel();

  void OnSubmit(engine::EventData& data) override;  // Enter presses it
  void Init() override;
  void Exit() override { OnBtnCancel(); }

 private:
  void Notify(std::string_view windowSuffix, std::string_view event);

  bool down_ = false;
  bool letGo_ = false;  // a drag took the pointer: no click will come
};

// A button that shows the press by itself: it grows and darkens.
class ButtonCtrlEx : public ButtonCtrl {
 public:
  engine::TemplateEvent onDown, onUp, onCancel;  // listeners replace the look
  engine::Color pressColor{128, 128, 128, 255};
  bool colorEffect = true;

  void Init() override;
  void OnBtnDown() override;
  void OnBtnUp() override;
  void OnBtnCancel() override;

 private:
  void Show(engine::TemplateEvent& event, bool pressed);

  engine::Color normalColor_;
};
