// What every control and window has: its window, whether it shows, and the language it speaks.
#pragma once

#include <string_view>
#include <typeindex>

#include "engine/core/text_map.h"
#include "framework/core/common_util.h"
#include "ui/framework/binding/bind_script.h"

class UIWindow;

class BaseCtrl : public BindScript {
 public:
  void Init() override;
  void Remove() override;

  // The window that holds the control, or that it is.
  UIWindow* Window() const;

  // The T on a descendant of that name; found once, then remembered. Get throws where there is
  // none.
  template <class T>
  T* Get(std::string_view child) const {
    T* found = Find<T>(child);
    if (!found) TellMissing(child, typeid(T));
    return found;
  }
  template <class T>
  T* Find(std::string_view child) const {
    if (const Weak<engine::Script>* known = found_.Find(child)) {
      if (T* script = dynamic_cast<T*>(known->get())) return script;
    }
    T* found = CommonUtil::GetChild<T>(Owner(), child, true);
    if (found) found_.Set(child, Weak<engine::Script>(found));
    return found;
  }
  using BindScript::Get;  // its values

  // Whether the control's own object is active.
  bool Visible() const;
  void SetVisible(bool visible);
  static const Ref<DependencyProperty> VisibleProperty;

  // The window that holds the control came on top.
  virtual void OnMoveFront() {}
  // The player chose another language: show the texts anew.
  virtual void OnChangeLanguage(const Args& args) {}

 private:
  [[noreturn]] void TellMissing(std::string_view child, std::type_index type) const;

  mutable Weak<UIWindow> window_;
  mutable engine::TextMap<Weak<engine::Script>> found_;
};
