// A node of the scene: a name, a place in space and in the tree, and the scripts that act on it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/core/object.h"
#include "engine/scene/script.h"

namespace engine {

class Rect;
class TypeInfo;

class SceneObject : public Object {
 public:
  // New objects belong to the parent, or to the scene's root when there is none. Built inactive, an
  // object can be furnished before its scripts are created.
  static SceneObject* Create(std::string name, SceneObject* parent = nullptr, bool active = true);
  ~SceneObject() override;

  const std::string& Name() const { return name_; }
  void SetName(std::string name) { name_ = std::move(name); }
  const std::string& Tag() const { return tag_; }
  void SetTag(std::string tag) { tag_ = std::move(tag); }

  // The object's own flag, and whether all above it are active too.
  bool IsActive() const { return active_; }
  bool IsActiveInScene() const { return activeInScene_; }
  void SetActive(bool active);

  // ---- the tree: the last child is drawn on top ----
  SceneObject* Parent() const { return parent_; }  // null only for the scene's root
  void SetParent(SceneObject* parent, bool keepWorldPlace = false);  // null: the scene's root
  int ChildCount() const;  // destroyed children no longer count
  SceneObject* Child(int index) const;
  std::vector<SceneObject*> Children() const;  // a copy, safe against changes
  template <class Visitor>
  void EachChild(Visitor visit) const {  // without a copy: they must not change meanwhile
    for (const Ref<SceneObject>& child : children_) {
      if (child->IsAlive()) visit(*child);
    }
  }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);
  void MoveToFront();  // becomes the last sibling
  void MoveToBack();
  bool IsBelow(const SceneObject& other) const;  // or is it
  std::string Path() const;                      // names down to here, joined by "/"

  // ---- searches, depth first in sibling order, inactive objects included, by present names ----
  SceneObject* FindChild(std::string_view name, bool deep = false) const;  // not the object itself
  SceneObject* FindPath(std::string_view path) const;                      // "a/b"
  static SceneObject* FindInScene(std::string_view name);                  // active ones only

  // ---- place ----
  Vec3 LocalPosition() const { return position_; }
  void SetLocalPosition(Vec3 position);
  Vec3 WorldPosition() const;
  void SetWorldPosition(Vec3 position);
  Vec3 LocalScale() const { return scale_; }
  void SetLocalScale(Vec3 scale);
  Vec3 WorldScale() const;
  float Rotation() const { return rotation_; }  // degrees around z, counter-clockwise
  void SetRotation(float degrees);
  float WorldRotation() const;
  Vec3 ToWorld(Vec3 local) const;
  Vec3 ToLocal(Vec3 world) const;

  // The rectangle of an interface object; null for others. Kept by Rect itself.
  Rect* GetRect() const { return rect_; }
  void SetRect(Rect* rect) { rect_ = rect; }

  // ---- scripts ----
  template <class T>
  T* Add() {
    const Ref<T> script = Make<T>();
    AddScript(script);
    return script.get();
  }
  Script* AddScript(Ref<Script> script);
  Script* AddScript(const TypeInfo& type);  // null when the class is no script
  template <class T>
  T* Get() const {
    for (const Ref<Script>& script : scripts_) {
      if (T* found = dynamic_cast<T*>(script.get())) return found;
    }
    return nullptr;
  }
  template <class T>
  T* GetOrAdd() {
    T* found = Get<T>();
    return found ? found : Add<T>();
  }
  // On this object and below it, in hierarchy order.
  template <class T>
  std::vector<T*> GetAll(bool withInactive = false) const {
    std::vector<T*> found;
    Visit(withInactive, [&found](Script& script) {
      if (T* match = dynamic_cast<T*>(&script)) found.push_back(match);
      return true;
    });
    return found;
  }
  template <class T>
  T* GetBelow(bool withInactive = false) const {  // the first of GetAll
    T* found = nullptr;
    Visit(withInactive, [&found](Script& script) {
      found = dynamic_cast<T*>(&script);
      return found == nullptr;
    });
    return found;
  }
  template <class T>
  T* GetAbove() const {  // on this object or its nearest ancestor that has one
    for (const SceneObject* at = this; at; at = at->Parent()) {
      if (T* found = at->Get<T>()) return found;
    }
    return nullptr;
  }
  const std::vector<Ref<Script>>& Scripts() const { return scripts_; }
  void CancelCalls();  // the timed calls of all scripts here and below

  // ---- the end ----
  // Handles read as null at once; the memory goes at the end of the frame. Tasks, timed calls and
  // tweens of the subtree end without their callbacks.
  void Destroy();
  void Destroy(float seconds);
  void DestroyChildren();
  void KeepAcrossScenes();  // moves it right below the scene's root

  // A deep copy below a parent; references inside the tree point into the copy. The copy of an
  // inactive object stays inactive.
  SceneObject* Copy(SceneObject* parent = nullptr) const;

  // Walks the living scripts here and below until `visit` returns false.
  void Visit(bool withInactive, const std::function<bool(Script&)>& visit) const;

 private:
  friend class Script;
  friend class SceneManager;
  SceneObject() = default;

  void Link(SceneObject& parent);  // as its last child
  void Unlink();
  void ChildrenChanged();
  void FollowActivity();  // brings the subtree's scripts in line with the active flags
  bool VisitAll(bool withInactive, const std::function<bool(Script&)>& visit) const;
  std::vector<Ref<Script>> AllScripts() const;  // here and below, in hierarchy order

  // Destruction: handles go at once, hooks run at the end of the frame, then all ties are cut.
  void EndHandles();
  void RunLastHooks();
  void CutTies();

  std::string name_;
  std::string tag_;
  SceneObject* parent_ = nullptr;
  std::vector<Ref<SceneObject>> children_;
  std::vector<Ref<Script>> scripts_;
  Rect* rect_ = nullptr;
  Vec3 position_;
  Vec3 scale_{1, 1, 1};
  float rotation_ = 0;
  bool active_ = true;
  bool activeInScene_ = false;
  bool kept_ = false;
};

}  // namespace engine
