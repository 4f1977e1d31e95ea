/*
 * Merges named input from two sources. Pads and on-screen buttons write into two maps, while the
 * keyboard is read directly for axes and turned into button presses by RunFrame. Axis adds both
 * sources up; buttons remember the frame of their last press, from which ButtonWentDown works out
 * its answer.
 */
#include "engine/ui/virtual_input.h"

#include <algorithm>
#include <map>
#include <string>

#include "engine/core/time.h"
#include "engine/scene/main_loop.h"
#include "engine/ui/input.h"

namespace engine {

namespace {

struct Button {
  bool down = false;
  // With -2 a button that was not pressed yet fails the test against Frame() - 1 in frame 0 too,
  // where that is -1.
  int64_t pressed = -2;  // the frame in which it was last set down
};

std::map<std::string, float, std::less<>> axes;
std::map<std::string, Button, std::less<>> buttons;

// What the keyboard adds.
float KeyAxis(Key low, Key high) {
  // Both keys held cancel out to 0.
  return static_cast<float>(Input::IsKeyDown(high)) - static_cast<float>(Input::IsKeyDown(low));
}

float KeyboardAxis(std::string_view name) {
  if (name == "Horizontal") return KeyAxis(Key::Left, Key::Right) + KeyAxis(Key('A'), Key('D'));
  if (name == "Vertical") return KeyAxis(Key::Down, Key::Up) + KeyAxis(Key('S'), Key('W'));
  return 0;
}

constexpr std::string_view kFire = "Fire1";
bool IsFireKey(Key key) { return key == Key::Control; }

const Button* Find(std::string_view name) {
  const auto found = buttons.find(name);
  return found == buttons.end() ? nullptr : &found->second;
}

}  // namespace

void VirtualInput::RunFrame() {
  for (const InputEvent& event : MainLoop::Events()) {
    if (!IsFireKey(event.key) || event.repeated) continue;
    if (event.kind == InputEvent::Kind::KeyDown) SetButtonDown(kFire);
    if (event.kind == InputEvent::Kind::KeyUp) SetButtonUp(kFire);
  }
}

// Registering a name again puts its value back to 0.
void VirtualInput::RegisterAxis(std::string_view name) { axes[std::string(name)] = 0; }

void VirtualInput::UnregisterAxis(std::string_view name) {
  const auto found = axes.find(name);
  if (found != axes.end()) axes.erase(found);
}

void VirtualInput::SetAxis(std::string_view name, float value) {
  const auto found = axes.find(name);
  // A value for an axis that isn't registered is dropped.
  if (found != axes.end()) found->second = value;
}

float VirtualInput::Axis(std::string_view name) {
  const auto found = axes.find(name);
  const float pad = found == axes.end() ? 0 : found->second;
  // Right and D together give 2, a pad at 0.6 with one key 1.6; both read 1. The keyboard's part
  // counts even when no axis is registered.
  return std::clamp(pad + KeyboardAxis(name), -1.0f, 1.0f);
}

void VirtualInput::SetButtonDown(std::string_view name) {
  Button& button = buttons[std::string(name)];
  // Keeps the frame of the first press, so a button that is held doesn't go down anew.
  if (button.down) return;
  button.down = true;
  button.pressed = Time::Frame();
}

void VirtualInput::SetButtonUp(std::string_view name) { buttons[std::string(name)].down = false; }

bool VirtualInput::IsButtonDown(std::string_view name) {
  const Button* button = Find(name);
  return button && button->down;
}

bool VirtualInput::ButtonWentDown(std::string_view name) {
  const Button* button = Find(name);
  // Pressed in frame 41, a button reads true throughout 42, even if it was released meanwhile, and
  // false in 43. IsButtonDown shows it in 41 already.
  return button && button->pressed == Time::Frame() - 1;
}

void VirtualInput::Reset() {
  // Axes lose their registration too: SetAxis has no effect until they are registered again.
  axes.clear();
  buttons.clear();
}

}  // namespace engine
