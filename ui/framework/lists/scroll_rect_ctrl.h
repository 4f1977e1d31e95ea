// Scroll views of windows. Behind every <Scroll> and <List> stands a ScrollRectCtrl.
#pragma once

#include <string>
#include <string_view>

#include "engine/ui/scroll_view.h"
#include "ui/framework/binding/bindable.h"

// Leaves drags across its own direction to a control around it: a list inside a pager.
class ScrollRectDispatch : public engine::ScrollView {
 public:
  bool dispatchDrag = true;
  bool Dragging() const { return dragging_; }

  void OnBeginDrag(engine::PointerData& data) override;
  void OnEndDrag(engine::PointerData& data) override;

 private:
  bool dragging_ = false;
};

// A scroll view that can be bound, and tells when it is pulled past an end: overBound="{CmdMore}".
//
// It is as bindable as a BindScript but for three things: Set stores and tells of every new value,
// also of a member's; binding brings no value to the source; and a new data context reaches its
// bindings only through OnPropertyChanged.
class ScrollRectCtrl : public ScrollRectDispatch, public DataContextBase, public IBindable {
 public:
  using DataContextBase::Get;

  // Once a drag, when it pulls past the start (false) or the end (true).
  engine::TemplateEvent onOverBound;  // a listener of the template goes before bindings
  bool OverBound() const;
  void SetOverBound(bool end);
  static const Ref<DependencyProperty> OverBoundProperty;
  int IsOverBound(const engine::PointerData& data) const;  // -1 start, 1 end, 0 neither

  void OnDrag(engine::PointerData& data) override;
  void OnEndDrag(engine::PointerData& data) override;

  // ---- bindable ----
  void Set(std::string_view name, const Value& value, bool checkMember = false) override;
  void SetDATA(const Value& value) override;
  void OnPropertyChanged(const Args& args) override { OnContextChanged(args); }
  IDataContext& Context() override { return *this; }
  engine::SceneObject* Node() const override { return Owner(); }
  bool PushesWhenBound() const override { return false; }

 protected:
  void OnStarted() override { InitBindData(); }
  void OnDestroyed() override;

 private:
  void OnOverBound(bool end);

  bool isOverBound_ = false;  // told of in this drag
};
