// Object trees from XML. A template is read once and makes any number of copies.
//
//   <Panel name="bell" skin="window" size="520 360">
//     <Text name="content" text="{Content}"/>
//     <BellTower guests="list"/>
//     <List name="list" row="BellGuest"/>
//     <Template name="BellGuest"> <Row> ... </Row> </Template>
//   </Panel>
//
// An element makes an object with the scripts that stand behind its name: a registered class, or
// what a higher room registered for it (<Object> has none). `script` adds further classes.
//
// Attributes fill the registered fields and properties of those scripts by name, the script that
// was added last first. One that refers to a script or object takes the name of an object in the
// same tree (a list several, parted by blanks), one that refers to a template that template's name,
// and one that refers to a picture, sound or the like its path. Objects themselves know name, tag,
// active, position, scale and rotation.
//
// <Template name="X"> is not built but kept for whoever asks for it: the rows of a list. <Use
// template="X" .../> puts a copy of such a template, or of the file X.xml, in its place, with the
// attributes given here in place of its own.
//
// Whatever is wrong is logged with file and line; an object is there nonetheless, marked as broken.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/object.h"

namespace engine {

class Member;
class SceneObject;
class Script;
struct TemplateFile;

struct TemplateAttribute {
  std::string name;
  std::string value;
};

// An element as it was read.
struct TemplateNode {
  std::string element;
  std::vector<TemplateAttribute> attributes;
  std::vector<TemplateNode> children;
  const TemplateFile* file = nullptr;
  int line = 0;

  const std::string* Find(std::string_view attribute) const;  // null when it isn't there
  std::string Where() const;                                  // "ui/UIBell.xml:12"

  struct Plan;
  mutable std::shared_ptr<Plan> plan;  // how its attributes are set, from the first copy on
};

class Template : public Object {
 public:
  // Never null: what can't be read gives a template that makes a placeholder.
  static Ref<Template> Read(std::string_view xml, std::string source);
  static Ref<Template> Load(const std::string& path);  // null when there is none

  // A copy below the parent (or the scene's root). The whole tree is there before the first script
  // is created. Made inactive it can be furnished first.
  SceneObject* Make(SceneObject* parent = nullptr, bool active = true) const;

  const TemplateNode& Root() const { return *root_; }
  std::string Name() const;           // of the objects that it makes
  const std::string& Source() const;  // the file
  std::string ToText() const override { return Source(); }

  // The <Template> of that name in the same file, or the template file of that name; else null.
  Ref<Template> FindPart(std::string_view name) const;

  Template(std::shared_ptr<TemplateFile> file, const TemplateNode* root)
      : file_(std::move(file)), root_(root) {}

 private:
  std::shared_ptr<TemplateFile> file_;
  const TemplateNode* root_;
};

// What higher rooms add to the language of templates, before the first template is made.
namespace template_rules {

// An element: the scripts that its object gets, in this order, or whatever the builder puts there.
// A name among the scripts may also be another element's, which this one starts from.
using Builder = std::function<void(SceneObject& object, const TemplateNode& node)>;
void Element(std::string name, std::vector<std::string> scripts);
void Element(std::string name, Builder build);

// Further scripts for an element that a lower room has made.
void Extend(std::string name, std::vector<std::string> scripts);

// An attribute with a meaning of its own on every object: anchor, margin, style. It goes before
// members of the same name. The object has all its scripts by then, but no children yet. Lower
// orders come first; members have 0, and so have handlers unless they say more.
using AttributeHandler =
    std::function<void(SceneObject& object, const std::string& value, const TemplateNode& node)>;
void Attribute(std::string name, AttributeHandler handler, int order = 0);

// Values that begin with a character and are not meant literally: {Path}, #id. The handler is given
// the script and member that the attribute names, null when no script has it, and tells whether it
// took care of the value; else the value is set as it stands.
struct ValueTarget {
  SceneObject& object;
  Script* script;
  const Member* member;
  const std::string& attribute;
  const TemplateNode& node;
};
using ValueHandler = std::function<bool(const ValueTarget& target, const std::string& value)>;
void ValueForm(char first, ValueHandler handler);

// Shows what is wrong in the place of what could not be built.
void Placeholder(std::function<void(SceneObject& object, const std::string& fault)> handler);

// Logs a fault once, with file and line.
void Report(const TemplateNode& node, const std::string& fault);

}  // namespace template_rules
}  // namespace engine
