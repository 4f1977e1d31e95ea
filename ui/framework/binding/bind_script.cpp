#include "ui/framework/binding/bind_script.h"

#include "engine/core/register.h"
#include "ui/framework/binding/describe.h"

static const auto type = engine::Register<BindScript, BaseScript>("BindScript")
                             .Static("DataContextProperty", &BindScript::DataContextProperty)
                             .Field("dataContextScript", &BindScript::dataContextScript);

const Ref<DependencyProperty> BindScript::DataContextProperty =
    Describe<Ref<Object>>("DataContext");

void BindScript::Active() {
  BaseScript::Active();
  InitBindData();
}

void BindScript::Remove() {
  BaseScript::Remove();
  ClearBind();
}

void BindScript::OnPropertyChanged(const Args& args) { OnContextChanged(args); }
