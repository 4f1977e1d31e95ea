#include "ui/framework/binding/bind_script.h"

#include "engine/core/register.h"

static const auto type =
    engine::Register<BindScript, BaseScript>("BindScript")
        .Property("DataContextProperty",
                  [](BindScript&) { return BindScript::DataContextProperty(); })
        .Field("dataContextScript", &BindScript::dataContextScript);

DependencyProperty* BindScript::DataContextProperty() {
  static const Ref<DependencyProperty> dp =
      DependencyProperty::Register("DataContext", engine::ValueTypeOf<Ref<Object>>());
  return dp.get();
}

void BindScript::Active() {
  BaseScript::Active();
  InitBindData();
}

void BindScript::Remove() {
  BaseScript::Remove();
  ClearBind();
}

void BindScript::OnPropertyChanged(const Args& args) { OnContextChanged(args); }
