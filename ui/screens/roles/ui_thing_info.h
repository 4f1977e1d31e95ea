// What a thing is, told as a story, and the ways to another one.
#pragma once

#include <string_view>

#include "ui/framework/windows/ui_window.h"

class ListCtrl;
class TextCtrl;
class Thing;
class UIThingItem;

class UIThingInfo : public UIWindow {
 public:
  static void ShowThing(Thing& thing);  // a person gets the window of people
  static void ShowThing(std::string_view id);

  // ---- parts, from the template ----
  Weak<UIThingItem> item;
  Weak<TextCtrl> desc;
  Weak<ListCtrl> list;

  void OnShow() override;
  void OnBtnLearn();

 private:
  void ShowLesson();

  static inline Ref<Thing> thing_;
};
