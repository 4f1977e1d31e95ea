// The keys and presses of this frame.
#pragma once

#include <vector>

#include "engine/render/input_event.h"

namespace engine {

class Input {
 public:
  // The frame loop hands over what the window reported, before anything else runs.
  static void BeginFrame(std::vector<InputEvent> events);
  static const std::vector<InputEvent>& Events();

  static bool IsKeyDown(Key key);
  static bool KeyWentDown(Key key);  // in this frame, without repeats
  static bool KeyWentUp(Key key);
  static bool BackWentDown();  // Escape, or the back key of a phone

  // The primary button or any finger.
  static bool IsPressed();
  static bool PressWentDown();
  static bool PressWentUp();
  static Vec2 PointerPosition();  // screen pixels from the bottom-left corner

  static void Reset();
};

}  // namespace engine
