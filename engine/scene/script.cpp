/*
 * Leads a script through its life and passes its timed calls on to TimedCalls. Two flags hold the
 * state: created_ tells that OnCreated was due and OnDestroyed still is, wasEnabled_ does the same
 * for OnEnabled and OnDisabled. FollowState compares the wanted state with the last one and runs a
 * hook only on a change, so it can be called at any time.
 */
#include "engine/scene/script.h"

#include "engine/core/log.h"
#include "engine/core/register.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/timed_calls.h"

namespace engine {

Script::Script() = default;
Script::~Script() { StopTasks(); }

void Script::SetEnabled(bool enabled) {
  enabled_ = enabled;
  FollowState();
}

bool Script::IsActiveAndEnabled() const { return enabled_ && CanRunTasks(); }

// The script's own enabled flag doesn't count here, so a disabled script is still created and may
// run tasks.
bool Script::CanRunTasks() const { return IsAlive() && owner_ && owner_->IsActiveInScene(); }

void Script::RemoveScript() {
  if (!IsAlive() || !owner_) return;
  // The object's list may hold the last reference; this one keeps the script alive until the
  // function is done.
  const Ref<Script> self(this);
  std::erase(owner_->scripts_, self);
  EndHandles();
  SceneManager::RemoveLater(*this);
}

// ---- the steps of its life ----

void Script::Create() {
  if (created_ || !CanRunTasks()) return;
  // Set before the hook, so that a nested call can't run OnCreated twice.
  created_ = true;
  RunHook(&Script::OnCreated, "OnCreated");
}

void Script::FollowState() {
  const bool enabled = created_ && IsActiveAndEnabled();
  if (enabled == wasEnabled_) return;
  // Also set before the hook: if OnEnabled calls SetEnabled(false), the nested call sees the
  // change and runs OnDisabled at once.
  wasEnabled_ = enabled;
  MainLoop::Redraw();  // it may be something that is seen
  if (enabled) {
    SceneManager::AddToFrames(*this);
    RunHook(&Script::OnEnabled, "OnEnabled");
  } else {
    RunHook(&Script::OnDisabled, "OnDisabled");
  }
}

void Script::EndHandles() {
  MarkDestroyed();
  StopTasks();
}

void Script::RunLastHooks() {
  // EndHandles has to come first: a destroyed script no longer counts as active, so this runs
  // OnDisabled if it is still due. A script that was never created gets neither hook.
  FollowState();
  if (!created_) return;
  created_ = false;
  RunHook(&Script::OnDestroyed, "OnDestroyed");
}

void Script::RunHook(void (Script::*hook)(), std::string_view name) {
  try {
    (this->*hook)();
  } catch (...) {
    const std::string place = owner_ ? " of " + owner_->Path() : std::string();
    Log::CurrentException(std::string(TypeInfo::NameOf(*this)).append(".").append(name) + place);
  }
}

// ---- timed calls ----

static void AddCall(Script& script, std::string_view method, float after, float every,
                    bool realTime) {
  const TypeInfo* type = TypeInfo::Of(script);
  const Member* member = type ? type->Find(method) : nullptr;
  if (!member) {
    Log::Error(std::string(TypeInfo::NameOf(script)) + " has no method " + std::string(method) +
               " to call later");
    return;
  }
  // The method is looked up once, when the call is ordered; the call itself sets the member with
  // an empty value.
  TimedCalls::Add({.target = &script,
                   .name = std::string(method),
                   .run = [&script, member] { member->Set(&script, Value()); },
                   .after = after,
                   .every = every,
                   .realTime = realTime});
}

void Script::CallLater(std::string_view method, float seconds, bool realTime) {
  AddCall(*this, method, seconds, -1, realTime);
}

void Script::CallRepeatedly(std::string_view method, float first, float every, bool realTime) {
  // A negative interval means a single call, as in CallLater, so -2 becomes 0 and the call still
  // repeats.
  AddCall(*this, method, first, every < 0 ? 0 : every, realTime);
}

bool Script::IsCallPending(std::string_view method) const {
  return TimedCalls::IsPending(*this, method);
}
void Script::CancelCalls(std::string_view method) { TimedCalls::Cancel(*this, method); }
void Script::CancelCalls() { TimedCalls::Cancel(*this); }

static const auto type = Register<Script>("Script")
                             .Property("enabled", &Script::IsEnabled, &Script::SetEnabled)
                             .Methods<&Script::RemoveScript>();

}  // namespace engine
