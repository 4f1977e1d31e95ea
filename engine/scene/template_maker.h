// Makes one copy of a template, at once or child by child.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/core/type_info.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"

namespace engine {

// A file as it was read. All templates of a file share it.
struct TemplateFile : std::enable_shared_from_this<TemplateFile> {
  std::string source;
  TemplateNode root;
  std::map<std::string, std::unique_ptr<TemplateNode>, std::less<>> parts;
  std::string fault;  // why it couldn't be read

  Ref<Template> FindPart(std::string_view name) const;
};

struct TemplateRules {
  struct AttributeRule {
    template_rules::AttributeHandler handle;
    int order = 0;
  };
  std::map<std::string, template_rules::Builder, std::less<>> elements;
  std::map<std::string, std::vector<std::string>, std::less<>> extensions;
  std::map<std::string, AttributeRule, std::less<>> attributes;
  std::map<char, template_rules::ValueHandler> values;
  std::function<void(SceneObject&, const std::string&)> placeholder;

  static TemplateRules& All();
};

namespace template_rules {
// Puts on the object what its element stands for.
void Build(SceneObject& object, const TemplateNode& node);
}  // namespace template_rules

// What has been found out about an element, so that further copies are quick.
struct TemplateNode::Plan {
  struct Step {
    size_t attribute;                          // its index
    const TemplateRules::AttributeRule* rule;  // null for a member
    size_t script = 0;                         // where the member was found last
    std::type_index type = typeid(void);
    const Member* member = nullptr;
  };
  std::vector<Step> steps;

  // What <Use> stands for: the root of the other template with the attributes given here.
  std::unique_ptr<TemplateNode> used;
  Ref<Template> usedTemplate;
};

class TemplateMaker {
 public:
  // The top object, inactive, without its children.
  TemplateMaker(const TemplateNode& node, SceneObject* parent);
  SceneObject& Top() const { return *top_; }

  size_t ChildCount() const { return node_->children.size(); }
  void MakeChild(size_t index);

  // When all is there: references find their objects, and the top object becomes active unless the
  // template says no.
  SceneObject* Finish(bool active);

 private:
  struct Reference {
    Ref<Script> script;
    const Member* member;
    const TemplateAttribute* names;
    const TemplateNode* node;
  };

  SceneObject* MakeObject(const TemplateNode& node, SceneObject* parent, bool active);
  void MakeTree(const TemplateNode& node, SceneObject& parent, int depth);
  void SetAttributes(SceneObject& object, const TemplateNode& node);
  void SetMember(SceneObject& object, TemplateNode::Plan::Step& step, const TemplateNode& node);
  void Assign(Script& script, const Member& member, const TemplateAttribute& attribute,
              const TemplateNode& node);
  Value Find(const std::string& name, const ValueType& type) const;
  void Resolve(const Reference& reference) const;

  const TemplateNode* node_;
  std::vector<Reference> references_;  // before the top object, whose making fills it
  Ref<SceneObject> top_;
};

}  // namespace engine
