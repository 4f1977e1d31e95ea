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
// what a higher room registered for it. Attributes fill the registered fields and properties of
// those scripts by name; one that refers to a script or object takes the name of an object in the
// same tree, and one that refers to a template takes that one's name. `script` adds further
// classes. Objects themselves know name, tag, active, position, scale and rotation.
//
// <Template name="X"> is not built but kept for whoever asks for it: rows of a list. <Use
// template="X" .../> puts a copy of such a template, or of the file X.xml, in its place.
//
// Whatever is wrong is logged with file and line; the object is there nonetheless, marked as
// broken.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/object.h"

namespace engine {

class Member;
class SceneObject;
class Script;
class Template;
class TypeInfo;
class Value;

struct TemplateAttribute {
  std::string name;
  std::string value;
};

// An element as it was read.
class TemplateNode {
 public:
  std::string element;
  std::vector<TemplateAttribute> attributes;
  std::vector<TemplateNode> children;
  const Template* file = nullptr;
  int line = 0;

  const std::string* Find(std::string_view attribute) const;  // null when it isn't there
  std::string Where() const;                                  // "assets/ui/UIBell.xml:12"
};

class Template : public Object {
 public:
  // Never null: a file that can't be read gives a template that makes a placeholder.
  static Ref<Template> Read(std::string_view xml, std::string source);
  static Ref<Template> Load(const std::string& path);  // null when there is no such file

  // A copy below the parent. Its scripts are created when it is active and so is the parent; build
  // it inactive to furnish it first.
  SceneObject* Make(SceneObject* parent = nullptr, bool active = true) const;

  const std::string& Name() const { return name_; }      // of the object that it makes
  const std::string& Source() const { return source_; }  // the file
  const TemplateNode& Root() const { return root_; }
  bool IsBroken() const { return broken_; }

  // The <Template> of that name in the same file, or the template file of that name; else null.
  Ref<Template> FindPart(std::string_view name) const;

  // Where FindPart and <Use> look for files: they answer a name with a template or null.
  static void SetFinder(std::function<Ref<Template>(std::string_view name)> finder);

 private:
  friend class TemplateReader;
  std::string name_;
  std::string source_;
  TemplateNode root_;
  std::vector<Ref<Template>> parts_;
  bool broken_ = false;
};

// What higher rooms add to the language of templates. All of it is registered before the first
// template is made.
namespace template_rules {

// An element that stands for these classes, added in this order: Element("Text", {"Rect",
// "Label"}).
void Element(std::string name, std::vector<std::string> classes);

// An attribute with a meaning of its own on every object: anchor, margin, style. It goes before
// members of the same name. Handlers run when the object has all its scripts, by rising order,
// members at 0; the children come after. What a handler throws is logged with file and line.
using AttributeHandler =
    std::function<void(SceneObject& object, const std::string& value, const TemplateNode& node)>;
void Attribute(std::string name, AttributeHandler handler, int order = 0);

// Values that begin with a character and are not meant literally: {Path}, #id. The handler is given
// the script and member that the attribute names (null when no script has it) and answers whether
// it took care of it; else the text is set as it stands.
struct ValueTarget {
  SceneObject& object;
  Script* script;
  const Member* member;
  const std::string& attribute;
  const TemplateNode& node;
};
using ValueHandler = std::function<bool(const ValueTarget& target, const std::string& value)>;
void ValueForm(char first, ValueHandler handler);

// A script without element: it is added to every object whose template names it nowhere else.
// Called for each object before its attributes are set.
void EveryObject(std::function<void(SceneObject& object, const TemplateNode& node)> handler);

// Shows what is wrong in the place of what could not be built.
void Placeholder(std::function<void(SceneObject& object, const std::string& fault)> handler);

}  // namespace template_rules
}  // namespace engine
