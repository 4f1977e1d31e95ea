#include "engine/render/lost_display.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <dlfcn.h>

struct wl_display;

namespace engine {

// Looks in a library that SDL has loaded already.
template <class Function>
static Function* Find(const char* library, const char* name) {
  void* const loaded = dlopen(library, RTLD_LAZY | RTLD_NOLOAD);
  return loaded ? reinterpret_cast<Function*>(dlsym(loaded, name)) : nullptr;
}

// ---- X11 tells of it ----

static bool hasTold = false;

#ifdef SDL_VIDEO_DRIVER_X11

static Window ours = 0;

// A window that somebody else has destroyed is as good as a lost display. Other complaints of the
// server are harmless.
static int HearComplaint(Display*, XErrorEvent* complaint) {
  if (complaint->error_code == BadWindow && complaint->resourceid == ours) hasTold = true;
  return 0;
}

// Of a lost connection the library tells two handlers, and ends the program in the second one; old
// versions have no second one to replace.
static void WatchX11(const SDL_SysWMinfo& info) {
  using ExitHandler = void (*)(Display*, void*);
  const char* const library = "libX11.so.6";
  const auto setComplaint = Find<decltype(XSetErrorHandler)>(library, "XSetErrorHandler");
  const auto setLoss = Find<decltype(XSetIOErrorHandler)>(library, "XSetIOErrorHandler");
  const auto setExit = Find<void(Display*, ExitHandler, void*)>(library, "XSetIOErrorExitHandler");
  if (!setComplaint || !setLoss || !setExit) return;
  ours = info.info.x11.window;
  setComplaint(&HearComplaint);
  setLoss([](Display*) { return 0; });
  setExit(
      info.info.x11.display, [](Display*, void*) { hasTold = true; }, nullptr);
}

#endif

// ---- Wayland is asked ----

static wl_display* wayland = nullptr;
static int (*errorOf)(wl_display*) = nullptr;

void WatchDisplay(SDL_Window* window) {
  hasTold = false;
  errorOf = nullptr;
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info)) return;
#ifdef SDL_VIDEO_DRIVER_X11
  if (info.subsystem == SDL_SYSWM_X11) WatchX11(info);
#endif
#ifdef SDL_VIDEO_DRIVER_WAYLAND
  if (info.subsystem != SDL_SYSWM_WAYLAND) return;
  wayland = info.info.wl.display;
  errorOf = Find<int(wl_display*)>("libwayland-client.so.0", "wl_display_get_error");
#endif
}

bool IsDisplayLost() { return hasTold || (errorOf && errorOf(wayland) != 0); }

}  // namespace engine
