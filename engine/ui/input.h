// The keys and presses of this frame.
#pragma once

#include "engine/render/input_event.h"

namespace engine {

class Input {
 public:
  static bool IsKeyDown(Key key);
  static bool KeyWentDown(Key key);  // in this frame, without repeats
  static bool BackWentDown();        // Escape, or the back key of a phone

  // The primary button or any finger.
  static bool IsPressed();
  static bool PressWentDown();
  static bool PressWentUp();
  static Vec2 PointerPosition();  // screen pixels from the bottom-left corner
  struct Press {
    Vec2 position;
    double time = -1;  // of Time::RealNow
  };
  static const Press& LastPress();

  // A key that a text field has used is none for the rest of the frame.
  static void Take(Key key);

  static void RunFrame();  // the frame loop's part
  static void Reset();
};

}  // namespace engine
