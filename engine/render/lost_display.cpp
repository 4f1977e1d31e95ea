#include "engine/render/lost_display.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <dlfcn.h>

namespace engine {

#ifdef SDL_VIDEO_DRIVER_X11

void HearOfLostDisplay(SDL_Window* window, void (*hear)()) {
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;

  // SDL has loaded the library already. It asks two handlers, and ends the program in the second
  // one; old versions have no second one to replace.
  using SetErrorHandler = int (*(*)(int (*)(Display*)))(Display*);
  using SetExitHandler = void (*)(Display*, void (*)(Display*, void*), void*);
  void* const library = dlopen("libX11.so.6", RTLD_LAZY | RTLD_NOLOAD);
  if (!library) return;
  const auto setError = reinterpret_cast<SetErrorHandler>(dlsym(library, "XSetIOErrorHandler"));
  const auto setExit = reinterpret_cast<SetExitHandler>(dlsym(library, "XSetIOErrorExitHandler"));
  if (!setError || !setExit) return;
  static void (*listener)() = nullptr;
  listener = hear;
  setError([](Display*) { return 0; });
  setExit(
      info.info.x11.display, [](Display*, void*) { listener(); }, nullptr);
}

#else

void HearOfLostDisplay(SDL_Window*, void (*)()) {}

#endif

}  // namespace engine
