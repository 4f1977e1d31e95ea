/*
 * Reads XML into a tree of nodes and builds objects from it by rules that others register. Reader
 * fills a TemplateFile, whose root and named parts are handed out as Template objects that share
 * the file; Make passes such a node to a TemplateMaker. The rules lie in one table for the whole
 * program, filled by the functions of template_rules and used by Build when an element gets its
 * scripts.
 */
#include "engine/scene/template.h"

#include <algorithm>
#include <pugixml.hpp>
#include <set>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/core/type_info.h"
#include "engine/platform/files.h"
#include "engine/scene/resources.h"
#include "engine/scene/template_maker.h"

namespace engine {
namespace {

// Turns the XML library's tree into ours, which knows its lines.
class Reader {
 public:
  Reader(std::string_view xml, TemplateFile& file) : xml_(xml), file_(file) {}

  void Read() {
    pugi::xml_document document;
    const auto result = document.load_buffer(xml_.data(), xml_.size());
    // Set before anything can fail, because Report takes the file's name from the node.
    file_.root.file = &file_;
    if (!result) return Fail(result.description(), text::LineAt(xml_, result.offset));
    const pugi::xml_node root = document.document_element();
    if (!root) return Fail("there is no element", 1);
    Copy(root, file_.root);
    // After the whole tree is copied, since this takes nodes out of it.
    CollectParts(file_.root);
  }

 private:
  void Fail(const std::string& fault, int line) {
    file_.fault = fault;
    file_.root.line = line;
    template_rules::Report(file_.root, fault);
  }

  void Copy(const pugi::xml_node& from, TemplateNode& to) {
    // Elements come in the order of the text, so lines are counted on from the last one.
    const auto offset = static_cast<size_t>(std::max<ptrdiff_t>(from.offset_debug(), 0));
    line_ += static_cast<int>(std::count(xml_.begin() + counted_, xml_.begin() + offset, '\n'));
    counted_ = offset;
    to.element = from.name();
    to.file = &file_;
    to.line = line_;
    for (const pugi::xml_attribute& attribute : from.attributes()) {
      to.attributes.push_back({attribute.name(), attribute.value()});
    }
    for (const pugi::xml_node& child : from.children()) {
      // Text and comments are dropped. The new child is filled completely before the next is
      // added, so its reference stays valid although the vector may grow.
      if (child.type() == pugi::node_element) Copy(child, to.children.emplace_back());
    }
  }

  // <Template> elements may stand anywhere; the tree is built without them.
  void CollectParts(TemplateNode& node) {
    // Inner parts go first: a Template that holds a Row and another Template has lost the inner
    // one when AddPart counts its children, and passes with one.
    for (TemplateNode& child : node.children) CollectParts(child);
    const auto isPart = [](const TemplateNode& child) { return child.element == "Template"; };
    for (TemplateNode& child : node.children) {
      if (isPart(child)) AddPart(child);
    }
    // Faulty parts go too, and those that AddPart has emptied by moving their element out.
    std::erase_if(node.children, isPart);
  }

  void AddPart(TemplateNode& part) {
    const std::string* name = part.Find("name");
    if (!name || part.children.size() != 1) {
      template_rules::Report(part, "a Template needs a name and one element");
      return;
    }
    // On the heap, because templates point to the node and its address must not change.
    auto root = std::make_unique<TemplateNode>(std::move(part.children[0]));
    // The element's own name wins for the objects made, but the part is still found under the
    // Template's name. A later part of the same name replaces the earlier.
    if (!root->Find("name")) root->attributes.push_back({"name", *name});
    file_.parts[*name] = std::move(root);
  }

