/*
 * Ties members of neighbouring scripts to a data context: Bind makes a descriptor and stores it
 * with its entry, Active turns the stored pairs into live bindings, and Set, which those bindings
 * push through, hands the value to a neighbour.
 */
#include "ui/framework/binding/attribute_ctrl.h"

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/reflection.h"

static const auto type = engine::Register<AttributeCtrl, BindScript>("AttributeCtrl");

void AttributeCtrl::Bind(const std::string& attribute, const engine::ValueType& type,
                         BindEntry entry) {
  attributes_.push_back({DependencyProperty::Register(attribute, type), std::move(entry)});
}

void AttributeCtrl::Active() {
  BindScript::Active();
  // Goes over a copy, as binding may push a first value at once and so run other scripts' setters.
  for (const Attribute& attribute : std::vector(attributes_)) {
    IBindable::Bind(*attribute.dp, attribute.entry);
  }
}

void AttributeCtrl::Set(std::string_view name, const Value& value, bool checkMember) {
  const auto& scripts = Owner()->Scripts();
  // Backwards, so that of two neighbours with the same settable member the later one gets the
  // value. Only when none has it does this script take it itself.
  for (auto script = scripts.rbegin(); script != scripts.rend(); ++script) {
    const engine::Member* member =
        script->get() == this ? nullptr : TypeMemberCache::GetMember(**script, name);
    if (member && member->set) return member->Set(script->get(), value);
  }
  BindScript::Set(name, value, checkMember);
}

void AttributeCtrl::CopyFrom(const engine::Script& original) {
  BindScript::CopyFrom(original);
  attributes_ = static_cast<const AttributeCtrl&>(original).attributes_;
}
