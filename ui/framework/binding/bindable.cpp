/*
 * Keeps a property of a control and a value of a data context in step. InitBindData turns the
 * template's entries into SetBind calls; each makes a BindInfo, stored under the property's name,
 * that listens for changes by its mode and copies the value across. When a context changes, "__DC"
 * travels to the scripts beside and below, and bindings without an explicit source are removed and
 * made again with the context found then.
 */
#include "ui/framework/binding/bindable.h"

#include <algorithm>
#include <utility>

#include "engine/core/convert.h"
#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "framework/core/base_script.h"
#include "framework/core/common_util.h"
#include "framework/core/reflection.h"

namespace {

bool IsFor(const Args& args, std::string_view name) {
  return !args.empty() && engine::ToText(args[0]) == name;
}

// Of the bindable scripts on an object: a view model may stand before the window that it serves.
IDataContext* ContextOn(const engine::SceneObject& node) {
  for (const Ref<engine::Script>& script : node.Scripts()) {
    const IBindable* found = script->IsAlive() ? dynamic_cast<IBindable*>(script.get()) : nullptr;
    // Asks for the script's own context, not GetDataContext, which would climb the tree and come
    // back here.
    if (IDataContext* context = found ? found->DataContext() : nullptr) return context;
  }
  return nullptr;
}

// Where a path leads nowhere: the template is wrong, or its view model.
void WarnOfMissingPath(const BindEntry& entry, const IDataContext& source) {
  const Object* object = dynamic_cast<const Object*>(&source);
  // A path may name a member or a value kept by name, so both are tried before the warning. A
  // context that is no Object has no members to look up and is passed over.
  if (!object || TypeMemberCache::GetMember(*object, entry.path)) return;
  if (!source.Get(entry.path).IsNone()) return;
  Log::Warning(entry.where + " is bound to \"" + entry.path + "\", which " + object->ToText() +
               " does not have");
}

}  // namespace

// ---- ContextRef ----

ContextRef::ContextRef(IDataContext* context) : face_(context) {
  Object* object = dynamic_cast<Object*>(context);
  // A script is held by the weak face alone, so a binding does not prolong its life.
  if (object && !dynamic_cast<engine::Script*>(object)) kept_ = object;
}

// ---- BindInfo ----

void BindInfo::SetSource(IDataContext* source) {
  src_ = source;
  if (!source) return;
  // A Void property is a command and has no first value. With mode 3 the source wins at the start:
  // its value is pushed before the control is listened to, so that push is not written back. With
  // mode 2 the control's value goes first, if PushesWhenBound allows it.
  const bool carriesValue = dp->propertyType.kind != engine::ValueType::Kind::Void;
  if (ToControl()) {
    source->ON_PC({this, &BindInfo::OnSourceChanged});
    if (carriesValue) PushToControl();
  }
  if (ToSource() && control_) {
    control_->Context().ON_PC({this, &BindInfo::OnControlChanged});
    if (!ToControl() && carriesValue && control_->PushesWhenBound()) PushToSource();
  }
}

void BindInfo::Release() {
  if (src_) src_->OFF_PC({this, &BindInfo::OnSourceChanged});
  if (control_) control_->Context().OFF_PC({this, &BindInfo::OnControlChanged});
}

void BindInfo::OnSourceChanged(const Args& args) {
  if (IsFor(args, path)) PushToControl();
}

void BindInfo::OnControlChanged(const Args& args) {
  if (IsFor(args, dp->propertyName)) PushToSource();
}

namespace {

// Counts the pushes of a binding that are under way, also when one throws.
class Depth {
 public:
  explicit Depth(int& depth) : depth_(depth) { ++depth_; }
  ~Depth() { --depth_; }

 private:
  int& depth_;
};

}  // namespace

void BindInfo::PushToControl() {
  // One push may run inside another of the same binding, but no deeper. Say mode 3 and a control
  // set to 7: PushToSource starts at depth 0 and writes 7; the source limits it to 5 and tells of
  // it, so PushToControl runs at depth 1 and shows 5; the control's own notice then meets depth 2
  // and ends the circle. A limit of 0 would leave the 7 on show.
  if (depth_ > 1 || !src_ || !control_) return;
  const Depth depth(depth_);
  const Value value = src_->Get(path, true);
  const bool isCommand = dp->propertyType.kind == engine::ValueType::Kind::Void;
  // A command is handed over as it is, since Void is no type to convert to.
  control_->Context().Set(dp->propertyName,
                          isCommand ? value : engine::ConvertTo(value, dp->propertyType), true);
}

