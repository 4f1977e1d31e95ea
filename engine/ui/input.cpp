/*
 * Turns the events of a frame into state that can be asked for at any time. RunFrame works them in
 * order into the file's sets of held keys and pointers, the position and the last press, while
 * questions about what went down or up search the event list itself. A tap that begins and ends in
 * one frame thus answers both PressWentDown and PressWentUp, though IsPressed is false. RunFrame
 * empties the taken keys, so it must run before the frame's calls of Take.
 */
#include "engine/ui/input.h"

#include <algorithm>
#include <set>

#include "engine/core/time.h"
#include "engine/scene/main_loop.h"

namespace engine {

namespace {
std::set<Key> keysDown;
std::set<Key> keysTaken;
std::set<int> pointersDown;
Vec2 position;
Input::Press lastPress;

template <class Test>
bool Happened(Test test) {
  const std::vector<InputEvent>& events = MainLoop::Events();
  return std::any_of(events.begin(), events.end(), test);
}
}  // namespace

void Input::RunFrame() {
  keysTaken.clear();
  for (const InputEvent& event : MainLoop::Events()) {
    switch (event.kind) {
      case InputEvent::Kind::KeyDown:
        keysDown.insert(event.key);
        break;
      case InputEvent::Kind::KeyUp:
        keysDown.erase(event.key);
        break;
      case InputEvent::Kind::PointerDown:
        // This leaves only the switch: other buttons still move the position below.
        if (event.button != 0) break;
        pointersDown.insert(event.pointer);
        lastPress = {event.position, Time::RealNow()};
        break;
      case InputEvent::Kind::PointerUp:
        if (event.button == 0) pointersDown.erase(event.pointer);
        break;
      case InputEvent::Kind::Unfocused:
        Reset();
        break;  // the releases will not be told
      default:
        break;
    }
    const bool moves = event.kind == InputEvent::Kind::PointerMove ||
                       event.kind == InputEvent::Kind::PointerDown ||
                       event.kind == InputEvent::Kind::PointerUp;
    if (moves) position = event.position;
  }
}

void Input::Take(Key key) {
  // The event stays in the frame's list, so KeyWentDown needs this set to pass over it. IsKeyDown
  // is false until another KeyDown event, which may be a repeat.
  keysTaken.insert(key);
  keysDown.erase(key);
}

void Input::Reset() {
  keysDown.clear();
  pointersDown.clear();
  lastPress = {};
}

bool Input::IsKeyDown(Key key) { return keysDown.contains(key); }

bool Input::KeyWentDown(Key key) {
  if (keysTaken.contains(key)) return false;
  return Happened([key](const InputEvent& event) {
    return event.kind == InputEvent::Kind::KeyDown && event.key == key && !event.repeated;
  });
}

bool Input::BackWentDown() { return KeyWentDown(Key::Escape); }

bool Input::IsPressed() { return !pointersDown.empty(); }

bool Input::PressWentDown() {
  return Happened([](const InputEvent& event) {
    return event.kind == InputEvent::Kind::PointerDown && event.button == 0;
  });
}

bool Input::PressWentUp() {
  return Happened([](const InputEvent& event) {
    return event.kind == InputEvent::Kind::PointerUp && event.button == 0;
  });
}

Vec2 Input::PointerPosition() { return position; }

const Input::Press& Input::LastPress() { return lastPress; }

}  // namespace engine
