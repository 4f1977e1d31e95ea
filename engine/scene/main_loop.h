// The frame loop: one fixed order for all that happens in a frame, as fast as the clock says or
// stepped by hand.
//
//   1 input             5 OnFrame of scripts        9 layout
//   2 fixed steps       6 timed calls, tasks       10 drawing
//   3 posted actions    7 tweens, animations       11 tasks that wait for the end of the frame
//   4 pointer events    8 OnAfterFrame of scripts  12 removal of what was destroyed
//
// What a hook throws is logged, and the frame goes on.
#pragma once

#include <functional>
#include <vector>

#include "engine/render/input_event.h"

namespace engine {

class MainLoop {
 public:
  // The steps that other rooms fill. Works of one step run in the order in which they were added.
  // Draw runs only when a new picture was asked for.
  enum class Step { Input, Pointer, Layout, Draw };
  static void Add(Step step, std::function<void()> work);

  // What the window reported for this frame, in order.
  static const std::vector<InputEvent>& Events();

  // Runs frames at the frame rate until Quit. While nothing moves it sleeps until an event, a
  // posted action or a due call; scripts that want frames then get ten a second.
  static void Run();
  static void SetFrameRate(int framesPerSecond);
  static int FrameRate();

  // Frames by hand, as tests and walk-throughs do; the clock then shows what they say.
  static void RunFrame(float seconds = 1.0f / 30);
  static void RunFrames(int count, float seconds = 1.0f / 30);

  static void Quit();  // ends Run after this frame
  static bool IsQuitting();

  // The end of the program: all scripts hear of it, then the preferences are flushed, and only then
  // anything is removed.
  static void End();

  // Asks for a new picture. Whatever changes its look calls it; without a call nothing is drawn.
  static void Redraw();
  static bool NeedsDraw();

  // Ends the sleep of an idle loop; any thread may call it.
  static void Wake();
};

}  // namespace engine
