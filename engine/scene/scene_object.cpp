/*
 * Implements the nodes of the scene tree: their place, their scripts, their activity and their
 * end. An object owns its children and scripts through references, and parent_ leads upwards until
 * CutTies clears it. When the tree or a flag changes, FollowActivity first updates activeInScene_
 * in the whole subtree and then lets the scripts follow. World places aren't stored but worked out
 * through the parents at each call. Destroy unlinks a subtree and marks it dead at once;
 * SceneManager runs its last hooks and cuts its ties later.
 */
#include "engine/scene/scene_object.h"

#include <algorithm>
#include <cmath>

#include "engine/core/log.h"
#include "engine/core/type_info.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/timed_calls.h"
#include "engine/ui/rect.h"

namespace engine {

SceneObject* SceneObject::Create(std::string name, SceneObject* parent, bool active) {
  const Ref<SceneObject> object = Ref<SceneObject>::Adopt(new SceneObject);
  object->name_ = std::move(name);
  object->active_ = active;
  object->Link(parent ? *parent : SceneManager::Root());
  // Set directly, since a new object has no scripts or children that would have to follow. The
  // parent's list keeps the object alive after this function returns.
  object->activeInScene_ = active && object->parent_->activeInScene_;
  return object;
}

// Children that somebody else still holds must not keep a pointer to this object.
SceneObject::~SceneObject() { CutTies(); }

// ---- activity ----

void SceneObject::SetActive(bool active) {
  // Without a parent this is the root or an object whose ties are cut; neither can be switched.
  if (active == active_ || !parent_) return;
  active_ = active;
  parent_->ChildrenChanged();
  FollowActivity();
}

void SceneObject::FollowActivity() {
  const bool inScene = active_ && parent_ && parent_->activeInScene_;
  // Below an inactive parent just active_ changes; the scripts follow once the parent becomes
  // active.
  if (inScene == activeInScene_) return;

  // Sets all flags before any hook runs, so a hook sees the whole subtree in its new state.
  // Parents come first, because a child reads its parent's flag; a child with active_ off stays
  // off. The lambda gets itself as a parameter to be able to recurse.
  const auto follow = [](SceneObject& object, const auto& self) -> void {
    object.activeInScene_ = object.active_ && object.parent_->activeInScene_;
    for (const Ref<SceneObject>& child : object.children_) self(*child, self);
  };
  follow(*this, follow);

  // Any of these hooks may change the tree and the flags again, so each script is asked anew.
  const std::vector<Ref<Script>> scripts = AllScripts();
  // Two passes: every script has been through Create before the first one follows its state, so
  // the hooks of one can rely on the others.
  for (const Ref<Script>& script : scripts) {
    script->Create();
    if (!script->CanRunTasks()) script->StopTasks();
  }
  for (const Ref<Script>& script : scripts) script->FollowState();
}

// ---- the tree ----

void SceneObject::Link(SceneObject& parent) {
  parent_ = &parent;
  parent.children_.push_back(this);
  parent.ChildrenChanged();
}

void SceneObject::Unlink() {
  // The pointer to the parent stays: last hooks may still look up.
  std::erase_if(parent_->children_,
                [this](const Ref<SceneObject>& child) { return child.get() == this; });
  parent_->ChildrenChanged();
}

void SceneObject::ChildrenChanged() {
  if (rect_) rect_->ChildrenChanged();
  MainLoop::Redraw();
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPlace) {
  SceneObject& next = parent ? *parent : SceneManager::Root();
  // The same parent again changes nothing, not even the place among the siblings.
  if (&next == parent_ || !parent_) return;
  // IsBelow counts the object itself, so this also refuses to put an object below itself, which
  // would close the tree into a ring.
  if (!next.IsAlive() || !IsAlive() || next.IsBelow(*this)) {
    Log::Error("can't move " + Path() + " below " + next.Path());
    return;
  }
  // Unlink drops the parent's reference, which may be the last one.
  const Ref<SceneObject> self(this);
  // Measured before Link, while the chain of parents is still the old one.
  const Vec3 position = WorldPosition();
  const Vec3 scale = WorldScale();
  const float rotation = WorldRotation();
  Unlink();
  Link(next);
  if (keepWorldPlace) {
    const Vec3 above = next.WorldScale();
    // A world scale of 2 below a parent of 0.5 becomes 4 here. Below a parent scaled to 0 no value
    // would fit, so the result is 0 instead of a division by zero.
    const auto over = [](float a, float b) { return b == 0 ? 0 : a / b; };
    scale_ = {over(scale.x, above.x), over(scale.y, above.y), over(scale.z, above.z)};
    // A world rotation of 90 below a parent turned by 30 becomes 60.
    rotation_ = rotation - next.WorldRotation();
  }
  if (rect_) rect_->ParentChanged();
  if (keepWorldPlace) SetWorldPosition(position);
  // Comes last, so that hooks find the object at its final place.
  FollowActivity();
}

int SceneObject::ChildCount() const { return static_cast<int>(children_.size()); }

SceneObject* SceneObject::Child(int index) const {
  return index >= 0 && index < ChildCount() ? children_[static_cast<size_t>(index)].get() : nullptr;
}

std::vector<SceneObject*> SceneObject::Children() const {
  // A copy, so callers may move or destroy children while they walk it. It holds plain pointers
  // and keeps nothing alive.
  return std::vector<SceneObject*>(children_.begin(), children_.end());
}

int SceneObject::SiblingIndex() const {
  if (!parent_) return 0;
  const auto& siblings = parent_->children_;
  return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
  // A destroyed object still has its parent_ but is no longer among the children, so SiblingIndex
  // would point past the end.
  if (!parent_ || !IsAlive()) return;
  auto& siblings = parent_->children_;
  const int last = static_cast<int>(siblings.size()) - 1;
  const int from = SiblingIndex();
  // An index out of range means the nearest end, so -1 moves to the first place.
  const int to = std::clamp(index, 0, last);
  if (from == to) return;
  const auto first = siblings.begin();
  if (from < to) {
    // The siblings between the two places move down by one: A B C D with A from 0 to 2 becomes B C
    // A D.
    std::rotate(first + from, first + from + 1, first + to + 1);
  } else {
    // Here they move up by one: A B C D with D from 3 to 1 becomes A D B C.
    std::rotate(first + to, first + from, first + from + 1);
  }
  parent_->ChildrenChanged();
}

void SceneObject::MoveToFront() { SetSiblingIndex(parent_ ? parent_->ChildCount() - 1 : 0); }
void SceneObject::MoveToBack() { SetSiblingIndex(0); }

bool SceneObject::IsBelow(const SceneObject& other) const {
  // Starts at the object itself, so each object counts as below itself.
  for (const SceneObject* at = this; at; at = at->parent_) {
    if (at == &other) return true;
  }
  return false;
}

std::string SceneObject::Path() const {
  // The root's name is left out: a child of the root has the path "A", its own child "A/B".
  if (!parent_ || !parent_->parent_) return name_;
  return parent_->Path() + "/" + name_;
}

// ---- searches ----

SceneObject* SceneObject::FindChild(std::string_view name, bool deep) const {
  for (const Ref<SceneObject>& child : children_) {
    if (child->name_ == name) return child;
    if (!deep) continue;
    // Goes to the bottom of one child before looking at the next, so a match deep in the first
    // child wins over a direct second child.
    if (SceneObject* found = child->FindChild(name, true)) return found;
  }
  return nullptr;
}

SceneObject* SceneObject::FindPath(std::string_view path) const {
  const size_t end = path.find('/');
  const std::string_view first = path.substr(0, end);
  for (const Ref<SceneObject>& child : children_) {
    if (child->name_ != first) continue;
    if (end == std::string_view::npos) return child;
    // When the rest isn't found here, a later sibling of the same name gets its turn.
    if (SceneObject* found = child->FindPath(path.substr(end + 1))) return found;
  }
  return nullptr;
}

SceneObject* SceneObject::FindInScene(std::string_view name) {
  const auto find = [name](const SceneObject& parent, const auto& self) -> SceneObject* {
    for (const Ref<SceneObject>& child : parent.children_) {
      // Leaves out everything below an inactive object too.
      if (!child->activeInScene_) continue;
      if (child->name_ == name) return child;
      if (SceneObject* found = self(*child, self)) return found;
    }
    return nullptr;
  };
  return find(SceneManager::Root(), find);
}

// ---- place ----

void SceneObject::SetLocalPosition(Vec3 position) {
  if (position == position_) return;
  position_ = position;
  if (rect_) rect_->ObjectMoved();
  MainLoop::Redraw();
}

void SceneObject::SetLocalScale(Vec3 scale) {
  if (scale == scale_) return;
  scale_ = scale;
  MainLoop::Redraw();
}

void SceneObject::SetRotation(float degrees) {
  if (degrees == rotation_) return;
  rotation_ = degrees;
  MainLoop::Redraw();
}

static Vec3 Turned(Vec3 v, float degrees) {
  // Spares the common case the rounding of sine and cosine.
  if (degrees == 0) return v;
  const float angle = degrees * 3.14159265f / 180;
  const float c = std::cos(angle);
  const float s = std::sin(angle);
  // Turns counterclockwise when y points up: (1, 0) by 90 degrees becomes (0, 1). The z part
  // stays.
  return {v.x * c - v.y * s, v.x * s + v.y * c, v.z};
}

static Vec3 Times(Vec3 a, Vec3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }

Vec3 SceneObject::ToWorld(Vec3 local) const {
  // Scale, then turn, then move. With scale 2, rotation 90 and position (10, 0), the point (1, 0)
  // goes through (2, 0) and (0, 2) to (10, 2).
  const Vec3 inParent = position_ + Turned(Times(local, scale_), rotation_);
  return parent_ ? parent_->ToWorld(inParent) : inParent;
}

Vec3 SceneObject::ToLocal(Vec3 world) const {
  // The way back in the opposite order, from the topmost parent down: (10, 2) from the example in
  // ToWorld goes through (0, 2) and (2, 0) to (1, 0).
  const Vec3 inParent = parent_ ? parent_->ToLocal(world) : world;
  const Vec3 turned = Turned(inParent - position_, -rotation_);
  // An axis scaled to 0 can't be recovered and gives 0.
  const auto over = [](float a, float b) { return b == 0 ? 0 : a / b; };
  return {over(turned.x, scale_.x), over(turned.y, scale_.y), over(turned.z, scale_.z)};
}

Vec3 SceneObject::WorldPosition() const { return ToWorld({}); }

void SceneObject::SetWorldPosition(Vec3 position) {
  SetLocalPosition(parent_ ? parent_->ToLocal(position) : position);
}

Vec3 SceneObject::WorldScale() const {
  return parent_ ? Times(scale_, parent_->WorldScale()) : scale_;
}

float SceneObject::WorldRotation() const {
  // A plain sum that isn't brought back below 360: 350 and 20 give 370.
  return parent_ ? rotation_ + parent_->WorldRotation() : rotation_;
}

// ---- scripts ----

Script* SceneObject::AddScript(Ref<Script> script) {
  if (script->owner_) {
    Log::Error("a script can't be added twice: " + script->owner_->Path());
    return script;
  }
  // Set before the first hook, so that OnAttached can already reach the object.
  script->owner_ = this;
  scripts_.push_back(script);
  script->RunHook(&Script::OnAttached, "OnAttached");
  script->Create();
  script->FollowState();
  return script;
}

Script* SceneObject::AddScript(const TypeInfo& type) {
  // Holds the new object until the cast is checked; one that isn't a script is released on return.
  const Ref<Object> made = type.Create();
  Script* script = dynamic_cast<Script*>(made.get());
  return script ? AddScript(Ref<Script>(script)) : nullptr;
}

void SceneObject::Visit(bool withInactive, const std::function<bool(Script&)>& visit) const {
  VisitAll(withInactive, visit);
}

bool SceneObject::VisitAll(bool withInactive, const std::function<bool(Script&)>& visit) const {
  // True although nothing was visited: false means that the visitor wants to stop, and the
  // siblings still have their turn.
  if (!withInactive && !activeInScene_) return true;
  // Visitors may add or remove scripts and children, so the loops go by index, ask the size each
  // time and hold a reference to the current one.
  for (size_t i = 0; i < scripts_.size(); ++i) {
    const Ref<Script> script = scripts_[i];
    if (!visit(*script)) return false;
  }
  for (size_t i = 0; i < children_.size(); ++i) {
    const Ref<SceneObject> child = children_[i];
    if (!child->VisitAll(withInactive, visit)) return false;
  }
  return true;
}

std::vector<Ref<Script>> SceneObject::AllScripts() const {
  std::vector<Ref<Script>> all;
  // Parents come before their children. The references keep the scripts alive while callers run
  // hooks that change the tree.
  VisitAll(true, [&all](Script& script) {
    all.push_back(&script);
    return true;
  });
  return all;
}

void SceneObject::CancelCalls() {
  VisitAll(true, [](Script& script) {
    script.CancelCalls();
    return true;
  });
}

// ---- the end ----

void SceneObject::Destroy() {
  if (!IsAlive() || !parent_) return;
  // Without this, Unlink could free the object before the lines below are done with it.
  const Ref<SceneObject> self(this);
  Unlink();
  EndHandles();
  SceneManager::RemoveLater(*this);
}

void SceneObject::Destroy(float seconds) {
  TimedCalls::Add(
      {.target = this, .name = "Destroy", .run = [this] { Destroy(); }, .after = seconds});
}

void SceneObject::DestroyChildren() {
  // A copy, because each Destroy takes a child out of children_. The last child goes first.
  const std::vector<Ref<SceneObject>> children = children_;
  for (auto child = children.rbegin(); child != children.rend(); ++child) (*child)->Destroy();
}

void SceneObject::KeepAcrossScenes() {
  // SceneManager looks at kept_ just on direct children of the root, so the object has to move
  // there.
  SetParent(nullptr, true);
  kept_ = true;
}

void SceneObject::EndHandles() {
  // All of them first: ending a task runs code that must find the whole subtree gone.
  std::vector<SceneObject*> objects{this};
  // The list grows while it is walked: each object appends its children until the whole subtree is
  // marked.
  for (size_t i = 0; i < objects.size(); ++i) {
    SceneObject* object = objects[i];
    object->MarkDestroyed();
    object->activeInScene_ = false;
    for (const Ref<Script>& script : object->scripts_) script->MarkDestroyed();
    objects.insert(objects.end(), object->children_.begin(), object->children_.end());
  }
  // AllScripts includes inactive objects, which matters because the flags have just been cleared.
  for (const Ref<Script>& script : AllScripts()) script->EndHandles();
}

void SceneObject::RunLastHooks() {
  EndHandles();  // what was added to it since
  const std::vector<Ref<Script>> scripts = AllScripts();
  // Every script follows the cleared flags before the first one runs its last hooks. The list is a
  // copy, so hooks may change the tree.
  for (const Ref<Script>& script : scripts) script->FollowState();
  for (const Ref<Script>& script : scripts) script->RunLastHooks();
}

void SceneObject::CutTies() {
  parent_ = nullptr;
  rect_ = nullptr;
  // The lists are emptied before their entries are released, so code that runs on release finds
  // nothing left here. A second call, such as the one from the destructor, has nothing more to do.
  for (const Ref<Script>& script : std::exchange(scripts_, {})) script->owner_ = nullptr;
  for (const Ref<SceneObject>& child : std::exchange(children_, {})) child->CutTies();
}

}  // namespace engine
