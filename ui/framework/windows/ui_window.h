// The base of every screen, dialog and tip. The window system shows, hides and orders windows, and
// calls their hooks in a fixed order.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "ui/framework/binding/base_ctrl.h"
#include "ui/framework/windows/ui_layer.h"

namespace engine {
class Animator;
class Canvas;
}  // namespace engine

class ViewModelBase;

class UIWindow : public BaseCtrl {
 public:
  static constexpr std::string_view EVENT_SHOW = "show";  // with the parameter
  static constexpr std::string_view EVENT_HIDE = "hide";

  // ---- settings, from the template ----
  bool closeWhenHide = false;  // hiding destroys it
  std::string windowParam;     // the first parameter, until a show brings another
  std::string openEffect;      // states of the animator
  std::string closeEffect;
  float tipHeight = 0;       // above the lower edge, where tips cover nothing of it
  bool isTopWindow = false;  // makes the other windows of its layer invisible while it shows
  bool hasGround = false;    // windows over it leave out the common one

  // ---- hooks ----
  virtual void OnShowBefore() {}  // the parameter is there, the object not yet active
  virtual void OnShow() {}
  virtual void OnHide() {}  // after the close animation
  virtual void OnOK() {}    // a button marked as the window's OK was pressed
  virtual void OnCancel();  // the same for its cancel button: hides
  virtual void OnRemove() {}

  // ---- what it can be asked to do ----
  void Show();  // without a parameter
  void Hide();
  void Close();  // destroys it at once, without the steps of hiding
  bool IsShowing() const;
  void MoveToFront();
  void Render(bool visible);  // invisible it stays active
  bool IsRendered() const { return isRendered_; }

  // Shows another window from a template: "NAME;KEEP;LATER;PARAMETER". This one is cancelled first
  // unless KEEP is 0; with LATER 1 the other is loaded over frames.
  void ShowUI(const std::string& command);
  // Opens a lesson of the help, which the game puts in.
  virtual void ShowHelp(int lesson);
  static inline std::function<void(int lesson)> showLesson;

  // ---- what it is ----
  const std::string& Name() const { return name_; }  // under which the system knows it
  void SetName(std::string name) { name_ = std::move(name); }
  const Value& Param() const { return param_; }  // of the latest show
  void SetParam(Value param) { param_ = std::move(param); }
  std::string ParamString() const;
  ViewModelBase* ViewModel() const;
  int ShowLevel() const;  // of its layer

  // ---- drawing order and animation, for the window system ----
  engine::Canvas* Canvas() const;
  engine::Canvas* AddCanvas();
  int SortingOrder() const;
  void SetSortingOrder(int order);
  virtual void UpdateSortingOrder(int base, int index, int span);
  // Plays the open or close effect and calls back at its end, at once without one. A new effect
  // replaces the running one, whose callback is dropped.
  virtual void WindowEffect(bool show, std::function<void()> done);

  bool hasToldOfShow = false;  // a hide is only told to those who have heard of the show

  void Init() override;
  void Remove() override;

 private:
  std::string name_;
  Value param_;
  bool isRendered_ = true;
  Weak<engine::Animator> animator_;
};
