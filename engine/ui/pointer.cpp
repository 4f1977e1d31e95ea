/*
 * Turns input events into calls on the receivers of scene objects. RunFrame hands each event to
 * the system in charge. A key is first offered to the selected object and its ancestors, then
 * works on the selection; a pointer event updates that pointer's entry in pointers_ and leads to
 * hover, press, drag, release or scroll. Targets are found by walking up from the frontmost hit,
 * and Send delivers. Handlers may destroy objects or select others, so what is kept from one event
 * to the next is held by weak references.
 */
#include "engine/ui/pointer.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/core/register.h"
#include "engine/platform/device.h"
#include "engine/render/input_event.h"
#include "engine/scene/camera.h"
#include "engine/scene/main_loop.h"
#include "engine/ui/canvas.h"
#include "engine/ui/debug_gui.h"
#include "engine/ui/input.h"
#include "engine/ui/navigation.h"
#include "engine/ui/rect.h"

namespace engine {

static const auto type =
    Register<EventSystem, Script>("EventSystem")
        .Property("dragThreshold", &EventSystem::DragThreshold, &EventSystem::SetDragThreshold);

// Enabled systems in the order they were enabled. The last one is in charge, and when it is
// disabled the one before takes over again.
static std::vector<EventSystem*>& Systems() {
  static std::vector<EventSystem*> systems;
  return systems;
}

EventSystem* EventSystem::Current() { return Systems().empty() ? nullptr : Systems().back(); }

void EventSystem::OnEnabled() { Systems().push_back(this); }
void EventSystem::OnDisabled() { std::erase(Systems(), this); }

int EventSystem::DragThreshold() const {
  constexpr float kInches = 0.04375f;
  // Without a set value the threshold follows the screen's density: 96 dots per inch give 4.2, cut
  // to 4. The lower bound of 1 also covers a density of 0 and a small result that was cut to 0.
  const int pixels =
      dragThreshold_ > 0 ? dragThreshold_ : static_cast<int>(kInches * Device::Dpi());
  return std::max(1, pixels);
}

// ---- sending ----

static void Tell(EventReceiver& receiver, EventKind kind, EventData& data) {
  // The casts are unchecked, so the kind must fit the data: Move needs AxisData, and the kinds
  // that call pointer() need PointerData.
  const auto pointer = [&data]() -> PointerData& { return static_cast<PointerData&>(data); };
  switch (kind) {
    case EventKind::PointerEnter:
      return receiver.OnPointerEnter(pointer());
    case EventKind::PointerExit:
      return receiver.OnPointerExit(pointer());
    case EventKind::PointerDown:
      return receiver.OnPointerDown(pointer());
    case EventKind::PointerUp:
      return receiver.OnPointerUp(pointer());
    case EventKind::PointerClick:
      return receiver.OnPointerClick(pointer());
    case EventKind::PotentialDrag:
      return receiver.OnInitializePotentialDrag(pointer());
    case EventKind::BeginDrag:
      return receiver.OnBeginDrag(pointer());
    case EventKind::Drag:
      return receiver.OnDrag(pointer());
    case EventKind::EndDrag:
      return receiver.OnEndDrag(pointer());
    case EventKind::Drop:
      return receiver.OnDrop(pointer());
    case EventKind::Scroll:
      return receiver.OnScroll(pointer());
    case EventKind::Select:
      return receiver.OnSelect(data);
    case EventKind::UpdateSelected:
      return receiver.OnUpdateSelected(data);
    case EventKind::Deselect:
      return receiver.OnDeselect(data);
    case EventKind::Move:
      return receiver.OnMove(static_cast<AxisData&>(data));
    case EventKind::Submit:
      return receiver.OnSubmit(data);
    case EventKind::Cancel:
      return receiver.OnCancel(data);
  }
}

void EventSystem::Send(SceneObject* object, EventKind kind, EventData& data) {
  if (!object) return;
  // A handler may destroy the object or change its scripts, so the object is held and the list
  // copied for the length of the loop. Whether a script is enabled is asked at its turn: one that
  // an earlier handler switched off hears nothing.
  const Ref<SceneObject> self(object);
  const std::vector<Ref<Script>> scripts = object->Scripts();
  for (const Ref<Script>& script : scripts) {
    EventReceiver* receiver = dynamic_cast<EventReceiver*>(script.get());
    // A drag also ends for what has gone out of sight meanwhile, or it would go on when it's back.
    const bool hears =
        script->IsActiveAndEnabled() || (script->IsAlive() && kind == EventKind::EndDrag);
    if (!receiver || !receiver->Handles(kind) || !hears) continue;
    Guarded("an input event of " + object->Path(), [&] { Tell(*receiver, kind, data); });
  }
}

// Disabled receivers don't count, so FindHandler passes over them and goes on to the parent.
bool EventSystem::HandlesOn(const SceneObject& object, EventKind kind) {
  return std::any_of(object.Scripts().begin(), object.Scripts().end(), [kind](Script* script) {
    const EventReceiver* receiver = dynamic_cast<EventReceiver*>(script);
    return receiver && receiver->Handles(kind) && script->IsActiveAndEnabled();
  });
}

SceneObject* EventSystem::FindHandler(SceneObject* object, EventKind kind) {
  while (object && !HandlesOn(*object, kind)) object = object->Parent();
  return object;
}

void EventSystem::SetSelected(SceneObject* object) {
  if (object == selected_) return;
  const Weak<SceneObject> next(object);
  // Stored before any event goes out: a handler that asks for the selection sees the new one, and
  // what it selects from OnDeselect isn't overwritten afterwards.
  const Weak<SceneObject> last = std::exchange(selected_, next);
  EventData data;
  Send(last, EventKind::Deselect, data);
  if (selected_ == next) Send(next, EventKind::Select, data);  // else the handler chose another
}

// ---- the frame ----

void EventSystem::RunFrame() {
  EventSystem* system = Current();
  if (!system) return;
  // Keeps the system alive when a handler destroys it in the middle of the frame.
  const Ref<EventSystem> self(system);
  const std::vector<InputEvent> events = MainLoop::Events();
  for (const InputEvent& event : events) system->Handle(event);

  // Fingers that were lifted are nowhere any more.
  std::erase_if(system->pointers_,
                [](const auto& entry) { return entry.first > 0 && !entry.second.down; });
  // Things also move away from under a pointer that rests.
  if (MainLoop::NeedsDraw()) {
    for (auto& [id, pointer] : system->pointers_) system->Hover(pointer);
  }
  // What disappears loses the keys, and doesn't have them when it comes back.
  if (system->selected_ && !system->selected_->IsActiveInScene()) system->SetSelected(nullptr);
  EventData data;
  Send(system->selected_, EventKind::UpdateSelected, data);
}

void EventSystem::Handle(const InputEvent& event) {
  using Kind = InputEvent::Kind;
  if (IsTaken(event)) return;
  if (event.kind == Kind::KeyDown) return PressKey(event);
  if (event.kind == Kind::Unfocused) {
    // The release will not be told.
    for (auto& [id, pointer] : pointers_) {
      // Cleared first, so that Release lets go of the press and ends a drag but tells no click.
      pointer.clicks = false;
      if (pointer.down) Release(pointer);
    }
    return;
  }
  const bool isPointer = event.kind == Kind::PointerMove || event.kind == Kind::PointerDown ||
                         event.kind == Kind::PointerUp || event.kind == Kind::Wheel;
  if (!isPointer) return;

  Pointer& pointer = PointerOf(event);
  // Comes before the kinds are told apart, so a press, release or wheel step finds the position
  // and the hovered object up to date.
  Move(pointer, event.position);
  if (event.kind == Kind::PointerDown && event.button == 0 && !pointer.down) {
    // A press that the debug tools take leaves the pointer up, so its release is passed over as
    // well.
    if (!DebugGui::TakesPress(event.position)) Press(pointer);
  } else if (event.kind == Kind::PointerUp && event.button == 0 && pointer.down) {
    Release(pointer);
  } else if (event.kind == Kind::Wheel) {
    pointer.data.scroll = event.wheel;
    Send(FindHandler(pointer.data.hovered, EventKind::Scroll), EventKind::Scroll, pointer.data);
    // The data is used again for later events, which must not carry these wheel steps.
    pointer.data.scroll = {};
  }
}

EventSystem::Pointer& EventSystem::PointerOf(const InputEvent& event) {
  const auto [found, isNew] = pointers_.try_emplace(event.pointer);
  // A new pointer starts where its event is. Otherwise a finger first seen at (300, 200) would
  // report a movement of that much from (0, 0).
  if (isNew) {
    found->second.data.pointer = event.pointer;
    found->second.data.position = event.position;
  }
  return found->second;
}

void EventSystem::Move(Pointer& pointer, Vec2 position) {
  pointer.data.delta = position - pointer.data.position;
  pointer.data.position = position;
  Hover(pointer);
  if (pointer.down && pointer.data.delta != Vec2()) Drag(pointer);
}

// An object counts as entered while the pointer is over it or anything below it.
void EventSystem::Hover(Pointer& pointer) {
  const std::vector<SceneObject*> hits = Canvas::HitTest(pointer.data.position);
  SceneObject* top = hits.empty() ? nullptr : hits.front();
  pointer.data.hovered = top;

  std::vector<Weak<SceneObject>> inside;
  for (SceneObject* at = top; at; at = at->Parent()) inside.push_back(at);
  // Compares the old chain of ancestors with the new one. Going from a button to a label in the
  // same panel, the button is left and the label entered, while the panel is in both lists and
  // hears nothing. Exits are told before entries, each from the innermost outwards.
  const std::vector<Weak<SceneObject>> before = std::exchange(pointer.entered, inside);
  const auto missing = [](const std::vector<Weak<SceneObject>>& list,
                          const Weak<SceneObject>& one) {
    return std::find(list.begin(), list.end(), one) == list.end();
  };
  for (const Weak<SceneObject>& object : before) {
    if (missing(inside, object)) Send(object, EventKind::PointerExit, pointer.data);
  }
  for (const Weak<SceneObject>& object : inside) {
    if (missing(before, object)) Send(object, EventKind::PointerEnter, pointer.data);
  }
}

void EventSystem::Press(Pointer& pointer) {
  PointerData& data = pointer.data;
  pointer.down = true;
  pointer.clicks = true;
  data.dragging = false;
  data.delta = {};
  data.pressPosition = data.position;
  const Rect* rect = data.hovered ? data.hovered->GetRect() : nullptr;
  const Canvas* canvas = rect ? rect->NearestCanvas() : nullptr;
  // Stays null for an overlay canvas and where no canvas is found.
  data.pressCamera =
      canvas && canvas->Mode() != RenderMode::Overlay ? canvas->ViewCamera() : nullptr;

  // Cleared before the selection changes, so that handlers of Select already see that the pointer
  // chose.
  byKeys_ = false;
  SceneObject* const top = data.hovered;
  SetSelected(FindHandler(top, EventKind::Select));
  data.pressed = FindHandler(top, EventKind::PointerDown);
  Send(data.pressed, EventKind::PointerDown, data);
  // With no handler for the press, the nearest one for a click is remembered instead. It isn't
  // told of the press, but gets the release and can be clicked.
  if (!data.pressed) data.pressed = FindHandler(top, EventKind::PointerClick);

  data.dragObject = FindHandler(top, EventKind::Drag);
  Send(data.dragObject, EventKind::PotentialDrag, data);
}

void EventSystem::Drag(Pointer& pointer) {
  PointerData& data = pointer.data;
  if (!data.dragObject) return;
  if (!data.dragging) {
    const Vec2 way = data.position - data.pressPosition;
    const float threshold = static_cast<float>(DragThreshold());
    // Measured from the place of the press, not from the last event, so slow movement adds up.
    // With a threshold of 4, a way of (3, 2) is still too short, 13 against 16, and (3, 3) with 18
    // begins the drag.
    if (way.x * way.x + way.y * way.y < threshold * threshold) return;
    data.dragging = true;
    Send(data.dragObject, EventKind::BeginDrag, data);
    if (data.pressed != data.dragObject) {
      // The drag belongs to another object now: the pressed one is let go and won't be clicked.
      Send(data.pressed, EventKind::PointerUp, data);
      data.pressed = nullptr;
      pointer.clicks = false;
    }
  }
  // The event that begins a drag also gives its first step. The target is read again here, so one
  // that was replaced in OnBeginDrag takes effect at once.
  Send(data.dragObject, EventKind::Drag, data);
}

void EventSystem::Release(Pointer& pointer) {
  PointerData& data = pointer.data;
  pointer.down = false;
  SceneObject* const below = data.hovered;
  Send(data.pressed, EventKind::PointerUp, data);
  if (pointer.clicks && data.pressed) {
    // A click needs the release to be over the same handler that holds the press; moving off it
    // and letting go elsewhere does nothing more.
    SceneObject* const clicked = FindHandler(below, EventKind::PointerClick);
    if (clicked && clicked == data.pressed) Send(clicked, EventKind::PointerClick, data);
  }
  if (data.dragging) {
    // The drop goes out before the end of the drag and before the fields are cleared, so its
    // receiver can still see what was dragged.
    Send(FindHandler(below, EventKind::Drop), EventKind::Drop, data);
    Send(data.dragObject, EventKind::EndDrag, data);
  }
  data.pressed = nullptr;
  data.dragObject = nullptr;
  data.dragging = false;
  // The mouse stays where it is and goes on hovering. A lifted finger is gone, so it leaves
  // everything it had entered.
  if (data.pointer == 0) return;

  const std::vector<Weak<SceneObject>> entered = std::exchange(pointer.entered, {});
  for (const Weak<SceneObject>& object : entered) Send(object, EventKind::PointerExit, data);
}

bool EventSystem::IsTaken(const InputEvent& event) {
  using Kind = InputEvent::Kind;
  const bool isKey =
      event.kind == Kind::KeyDown || event.kind == Kind::Text || event.kind == Kind::Composition;
  // Held for the whole call, because its path is still needed after a receiver may have destroyed
  // it.
  const Ref<SceneObject> selected(selected_.get());
  if (!isKey || !selected) return false;
  std::vector<Ref<Script>> scripts;
  // The selected object's scripts come first, then those of each ancestor, and the first that
  // takes the key ends the search. They are gathered beforehand, since a receiver may change the
  // tree.
  for (const SceneObject* at = selected; at; at = at->Parent()) {
    scripts.insert(scripts.end(), at->Scripts().begin(), at->Scripts().end());
  }
  for (const Ref<Script>& script : scripts) {
    KeyReceiver* receiver = dynamic_cast<KeyReceiver*>(script.get());
    bool taken = false;
    if (!receiver || !script->IsActiveAndEnabled()) continue;
    Guarded("a key for " + selected->Path(), [&] { taken = receiver->OnKey(event); });
    if (!taken) continue;
    Input::Take(event.key);
    return true;
  }
  return false;
}

// The button that opened a dialog keeps the keys, but must not be pressed below it.
static bool IsInReach(const SceneObject* object) {
  if (!object || !object->GetRect()) return false;
  const std::vector<SceneObject*> hits = Canvas::HitTest(object->GetRect()->WorldArea().Center());
  // Only the middle of the object is tested. If nothing at all is hit there, it counts as out of
  // reach.
  return !hits.empty() && hits.front()->IsBelow(*object);
}

void EventSystem::PressKey(const InputEvent& event) {
  AxisData axis;
  EventData data;
  // Stays set until the next press of a pointer. The range test needs the four arrows to stand
  // together in Key, from Left to Down. Set before the selection moves, so that handlers of Select
  // can rely on it.
  byKeys_ = byKeys_ || event.key == Key::Tab || (event.key >= Key::Left && event.key <= Key::Down);
  switch (event.key) {
    case Key::Left:
      axis.move = {-1, 0};
      break;
    case Key::Right:
      axis.move = {1, 0};
      break;
    case Key::Up:
      axis.move = {0, 1};
      break;
    case Key::Down:
      axis.move = {0, -1};
      break;
    case Key::Tab:
      return Navigation::SelectNext(event.shift);
    case Key::Enter:
    case Key::Space:
      // Holding the key down submits once, not with every repeat.
      if (!event.repeated && IsInReach(selected_)) {
        Send(FindHandler(selected_, EventKind::Submit), EventKind::Submit, data);
      }
      return;
    case Key::Escape:
      Send(FindHandler(selected_, EventKind::Cancel), EventKind::Cancel, data);
      return;
    default:
      return;
  }
  // Reached by the arrows alone. They don't move the selection here: that is up to the handler of
  // Move, and with nothing selected the event goes nowhere.
  Send(FindHandler(selected_, EventKind::Move), EventKind::Move, axis);
}

}  // namespace engine
