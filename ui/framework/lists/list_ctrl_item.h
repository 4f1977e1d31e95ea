// The script of a list's item: shows one entry and hears of the buttons inside.
//
//   class UIBellGuest : public ListCtrlItem {
//     void OnInit() override { Get<TextCtrl>("name")->SetTextRaw(Entry<Role>()->Name()); }
//     void OnSelect(const std::string& button) override { … }
//   };
#pragma once

#include <string>

#include "engine/ui/template_event.h"
#include "ui/framework/binding/base_ctrl.h"

class ListCtrl;

class ListCtrlItem : public BaseCtrl {
 public:
  Weak<ListCtrl> list;
  Value data;  // the entry
  template <class T>
  T* Entry() const {
    return data.As<T>();
  }
  engine::TemplateEvent onSelect;  // with the name of the button, for listeners of the template

  // Items are used again: OnInit has to show everything anew.
  virtual void OnInit() {}
  virtual void OnUpdate() {}  // the entry has changed
  virtual void OnReset() {}   // it is taken away
  virtual void OnSelect(const std::string& button);

  int Index() const;                          // of the entry; -1 outside of a list
  int ItemType() const { return itemType_; }  // -1: not made from one of the list's templates
  void SetItemType(int type) { itemType_ = type; }

  void EmitSelect(engine::SceneObject& button);
  static ListCtrlItem* FindItem(const engine::SceneObject* inside);

  void Active() override;

 private:
  int itemType_ = -1;
};
