#include "engine/render/lost_display.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <dlfcn.h>

namespace engine {

#ifdef SDL_VIDEO_DRIVER_X11

static void (*listener)() = nullptr;
static Window ours = 0;

// A window that somebody else has destroyed is as good as a lost display. Other complaints of the
// server are harmless.
static int HearComplaint(Display*, XErrorEvent* complaint) {
  if (complaint->error_code == BadWindow && complaint->resourceid == ours) listener();
  return 0;
}

void HearOfLostDisplay(SDL_Window* window, void (*hear)()) {
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;

  // SDL has loaded the library already. Of a lost connection it tells two handlers, and ends the
  // program in the second one; old versions have no second one to replace.
  using SetExitHandler = void (*)(Display*, void (*)(Display*, void*), void*);
  void* const library = dlopen("libX11.so.6", RTLD_LAZY | RTLD_NOLOAD);
  if (!library) return;
  const auto setComplaint =
      reinterpret_cast<decltype(&XSetErrorHandler)>(dlsym(library, "XSetErrorHandler"));
  const auto setLoss =
      reinterpret_cast<decltype(&XSetIOErrorHandler)>(dlsym(library, "XSetIOErrorHandler"));
  const auto setExit = reinterpret_cast<SetExitHandler>(dlsym(library, "XSetIOErrorExitHandler"));
  if (!setComplaint || !setLoss || !setExit) return;
  listener = hear;
  ours = info.info.x11.window;
  setComplaint(&HearComplaint);
  setLoss([](Display*) { return 0; });
  setExit(
      info.info.x11.display, [](Display*, void*) { listener(); }, nullptr);
}

#else

void HearOfLostDisplay(SDL_Window*, void (*)()) {}

#endif

}  // namespace engine
