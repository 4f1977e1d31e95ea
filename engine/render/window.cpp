/*
 * Runs the program's single window through SDL: its size, input, clipboard, cursor and frames,
 * with or without a display. Everything lives in one static State, and a null `window` there means
 * that there is no display, which sends most functions down a simpler path. Events from SDL, from
 * Inject and from changes of size collect in `events` until TakeEvents hands them over. Window
 * units are turned into screen positions, which are pixels counted upwards from the bottom-left
 * corner of the centred design area. When the display is lost, TakeEvents moves on to a presenter
 * in memory and reports Close. Wake is the call meant for other threads.
 */
#include "engine/render/window.h"

#include <SDL.h>
#include <SDL_image.h>
#include <poll.h>
#include <signal.h>
#include <sys/eventfd.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <stdexcept>
#include <utility>

#include "engine/core/log.h"
#include "engine/platform/files.h"
#include "engine/render/draw_list.h"
#include "engine/render/lost_display.h"
#include "engine/render/presenter.h"
#include "engine/render/read_event.h"
#include "engine/render/texture_pages.h"

namespace engine {

namespace {

struct State {
  SDL_Window* window = nullptr;  // null offscreen
  std::unique_ptr<Presenter> presenter;
  int width = 1280, height = 720;  // of the window, in its own units
  float density = 1;               // pixels a unit of the window
  bool needsDraw = true;
  Presenter* lost = nullptr;       // drew on a display that is gone; freeing it would ask there
  std::vector<InputEvent> events;  // that wait to be taken
  std::string clipboard;           // without a display
  std::array<SDL_Cursor*, 4> cursors{};
};

State& The() {
  static State state;
  return state;
}

ScreenPlace Place() {
  const State& s = The();
  const int width = static_cast<int>(static_cast<float>(s.width) * s.density);
  const int height = static_cast<int>(static_cast<float>(s.height) * s.density);
  const Vec2 size = Window::DesignSize * Window::Scale();
  // Rounding could exceed the window by a pixel or reach 0, hence the clamp. It needs an upper
  // bound of at least 1, which holds because sizes and density are kept at 1 or more wherever they
  // are set.
  const int w = std::clamp(static_cast<int>(std::lround(size.x)), 1, width);
  const int h = std::clamp(static_cast<int>(std::lround(size.y)), 1, height);
  // What is left over is split evenly: 1000 pixels with a screen of 800 give a left edge of 100.
  return {(width - w) / 2, (height - h) / 2, w, h, width, height};
}

std::runtime_error Failure(const std::string& what) {
  return std::runtime_error(what + ": " + SDL_GetError());
}

// Window points count downwards from the top, screen points upwards from the bottom. With density
// 2 and a screen of 1440 pixels that fills the window, the point 10, 20 becomes 20, 1400.
Vec2 ToScreen(Vec2 windowPoint) {
  const ScreenPlace screen = Place();
  const Vec2 pixels = windowPoint * The().density;
  return {pixels.x - static_cast<float>(screen.left),
          static_cast<float>(screen.top + screen.height) - pixels.y};
}

void ScreenChanged() {
  // Parts that others still hold are no longer found after this, so their pictures have to be
  // added again.
  TexturePages::Clear();  // everything has to be made for the new scale
  The().needsDraw = true;
  The().events.push_back({.kind = InputEvent::Kind::Resized});
}

void Measure() {
  // Needs the window and the presenter, which knows how many pixels the width has. The old place
  // is taken before anything changes, so that pages are thrown away only if the screen really
  // differs.
  State& s = The();
  const ScreenPlace before = Place();
  SDL_GetWindowSize(s.window, &s.width, &s.height);
  s.width = std::max(s.width, 1);
  s.height = std::max(s.height, 1);
  s.density = std::max(
      1.0f, static_cast<float>(s.presenter->WidthInPixels(s.width)) / static_cast<float>(s.width));
  if (Place() != before) ScreenChanged();
}

// What other threads write to when nobody listens for events of a display.
int WakeUpLine() {
  // Made on first use by whichever thread comes first, and kept to the end. It must not block:
  // WaitForEvents also reads it after a timeout, when nothing was written.
  static const int line = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
  return line;
}

// What concerns the window itself.
void Follow(const SDL_Event& event) {
  State& s = The();
  if (!s.window) return;
  // The card has lost what was on its textures. They are dropped, and a new frame is needed to
  // fill them again.
  if (event.type == SDL_RENDER_TARGETS_RESET || event.type == SDL_RENDER_DEVICE_RESET) {
    s.presenter->DropTextures();
    s.needsDraw = true;
  }
  if (event.type != SDL_WINDOWEVENT) return;
  if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) Measure();
  if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED ||
      event.window.event == SDL_WINDOWEVENT_EXPOSED) {
    s.needsDraw = true;
  }
}

