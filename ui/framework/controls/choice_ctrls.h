// Text entry and choices out of a list, bindable both ways.
#pragma once

#include <string>
#include <vector>

#include "ui/framework/binding/base_ctrl.h"
#include "ui/framework/binding/observable_list.h"

namespace engine {
class Dropdown;
class InputField;
}  // namespace engine

class InputFieldCtrl : public BaseCtrl {
 public:
  static constexpr std::string_view EVENT_ACTIVATE = "Activate";  // sent to the control
  static constexpr std::string_view EVENT_DEACTIVATE = "Deactivate";

  std::string Text() const;
  void SetText(const std::string& text);
  bool Interactable() const;
  void SetInteractable(bool on);
  bool ReadOnly() const;
  void SetReadOnly(bool on);
  Value Click() const { return {}; }  // told when an edit ends
  static const Ref<DependencyProperty> TextProperty;
  static const Ref<DependencyProperty> InteractableProperty;
  static const Ref<DependencyProperty> ReadOnlyProperty;
  static const Ref<DependencyProperty> ClickProperty;

  void Init() override;

 private:
  void OnEndEdit();
  void OnActivate();
  void OnDeactivate();
  engine::InputField* Field() const;
};

// Its options follow an observable list of texts or sprites.
class DropdownCtrl : public BaseCtrl {
 public:
  int Index() const;
  void SetIndex(int index);
  int ItemCount() const;
  IObservableList* ItemsSource() const;
  void SetItemsSource(IObservableList* list);
  static const Ref<DependencyProperty> ValueProperty;
  static const Ref<DependencyProperty> ItemsSourceProperty;

  void Init() override;
  void Remove() override;
  void OnPropertyChanged(const Args& args) override;

 private:
  void Follow(IObservableList* source);
  void OnAdd(const Args& args);
  void OnInsert(const Args& args);
  void OnRemove(const Args& args);
  void OnClear(const Args& args);
  void Insert(int index, const Value& item);

  Weak<engine::Dropdown> dropdown_;
  std::vector<Value> tempObjects_;  // the source's items, in the order of the options
  Ref<IObservableList> oldData_;
};
