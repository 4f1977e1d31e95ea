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

  // Null once the script is removed or its object destroyed.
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

  // The hooks, in the order of a script's life. The whole subtree exists before the first Created.
  virtual void Created() {}
  virtual void Enabled() {}
  virtual void Started() {}  // before the first Frame; the maker can set fields until then
  virtual void Frame() {}
  virtual void FixedStep() {}
  virtual void AfterFrame() {}  // after tweens: followers of other objects
  virtual void Disabled() {}
  virtual void Destroyed() {
  }  // exactly once for each created script; the subtree can still be walked
  virtual void Paused(bool paused) {}
  virtual void Focused(bool focused) {}
  virtual void Quitting() {}

  bool CanRunTasks() const override;

 private:
  SceneObject* owner_ = nullptr;
  bool enabled_ = true;
  bool created_ = false;
  bool started_ = false;
  bool wasEnabled_ = false;  // Enabled ran, Disabled is still due
};

}  // namespace engine