// Whoever looks for events on a lost display may never return.
bool IsLost() { return The().lost || (The().window && IsDisplayLost()); }

// The program goes on without a display, so that it can save and end in order.
void LeaveLostDisplay() {
  State& s = The();
  Log::Error("The display is lost");
  // Gives the presenter up without destroying it. The pointer also marks the loss for IsLost and
  // for Close, which then keeps away from SDL's shutdown.
  s.lost = s.presenter.release();
  s.presenter = Presenter::InMemory(nullptr);
  // From here on HasDisplay is false, so the other functions take the path without display, and
  // TakeEvents doesn't come here twice.
  s.window = nullptr;
  s.events.push_back({.kind = InputEvent::Kind::Close});
}

// SDL asks to close the program for SIGTERM and Ctrl+C. The end of its terminal is no different.
void HearOfLostTerminal() {
  struct sigaction present = {};
  sigaction(SIGHUP, nullptr, &present);
  // Replaced only where the default is in force: a program started with nohup ignores the signal
  // and goes on doing so.
  if (present.sa_handler == SIG_DFL) signal(SIGHUP, [](int) { raise(SIGTERM); });
}

void SetIcon(const std::string& path) {
  if (SDL_Surface* const icon = IMG_Load(path.c_str())) {
    SDL_SetWindowIcon(The().window, icon);
    SDL_FreeSurface(icon);
  } else {
    Log::Error("Icon " + path + " can't be read: " + SDL_GetError());
  }
}

// With its frame, whose size nobody knows before.
bool FitsOnDisplay(int width, int height) {
  // An assumed height, in units of the window. A window of 1280 by 720 then needs 752 rows and is
  // opened maximized where just 728 are usable. If the room can't be found out, it counts as
  // enough.
  constexpr int kTitleBar = 32;
  SDL_Rect room;
  return SDL_GetDisplayUsableBounds(0, &room) != 0 ||
         (width <= room.w && height + kTitleBar <= room.h);
}

void OpenOnDisplay(const WindowOptions& options) {
  State& s = The();
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw Failure("There is no display");
  // Without one the library falls back on drivers that show nothing.
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  if (driver == "offscreen" || driver == "dummy" || driver == "evdev") {
    throw std::runtime_error("There is no display");
  }
  // X11 shows frames from memory without OpenGL. Wayland can't.
  if (driver == "x11") SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
  Uint32 flags = SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  if (!FitsOnDisplay(s.width, s.height)) flags |= SDL_WINDOW_MAXIMIZED;
  s.window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              s.width, s.height, flags);
  if (!s.window) throw Failure("The window can't be opened");
  SDL_SetWindowMinimumSize(s.window, 640, 360);
  s.presenter = Presenter::OnCard(s.window);
  // Without a usable card the frames are made in memory and shown in the same window.
  if (!s.presenter) s.presenter = Presenter::InMemory(s.window);
  WatchDisplay(s.window);
  SDL_StopTextInput();  // on by itself
  if (!options.icon.empty()) SetIcon(options.icon);
  // Comes last, since it asks the presenter. The window may have got another size than the one
  // wished for, above all when maximized.
  Measure();
}

}  // namespace

void Window::Open(const WindowOptions& options) {
  Close();
  State& s = The();
  s.width = std::max(options.width, 1);
  s.height = std::max(options.height, 1);
  // Hints are set before SDL starts. This one keeps a touch from arriving a second time as a mouse
  // event.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  // The click that brings the window to the front also reaches the program.
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
  if (SDL_InitSubSystem(SDL_INIT_EVENTS) != 0) throw Failure("Input can't be read");
  HearOfLostTerminal();
  try {
    if (options.offscreen) {
      s.presenter = Presenter::InMemory(nullptr);
    } else {
      OpenOnDisplay(options);
    }
  } catch (...) {
    // Undoes whatever was opened so far, so that a failed Open leaves no half-made window. The
    // exception then goes on to the caller.
    Close();
    throw;
  }
  // Offscreen nothing else reports the first size. On a display Measure may have done so already,
  // so two Resized events can wait.
  ScreenChanged();
}

