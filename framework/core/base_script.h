// The base of every script above the engine: a life in clear steps, events and values of its own,
// and short names for what scripts do all the time.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/script.h"
#include "framework/core/common_util.h"
#include "framework/core/data_context.h"
#include "framework/core/text_serializable.h"

class DependencyProperty;
class UIWindow;
class ViewModelBase;

class BaseScript : public engine::Script, public DataContextBase, public ITextSerializable {
 public:
  static constexpr std::string_view PATH_DATA = "__DATA";

  // ---- the steps of a script's life; an override calls the base first ----

  // Once, before anything below it: build the state, register event handlers.
  virtual void Init();
  // Once after that, before the first frame.
  virtual void Active() {}
  // Once for each Init: undo it. What `Handle` registered is taken off here.
  virtual void Remove();
  // Each time that the script is enabled and disabled.
  virtual void Enter() {}
  virtual void Exit() {}
  // UpdateLogic runs every frame and FixedUpdateLogic every fixed step. They stand at the end of
  // the class, since they have no body that an override could call.

  // Bring this script, and with `includeChildren` all below it, through a step that is still due.
  virtual void DoInit(bool includeChildren);
  virtual void DoActive(bool includeChildren);
  virtual void DoRemove(bool includeChildren);
  bool IsInited() const { return inited_; }

  // ---- events and values ----

  // Registers a callback on another source, or on the global bus, until this script is removed.
  void Handle(std::string_view name, const EventCallback& cb, IEventSource* source = nullptr);
  void RemoveHandlers();

  // Another bound object is told of as "__DATA".
  void SetDATA(const Value& value) override;

  // Hears of the script's own changes; the first argument is the path.
  void OnPropertyChanged(const Args& args) override {}

  // A message: the name of one of the script's own events, then its arguments. Setting emits it.
  virtual Args MSG() const;
  virtual void SetMSG(const Args& message);

  // The registered members as JSON text, and back. An empty text changes nothing.
  std::string Serialize() override;
  void Deserialize(const std::string& text) override;
  virtual void OnSerialize() {}
  virtual void OnDeserialize() {}

  // ---- short names ----

  static void ON(std::string_view name, const EventCallback& cb);  // the global bus
  static void OFF(std::string_view name, const EventCallback& cb);
  static void EMIT(std::string_view name, const Args& args = {});
  static bool IS_ON(std::string_view name);

  static std::string S(std::string_view id);  // a text in the player's language
  static std::string S(int id);
  static std::string F(std::string_view format, const Args& args);  // with {0}, {1} filled in
  static std::string F(int formatId, const Args& args);

  static UIWindow* V(std::string_view windowName);  // the window of that name, its view model
  static ViewModelBase* VM(std::string_view windowName);

  template <class... T>
  static Args M(const T&... values) {
    return Args{Value(values)...};
  }

  // The T of a child by name, anywhere below with `deep`.
  template <class T>
  T* GetChild(std::string_view name, bool deep = false) const {
    return CommonUtil::GetChild<T>(Owner(), name, deep);
  }

  // Descriptors of the bindable "DATA" and "MSG".
  static DependencyProperty* DataProperty();
  static DependencyProperty* MsgProperty();

 protected:
  void OnCreated() final;
  void OnStarted() final;
  void OnEnabled() final { Enter(); }
  void OnDisabled() final { Exit(); }
  void OnFrame() final { UpdateLogic(); }
  void OnFixedStep() final { FixedUpdateLogic(); }
  void OnAfterFrame() final { AfterUpdateLogic(); }
  void OnDestroyed() final;

 private:
  // These bodies tell the engine that the class doesn't need the call.
  virtual void UpdateLogic() { Script::OnFrame(); }
  virtual void FixedUpdateLogic() { Script::OnFixedStep(); }
  virtual void AfterUpdateLogic() { Script::OnAfterFrame(); }

  struct EventHandler {
    std::string name;
    EventCallback cb;
    WeakFace<IEventSource> source;
  };

  // The topmost script of the unbroken chain of scripted ancestors that still wait for the step.
  BaseScript& TopWaiting(bool BaseScript::*done);

  bool inited_ = false;
  bool active_ = false;  // never cleared again
  std::vector<EventHandler> eventHandlers_;
};

// A script of which the program has one. The first living instance is kept.
template <class T>
class SingletonScript : public BaseScript {
 public:
  static T* Instance() { return instance_; }
  static void SetInstance(T* instance) {
    if (!instance_) instance_ = instance;
  }

  void Init() override {
    BaseScript::Init();
    SetInstance(static_cast<T*>(this));
  }

 private:
  static inline Weak<T> instance_;
};

// One of the framework's systems, which the application prepares one after another at the start.
class SystemBase : public BaseScript {
 public:
  const std::string& Name() const { return name_; }
  void SetName(std::string name) { name_ = std::move(name); }

  // Loads what the system needs, over as many frames as it takes, and calls SetPrepared at the end.
  // An empty task: there was nothing to wait for.
  virtual Task<> Prepare();
  virtual void Unprepare() { prepared_ = false; }
  bool Prepared() const { return prepared_; }

 protected:
  void SetPrepared() { prepared_ = true; }

 private:
  std::string name_;
  bool prepared_ = false;
};
