/*
 * Builds scene objects from a parsed template node. The constructor makes the top object,
 * MakeChild adds one child tree at a time, and Finish sets the postponed references, which is why
 * it comes last: they are looked up by name among objects that must exist by then. An element is
 * first expanded if it is a Use, then built by a rule or as a script, and then given its
 * attributes. What is learned on the way stays in the node's plan, so that later copies skip the
 * work.
 */
#include "engine/scene/template_maker.h"

#include <algorithm>

#include "engine/core/convert.h"
#include "engine/core/log.h"
#include "engine/core/register_geometry.h"
#include "engine/core/text.h"
#include "engine/core/type_info.h"
#include "engine/scene/resources.h"

namespace engine {
namespace {

using template_rules::Report;

// Limits two recursions: Expanded following one Use to the next, and MakeTree going down through
// children.
constexpr int kDeepest = 100;  // a template that uses itself has no end

// True for a member whose text names an object or script of the copy, so that it has to wait for
// Finish. A list is judged by its element type. Classes derived from Script are recognised by
// their type info; without it the answer is no.
bool IsInTree(const ValueType& type) {
  const ValueType* wanted = type.kind == ValueType::Kind::List ? type.element : &type;
  if (!wanted || wanted->kind != ValueType::Kind::Object) return false;
  if (wanted->object == typeid(SceneObject) || wanted->object == typeid(Script)) return true;
  const TypeInfo* info = wanted->ObjectType();
  const TypeInfo* script = TypeInfo::Of<Script>();
  return info && script && info->Is(*script);
}

// Only the exact texts "false" and "0" switch an object off. A missing or empty attribute leaves
// it on.
bool StartsActive(const TemplateNode& node) {
  const std::string* active = node.Find("active");
  return !active || (*active != "false" && *active != "0");
}

std::vector<std::string> Words(const std::string& text) {
  std::vector<std::string> words = text::Split(text, ' ');
  std::erase(words, std::string());  // lists may have a line of their own for each
  return words;
}

// What an attribute means to a member of that type.
Value Read(const std::string& text, const ValueType& type, const TemplateNode& node) {
  if (type.kind != ValueType::Kind::Object) return text;
  if (type.object != typeid(Template)) return Resources::Load(text);
  const Ref<Template> part = node.file->FindPart(text);
  // The fault is reported, but the empty reference is still returned and goes into the member.
  if (!part) Report(node, "there is no template " + text);
  return part;
}

void ShowFault(SceneObject& object, const TemplateNode& node, const std::string& fault) {
  Report(node, fault);
  const auto& placeholder = TemplateRules::All().placeholder;
  if (placeholder) Guarded(node.Where(), [&] { placeholder(object, node.Where() + ": " + fault); });
}

// The element itself, or what <Use> stands for.
const TemplateNode& Expanded(const TemplateNode& node, int depth = 0) {
  // Past the limit the Use node itself comes back, and MakeObject shows it as a missing template.
  if (node.element != "Use" || depth > kDeepest) return node;
  if (!node.plan) node.plan = std::make_shared<TemplateNode::Plan>();
  TemplateNode::Plan& plan = *node.plan;
  // Merged once per node and then reused. A failed lookup is not remembered, so the next copy
  // tries again.
  if (!plan.used) {
    const std::string* name = node.Find("template");
    const Ref<Template> used = name ? node.file->FindPart(*name) : nullptr;
    if (!used) return node;
    if (used->Root().file != node.file) plan.usedTemplate = used;  // a file must not own itself
    plan.used = std::make_unique<TemplateNode>(Expanded(used->Root(), depth + 1));
    // The copied node would bring along the plan of the original, whose steps are indexes into the
    // original's attributes. Those change below, so the copy starts without a plan and
    // SetAttributes makes one for it.
    plan.used->plan = nullptr;
    for (const TemplateAttribute& attribute : node.attributes) {
      if (attribute.name == "template") continue;
      // What is written on the Use wins. A root with name="a" tag="b", used with tag="c", ends up
      // with name="a" tag="c".
      std::erase_if(plan.used->attributes,
                    [&](const TemplateAttribute& own) { return own.name == attribute.name; });
      plan.used->attributes.push_back(attribute);
    }
  }
  return *plan.used;
}

}  // namespace

// The top starts inactive whatever its attribute says, as Finish decides that. node_ is declared
// before top_ and has to stay so, because making the top reads it.
TemplateMaker::TemplateMaker(const TemplateNode& node, SceneObject* parent)
    : node_(&Expanded(node)), top_(MakeObject(*node_, parent, false)) {}

// The index is not checked and has to be below ChildCount.
void TemplateMaker::MakeChild(size_t index) { MakeTree(node_->children[index], *top_, 1); }

SceneObject* TemplateMaker::Finish(bool active) {
  // Before activation, so that the top object becomes active with its references already set.
  for (const Reference& reference : references_) Resolve(reference);
  if (active) top_->SetActive(StartsActive(*node_));
  return top_;
}

void TemplateMaker::MakeTree(const TemplateNode& node, SceneObject& parent, int depth) {
  // MakeChild starts at 1, so levels 1 to 100 are made and level 101 is reported. Only this branch
  // ends; its siblings are still made.
  if (depth > kDeepest) return Report(node, "the template uses itself without an end");
  const TemplateNode& expanded = Expanded(node);
  SceneObject* object = MakeObject(expanded, &parent, StartsActive(expanded));
  for (const TemplateNode& child : expanded.children) MakeTree(child, *object, depth + 1);
}

// The object is created before the element is checked, so a faulty element still leaves an object
// in its place. The early returns skip its scripts and attributes.
SceneObject* TemplateMaker::MakeObject(const TemplateNode& node, SceneObject* parent, bool active) {
  const std::string* name = node.Find("name");
  SceneObject* object = SceneObject::Create(name ? *name : node.element, parent, active);
  if (!node.file->fault.empty()) {
    ShowFault(*object, node, node.file->fault);
    return object;
  }
  // Expanded replaces each Use it can. One that gets here names no template, names an unknown one
  // or is nested too deep.
  if (node.element == "Use") {
    ShowFault(*object, node, "there is no such template");
    return object;
  }
  const TypeInfo* type = nullptr;
  // A rule goes before a script class of the same name.
  if (TemplateRules::All().elements.contains(node.element)) {
    Guarded(node.Where(), [&] { template_rules::Build(*object, node); });
  } else if (type = TypeInfo::ByName(node.element); !type || !object->AddScript(*type)) {
    ShowFault(*object, node, "unknown element " + node.element);
    return object;
  }
  // An unknown class is shown and skipped; the other classes and the attributes still follow.
  if (const std::string* classes = node.Find("script")) {
    for (const std::string& name : Words(*classes)) {
      type = TypeInfo::ByName(name);
      if (!type || !object->AddScript(*type)) {
        ShowFault(*object, node, "there is no script class " + name);
      }
    }
  }
  // Last, because members are looked for in the scripts added above.
  SetAttributes(*object, node);
  return object;
}

// ---- attributes ----

static std::vector<TemplateNode::Plan::Step> PlanSteps(const TemplateNode& node) {
  // MakeObject reads "name" and "script" itself, and StartsActive reads "active". As members they
  // would be reported as unknown.
  static constexpr std::string_view kHandled[] = {"name", "active", "script"};
  const auto& rules = TemplateRules::All().attributes;
  std::vector<TemplateNode::Plan::Step> steps;
  for (size_t i = 0; i < node.attributes.size(); ++i) {
    const std::string& name = node.attributes[i].name;
    if (std::find(std::begin(kHandled), std::end(kHandled), name) != std::end(kHandled)) continue;
    const auto rule = rules.find(name);
    // A std::map doesn't move its entries, so the pointer stays good when further rules are added.
    steps.push_back({i, rule == rules.end() ? nullptr : &rule->second});
  }
  const auto order = [](const TemplateNode::Plan::Step& step) {
    return step.rule ? step.rule->order : 0;
  };
  // Members count as order 0, and equal orders keep the order of writing: attributes with orders
  // 0, 5, 0, -1 run as fourth, first, third, second.
  std::stable_sort(steps.begin(), steps.end(),
                   [&](const auto& a, const auto& b) { return order(a) < order(b); });
  return steps;
}

void TemplateMaker::SetAttributes(SceneObject& object, const TemplateNode& node) {
  // Planned at the first copy. A rule registered after that is not seen by this node.
  if (!node.plan) {
    node.plan = std::make_shared<TemplateNode::Plan>();
    node.plan->steps = PlanSteps(node);
  }
  for (TemplateNode::Plan::Step& step : node.plan->steps) {
    const TemplateAttribute& attribute = node.attributes[step.attribute];
    // An attribute that throws is reported with its text, and the steps after it still run.
    try {
      // A value starting with a brace passes by the rule, so that SetMember can offer it to the
      // value handlers.
      if (step.rule && !attribute.value.starts_with('{')) {
        step.rule->handle(object, attribute.value, node);
      } else {
        SetMember(object, step, node);
      }
    } catch (const std::exception& fault) {
      Report(node, attribute.name + "=\"" + attribute.value + "\": " + fault.what());
    }
  }
}

// The last script that knows the attribute gets it. What all scripts have, such as "enabled", gives
// way to one that means more by it.
static void FindMember(const std::vector<Ref<Script>>& scripts, const std::string& attribute,
                       TemplateNode::Plan::Step& step) {
  static const TypeInfo* const common = TypeInfo::Of<Script>();
  step.member = nullptr;
  // A member of Script itself is only kept for the time being while the search goes on towards the
  // first script; any other member ends it.
  for (size_t i = scripts.size(); i-- > 0;) {
    const TypeInfo* type = TypeInfo::Of(*scripts[i]);
    const Member* member = type ? type->Find(attribute) : nullptr;
    if (!member || (step.member && member->owner == common)) continue;
    step.member = member;
    step.script = i;
    step.type = typeid(*scripts[i]);
    if (member->owner != common) return;
  }
}

void TemplateMaker::SetMember(SceneObject& object, TemplateNode::Plan::Step& step,
                              const TemplateNode& node) {
  const TemplateAttribute& attribute = node.attributes[step.attribute];
  const std::vector<Ref<Script>>& scripts = object.Scripts();
  // Copies of a node usually get the same scripts in the same places, so the last find is tried
  // first. A new step has the type void, which matches no script and forces the search.
  if (step.script >= scripts.size() || step.type != typeid(*scripts[step.script])) {
    FindMember(scripts, attribute.name, step);
  }
  const Ref<Script> script = step.member ? scripts[step.script] : Ref<Script>();
  const auto& handlers = TemplateRules::All().values;
  const auto handler = handlers.find(attribute.value.empty() ? '\0' : attribute.value[0]);
  // Asked before the check for a script, so a handler can take an attribute that no script has. If
  // it returns false, the value is assigned in the plain way.
  if (handler != handlers.end() &&
      handler->second({object, script, step.member, attribute.name, node}, attribute.value)) {
    return;
  }
  if (!script) return Report(node, node.element + " has no attribute " + attribute.name);
  Assign(*script, *step.member, attribute, node);
}

void TemplateMaker::Assign(Script& script, const Member& member, const TemplateAttribute& attribute,
                           const TemplateNode& node) {
  if (!member.set) return Report(node, attribute.name + " can only be read");
  if (IsInTree(member.type)) {
    // The named object may not exist yet. Attribute and node are kept as plain pointers and must
    // stay in place until Finish.
    references_.push_back({&script, &member, &attribute, &node});
  } else if (member.type.kind != ValueType::Kind::List) {
    member.Set(&script, Read(attribute.value, member.type, node));
  } else {
    const Ref<List> list = Make<List>();
    for (const std::string& word : Words(attribute.value)) {
      list->items.push_back(Read(word, *member.type.element, node));
    }
    member.Set(&script, list);
  }
}

// ---- references ----

Value TemplateMaker::Find(const std::string& name, const ValueType& type) const {
  SceneObject* object = top_->Name() == name ? top_.get() : top_->FindChild(name, true);
  if (!object || type.object == typeid(SceneObject)) return object;
  const TypeInfo* wanted = type.ObjectType();
  // The first script of the wanted class is taken, or simply the first one if that class has no
  // type info.
  for (const Ref<Script>& script : object->Scripts()) {
    const TypeInfo* type = TypeInfo::Of(*script);
    if (!wanted || (type && type->Is(*wanted))) return script;
  }
  return {};
}

void TemplateMaker::Resolve(const Reference& reference) const {
  const auto& [script, member, attribute, node] = reference;
  const auto find = [&](const std::string& name, const ValueType& type) {
    Value found = Find(name, type);
    if (found.IsNone()) {
      Report(*reference.node, reference.names->name + ": nothing here is named " + name);
    }
    return found;
  };
  if (member->type.kind != ValueType::Kind::List) {
    member->Set(script, find(attribute->value, member->type));
    return;
  }
  // A name that isn't found is reported but keeps its place, so "a b c" gives three items even if
  // b is missing.
  const Ref<List> list = Make<List>();
  for (const std::string& name : Words(attribute->value)) {
    list->items.push_back(find(name, *member->type.element));
  }
  member->Set(script, list);
}

// ---- what every object knows ----

static const bool added = [] {
  // Runs while statics are initialised, so nobody has to call it. The handlers outlive this
  // function and therefore hold their own copy of this lambda.
  const auto numbers = [](const std::string& text) { return ValueTraits<Vec3>::To(text); };
  template_rules::Element("Object", std::vector<std::string>());
  template_rules::Element("Scene", std::vector<std::string>());
  template_rules::Attribute("tag", [](SceneObject& object, const std::string& value,
                                      const TemplateNode&) { object.SetTag(value); });
  template_rules::Attribute(
      "position", [=](SceneObject& object, const std::string& value, const TemplateNode&) {
        object.SetLocalPosition(numbers(value));
      });
  template_rules::Attribute(
      "scale", [=](SceneObject& object, const std::string& value, const TemplateNode&) {
        object.SetLocalScale(numbers(value));
      });
  template_rules::Attribute("rotation",
                            [](SceneObject& object, const std::string& value, const TemplateNode&) {
                              object.SetRotation(ToFloat(value));
                            });
  return true;
}();

}  // namespace engine
