/*
 * Finds the window around a control, shows or hides its object, and listens for a change of
 * language from Init to Remove. Visibility is not stored but read from the scene object, so
 * SetVisible itself must send the notice that bindings to Visible wait for.
 */
#include "ui/framework/binding/base_ctrl.h"

#include <stdexcept>

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/data/config_system.h"
#include "ui/framework/binding/describe.h"
#include "ui/framework/windows/ui_window.h"

static const auto type = engine::Register<BaseCtrl, BindScript>("BaseCtrl")
                             .Property<&BaseCtrl::Visible, &BaseCtrl::SetVisible>()
                             .Static("VisibleProperty", &BaseCtrl::VisibleProperty);

const Ref<DependencyProperty> BaseCtrl::VisibleProperty = Describe<bool>("Visible");

void BaseCtrl::Init() {
  BindScript::Init();
  ON(ConfigSystem::EVENT_LANG_CHANGE, {this, &BaseCtrl::OnChangeLanguage});
}

void BaseCtrl::Remove() {
  BindScript::Remove();
  OFF(ConfigSystem::EVENT_LANG_CHANGE, {this, &BaseCtrl::OnChangeLanguage});
}

UIWindow* BaseCtrl::Window() const {
  // Looked up again while empty, so asking before the control has an owner or a window does not
  // settle the answer.
  if (!window_ && Owner()) window_ = Owner()->GetAbove<UIWindow>();
  return window_.get();
}

void BaseCtrl::TellMissing(std::string_view child, std::type_index type) const {
  const engine::TypeInfo* known = engine::TypeInfo::Find(type);
  // A type that is not registered appears under the name that typeid gives.
  throw std::logic_error(CommonUtil::PathOf(Owner()) + " has no " +
                         std::string(known ? known->Name() : type.name()) + " named " +
                         std::string(child));
}

bool BaseCtrl::Visible() const { return Owner() && Owner()->IsActive(); }

void BaseCtrl::SetVisible(bool visible) {
  // An unchanged state sends no notice.
  if (!Owner() || Visible() == visible) return;
  Owner()->SetActive(visible);
  PC(VisibleProperty->propertyName);
}
