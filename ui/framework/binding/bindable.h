// What can be bound: its properties are tied by name to values of a data context, so that a change
// on one side reaches the other.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/core/data_context.h"
#include "framework/core/dependency_property.h"

namespace engine {
class SceneObject;
}

class BaseScript;
class IBindable;

// A handle to a data context. Plain contexts, such as a list's rows, are kept alive by whoever
// shows them; scripts live and die with their scene objects.
class ContextRef {
 public:
  ContextRef(IDataContext* context = nullptr);
  IDataContext* get() const { return face_.get(); }
  IDataContext* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  WeakFace<IDataContext> face_;
  Ref<Object> kept_;
};

// One live binding.
class BindInfo : public Object {
 public:
  // Bit 1: from the source to the control; bit 2: from the control to the source.
  enum class Mode {
    None = 0,
    ViewModelToView = 1,
    ViewToViewModel = 2,
    Both = 3,
    Property = 1,
    Command = 2
  };

  BindInfo(IBindable& control, DependencyProperty& dp, std::string path, Mode mode)
      : dp(&dp), path(std::move(path)), mode(mode), control_(&control) {}

  const Ref<DependencyProperty> dp;
  const std::string path;  // a member or a named value of the source
  const Mode mode;
  ContextRef srcOriginal;  // given by the caller; none when the source was looked up

  IDataContext* Source() const { return src_.get(); }
  void SetSource(IDataContext* source);  // listens to the new one and pushes the first value
  void Release();                        // stops listening on both sides

 private:
  bool ToControl() const { return static_cast<int>(mode) & 1; }
  bool ToSource() const { return static_cast<int>(mode) & 2; }
  void OnSourceChanged(const Args& args);
  void OnControlChanged(const Args& args);
  void PushToControl();
  void PushToSource();

  WeakFace<IBindable> control_;
  ContextRef src_;
  int depth_ = 0;  // a change may echo once, then the circle ends
};

// A binding as a template writes it down.
struct BindEntry {
  Weak<Object> dest;  // what is bound; none: the script that holds the entry
  std::string dp;     // the member that gives the descriptor: "TextProperty"
  Weak<Object> src;   // an explicit source; none: look the data context up
  std::string path;
  BindInfo::Mode mode = BindInfo::Mode::ViewModelToView;
  std::string where;  // file, line and element, for the log
};

class IBindable {
 public:
  static constexpr std::string_view PATH_DATA_CONTEXT = "__DC";

  virtual ~IBindable();

  // The context set in code, else the script that the template names. A new one is told of as
  // "__DC" and takes the bindings below with it.
  IDataContext* DataContext() const;
  void SetDataContext(IDataContext* context);
  Weak<BaseScript> dataContextScript;

  // The own context, else that of the nearest ancestor that has one.
  IDataContext* GetDataContext() const;

  // Stored values of descriptors. Storing always tells of the change; what the descriptor refuses
  // is dropped. Nothing stored reads as the default.
  Value GetProperty(const DependencyProperty& dp) const;
  void SetProperty(const DependencyProperty& dp, const Value& value);
  void SetDefault(const DependencyProperty& dp, const Value& value);  // of this control alone

  // ---- bindings, one for each property name ----

  // Null, with a warning, when the property is bound already. Without a source the data context is
  // looked up, now and whenever it changes.
  BindInfo* SetBind(DependencyProperty& dp, IDataContext* source, std::string path,
                    BindInfo::Mode mode);
  BindInfo* SetBind(const BindInfo& binding);
  BindInfo* GetBind(std::string_view name) const;
  void AddBind(std::string_view name, Ref<BindInfo> binding);
  Ref<BindInfo> RemoveBind(std::string_view name);
  Ref<BindInfo> RemoveBind(const BindInfo* binding);
  Ref<BindInfo> RemoveBind(const IDataContext* source);  // the first that has it
  void ClearBind();

  // What the template asked for, bound when the scripts are activated.
  std::vector<BindEntry> bindData;
  void InitBindData();
  void Bind(DependencyProperty& dp, const BindEntry& entry);

  // This object as a context of its own, and its place in the scene.
  virtual IDataContext& Context() = 0;
  const IDataContext& Context() const { return const_cast<IBindable*>(this)->Context(); }
  virtual engine::SceneObject* Node() const = 0;

  // Whether a binding that leads only to the source begins by writing there.
  virtual bool PushesWhenBound() const { return true; }

 protected:
  // To be called with each change of the own context's paths.
  void OnContextChanged(const Args& args);

 private:
  void UpdateBindDataContext();

  ContextRef dataContext_;
  struct Stored {
    int index;
    Value value;
    bool isDefault;
  };
  std::vector<Stored> stored_;  // a control has a handful
  engine::TextMap<Ref<BindInfo>> bindings_;
};
