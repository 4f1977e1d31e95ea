/*
 * Carries a script through its life and ties it to events and bound values. The engine's created
 * and started calls are passed to the topmost script still waiting for that step, which runs first
 * and then takes along the other scripts that its object returns. A flag per step keeps a script
 * from running it twice. Handlers added through Handle are recorded with their source, so that
 * removal can undo them. DATA and MSG are dependency properties whose setters also notify
 * listeners, and the short names at the end forward to AppUtil.
 */
#include "framework/core/base_script.h"

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/app_util.h"
#include "framework/core/dependency_property.h"

using engine::SceneObject;

namespace {

Ref<DependencyProperty> dataProperty =
    DependencyProperty::Register("DATA", engine::ValueTypeOf<Value>());
Ref<DependencyProperty> msgProperty =
    DependencyProperty::Register("MSG", engine::ValueTypeOf<Args>());

const auto type = engine::Register<BaseScript, engine::Script>("BaseScript")
                      .Property<&BaseScript::DATA, &BaseScript::SetDATA>()
                      .Property<&BaseScript::MSG, &BaseScript::SetMSG>()
                      .Static("DataProperty", &dataProperty)
                      .Static("MsgProperty", &msgProperty);

}  // namespace

// ---- the engine's calls ----

void BaseScript::OnCreated() {
  if (!inited_) TopWaiting(&BaseScript::inited_).DoInit(true);
}

void BaseScript::OnStarted() {
  if (!active_) TopWaiting(&BaseScript::active_).DoActive(true);
}

void BaseScript::OnDestroyed() {
  // Removal comes before the values are released, so Remove still runs while they are there.
  DoRemove(true);
  ReleaseValues();
}

// Climbs from the script's own object and remembers the highest script that still lacks the step.
// An object without a BaseScript, or one whose script is done, ends the climb. The member pointer
// lets one walk serve both flags.
BaseScript& BaseScript::TopWaiting(bool BaseScript::*done) {
  BaseScript* top = this;
  for (const SceneObject* node = Owner(); node; node = node->Parent()) {
    BaseScript* first = node->Get<BaseScript>();
    if (!first || first->*done) break;
    top = first;
  }
  return *top;
}

// ---- the steps of life ----

void BaseScript::DoInit(bool includeChildren) {
  if (inited_) return;
  // Set before Init, so a call that comes back here while Init runs returns at once.
  inited_ = true;
  Init();
  if (!includeChildren || !Owner()) return;
  for (BaseScript* script : Owner()->GetAll<BaseScript>()) {
    // Passes false because this walk already covers the list; the others needn't walk again.
    if (script != this) script->DoInit(false);
  }
}

void BaseScript::DoActive(bool includeChildren) {
  if (active_) return;
  active_ = true;
  Active();
  if (!includeChildren || !Owner()) return;
  for (BaseScript* script : Owner()->GetAll<BaseScript>()) {
    if (script != this) script->DoActive(false);
  }
}

void BaseScript::DoRemove(bool includeChildren) {
  // Remove runs only after an Init, and clearing the flag makes a second call do nothing.
  if (!inited_) return;
  inited_ = false;
  Remove();
  // If just this script goes while its object lives on, the other scripts keep running.
  const bool withObject = Owner() && !Owner()->IsAlive();
  if (!includeChildren || !withObject) return;
  for (BaseScript* script : Owner()->GetAll<BaseScript>(true)) {
    if (script != this) script->DoRemove(false);
  }
}

void BaseScript::Init() { ON_PC({this, &BaseScript::OnPropertyChanged}); }

void BaseScript::Remove() {
  // Undoes the subscription made in Init, so the two must name the same method.
  OFF_PC({this, &BaseScript::OnPropertyChanged});
  RemoveHandlers();
}

// ---- events and values ----

void BaseScript::Handle(std::string_view name, const EventCallback& cb, IEventSource* source) {
  IEventSource& on = source ? *source : EventBus::Global();
  // Keeps the name, callback and source actually used, because OffEvent needs the same three
  // later. No source means the global bus.
  eventHandlers_.push_back({std::string(name), cb, &on});
  on.OnEvent(name, cb);
}

void BaseScript::RemoveHandlers() {
  // Empties the list before the loop, so handlers added meanwhile don't disturb it and a second
  // call finds nothing. A source that yields null is skipped.
  for (const EventHandler& handler : std::exchange(eventHandlers_, {})) {
    if (IEventSource* source = handler.source.get()) source->OffEvent(handler.name, handler.cb);
  }
}

void BaseScript::SetDATA(const Value& value) {
  // Setting the same value again notifies nobody.
  if (value.IsSame(DATA())) return;
  DataContextBase::SetDATA(value);
  // Comes after the base class has stored the value, so listeners that read DATA() get the new
  // one.
  PC(PATH_DATA);
}

Args BaseScript::MSG() const {
  const Value message = Get("MSG");
  const engine::List* list = message.As<engine::List>();
  // Returns a copy, empty when no list is stored; changing it doesn't change the property.
  return list ? list->items : Args();
}

void BaseScript::SetMSG(const Args& message) {
  Set("MSG", Make<engine::List>(message));
  if (!message.empty()) {
    // The first item names the event and the rest are its arguments: {"hit", 5} emits "hit" with
    // {5}. The message is stored beforehand, so a listener can already read it through MSG().
    EmitEvent(engine::ToText(message.front()), Args(message.begin() + 1, message.end()));
  }
}

DependencyProperty* BaseScript::DataProperty() { return dataProperty; }

DependencyProperty* BaseScript::MsgProperty() { return msgProperty; }

// ---- short names ----

void BaseScript::ON(std::string_view name, const EventCallback& cb) { AppUtil::OnEvent(name, cb); }

void BaseScript::OFF(std::string_view name, const EventCallback& cb) {
  AppUtil::OffEvent(name, cb);
}

void BaseScript::EMIT(std::string_view name, const Args& args) { AppUtil::EmitEvent(name, args); }

bool BaseScript::IS_ON(std::string_view name) { return AppUtil::IsOnEvent(name); }

std::string BaseScript::S(std::string_view id) { return AppUtil::Text(id); }

std::string BaseScript::S(int id) { return AppUtil::Text(id); }

std::string BaseScript::F(std::string_view format, const Args& args) {
  return AppUtil::Format(format, args);
}

std::string BaseScript::F(int formatId, const Args& args) {
  return AppUtil::Format(formatId, args);
}

// ---- systems ----

Task<> SystemBase::Prepare() {
  // The default step has nothing to wait for: it sets the flag during the call itself and returns
  // a default-constructed task.
  prepared_ = true;
  return {};
}
