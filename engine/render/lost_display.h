// Survives the end of the display server: Xlib would end the program at once, without saving, and
// on Wayland whoever looks for events may never return. For the window only.
#pragma once

struct SDL_Window;

namespace engine {

void WatchDisplay(SDL_Window* window);
// That of the window. Nothing may be drawn there any more, or asked.
bool IsDisplayLost();

}  // namespace engine
