// The window that the program is seen through, or its stand-in without a display: the same drawing,
// on no screen. There is one a program. Sizes can be asked, and set, without any window.
#pragma once

#include <string>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/render/input_event.h"

namespace engine {

class DrawList;

struct WindowOptions {
  std::string title;
  std::string icon;  // a picture file
  int width = 1280, height = 720;
  bool offscreen = false;
};

class Window {
 public:
  // Throws std::runtime_error with one clear line, as when there is no display.
  static void Open(const WindowOptions& options);
  static void Close();
  static bool IsOpen();
  static bool HasDisplay();  // open, and not offscreen

  // ---- the screen ----
  // Interfaces are designed for 1280 x 720. The screen is the largest part of the window with that
  // shape, centred between bars. All positions are its pixels from its bottom-left corner.
  static constexpr Vec2 DesignSize{1280, 720};
  static Vec2 ScreenSize();
  static float Scale();  // pixels per design unit
  static void Resize(int width, int height);

  // ---- input ----
  // What came since the last call, in order. Injected events are reported as if they were real.
  static std::vector<InputEvent> TakeEvents();
  static void Inject(InputEvent event);
  static void WaitForEvents(float seconds);  // may return early; does when something comes
  static void Wake();                        // ends the wait; any thread may call it

  // Typing: while on, keys give texts and compositions. The input method shows its choices beside
  // the area, which is where the caret is.
  static void StartTextInput(Area caret);
  static void StopTextInput();

  enum class Cursor { Arrow, Hand, Text, Move };
  static void SetCursor(Cursor cursor);
  static std::string Clipboard();
  static void SetClipboard(const std::string& text);

  // ---- drawing ----
  // Shows a frame, which stays until the next. Nothing needs to be drawn while nothing changes,
  // except when NeedsDraw says that the system lost the picture.
  static void Draw(const DrawList& frame);
  static bool NeedsDraw();

  // Writes the last frame as a PNG, bars left out. The file appears only when complete. Throws what
  // Files::Write throws.
  static void SavePicture(const std::string& path);
};

}  // namespace engine
