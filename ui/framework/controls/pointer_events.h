// Listeners that controls put on an object to hear of the pointer: they do nothing but call what is
// set.
#pragma once

#include <functional>

#include "engine/scene/script.h"
#include "engine/ui/pointer.h"

using PointerEventHandler = std::function<void(engine::PointerData&)>;
using PointerEventFilter = std::function<bool(engine::PointerData&)>;
using DragTargetProvider = std::function<engine::SceneObject*(engine::PointerData&)>;
using AxisEventHandler = std::function<void(engine::AxisData&)>;
using EventTriggerCallback = std::function<void(engine::EventData&)>;

class PointerEvent : public engine::Script, public engine::EventReceiver {
 public:
  PointerEvent();
  PointerEventHandler onPointerEnter, onPointerExit, onPointerDown, onPointerUp, onPointerClick;

  void OnPointerEnter(engine::PointerData& data) override;
  void OnPointerExit(engine::PointerData& data) override;
  void OnPointerDown(engine::PointerData& data) override;
  void OnPointerUp(engine::PointerData& data) override;
  void OnPointerClick(engine::PointerData& data) override;
};

class PointerClick : public engine::Script, public engine::EventReceiver {
 public:
  PointerClick();
  PointerEventHandler onPointerClick;
  void OnPointerClick(engine::PointerData& data) override;
};

// Hears everything, and can let a drag pass to a control around it: a pager gets the drags of its
// rows.
class EventTriggerListener : public engine::Script, public engine::EventReceiver {
 public:
  EventTriggerListener();
  static EventTriggerListener& Get(engine::SceneObject& object, bool dispatchDrag = true);

  bool dispatchDrag = true;  // the drag goes to GetDragTarget, unless a filter decides
  PointerEventHandler onPointerDown, onPointerEnter, onPointerExit, onPointerUp, onPointerClick,
      onSroll;
  PointerEventFilter onInitializePotentialDrag;
  DragTargetProvider onGetDrag;
  PointerEventHandler onBeginDrag, onDrag, onEndDrag, onDrop;
  AxisEventHandler onMove;
  EventTriggerCallback onSubmit, onCancel, onSelect, onUpdateSelected, onDeselect;

  virtual engine::SceneObject* GetDragTarget(engine::PointerData& data);
  // What encloses an object, lies directly behind it at the pointer and takes drags; else null.
  static engine::SceneObject* GetDragTargetExcept(engine::PointerData& data,
                                                  engine::SceneObject* except);

  void OnPointerEnter(engine::PointerData& data) override;
  void OnPointerExit(engine::PointerData& data) override;
  void OnPointerDown(engine::PointerData& data) override;
  void OnPointerUp(engine::PointerData& data) override;
  void OnPointerClick(engine::PointerData& data) override;
  void OnInitializePotentialDrag(engine::PointerData& data) override;
  void OnBeginDrag(engine::PointerData& data) override;
  void OnDrag(engine::PointerData& data) override;
  void OnEndDrag(engine::PointerData& data) override;
  void OnDrop(engine::PointerData& data) override;
  void OnScroll(engine::PointerData& data) override;
  void OnSelect(engine::EventData& data) override;
  void OnUpdateSelected(engine::EventData& data) override;
  void OnDeselect(engine::EventData& data) override;
  void OnMove(engine::AxisData& data) override;
  void OnSubmit(engine::EventData& data) override;
  void OnCancel(engine::EventData& data) override;
};
