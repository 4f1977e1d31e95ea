// Survives the end of the display server: Xlib would end the program at once, without saving. For
// the window only.
#pragma once

struct SDL_Window;

namespace engine {

// `hear` is called once the window's display is gone. Nothing may be drawn there any more.
void HearOfLostDisplay(SDL_Window* window, void (*hear)());

}  // namespace engine
