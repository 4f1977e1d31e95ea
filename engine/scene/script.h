// A script on a scene object: what the object does. Controls, windows, systems and map figures are
// scripts.
#pragma once

#include <string>
#include <string_view>

#include "engine/core/object.h"
#include "engine/core/task.h"

namespace engine {

class SceneObject;

class Script : public Object, public TaskOwner {
 public:
  Script();
  ~Script() override;

  // Null before the script is added, and once it is gone: not yet in OnDestroyed.
  SceneObject* Owner() const { return owner_; }

  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool enabled);
  bool IsActiveAndEnabled() const;

  // Takes the script off its object at the end of the frame.
  void RemoveScript();

  // Timed calls of a registered method of this script by name, on game time or real time. Several
  // calls of one name may be pending; cancelling drops them all. They end with the script, not when
  // its object is deactivated.
  void CallLater(std::string_view method, float seconds, bool realTime = false);
  void CallRepeatedly(std::string_view method, float first, float every, bool realTime = false);
  bool IsCallPending(std::string_view method) const;
  void CancelCalls(std::string_view method);
  void CancelCalls();

 protected:
  friend class SceneObject;
  friend class SceneManager;

  // As soon as the script is on its object, active or not: rectangles and layout need it.
  virtual void OnAttached() {}

  // The hooks, in the order of a script's life. The whole subtree exists before the first
  // OnCreated.
  virtual void OnCreated() {}
  virtual void OnEnabled() {}
  virtual void OnStarted() {}  // before the first OnFrame; the maker can set fields until then

  // Every frame. These bodies tell that a class doesn't need the call, so overrides leave them out.
  virtual void OnFrame() { frames_ = false; }
  virtual void OnFixedStep() { fixedSteps_ = false; }
  virtual void OnAfterFrame() { afterFrames_ = false; }  // after tweens: followers of other objects

  virtual void OnDisabled() {}
  // Exactly once for each created script, at the end of the frame. Handles read as null by then,
  // but the subtree can still be walked.
  virtual void OnDestroyed() {}
  virtual void OnPaused(bool paused) {}
  virtual void OnFocused(bool focused) {}
  virtual void OnQuitting() {}

  // A copied object gets copies of its scripts with their registered fields and writable
  // properties. Here a class adds what isn't registered.
  virtual void CopyFrom(const Script& original) {}

  bool CanRunTasks() const override;

 private:
  void Create();       // OnCreated, once
  void FollowState();  // OnEnabled or OnDisabled when it is due
  void EndHandles();
  void RunLastHooks();
  void RunHook(void (Script::*hook)(), std::string_view name);  // logs what it throws

  SceneObject* owner_ = nullptr;
  bool enabled_ = true;
  bool created_ = false;
  bool started_ = false;
  bool listed_ = false;      // among the scripts that want frames
  bool wasEnabled_ = false;  // OnEnabled ran, OnDisabled is still due
  bool frames_ = true, fixedSteps_ = true, afterFrames_ = true;
};

}  // namespace engine