  std::string_view xml_;
  TemplateFile& file_;
  size_t counted_ = 0;
  int line_ = 1;
};

// The variable exists so that its initializer registers the decoder for XML files when the program
// starts.
const bool added = [] {
  Resources::Register({".xml"}, {.decode = [](const std::string& name, Bytes content) {
                        return Ref<Object>(Template::Read(AsText(content), name));
                      }});
  return true;
}();

Ref<Template> FindFile(std::string_view name) {
  const std::string path = "ui/" + std::string(name);
  return Resources::Exists(path) ? Resources::Load<Template>(path) : nullptr;
}

}  // namespace

// The first attribute of that name counts. The pointer leads into the node and is valid only until
// its attributes change.
const std::string* TemplateNode::Find(std::string_view attribute) const {
  for (const TemplateAttribute& candidate : attributes) {
    if (candidate.name == attribute) return &candidate.value;
  }
  return nullptr;
}

std::string TemplateNode::Where() const {
  return (file ? file->source : "template") + ":" + std::to_string(line);
}

Ref<Template> Template::Read(std::string_view xml, std::string source) {
  const auto file = std::make_shared<TemplateFile>();
  file->source = std::move(source);
  // A fault doesn't stop the template from being made: its root then has a line but no element,
  // and the fault stands in the file.
  Reader(xml, *file).Read();
  return engine::Make<Template>(file, &file->root);
}

Ref<Template> Template::Load(const std::string& path) {
  Ref<Template> loaded;
  if (Files::Exists(path)) {
    Guarded("reading " + path, [&] { loaded = Read(Files::ReadText(path), path); });
  }
  return loaded;
}

SceneObject* Template::Make(SceneObject* parent, bool active) const {
  const Ref<const Template> self(this);  // a hook may release the last owner
  TemplateMaker maker(*root_, parent);
  for (size_t i = 0; i < maker.ChildCount(); ++i) maker.MakeChild(i);
  return maker.Finish(active);
}

std::string Template::Name() const {
  const std::string* name = root_->Find("name");
  // For a file that couldn't be read this is empty.
  return name ? *name : root_->element;
}

const std::string& Template::Source() const { return file_->source; }
Ref<Template> Template::FindPart(std::string_view name) const { return file_->FindPart(name); }

Ref<Template> TemplateFile::FindPart(std::string_view name) const {
  const auto part = parts.find(name);
  // A part of the same file hides a template file of the same name.
  if (part == parts.end()) return FindFile(name);
  // The new template shares ownership of the file, so the part's node lives on even if the
  // template that was asked is released.
  return Make<Template>(std::const_pointer_cast<TemplateFile>(shared_from_this()),
                        part->second.get());
}

// ---- the rules ----

TemplateRules& TemplateRules::All() {
  // Made on first use, so rules can be registered from static initializers in any order.
  static TemplateRules rules;
  return rules;
}

namespace template_rules {

void Element(std::string name, Builder build) {
  TemplateRules::All().elements[std::move(name)] = std::move(build);
}

static void AddScripts(const std::vector<std::string>& names, SceneObject& object,
                       const TemplateNode& node) {
  const auto& elements = TemplateRules::All().elements;
  for (const std::string& name : names) {
    // An element's name goes before a class name and runs that element's builder, so one element
    // can start from another. A list must not lead back to its own element, or this would never
    // end.
    if (const auto element = elements.find(name); element != elements.end()) {
      element->second(object, node);
      continue;
    }
    const TypeInfo* type = TypeInfo::ByName(name);
    if (!type || !object.AddScript(*type)) Report(node, "there is no script class " + name);
  }
}

void Element(std::string name, std::vector<std::string> scripts) {
  // Names are resolved at each build, not here, so an element may list others that are registered
  // later.
  Element(std::move(name), [scripts](SceneObject& object, const TemplateNode& node) {
    AddScripts(scripts, object, node);
  });
}

void Extend(std::string name, std::vector<std::string> scripts) {
  std::vector<std::string>& all = TemplateRules::All().extensions[std::move(name)];
  all.insert(all.end(), scripts.begin(), scripts.end());
}

// Expects a registered element. Extensions follow its own scripts and belong to the node's element
// alone: what extends A doesn't reach an element B that starts from A.
void Build(SceneObject& object, const TemplateNode& node) {
  const TemplateRules& rules = TemplateRules::All();
  const auto element = rules.elements.find(node.element);
  element->second(object, node);
  const auto extension = rules.extensions.find(node.element);
  if (extension != rules.extensions.end()) AddScripts(extension->second, object, node);
}

void Attribute(std::string name, AttributeHandler handler, int order) {
  TemplateRules::All().attributes[std::move(name)] = {std::move(handler), order};
}

void ValueForm(char first, ValueHandler handler) {
  // One handler for each first character; a later one replaces it.
  TemplateRules::All().values[first] = std::move(handler);
}

void Placeholder(std::function<void(SceneObject&, const std::string&)> handler) {
  TemplateRules::All().placeholder = std::move(handler);
}

void Report(const TemplateNode& node, const std::string& fault) {
  static std::set<std::string> reported;  // a row of a long list would say it a thousand times
  const std::string line = node.Where() + ": " + fault;
  // Place and text together make a fault new: the same fault on another line is logged, but a
  // repeat stays silent until the program ends.
  if (reported.insert(line).second) Log::Error(line);
}

}  // namespace template_rules
}  // namespace engine
