// A script whose properties can be bound: the base of all controls, windows and view models.
#pragma once

#include "framework/core/base_script.h"
#include "ui/framework/binding/bindable.h"

class BindScript : public BaseScript, public IBindable {
 public:
  using BaseScript::Get;

  void Active() override;  // binds what the template asked for
  void Remove() override;
  void OnPropertyChanged(const Args& args) override;

  IDataContext& Context() override { return *this; }
  engine::SceneObject* Node() const override { return Owner(); }

  static const Ref<DependencyProperty> DataContextProperty;

 protected:
  void CopyFrom(const engine::Script& original) override;
};
