// How templates write bindings down: `text="{Title}"` binds the property Text of the control to
// Title of the view model, `click="{CmdRing}"` runs a command, `{Name both}` carries changes both
// ways, `{Name back}` only those of the control. Any other attribute can follow a value too.
#include <cctype>
#include <stdexcept>

#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "framework/core/reflection.h"
#include "ui/framework/binding/attribute_ctrl.h"
#include "ui/framework/binding/base_ctrl.h"
#include "ui/framework/binding/bindable.h"

namespace {

using engine::template_rules::ValueTarget;

struct BoundProperty {
  IBindable* control = nullptr;
  std::string member;  // that gives the descriptor
  DependencyProperty* dp = nullptr;
};

// The script on the object that has a bindable property of the attribute's name, the last one
// first.
BoundProperty FindProperty(const ValueTarget& target) {
  std::string member = target.attribute + "Property";
  member[0] = static_cast<char>(std::toupper(member[0]));
  const auto& scripts = target.object.Scripts();
  for (auto script = scripts.rbegin(); script != scripts.rend(); ++script) {
    IBindable* control = dynamic_cast<IBindable*>(script->get());
    DependencyProperty* dp =
        control ? ReflectionUtil::GetMemberValue(script->get(), member).As<DependencyProperty>()
                : nullptr;
    if (dp) return {control, member, dp};
  }
  return {};
}

BindInfo::Mode ModeOf(const DependencyProperty& dp, std::string_view word) {
  if (word == "both") return BindInfo::Mode::Both;
  if (word == "back") return BindInfo::Mode::ViewToViewModel;
  if (!word.empty()) throw std::invalid_argument("unknown word " + std::string(word));
  if (const int64_t preferred = dp.GetMeta("mode").AsInt()) {
    return static_cast<BindInfo::Mode>(preferred);
  }
  return dp.propertyType.kind == engine::ValueType::Kind::Void ? BindInfo::Mode::Command
                                                               : BindInfo::Mode::ViewModelToView;
}

bool Bind(const ValueTarget& target, const std::string& value) {
  if (value.size() < 3 || value.back() != '}') return false;
  const std::vector<std::string> words =
      engine::text::Split(std::string_view(value).substr(1, value.size() - 2), ' ');
  const std::string word = words.size() > 1 ? words[1] : "";
  BindEntry entry;
  entry.path = words[0];
  entry.where = target.node.Where() + " <" + target.node.element + " " + target.attribute + ">";

  BoundProperty property = FindProperty(target);
  if (!property.dp && target.attribute == "visible") {
    target.object.Add<BaseCtrl>();
    property = FindProperty(target);
  }
  if (property.dp) {
    entry.dp = property.member;
    entry.mode = ModeOf(*property.dp, word);
    property.control->bindData.push_back(entry);
    return true;
  }
  const bool isShown = target.member && target.member->set && word.empty() &&
                       target.member->kind != engine::Member::Kind::Method;
  if (!isShown) throw std::invalid_argument("cannot be bound");
  target.object.GetOrAdd<AttributeCtrl>()->Bind(target.attribute, target.member->type, entry);
  return true;
}

const bool registered = [] {
  engine::template_rules::ValueForm('{', Bind);
  return true;
}();

}  // namespace
