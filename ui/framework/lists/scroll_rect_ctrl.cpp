/*
 * Adds two layers to the engine's scroll view. ScrollRectDispatch passes on a drag that goes in a
 * direction it doesn't scroll, and ScrollRectCtrl tells once in a drag that the content was pulled
 * past an end. That goes to the event if it has a listener, or else into the bindable OverBound
 * property. The last methods let values and data be set by name and announce their changes.
 */
#include "ui/framework/lists/scroll_rect_ctrl.h"

#include <cmath>

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/register_ui.h"
#include "framework/core/reflection.h"
#include "ui/framework/binding/describe.h"
#include "ui/framework/controls/pointer_events.h"

using engine::EventKind;
using engine::PointerData;

static const auto dispatchType =
    engine::Register<ScrollRectDispatch, engine::ScrollView>("ScrollRectDispatch")
        .Fields<&ScrollRectDispatch::dispatchDrag>();
static const auto type = engine::Register<ScrollRectCtrl, ScrollRectDispatch>("ScrollRectCtrl")
                             .Fields<&ScrollRectCtrl::onOverBound>()
                             .Property<&ScrollRectCtrl::OverBound, &ScrollRectCtrl::SetOverBound>()
                             .Static("OverBoundProperty", &ScrollRectCtrl::OverBoundProperty);

// ---- drags that are meant for somebody else ----

void ScrollRectDispatch::OnBeginDrag(PointerData& data) {
  // Since the press: the last step alone may go anywhere.
  const engine::Vec2 way = data.dragging ? data.position - data.pressPosition : data.delta;
  // A drag that is exactly diagonal counts as vertical.
  const bool isVertical = std::abs(way.y) >= std::abs(way.x);
  // In a list that only scrolls vertically, a way of 30 across and 10 down is handed on. The new
  // target needs a BeginDrag of its own, and dragging_ stays unset here.
  if (dispatchDrag && !(isVertical ? Vertical() : Horizontal())) {
    data.dragObject = EventTriggerListener::GetDragTargetExcept(data, Owner());
    engine::EventSystem::Send(data.dragObject, EventKind::BeginDrag, data);
    return;
  }
  dragging_ = true;
  ScrollView::OnBeginDrag(data);
}

void ScrollRectDispatch::OnEndDrag(PointerData& data) {
  ScrollView::OnEndDrag(data);
  dragging_ = false;
}

// ---- pulling past an end ----

const Ref<DependencyProperty> ScrollRectCtrl::OverBoundProperty = Describe<void>("OverBound");

bool ScrollRectCtrl::OverBound() const { return engine::ToBool(GetProperty(*OverBoundProperty)); }

void ScrollRectCtrl::SetOverBound(bool end) { SetProperty(*OverBoundProperty, end); }

int ScrollRectCtrl::IsOverBound(const PointerData& data) const {
  const engine::Vec2 position = NormalizedPosition();
  // 1 means past the end, -1 past the start. Vertically the end lies at y = 0 and is passed by
  // dragging upwards. A view that scrolls both ways is judged sideways only.
  if (Horizontal()) {
    if (position.x >= 1 && data.delta.x < 0) return 1;
    return position.x <= 0 && data.delta.x > 0 ? -1 : 0;
  }
  if (position.y >= 1 && data.delta.y < 0) return -1;
  return position.y <= 0 && data.delta.y > 0 ? 1 : 0;
}

void ScrollRectCtrl::OnDrag(PointerData& data) {
  ScrollRectDispatch::OnDrag(data);
  // Further moves stay silent until OnEndDrag clears the flag.
  const int end = isOverBound_ ? 0 : IsOverBound(data);
  if (end != 0) OnOverBound(end > 0);
}

void ScrollRectCtrl::OnOverBound(bool end) {
  isOverBound_ = true;
  if (onOverBound.HasCall()) {
    onOverBound.Invoke(Owner(), {end});
  } else {
    SetOverBound(end);
  }
}

void ScrollRectCtrl::OnEndDrag(PointerData& data) {
  ScrollRectDispatch::OnEndDrag(data);
  isOverBound_ = false;
}

// ---- bindable ----

void ScrollRectCtrl::Set(std::string_view name, const Value& value, bool checkMember) {
  const Value current = Get(name, checkMember);
  // A name that yields no result counts as an empty value, so setting an empty one there changes
  // nothing.
  if (value == (current.IsNoResult() ? Value() : current)) return;
  if (checkMember) ReflectionUtil::SetMemberValue(this, name, value);
  // Reading back shows whether the value has arrived in a member. If so, only the change is left
  // to announce; otherwise the data context takes it.
  if (value.IsSame(Get(name))) {
    PC(name);
  } else {
    DataContextBase::Set(name, value);
  }
}

void ScrollRectCtrl::SetDATA(const Value& value) {
  if (value.IsSame(DATA())) return;
  DataContextBase::SetDATA(value);
  PC("__DATA");
}

void ScrollRectCtrl::OnDestroyed() {
  ClearBind();
  ReleaseValues();
  ScrollRectDispatch::OnDestroyed();
}
