// The base of the view models: a script beside a window that holds what the window shows.
//
// A value is a registered property whose setter tells its name with PC. A command is a registered
// method without parameter and result, named Cmd…. A list is an ObservableList of DataContext rows.
#pragma once

#include "ui/framework/binding/bind_script.h"

class BaseCtrl;
class UIWindow;

class ViewModelBase : public BindScript {
 public:
  void Init() override;  // becomes the window's data context

  UIWindow* View() const;  // the window on the same object, null without one
  BaseCtrl* Ctrl() const;  // the first control there

  // The window is shown, with its parameter, and hidden.
  virtual void OnViewShow(const Value& param) {}
  virtual void OnViewHide() {}
};
