// What the window reports: pointer, keys, text and its own changes. Walk-throughs and tests inject
// the same events.
#pragma once

#include <cstdint>
#include <string>

#include "engine/core/geometry.h"

namespace engine {

// Letters and digits are their upper-case characters: Key('A').
enum class Key : uint16_t {
  None = 0,
  Backspace = 8,
  Tab = 9,
  Enter = 13,  // both Enter keys
  Escape = 27,
  Space = ' ',
  Delete = 127,
  Left = 256,
  Right,
  Up,
  Down,
  Home,
  End,
  PageUp,
  PageDown,
  Shift,
  Control,
  Alt,
  F1 = 300,  // to F12 = 311
};

struct InputEvent {
  enum class Kind {
    PointerMove,
    PointerDown,
    PointerUp,
    Wheel,
    KeyDown,
    KeyUp,
    Text,         // what was typed or chosen in the input method
    Composition,  // the unfinished text of an input method; empty when it ends
    Resized,      // screen size or scale changed
    Focused,
    Unfocused,
    Hidden,  // minimised; the program is paused
    Shown,
    Close  // the window is closed, the program told to end, or the display lost: save, then quit
  };
  Kind kind = Kind::PointerMove;

  Vec2 position;    // of the pointer, in screen pixels from the bottom-left corner
  int pointer = 0;  // 0 the mouse, 1 and up fingers
  int button = 0;   // 0 primary, 1 secondary, 2 middle
  Vec2 wheel;       // notches: y up, x to the right

  Key key = Key::None;
  bool repeated = false;  // by holding the key
  bool shift = false, control = false, alt = false;

  std::string text;
  int caret = 0;  // within the composition, in UTF-16 units
};

}  // namespace engine