void BindInfo::PushToSource() {
  if (depth_ > 1 || !src_ || !control_) return;
  const Depth depth(depth_);
  Value value = control_->Context().Get(dp->propertyName, true);
  if (dp->propertyType.kind != engine::ValueType::Kind::Void) {
    const Object* source = dynamic_cast<const Object*>(src_.get());
    const engine::Member* member = source ? TypeMemberCache::GetMember(*source, path) : nullptr;
    // The member's declared type decides what the source receives. A value that is only kept by
    // name has no such type and takes what the control gives.
    if (member) value = engine::ConvertTo(value, ReflectionUtil::GetMemberType(*member));
  }
  src_->Set(path, value, true);
}

// ---- IBindable: the data context ----

IBindable::~IBindable() = default;

IDataContext* IBindable::DataContext() const {
  return dataContext_ ? dataContext_.get() : dataContextScript.get();
}

void IBindable::SetDataContext(IDataContext* context) {
  if (dataContext_.get() == context) return;
  // Stored before the notice, because the bindings look the context up again while the notice
  // runs.
  dataContext_ = context;
  Context().PC(PATH_DATA_CONTEXT);
}

// The search begins on the own object: the button that a list's row is sees the row's entry. But
// nothing is its own context, as a view model would be that stands beside its window.
IDataContext* IBindable::GetDataContext() const {
  if (IDataContext* own = DataContext()) return own;
  for (const engine::SceneObject* node = Node(); node; node = node->Parent()) {
    IDataContext* context = ContextOn(*node);
    if (context && context != &Context()) return context;
  }
  return nullptr;
}

// Everything beside and below hears of the new context once, parents first. What is told of it by
// this walk leaves its own descendants to the walk; a context that is set meanwhile spreads by
// itself.
void IBindable::OnContextChanged(const Args& args) {
  if (!IsFor(args, PATH_DATA_CONTEXT)) return;
  static const IBindable* told = nullptr;
  // The mark is meant for the one object that tell is about to notify, and is emptied before
  // anything else runs. So a context that a setter changes during the rebinding below finds no
  // mark and starts its own walk. Without the mark, a panel told by its window would tell its
  // button, and the window would then tell the button again.
  const bool isTold = std::exchange(told, nullptr) == this;
  UpdateBindDataContext();
  if (isTold || !Node()) return;

  const auto tell = [this](engine::Script* script) {
    IBindable* other = dynamic_cast<IBindable*>(script);
    // A script whose template names its context takes none from above, so the news does not
    // concern it.
    if (!other || other == this || !script->IsAlive() || other->dataContextScript) return;
    if (&other->Context() == DataContext()) return;
    told = other;
    other->Context().PC(PATH_DATA_CONTEXT);
    told = nullptr;
  };
  // Over a copy, since rebinding runs setters that may change the object's scripts. One that was
  // removed on the way is caught by IsAlive in tell.
  for (const Ref<engine::Script>& script : std::vector(Node()->Scripts())) tell(script.get());
  for (engine::Script* below : CommonUtil::ComponentsInChildren<engine::Script>(Node(), true)) {
    tell(below);
  }
}

void IBindable::UpdateBindDataContext() {
  // Gathered first, as removing and binding change the map that is being walked. The Ref also
  // keeps the old binding alive after its removal, while SetBind still reads its descriptor, path
  // and mode.
  std::vector<Ref<BindInfo>> lookedUp;
  for (const auto& entry : bindings_) {
    if (!entry.value->srcOriginal) lookedUp.push_back(entry.value);
  }
  for (const Ref<BindInfo>& binding : lookedUp) {
    RemoveBind(binding.get());
    SetBind(*binding);
  }
}

// ---- IBindable: properties ----

Value IBindable::GetProperty(const DependencyProperty& dp) const {
  for (const Stored& stored : stored_) {
    if (stored.index == dp.index) return stored.value;
  }
  return dp.GetMeta("def", engine::DefaultOf(dp.propertyType));
}

void IBindable::SetProperty(const DependencyProperty& dp, const Value& value) {
  if (dp.validate && !dp.validate(value)) return;
  // The new entry replaces one that was marked as default too, so a later SetDefault cannot
  // overwrite the value.
  std::erase_if(stored_, [&dp](const Stored& stored) { return stored.index == dp.index; });
  stored_.push_back({dp.index, value, false});
  Context().PC(dp.propertyName);
}

