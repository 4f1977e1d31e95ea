// What every control and window has: its window, whether it shows, and the language it speaks.
#pragma once

#include "ui/framework/binding/bind_script.h"

class UIWindow;

class BaseCtrl : public BindScript {
 public:
  void Init() override;
  void Remove() override;

  // The window that holds the control, or that it is.
  UIWindow* Window() const;

  // Whether the control's own object is active.
  bool Visible() const;
  void SetVisible(bool visible);
  static const Ref<DependencyProperty> VisibleProperty;

  // The window that holds the control came on top.
  virtual void OnMoveFront() {}
  // The player chose another language: show the texts anew.
  virtual void OnChangeLanguage(const Args& args) {}

 private:
  mutable Weak<UIWindow> window_;
};
