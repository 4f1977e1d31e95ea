/*
 * Hands the events of the pointer, and for EventTriggerListener those of dragging, selection and
 * keys too, to handlers that other code puts into the members. Apart from the start of a drag,
 * each event goes straight through Call to its handler. At that start the listener can instead
 * pass the drag on to an object behind it, so that a button within a list needn't stop the list
 * from being dragged.
 */
#include "ui/framework/controls/pointer_events.h"

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"

using engine::AxisData;
using engine::EventData;
using engine::EventKind;
using engine::PointerData;
using engine::SceneObject;

static const auto pointerEventType = engine::Register<PointerEvent, engine::Script>("PointerEvent");
static const auto pointerClickType = engine::Register<PointerClick, engine::Script>("PointerClick");
static const auto listenerType =
    engine::Register<EventTriggerListener, engine::Script>("EventTriggerListener")
        .Fields<&EventTriggerListener::dispatchDrag>();

namespace {

// The handler may replace itself while it runs.
template <class Handler, class Data>
void Call(const Handler& handler, Data& data) {
  // An empty handler is passed over. The copy keeps the running code and what it has captured
  // alive until it returns, even if the member is overwritten meanwhile.
  if (const Handler copy = handler) copy(data);
}

}  // namespace

PointerEvent::PointerEvent()
    : EventReceiver({EventKind::PointerEnter, EventKind::PointerExit, EventKind::PointerDown,
                     EventKind::PointerUp, EventKind::PointerClick}) {}
void PointerEvent::OnPointerEnter(PointerData& data) { Call(onPointerEnter, data); }
void PointerEvent::OnPointerExit(PointerData& data) { Call(onPointerExit, data); }
void PointerEvent::OnPointerDown(PointerData& data) { Call(onPointerDown, data); }
void PointerEvent::OnPointerUp(PointerData& data) { Call(onPointerUp, data); }
void PointerEvent::OnPointerClick(PointerData& data) { Call(onPointerClick, data); }

PointerClick::PointerClick() : EventReceiver({EventKind::PointerClick}) {}
void PointerClick::OnPointerClick(PointerData& data) { Call(onPointerClick, data); }

// Takes all kinds of events, whether a handler is set or not.
EventTriggerListener::EventTriggerListener() : EventReceiver(engine::EventKinds::All()) {}

EventTriggerListener& EventTriggerListener::Get(SceneObject& object, bool dispatchDrag) {
  // One listener serves all callers for an object, so each call overwrites dispatchDrag for the
  // others as well.
  EventTriggerListener& listener = *object.GetOrAdd<EventTriggerListener>();
  listener.dispatchDrag = dispatchDrag;
  return listener;
}

SceneObject* EventTriggerListener::GetDragTarget(PointerData& data) {
  return onGetDrag ? onGetDrag(data) : GetDragTargetExcept(data, Owner());
}

SceneObject* EventTriggerListener::GetDragTargetExcept(PointerData& data, SceneObject* except) {
  bool behind = false;
  for (SceneObject* hit : engine::Canvas::HitTest(data.position)) {
    // Tested before behind is updated, so except itself is never the answer. With hits button,
    // list, window and the button as except, the list decides if it handles drags: it is returned
    // if the button is below it, otherwise the result is null and the window isn't tried. If
    // except isn't among the hits, the result is null too.
    if (behind && engine::EventSystem::HandlesOn(*hit, EventKind::Drag)) {
      return except->IsBelow(*hit) ? hit : nullptr;
    }
    behind = behind || hit == except;
  }
  return nullptr;
}

void EventTriggerListener::OnInitializePotentialDrag(PointerData& data) {
  // A handler decides by its result and dispatchDrag then counts for nothing. When the drag is
  // passed on, dragObject is replaced even if no target is found and it becomes null.
  const bool passesOn = onInitializePotentialDrag ? onInitializePotentialDrag(data) : dispatchDrag;
  if (passesOn) data.dragObject = GetDragTarget(data);
}

void EventTriggerListener::OnPointerEnter(PointerData& data) { Call(onPointerEnter, data); }
void EventTriggerListener::OnPointerExit(PointerData& data) { Call(onPointerExit, data); }
void EventTriggerListener::OnPointerDown(PointerData& data) { Call(onPointerDown, data); }
void EventTriggerListener::OnPointerUp(PointerData& data) { Call(onPointerUp, data); }
void EventTriggerListener::OnPointerClick(PointerData& data) { Call(onPointerClick, data); }
void EventTriggerListener::OnBeginDrag(PointerData& data) { Call(onBeginDrag, data); }
void EventTriggerListener::OnDrag(PointerData& data) { Call(onDrag, data); }
void EventTriggerListener::OnEndDrag(PointerData& data) { Call(onEndDrag, data); }
void EventTriggerListener::OnDrop(PointerData& data) { Call(onDrop, data); }
void EventTriggerListener::OnScroll(PointerData& data) { Call(onSroll, data); }
void EventTriggerListener::OnSelect(EventData& data) { Call(onSelect, data); }
void EventTriggerListener::OnUpdateSelected(EventData& data) { Call(onUpdateSelected, data); }
void EventTriggerListener::OnDeselect(EventData& data) { Call(onDeselect, data); }
void EventTriggerListener::OnMove(AxisData& data) { Call(onMove, data); }
void EventTriggerListener::OnSubmit(EventData& data) { Call(onSubmit, data); }
void EventTriggerListener::OnCancel(EventData& data) { Call(onCancel, data); }