void Window::Close() {
  State& s = The();
  // The presenter draws on the window, so it has to go before it.
  s.presenter = nullptr;
  if (s.window) SDL_DestroyWindow(s.window);
  if (s.lost) return;  // SDL would say goodbye to the display
  SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
  // Resets everything, including events not yet taken and the clipboard kept here.
  s = State();
}

bool Window::IsOpen() { return The().presenter != nullptr; }

bool Window::HasDisplay() { return The().window; }

// ---- the screen ----

Vec2 Window::ScreenSize() {
  const ScreenPlace screen = Place();
  return {static_cast<float>(screen.width), static_cast<float>(screen.height)};
}

float Window::Scale() {
  const State& s = The();
  // Pixels for one unit of the design. The tighter direction decides, so that the whole design
  // fits: a window 1.5 times as wide and twice as high, at density 2, gives 3.
  return s.density * std::min(static_cast<float>(s.width) / DesignSize.x,
                              static_cast<float>(s.height) / DesignSize.y);
}

void Window::Resize(int width, int height) {
  State& s = The();
  // The new size arrives later as an event, which Follow passes to Measure. Until then the old
  // size holds.
  if (s.window) return SDL_SetWindowSize(s.window, width, height);  // reported when it has happened
  if (width == s.width && height == s.height) return;
  s.width = std::max(width, 1);
  s.height = std::max(height, 1);
  ScreenChanged();
}

// ---- input ----

std::vector<InputEvent> Window::TakeEvents() {
  SDL_Event event;
  // The loss is checked before each poll, not once, because the display can go away between two
  // events.
  while (IsOpen() && !IsLost() && SDL_PollEvent(&event)) {
    // Comes before the position is worked out, so that an event after a change of size is placed
    // on the new screen.
    Follow(event);
    std::optional<InputEvent> read = ReadEvent(event);
    if (!read) continue;
    // These positions are shares of the window: 0.5 across 1280 units becomes 640. ToScreen
    // expects units, so this must come first.
    if (read->pointer > 0) {
      read->position =
          read->position * Vec2{static_cast<float>(The().width), static_cast<float>(The().height)};
    }
    read->position = ToScreen(read->position);
    The().events.push_back(std::move(*read));
  }
  if (HasDisplay() && IsLost()) LeaveLostDisplay();
  return std::exchange(The().events, {});
}

// Nothing is converted here, so a position must already be in screen pixels from the bottom-left.
// It has no lock, unlike what Wake uses, and belongs to the thread that takes the events.
void Window::Inject(InputEvent event) { The().events.push_back(std::move(event)); }

void Window::WaitForEvents(float seconds) {
  if (!The().events.empty() || seconds <= 0) return;
  // Rounded up, since a wait of 0.4 ms would otherwise become 0 and the caller would spin.
  const int time = static_cast<int>(std::ceil(seconds * 1000));
  if (HasDisplay()) {
    // With null SDL leaves the event in its queue, where TakeEvents finds it.
    if (!IsLost()) SDL_WaitEventTimeout(nullptr, time);
    return;
  }
  // Without a display SDL would look for events a thousand times a second. Signals end the wait
  // too, unless they come just before it.
  constexpr int longest = 500;
  pollfd line{WakeUpLine(), POLLIN, 0};
  // The limit of half a second bounds how late a signal that came just before is noticed. Callers
  // must expect to return before their time is over.
  poll(&line, 1, std::min(time, longest));
  eventfd_t calls;
  // Sets the counter back to 0, or the next wait would end at once. Several calls of Wake before
  // it count as one.
  eventfd_read(line.fd, &calls);
}

void Window::Wake() {
  // Touches nothing in State and serves both kinds of waiting, so the calling thread needn't know
  // which is in use. A wake-up that comes before the wait isn't lost, as queue and counter both
  // keep it.
  SDL_Event event = {};
  event.type = SDL_USEREVENT;
  SDL_PushEvent(&event);
  eventfd_write(WakeUpLine(), 1);
}

