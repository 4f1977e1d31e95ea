// How the pointer, the selection and the navigation keys reach scripts.
//
// An event goes to the object under the pointer, or to its nearest ancestor with a script that
// handles the kind. All enabled receivers of that object get it.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <map>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/scene/scene_object.h"

namespace engine {

class Camera;
struct InputEvent;

enum class EventKind {
  PointerEnter,
  PointerExit,
  PointerDown,
  PointerUp,
  PointerClick,
  PotentialDrag,  // a press that may become a drag
  BeginDrag,
  Drag,
  EndDrag,
  Drop,
  Scroll,
  Select,
  UpdateSelected,  // every frame, to the selected object
  Deselect,
  Move,  // arrow keys
  Submit,
  Cancel
};

class EventKinds {
 public:
  constexpr EventKinds(std::initializer_list<EventKind> kinds) {
    for (EventKind kind : kinds) bits_ |= 1u << static_cast<int>(kind);
  }
  static constexpr EventKinds All() {
    EventKinds all({});
    all.bits_ = ~0u;
    return all;
  }
  constexpr bool Has(EventKind kind) const { return bits_ >> static_cast<int>(kind) & 1; }
  constexpr EventKinds operator|(EventKinds other) const {
    other.bits_ |= bits_;
    return other;
  }

 private:
  uint32_t bits_ = 0;
};

struct EventData {
  virtual ~EventData() = default;
};

struct PointerData : EventData {
  int pointer = 0;     // 0 the mouse, above it the fingers
  Vec2 position;       // screen pixels from the bottom-left corner
  Vec2 delta;          // movement since the last event
  Vec2 scroll;         // wheel steps
  Vec2 pressPosition;  // where it went down
  Weak<Camera> pressCamera;

  Weak<SceneObject> hovered;     // the frontmost hit
  Weak<SceneObject> pressed;     // what got the press
  Weak<SceneObject> dragObject;  // what gets the drag; handlers may replace or clear it
  bool dragging = false;
};

struct AxisData : EventData {
  Vec2 move;  // (1, 0) right, (0, 1) up
};

// A script that wants events derives from this beside Script and names the kinds it handles.
class EventReceiver {
 public:
  explicit EventReceiver(EventKinds kinds) : kinds_(kinds) {}
  virtual ~EventReceiver() = default;
  bool Handles(EventKind kind) const { return kinds_.Has(kind); }

  virtual void OnPointerEnter(PointerData& data) {}
  virtual void OnPointerExit(PointerData& data) {}
  virtual void OnPointerDown(PointerData& data) {}
  virtual void OnPointerUp(PointerData& data) {}
  virtual void OnPointerClick(PointerData& data) {}
  virtual void OnInitializePotentialDrag(PointerData& data) {}
  virtual void OnBeginDrag(PointerData& data) {}
  virtual void OnDrag(PointerData& data) {}
  virtual void OnEndDrag(PointerData& data) {}
  virtual void OnDrop(PointerData& data) {}
  virtual void OnScroll(PointerData& data) {}
  virtual void OnSelect(EventData& data) {}
  virtual void OnUpdateSelected(EventData& data) {}
  virtual void OnDeselect(EventData& data) {}
  virtual void OnMove(AxisData& data) {}
  virtual void OnSubmit(EventData& data) {}
  virtual void OnCancel(EventData& data) {}

 private:
  EventKinds kinds_;
};

// A script that can refuse hits on its object and on all below it: a mask with a hole. It is asked
// in the frame of the press, with a screen point.
class HitFilter {
 public:
  virtual ~HitFilter() = default;
  virtual bool IsRaycastLocationValid(Vec2 screenPoint, Camera* camera) = 0;
};

// A selected script that wants keys and typed text as they come. What it takes doesn't move the
// selection, and is no key for others.
class KeyReceiver {
 public:
  virtual ~KeyReceiver() = default;
  virtual bool OnKey(const InputEvent& event) = 0;  // whether it took it
};

// Turns input into events. One is in charge at a time; without one the interface is deaf.
class EventSystem : public Script {
 public:
  static EventSystem* Current();

  // Screen pixels that a press moves before it becomes a drag; at least 1.
  int DragThreshold() const;
  void SetDragThreshold(int pixels) { dragThreshold_ = pixels; }  // 0: from the dots per inch

  // What takes the keys. A press selects what it lands on, or nothing, before any click is told.
  SceneObject* Selected() const { return selected_; }
  void SetSelected(SceneObject* object);
  bool SelectsByKeys() const { return byKeys_; }  // and so has to show what is selected

  // The object itself or its nearest ancestor that handles the kind; null when there is none.
  static SceneObject* FindHandler(SceneObject* object, EventKind kind);
  static bool HandlesOn(const SceneObject& object, EventKind kind);
  // Hands the event to every receiver on this very object.
  static void Send(SceneObject* object, EventKind kind, EventData& data);

  static void RunFrame();  // the frame loop's part

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  struct Pointer {
    PointerData data;
    std::vector<Weak<SceneObject>> entered;  // innermost first
    bool down = false;
    bool clicks = false;  // the press can still become a click
  };

  void Handle(const InputEvent& event);
  Pointer& PointerOf(const InputEvent& event);
  void Move(Pointer& pointer, Vec2 position);
  void Hover(Pointer& pointer);
  void Press(Pointer& pointer);
  void Drag(Pointer& pointer);
  void Release(Pointer& pointer);
  bool IsTaken(const InputEvent& event);
  void PressKey(const InputEvent& event);

  std::map<int, Pointer> pointers_;
  int dragThreshold_ = 0;
  Weak<SceneObject> selected_;
  bool byKeys_ = false;
};

}  // namespace engine
