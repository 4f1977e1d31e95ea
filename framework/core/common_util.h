// Small operations on scene objects, interface rectangles and names.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/type_info.h"
#include "engine/scene/scene_object.h"
#include "framework/core/types.h"

namespace engine {
class Rect;
class ScrollView;
}  // namespace engine

class CommonUtil {
 public:
  using Node = engine::SceneObject;

  // ---- the scene graph; a null node has no children ----

  // A direct child by name; with `deep` the first in the subtree, the node itself included.
  static Node* GetChild(const Node* node, std::string_view name, bool deep = false);

  // The T of that child; with `deep` the first T below whose object bears the name.
  template <class T>
  static T* GetChild(const Node* node, std::string_view name, bool deep = false) {
    if (!node) return nullptr;
    if (!deep) {
      const Node* child = GetChild(node, name);
      return child ? child->Get<T>() : nullptr;
    }
    for (T* script : node->GetAll<T>(true)) {
      if (script->Owner()->Name() == name) return script;
    }
    return nullptr;
  }

  // Visits the subtree, parents first, until the visitor returns false; tells whether it saw all.
  using Visitor = std::function<bool(Node&)>;
  static bool Walk(Node& node, const Visitor& visitor);

  static std::vector<Node*> Children(const Node* node);
  static std::vector<Node*> ChildObjects(const Node* node) { return Children(node); }

  // The T scripts below the direct children, not those of the node itself.
  template <class T>
  static std::vector<T*> ComponentsInChildren(const Node* node, bool includeInactive = false) {
    std::vector<T*> all;
    for (const Node* child : Children(node)) {
      const std::vector<T*> found = child->GetAll<T>(includeInactive);
      all.insert(all.end(), found.begin(), found.end());
    }
    return all;
  }

  static void DestroyChildren(Node* node);               // the last one first
  static bool IsAncestor(const Node* a, const Node* b);  // or the same
  static std::string PathOf(const Node* node);           // names from the root, joined by "/"

  template <class T>
  static T* GetOrAddComponent(Node& node) {
    return node.GetOrAdd<T>();
  }

  // ---- rectangles, right at once, also before the frame's layout ----

  static engine::Area CanvasRect(const engine::Rect* rect);  // in the units of its canvas
  static engine::Vec2 RectSize(const engine::Rect* rect);
  static void FitRectSize(engine::Rect& rect, engine::Vec2 size);
  static void ScrollToStart(engine::ScrollView& view);  // left and bottom

  // ---- names ----

  static bool IsNullOrEmpty(std::string_view text) { return text.empty(); }
  static std::string ShortTypeName(const Object& object);
  // The number behind a prefix ("Cell12"), or the last digit without one. Anything else throws.
  static int ParseSuffixInt(std::string_view text, std::string_view prefix = {});

  // Runs a task with a result on a script, which ends it when it ends itself.
  template <class T>
  static Task<T> StartTask(engine::Script& script, Task<T> task) {
    return script.StartTask(std::move(task));
  }
};
