/*
 * Ties bindings to the life of a script: they are made when it is activated, dropped when it is
 * removed, and looked up anew when its data context changes.
 */
#include "ui/framework/binding/bind_script.h"

#include "engine/core/register.h"
#include "ui/framework/binding/describe.h"

static const auto type = engine::Register<BindScript, BaseScript>("BindScript")
                             .Static("DataContextProperty", &BindScript::DataContextProperty)
                             .Fields<&BindScript::dataContextScript>();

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

// A copied window shows its view model as the first one does.
void BindScript::CopyFrom(const engine::Script& original) {
  BaseScript::CopyFrom(original);
  for (const BindEntry& entry : static_cast<const BindScript&>(original).bindData) {
    // An entry with both ends open is resolved by InitBindData against the copy and the copy's own
    // data context.
    if (!entry.dest && !entry.src) bindData.push_back(entry);  // else it is about other objects
  }
}

// Comes with each changed path; OnContextChanged ignores all but "__DC".
void BindScript::OnPropertyChanged(const Args& args) { OnContextChanged(args); }
