/*
 * Translates single SDL events into input events and gives nothing for the kinds it doesn't know.
 * ReadEvent lets Read choose a reader by the event's type, then adds the modifier keys to whatever
 * came back. The only state kept here is the list of touching fingers, so touch events have to
 * come in their order and from one thread.
 */
#include "engine/render/read_event.h"

#include <SDL.h>

#include <algorithm>
#include <vector>

#include "engine/core/text.h"

namespace engine {

using Kind = InputEvent::Kind;

// SDL names letter keys by their small letters and ours are capitals: 'q', 113, becomes 81. Other
// ASCII codes pass through unchanged, and what no rule covers becomes Key::None.
static Key ToKey(SDL_Keycode code) {
  if (code >= 'a' && code <= 'z') return Key(code - 'a' + 'A');
  if (code > 0 && code < 128) return Key(code);
  // Relies on F1 to F12 being consecutive in both enumerations: F5 is F1 + 4.
  if (code >= SDLK_F1 && code <= SDLK_F12) return Key(static_cast<int>(Key::F1) + code - SDLK_F1);
  // Left and right modifiers become one key, and the back button of Android acts as Escape.
  constexpr std::pair<int, Key> others[] = {
      {SDLK_KP_ENTER, Key::Enter},    {SDLK_AC_BACK, Key::Escape}, {SDLK_LEFT, Key::Left},
      {SDLK_RIGHT, Key::Right},       {SDLK_UP, Key::Up},          {SDLK_DOWN, Key::Down},
      {SDLK_HOME, Key::Home},         {SDLK_END, Key::End},        {SDLK_PAGEUP, Key::PageUp},
      {SDLK_PAGEDOWN, Key::PageDown}, {SDLK_LSHIFT, Key::Shift},   {SDLK_RSHIFT, Key::Shift},
      {SDLK_LCTRL, Key::Control},     {SDLK_RCTRL, Key::Control},  {SDLK_LALT, Key::Alt},
      {SDLK_RALT, Key::Alt}};
  for (const auto& [theirs, ours] : others) {
    if (theirs == code) return ours;
  }
  return Key::None;
}

static Vec2 Point(int x, int y) { return {static_cast<float>(x), static_cast<float>(y)}; }

// Left is 0 and right is 1; the middle button and the extra ones of some mice all become 2.
static InputEvent ReadButton(const SDL_MouseButtonEvent& event) {
  return {.kind = event.state == SDL_PRESSED ? Kind::PointerDown : Kind::PointerUp,
          .position = Point(event.x, event.y),
          .button = event.button == SDL_BUTTON_LEFT    ? 0
                    : event.button == SDL_BUTTON_RIGHT ? 1
                                                       : 2};
}

// Fingers are numbered in the order in which they touch; numbers of lifted ones are used again.
static InputEvent ReadFinger(const SDL_TouchFingerEvent& event) {
  constexpr SDL_FingerID lifted = -1;
  // The place in this list, plus 1, is the finger's number. Fingers 10 and 11 get 1 and 2; when 10
  // is lifted, its place is marked free, and a new finger 12 gets 1 while 11 keeps 2.
  static std::vector<SDL_FingerID> fingers;
  auto finger = std::find(fingers.begin(), fingers.end(), event.fingerId);
  // A finger that isn't known takes the first free place, and the list grows only when there is
  // none.
  if (finger == fingers.end()) finger = std::find(fingers.begin(), fingers.end(), lifted);
  if (finger == fingers.end()) finger = fingers.insert(fingers.end(), lifted);
  *finger = event.type == SDL_FINGERUP ? lifted : event.fingerId;
  // The number comes from the place and not from its content, so PointerUp still carries the right
  // one after the place was freed.
  return {.kind = event.type == SDL_FINGERDOWN ? Kind::PointerDown
                  : event.type == SDL_FINGERUP ? Kind::PointerUp
                                               : Kind::PointerMove,
          .position = {event.x, event.y},
          .pointer = static_cast<int>(finger - fingers.begin()) + 1};
}

static InputEvent ReadWheel(const SDL_MouseWheelEvent& event) {
  // With a flipped wheel SDL reports both directions the other way round; the sign undoes that.
  const float sign = event.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
  return {.kind = Kind::Wheel,
          .position = Point(event.mouseX, event.mouseY),
          .wheel = Vec2{event.preciseX, event.preciseY} * sign};
}

static InputEvent ReadKey(const SDL_KeyboardEvent& event) {
  return {.kind = event.state == SDL_PRESSED ? Kind::KeyDown : Kind::KeyUp,
          .key = ToKey(event.keysym.sym),
          .repeated = event.repeat != 0};
}

static InputEvent ReadComposition(const char* text, int caret) {
  const std::string_view whole = text;
  // Walks over that many characters to find the byte offset, then measures the text before it with
  // text::Length. A caret beyond the text stops at its end, and a negative one stays at 0.
  size_t end = 0;  // the caret counts characters
  while (caret-- > 0 && end < whole.size()) text::Next(whole, end);
  return {.kind = Kind::Composition,
          .text = text,
          .caret = static_cast<int>(text::Length(whole.substr(0, end)))};
}

static std::optional<InputEvent> ReadWindow(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_FOCUS_GAINED:
      return InputEvent{.kind = Kind::Focused};
    case SDL_WINDOWEVENT_FOCUS_LOST:
      return InputEvent{.kind = Kind::Unfocused};
    case SDL_WINDOWEVENT_MINIMIZED:
      return InputEvent{.kind = Kind::Hidden};
    case SDL_WINDOWEVENT_RESTORED:
      return InputEvent{.kind = Kind::Shown};
    // Other changes of the window, such as its size, give no input event.
    default:
      return std::nullopt;
  }
}

static std::optional<InputEvent> Read(const SDL_Event& event) {
  switch (event.type) {
    case SDL_MOUSEMOTION:
      // Names no kind, so the default one of InputEvent applies.
      return InputEvent{.position = Point(event.motion.x, event.motion.y)};
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      return ReadButton(event.button);
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
      return ReadFinger(event.tfinger);
    case SDL_MOUSEWHEEL:
      return ReadWheel(event.wheel);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      return ReadKey(event.key);
    case SDL_TEXTINPUT:
      return InputEvent{.kind = Kind::Text, .text = event.text.text};
    case SDL_TEXTEDITING:
      return ReadComposition(event.edit.text, event.edit.start);
    case SDL_TEXTEDITING_EXT: {
      const InputEvent composition = ReadComposition(event.editExt.text, event.editExt.start);
      // The long form of this event owns its text, and whoever receives it has to free it. So an
      // event of this type may be read only once.
      SDL_free(event.editExt.text);
      return composition;
    }
    case SDL_WINDOWEVENT:
      return ReadWindow(event.window);
    case SDL_QUIT:
      return InputEvent{.kind = Kind::Close};
    default:
      return std::nullopt;
  }
}

std::optional<InputEvent> ReadEvent(const SDL_Event& event) {
  std::optional<InputEvent> read = Read(event);
  if (!read) return read;
  // What is held now may have been pressed or let go after a key that waited to be read.
  const bool isKey = event.type == SDL_KEYDOWN || event.type == SDL_KEYUP;
  // Key events carry the modifiers of their own moment; for the others the present state has to
  // do.
  const int held = isKey ? event.key.keysym.mod : static_cast<int>(SDL_GetModState());
  read->shift = held & KMOD_SHIFT;
  read->control = held & KMOD_CTRL;
  read->alt = held & KMOD_ALT;
  return read;
}

}  // namespace engine
