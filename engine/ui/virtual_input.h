// Input by name, whoever gives it: keys, on-screen pads and buttons. "Horizontal", "Vertical" and
// "Fire1" are fed by the keyboard.
#pragma once

#include <string_view>

namespace engine {

class VirtualInput {
 public:
  // An axis is there for as long as it is registered; a fresh one reads 0.
  static void RegisterAxis(std::string_view name);
  static void UnregisterAxis(std::string_view name);
  static void SetAxis(std::string_view name, float value);
  static float Axis(std::string_view name);  // -1 to 1

  // Each press is seen as "went down" in exactly one frame, the one after it: whoever sets it in
  // the middle of a frame reaches all hooks alike. Up and at once down again is a new press.
  static void SetButtonDown(std::string_view name);
  static void SetButtonUp(std::string_view name);
  static bool IsButtonDown(std::string_view name);
  static bool ButtonWentDown(std::string_view name);

  static void RunFrame();  // the frame loop's part
  static void Reset();
};

}  // namespace engine
