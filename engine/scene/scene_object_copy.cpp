// Deep copies of objects.
#include <algorithm>
#include <typeinfo>
#include <unordered_map>

#include "engine/core/log.h"
#include "engine/core/type_info.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// Copies a tree of objects in two passes, so that references inside it can be turned to the
// copies. Copy makes objects and scripts from the top down, noting in copies_ what stands for
// which original and in scripts_ the pairs of scripts. FillScripts then sets the registered
// members pair by pair; it needs the finished tree, since a script may refer to an object further
// down.
class Copier {
 public:
  SceneObject* Copy(const SceneObject& original, SceneObject* parent, bool active) {
    SceneObject* copy = SceneObject::Create(original.Name(), parent, active);
    if (!top_) top_ = copy;
    copies_[&original] = copy;
    copy->SetTag(original.Tag());
    copy->SetLocalPosition(original.LocalPosition());
    copy->SetLocalScale(original.LocalScale());
    copy->SetRotation(original.Rotation());
    const size_t first = scripts_.size();
    for (const Ref<Script>& script : original.Scripts()) CopyScript(*script, *copy, first);
    for (const SceneObject* child : original.Children()) {
      // When an object is copied below itself, the new copy is already among these children.
      // Without the test it would be copied into itself without end.
      if (child != top_) Copy(*child, copy, child->IsActive());  // which may lie in the original
    }
    return copy;
  }

  // When all objects are there, so that references find their copies.
  void FillScripts() {
    for (const auto& [original, copy] : scripts_) {
      for (const Member* member : TypeInfo::Of(*original)->Members()) {
        Guarded("copying " + member->name, [&] { CopyMember(*member, original, copy); });
      }
    }
  }
  const std::vector<std::pair<Script*, Script*>>& Scripts() const { return scripts_; }

 private:
  void CopyScript(Script& original, SceneObject& to, size_t first) {
    // Scripts may bring others along when they are added: those are already there.
    const auto& there = to.Scripts();
    // If adding A brings B along, the original's B is matched with that one instead of being added
    // again. A second B finds the first one taken and is added.
    const auto match = std::find_if(there.begin(), there.end(), [&](const Ref<Script>& script) {
      return typeid(*script) == typeid(original) && !IsTaken(*script, first);
    });
    Script* copy = match != there.end() ? match->get() : Add(original, to);
    // Without a pair no members are set, and references to this script go on pointing to the
    // original.
    if (!copy) return;
    copies_[&original] = copy;
    scripts_.emplace_back(&original, copy);
  }

  static Script* Add(const Script& original, SceneObject& to) {
    const TypeInfo* type = TypeInfo::Find(typeid(original));
    Script* copy = type ? to.AddScript(*type) : nullptr;
    if (!copy) {
      Log::Error(std::string("a script of ") + to.Path() +
                 " was not copied: its class is not registered (" + typeid(original).name() + ")");
    }
    return copy;
  }

  // `first` is where the pairs of the present object begin.
  bool IsTaken(const Script& copy, size_t first) const {
    return std::any_of(scripts_.begin() + static_cast<ptrdiff_t>(first), scripts_.end(),
                       [&](const auto& pair) { return pair.second == &copy; });
  }

  void CopyMember(const Member& member, Script* from, Script* to) const {
    if (member.isStatic || member.kind == Member::Kind::Method) return;
    if (!member.get || !member.set || member.type.kind == ValueType::Kind::Void) return;
    const Value value = Remapped(member.Get(from));
    // A property's setter may do more than store, so it runs only for a difference.
    if (member.kind == Member::Kind::Property && value == member.Get(to)) return;
    member.Set(to, value);
  }

  // Objects outside the tree stay as they are. A list is rebuilt only when an item changes:
  // [inside, outside] becomes a new list [copy, outside], while [outside] is passed on as the same
  // value.
  Value Remapped(const Value& value) const {
    const Object* object = value.As<Object>();
    if (!object) return value;
    if (const List* list = value.As<List>()) {
      std::vector<Value> items;
      for (const Value& item : list->items) items.push_back(Remapped(item));
      return items == list->items ? value : Value(Make<List>(std::move(items)));
    }
    const auto copy = copies_.find(object);
    return copy == copies_.end() ? value : Value(copy->second);
  }

  const SceneObject* top_ = nullptr;
  std::unordered_map<const Object*, Object*> copies_;
  std::vector<std::pair<Script*, Script*>> scripts_;
};

}  // namespace

SceneObject* SceneObject::Copy(SceneObject* parent) const {
  Copier copier;
  // Starts inactive whatever the original's flag is, so that no OnCreated sees half-filled
  // scripts. SetActive below comes last for the same reason.
  SceneObject* copy = copier.Copy(*this, parent, false);
  copier.FillScripts();
  for (const auto& [original, script] : copier.Scripts()) script->CopyFrom(*original);
  copy->SetActive(active_);
  return copy;
}

}  // namespace engine