void IBindable::SetDefault(const DependencyProperty& dp, const Value& value) {
  for (Stored& stored : stored_) {
    if (stored.index != dp.index) continue;
    // SetDefault 3, then SetDefault 4 reads as 4; with SetProperty 5 between them it stays 5. No
    // notice is sent in either case.
    if (stored.isDefault) stored.value = value;
    return;
  }
  stored_.push_back({dp.index, value, true});
}

// ---- IBindable: bindings ----

BindInfo* IBindable::SetBind(DependencyProperty& dp, IDataContext* source, std::string path,
                             BindInfo::Mode mode) {
  if (const BindInfo* bound = GetBind(dp.propertyName)) {
    const Object* other = dynamic_cast<const Object*>(bound->Source());
    Log::Warning(
        engine::text::Format("SetBind: the dp [{0}] has been bind to [{1}->{2}]",
                             {dp.propertyName, other ? other->ToText() : "", bound->path}));
    return nullptr;
  }
  const Ref<BindInfo> binding = Make<BindInfo>(*this, dp, std::move(path), mode);
  // Keeps what the caller gave, null included, before the lookup: by that null
  // UpdateBindDataContext knows which bindings follow the data context.
  binding->srcOriginal = source;
  if (!source) source = GetDataContext();
  if (!source) {
    Log::Warning(engine::text::Format("SetBind: the data context of [{0}] not found.",
                                      {CommonUtil::PathOf(Node())}));
  }
  // Stored even without a source, so that the next change of context finds it and looks again. It
  // also comes before SetSource, whose first push runs setters that may ask GetBind for it.
  AddBind(dp.propertyName, binding);
  binding->SetSource(source);
  return binding.get();
}

BindInfo* IBindable::SetBind(const BindInfo& binding) {
  return SetBind(*binding.dp, binding.srcOriginal.get(), binding.path, binding.mode);
}

BindInfo* IBindable::GetBind(std::string_view name) const { return bindings_.Get(name).get(); }

void IBindable::AddBind(std::string_view name, Ref<BindInfo> binding) {
  bindings_.Set(name, std::move(binding));
}

Ref<BindInfo> IBindable::RemoveBind(std::string_view name) {
  // Holds the binding past its removal from the map, for Release and for the caller.
  const Ref<BindInfo> binding = bindings_.Get(name);
  if (!binding) return nullptr;
  bindings_.Remove(name);
  binding->Release();
  return binding;
}

Ref<BindInfo> IBindable::RemoveBind(const BindInfo* binding) {
  for (const auto& entry : bindings_) {
    // The name is copied because the key belongs to the entry being removed, and the return leaves
    // the loop before it could step on from there.
    if (entry.value.get() == binding) return RemoveBind(std::string(entry.key));
  }
  return nullptr;
}

Ref<BindInfo> IBindable::RemoveBind(const IDataContext* source) {
  for (const auto& entry : bindings_) {
    if (entry.value->Source() == source) return RemoveBind(std::string(entry.key));
  }
  return nullptr;
}

void IBindable::ClearBind() {
  while (!bindings_.Empty()) RemoveBind(std::string(bindings_.begin()->key));
}

void IBindable::InitBindData() {
  for (const BindEntry& entry : std::vector<BindEntry>(bindData)) {
    Object* object = entry.dest ? entry.dest.get() : dynamic_cast<Object*>(this);
    IBindable* target = dynamic_cast<IBindable*>(object);
    // The entry names the descriptor, not the property: "VisibleProperty" is read from the target
    // as a member and yields the descriptor of Visible. Where that fails, the entry is logged and
    // skipped, and the rest are still bound.
    DependencyProperty* dp =
        target ? ReflectionUtil::GetMemberValue(object, entry.dp).As<DependencyProperty>()
               : nullptr;
    if (!dp) {
      const engine::Script* script = dynamic_cast<const engine::Script*>(object);
      Log::Warning(engine::text::Format("{0}[{1}] DependencyProperty not found",
                                        {script ? script->Owner()->Name() : "", entry.dp}));
      continue;
    }
    target->Bind(*dp, entry);
  }
}

void IBindable::Bind(DependencyProperty& dp, const BindEntry& entry) {
  IDataContext* source = dynamic_cast<IDataContext*>(entry.src.get());
  const BindInfo* binding = SetBind(dp, source, entry.path, entry.mode);
  // Only a source that was found can be checked for the path; a context that was not found has had
  // its warning in SetBind.
  if (binding && binding->Source()) WarnOfMissingPath(entry, *binding->Source());
}
