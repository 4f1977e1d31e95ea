/*
 * Ties a view model to its neighbours on the same object: Init makes it the data context of the
 * first other live BindScript there, then routes the window's show and hide events to the virtual
 * OnViewShow and OnViewHide.
 */
#include "ui/framework/binding/view_model_base.h"

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/hears.h"
#include "ui/framework/windows/ui_window.h"

static const auto type = engine::Register<ViewModelBase, BindScript>("ViewModelBase");

void ViewModelBase::Init() {
  BindScript::Init();
  // The view model itself is bindable too, and may stand before the window.
  for (const Ref<engine::Script>& script : Owner()->Scripts()) {
    BindScript* other = script->IsAlive() ? dynamic_cast<BindScript*>(script.get()) : nullptr;
    if (!other || other == this) continue;
    other->SetDataContext(this);
    break;
  }
  // Without a window on the object nothing is subscribed, and Init calls neither hook.
  if (UIWindow* window = View()) {
    Handle(UIWindow::EVENT_SHOW, Hears(this, &ViewModelBase::OnViewShow), window);
    Handle(UIWindow::EVENT_HIDE, Hears(this, &ViewModelBase::OnViewHide), window);
  }
}

UIWindow* ViewModelBase::View() const { return Owner() ? Owner()->Get<UIWindow>() : nullptr; }

BaseCtrl* ViewModelBase::Ctrl() const { return Owner() ? Owner()->Get<BaseCtrl>() : nullptr; }