void Window::StartTextInput(Area caret) {
  if (!HasDisplay()) return;
  const ScreenPlace screen = Place();
  const float density = The().density;
  const float bottom = static_cast<float>(screen.top + screen.height);
  // The way back from ToScreen: with density 2 and a bottom at 1440, a caret whose upper edge is
  // at 1400 begins at 20. The added 1 keeps a thin caret from becoming an empty box.
  const SDL_Rect box{static_cast<int>((static_cast<float>(screen.left) + caret.min.x) / density),
                     static_cast<int>((bottom - caret.max.y) / density),
                     static_cast<int>(caret.Size().x / density) + 1,
                     static_cast<int>(caret.Size().y / density) + 1};
  // Set even while input is active, so that calling again moves the box along with the caret.
  SDL_SetTextInputRect(&box);
  if (!SDL_IsTextInputActive()) SDL_StartTextInput();
}

void Window::StopTextInput() {
  if (HasDisplay()) SDL_StopTextInput();
}

void Window::SetCursor(Cursor cursor) {
  if (!HasDisplay()) return;
  // In the order of Cursor, whose values index both this table and the cursors made so far. A new
  // cursor needs an entry here and room in State::cursors.
  constexpr SDL_SystemCursor ids[] = {SDL_SYSTEM_CURSOR_ARROW, SDL_SYSTEM_CURSOR_HAND,
                                      SDL_SYSTEM_CURSOR_IBEAM, SDL_SYSTEM_CURSOR_SIZEALL};
  SDL_Cursor*& made = The().cursors[static_cast<size_t>(cursor)];
  if (!made) made = SDL_CreateSystemCursor(ids[static_cast<size_t>(cursor)]);
  if (SDL_GetCursor() != made) SDL_SetCursor(made);
}

std::string Window::Clipboard() {
  if (!HasDisplay()) return The().clipboard;
  char* const text = SDL_GetClipboardText();
  const std::string copy = text ? text : "";
  // The text belongs to SDL's allocator, so it is copied first and freed here.
  SDL_free(text);
  return copy;
}

void Window::SetClipboard(const std::string& text) {
  // Kept on a display too, so that after its loss Clipboard still returns what the program last
  // set.
  The().clipboard = text;
  if (HasDisplay()) SDL_SetClipboardText(text.c_str());
}

// ---- drawing ----

void Window::Draw(const DrawList& frame) {
  State& s = The();
  if (!s.presenter) return;
  s.presenter->Show(frame, Place());
  s.needsDraw = false;
  // Comes after Show, when the pages of this frame are no longer being read.
  TexturePages::EndFrame(frame);
}

bool Window::NeedsDraw() { return The().needsDraw; }

void Window::SavePicture(const std::string& path) {
  Presenter::Shot shot = IsOpen() ? The().presenter->Read() : Presenter::Shot();
  if (shot.pixels.empty()) throw std::runtime_error("Nothing was drawn yet to take a picture of");
  // The surface borrows the pixels of `shot` and doesn't copy them, so `shot` must outlive it.
  SDL_Surface* const picture = SDL_CreateRGBSurfaceWithFormatFrom(
      shot.pixels.data(), shot.width, shot.height, 24, shot.width * 3, SDL_PIXELFORMAT_RGB24);
  // Enough for pixels that don't compress.
  Bytes file(shot.pixels.size() + shot.pixels.size() / 64 + 4096);
  // The memory can't grow. For 1280 by 720 there are 2,812,096 bytes for 2,764,800 of pixels, and
  // a picture that needed more would make the writing fail.
  SDL_RWops* const writer = SDL_RWFromMem(file.data(), static_cast<int>(file.size()));
  // The 0 leaves the writer open, because its position tells the length of the file in the next
  // line.
  const bool isDone = IMG_SavePNG_RW(picture, writer, 0) == 0;
  file.resize(static_cast<size_t>(SDL_RWtell(writer)));
  SDL_RWclose(writer);
  SDL_FreeSurface(picture);
  if (!isDone) throw Failure("The picture can't be written");
  Files::Write(path, file);
}

}  // namespace engine
