#include "engine/render/window.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <stdexcept>
#include <unordered_map>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "engine/render/draw_list.h"
#include "engine/render/texture_pages.h"

namespace engine {

namespace {

constexpr SDL_Color kNight{0x14, 0x11, 0x0e, 0xff};  // behind everything, and in the bars

struct State {
  SDL_Window* window = nullptr;    // null offscreen
  SDL_Surface* surface = nullptr;  // what is drawn to offscreen
  SDL_Renderer* renderer = nullptr;
  int width = 1280, height = 720;                  // of the window, in its own units
  float density = 1;                               // pixels a unit of the window
  std::unordered_map<int, SDL_Texture*> textures;  // by page
  std::optional<DrawList> last;                    // frame, for pictures of it
  int64_t frame = 0;
  bool needsDraw = true;

  std::vector<InputEvent> events;  // that wait to be taken
  std::string clipboard;           // without a display
  std::vector<SDL_FingerID> fingers;
};

State& The() {
  static State state;
  return state;
}

// The screen within the window, in pixels from the top-left corner.
SDL_Rect Viewport() {
  const State& s = The();
  const float width = static_cast<float>(s.width) * s.density;
  const float height = static_cast<float>(s.height) * s.density;
  const float scale = Window::Scale();
  const int w = static_cast<int>(std::lround(Window::DesignSize.x * scale));
  const int h = static_cast<int>(std::lround(Window::DesignSize.y * scale));
  return {(static_cast<int>(width) - w) / 2, (static_cast<int>(height) - h) / 2, w, h};
}

std::runtime_error Failure(const std::string& what) {
  return std::runtime_error(what + ": " + SDL_GetError());
}

// ---- input ----

Vec2 ToScreen(float x, float y) {
  const SDL_Rect view = Viewport();
  const float density = The().density;
  return {x * density - static_cast<float>(view.x),
          static_cast<float>(view.y + view.h) - y * density};
}

Key ToKey(SDL_Keycode code) {
  if (code >= 'a' && code <= 'z') return Key(code - 'a' + 'A');
  if (code > 0 && code < 128) return Key(code);
  if (code >= SDLK_F1 && code <= SDLK_F12) return Key(static_cast<int>(Key::F1) + code - SDLK_F1);
  switch (code) {
    case SDLK_KP_ENTER:
      return Key::Enter;
    case SDLK_AC_BACK:
      return Key::Escape;
    case SDLK_LEFT:
      return Key::Left;
    case SDLK_RIGHT:
      return Key::Right;
    case SDLK_UP:
      return Key::Up;
    case SDLK_DOWN:
      return Key::Down;
    case SDLK_HOME:
      return Key::Home;
    case SDLK_END:
      return Key::End;
    case SDLK_PAGEUP:
      return Key::PageUp;
    case SDLK_PAGEDOWN:
      return Key::PageDown;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT:
      return Key::Shift;
    case SDLK_LCTRL:
    case SDLK_RCTRL:
      return Key::Control;
    case SDLK_LALT:
    case SDLK_RALT:
      return Key::Alt;
    default:
      return Key::None;
  }
}

void Report(InputEvent event) {
  const SDL_Keymod held = SDL_GetModState();
  event.shift = held & KMOD_SHIFT;
  event.control = held & KMOD_CTRL;
  event.alt = held & KMOD_ALT;
  The().events.push_back(std::move(event));
}

void Report(InputEvent::Kind kind) { Report(InputEvent{.kind = kind}); }

void ReportPointer(InputEvent::Kind kind, Vec2 position, int pointer = 0, int button = 0) {
  Report({.kind = kind, .position = position, .pointer = pointer, .button = button});
}

void ReportButton(const SDL_MouseButtonEvent& event) {
  const int button = event.button == SDL_BUTTON_LEFT ? 0 : event.button == SDL_BUTTON_RIGHT ? 1 : 2;
  ReportPointer(event.type == SDL_MOUSEBUTTONDOWN ? InputEvent::Kind::PointerDown
                                                  : InputEvent::Kind::PointerUp,
                ToScreen(static_cast<float>(event.x), static_cast<float>(event.y)), 0, button);
}

// Fingers are numbered in the order in which they touch; numbers of lifted ones are used again.
void ReportFinger(const SDL_TouchFingerEvent& event) {
  constexpr SDL_FingerID kNone = -1;
  std::vector<SDL_FingerID>& fingers = The().fingers;
  auto finger = std::find(fingers.begin(), fingers.end(), event.fingerId);
  if (finger == fingers.end()) finger = std::find(fingers.begin(), fingers.end(), kNone);
  if (finger == fingers.end()) finger = fingers.insert(fingers.end(), kNone);
  *finger = event.type == SDL_FINGERUP ? kNone : event.fingerId;
  const InputEvent::Kind kind = event.type == SDL_FINGERDOWN ? InputEvent::Kind::PointerDown
                                : event.type == SDL_FINGERUP ? InputEvent::Kind::PointerUp
                                                             : InputEvent::Kind::PointerMove;
  ReportPointer(kind,
                ToScreen(event.x * static_cast<float>(The().width),
                         event.y * static_cast<float>(The().height)),
                static_cast<int>(finger - fingers.begin()) + 1);
}

void ReportWheel(const SDL_MouseWheelEvent& event) {
  const float sign = event.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
  Report({.kind = InputEvent::Kind::Wheel,
          .position = ToScreen(static_cast<float>(event.mouseX), static_cast<float>(event.mouseY)),
          .wheel = Vec2{event.preciseX, event.preciseY} * sign});
}

void ReportComposition(const char* text, int caret) {
  const std::string_view whole = text;
  size_t end = 0;  // the caret counts characters
  while (caret-- > 0 && end < whole.size()) text::Next(whole, end);
  Report({.kind = InputEvent::Kind::Composition,
          .text = text,
          .caret = static_cast<int>(text::Length(whole.substr(0, end)))});
}

void Measure() {
  State& s = The();
  if (!s.window) return;
  SDL_GetWindowSize(s.window, &s.width, &s.height);
  int pixels = s.width;
  if (SDL_GetRendererOutputSize(s.renderer, &pixels, nullptr) == 0 && s.width > 0) {
    s.density = static_cast<float>(pixels) / static_cast<float>(s.width);
  }
}

void ScreenChanged() {
  TexturePages::Clear();  // everything has to be made for the new scale
  The().needsDraw = true;
  Report(InputEvent::Kind::Resized);
}

void ReportWindow(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: {
      const SDL_Rect before = Viewport();
      Measure();
      const SDL_Rect now = Viewport();
      if (!SDL_RectEquals(&before, &now)) ScreenChanged();
      The().needsDraw = true;
      break;
    }
    case SDL_WINDOWEVENT_EXPOSED:
      The().needsDraw = true;
      break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
      Report(InputEvent::Kind::Focused);
      break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
      Report(InputEvent::Kind::Unfocused);
      break;
    case SDL_WINDOWEVENT_MINIMIZED:
      Report(InputEvent::Kind::Hidden);
      break;
    case SDL_WINDOWEVENT_RESTORED:
      Report(InputEvent::Kind::Shown);
      break;
    default:
      break;
  }
}

void DropTextures() {
  for (const auto& [page, texture] : The().textures) SDL_DestroyTexture(texture);
  The().textures.clear();
  TexturePages::Clear();
  The().needsDraw = true;
}

void Translate(const SDL_Event& event) {
  switch (event.type) {
    case SDL_MOUSEMOTION:
      ReportPointer(InputEvent::Kind::PointerMove, ToScreen(static_cast<float>(event.motion.x),
                                                            static_cast<float>(event.motion.y)));
      break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      ReportButton(event.button);
      break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
      ReportFinger(event.tfinger);
      break;
    case SDL_MOUSEWHEEL:
      ReportWheel(event.wheel);
      break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      Report(
          {.kind = event.type == SDL_KEYDOWN ? InputEvent::Kind::KeyDown : InputEvent::Kind::KeyUp,
           .key = ToKey(event.key.keysym.sym),
           .repeated = event.key.repeat != 0});
      break;
    case SDL_TEXTINPUT:
      Report({.kind = InputEvent::Kind::Text, .text = event.text.text});
      break;
    case SDL_TEXTEDITING:
      ReportComposition(event.edit.text, event.edit.start);
      break;
    case SDL_TEXTEDITING_EXT:
      ReportComposition(event.editExt.text, event.editExt.start);
      SDL_free(event.editExt.text);
      break;
    case SDL_WINDOWEVENT:
      ReportWindow(event.window);
      break;
    case SDL_RENDER_TARGETS_RESET:
    case SDL_RENDER_DEVICE_RESET:
      DropTextures();
      break;
    case SDL_QUIT:
      Report(InputEvent::Kind::Close);
      break;
    default:
      break;
  }
}

// ---- drawing ----

SDL_Texture* TextureOf(int id) {
  State& s = The();
  TexturePages::Page* const page = TexturePages::Find(id);
  if (!page) return nullptr;
  page->lastDrawn = s.frame;
  SDL_Texture*& texture = s.textures[id];
  if (!texture) {
    texture = SDL_CreateTexture(s.renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC,
                                page->width, page->height);
    if (!texture) throw Failure("A texture can't be made");
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
  }
  if (page->dirtyTop < page->dirtyBottom) {
    const SDL_Rect rows{0, page->dirtyTop, page->width, page->dirtyBottom - page->dirtyTop};
    const uint32_t* const pixels = page->large ? page->large.get() : page->pixels.get();
    SDL_UpdateTexture(texture, &rows, pixels + static_cast<ptrdiff_t>(rows.y) * page->pitch,
                      page->pitch * 4);
    page->dirtyTop = page->height;
    page->dirtyBottom = 0;
    page->large = nullptr;
  }
  return texture;
}

void DropUnusedTextures() {
  std::erase_if(The().textures, [](const auto& entry) {
    if (TexturePages::Find(entry.first)) return false;
    SDL_DestroyTexture(entry.second);
    return true;
  });
}

void SetClip(const Area& clip) {
  if (clip.IsEmpty()) {
    SDL_RenderSetClipRect(The().renderer, nullptr);
    return;
  }
  const Vec2 size = clip.Size();
  const SDL_Rect rect{static_cast<int>(clip.min.x), static_cast<int>(clip.min.y),
                      static_cast<int>(size.x), static_cast<int>(size.y)};
  SDL_RenderSetClipRect(The().renderer, &rect);
}

void Render(const DrawList& frame) {
  SDL_Renderer* const renderer = The().renderer;
  SDL_SetRenderDrawBlendMode(renderer, SDL_BLENDMODE_BLEND);
  SDL_RenderSetViewport(renderer, nullptr);
  SDL_RenderSetClipRect(renderer, nullptr);
  SDL_SetRenderDrawColor(renderer, kNight.r, kNight.g, kNight.b, kNight.a);
  SDL_RenderClear(renderer);
  const SDL_Rect view = Viewport();
  SDL_RenderSetViewport(renderer, &view);

  using Corner = DrawList::Corner;
  const std::vector<Corner>& corners = frame.Corners();
  for (const DrawList::Batch& batch : frame.Batches()) {
    SDL_Texture* const texture = TextureOf(batch.page);
    if (batch.page >= 0 && !texture) continue;
    SetClip(batch.clip);
    static_assert(sizeof(Color) == sizeof(SDL_Color));
    SDL_RenderGeometryRaw(renderer, texture, &corners[0].position.x, sizeof(Corner),
                          reinterpret_cast<const SDL_Color*>(&corners[0].color), sizeof(Corner),
                          &corners[0].uv.x, sizeof(Corner), static_cast<int>(corners.size()),
                          &frame.Indices()[batch.firstIndex], static_cast<int>(batch.indexCount),
                          sizeof(int));
  }
  SDL_RenderSetClipRect(renderer, nullptr);
}

void OpenOnDisplay(const WindowOptions& options) {
  State& s = The();
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw Failure("There is no display");
  s.window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              options.width, options.height,
                              SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!s.window) throw Failure("The window can't be opened");
  SDL_SetWindowMinimumSize(s.window, 640, 360);
  s.renderer =
      SDL_CreateRenderer(s.window, -1, SDL_RENDERER_ACCELERATED | SDL_RENDERER_PRESENTVSYNC);
  if (!s.renderer) s.renderer = SDL_CreateRenderer(s.window, -1, SDL_RENDERER_SOFTWARE);
  if (!s.renderer) throw Failure("The window can't be drawn to");
  SDL_StopTextInput();  // on by itself
  if (!options.icon.empty()) {
    if (SDL_Surface* icon = IMG_Load(options.icon.c_str())) {
      SDL_SetWindowIcon(s.window, icon);
      SDL_FreeSurface(icon);
    } else {
      Log::Error("Icon " + options.icon + " can't be read: " + SDL_GetError());
    }
  }
}

void OpenOffscreen() {
  State& s = The();
  s.surface = SDL_CreateRGBSurfaceWithFormat(0, s.width, s.height, 32, SDL_PIXELFORMAT_ARGB8888);
  s.renderer = s.surface ? SDL_CreateSoftwareRenderer(s.surface) : nullptr;
  if (!s.renderer) throw Failure("There is no memory to draw to");
}

}  // namespace

void Window::Open(const WindowOptions& options) {
  Close();
  State& s = The();
  s.width = options.width;
  s.height = options.height;
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
  if (SDL_InitSubSystem(SDL_INIT_EVENTS) != 0) throw Failure("Input can't be read");
  try {
    options.offscreen ? OpenOffscreen() : OpenOnDisplay(options);
  } catch (...) {
    Close();
    throw;
  }
  Measure();
  ScreenChanged();
}

void Window::Close() {
  State& s = The();
  DropTextures();
  if (s.renderer) SDL_DestroyRenderer(s.renderer);
  if (s.surface) SDL_FreeSurface(s.surface);
  if (s.window) SDL_DestroyWindow(s.window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
  s = State();
}

bool Window::IsOpen() { return The().renderer; }

bool Window::HasDisplay() { return The().window; }

Vec2 Window::ScreenSize() {
  const SDL_Rect view = Viewport();
  return {static_cast<float>(view.w), static_cast<float>(view.h)};
}

float Window::Scale() {
  const State& s = The();
  return std::max(0.05f, std::min(static_cast<float>(s.width) / DesignSize.x,
                                  static_cast<float>(s.height) / DesignSize.y)) *
         s.density;
}

void Window::Resize(int width, int height) {
  State& s = The();
  if (s.window) {
    SDL_SetWindowSize(s.window, width, height);  // reported when it has happened
    return;
  }
  if (width == s.width && height == s.height) return;
  s.width = std::max(width, 1);
  s.height = std::max(height, 1);
  if (s.surface) {
    DropTextures();
    SDL_DestroyRenderer(s.renderer);
    SDL_FreeSurface(s.surface);
    OpenOffscreen();
  }
  ScreenChanged();
}

std::vector<InputEvent> Window::TakeEvents() {
  SDL_Event event;
  while (SDL_PollEvent(&event)) Translate(event);
  return std::exchange(The().events, {});
}

void Window::Inject(InputEvent event) { The().events.push_back(std::move(event)); }

void Window::WaitForEvents(float seconds) {
  if (The().events.empty() && seconds > 0) {
    SDL_WaitEventTimeout(nullptr, static_cast<int>(std::ceil(seconds * 1000)));
  }
}

void Window::StartTextInput(Area caret) {
  if (!HasDisplay()) return;
  const SDL_Rect view = Viewport();
  const float density = The().density;
  const float bottom = static_cast<float>(view.y + view.h);
  const SDL_Rect box{static_cast<int>((static_cast<float>(view.x) + caret.min.x) / density),
                     static_cast<int>((bottom - caret.max.y) / density),
                     static_cast<int>(caret.Size().x / density) + 1,
                     static_cast<int>(caret.Size().y / density) + 1};
  SDL_SetTextInputRect(&box);
  if (!SDL_IsTextInputActive()) SDL_StartTextInput();
}

void Window::StopTextInput() {
  if (HasDisplay()) SDL_StopTextInput();
}

void Window::SetCursor(Cursor cursor) {
  static Cursor shown = Cursor::Arrow;
  if (!HasDisplay() || cursor == shown) return;
  shown = cursor;
  constexpr SDL_SystemCursor ids[] = {SDL_SYSTEM_CURSOR_ARROW, SDL_SYSTEM_CURSOR_HAND,
                                      SDL_SYSTEM_CURSOR_IBEAM, SDL_SYSTEM_CURSOR_SIZEALL};
  static SDL_Cursor* made[4] = {};
  SDL_Cursor*& found = made[static_cast<int>(cursor)];
  if (!found) found = SDL_CreateSystemCursor(ids[static_cast<int>(cursor)]);
  SDL_SetCursor(found);
}

std::string Window::Clipboard() {
  if (!HasDisplay()) return The().clipboard;
  char* const text = SDL_GetClipboardText();
  const std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}

void Window::SetClipboard(const std::string& text) {
  HasDisplay() ? static_cast<void>(SDL_SetClipboardText(text.c_str()))
               : static_cast<void>(The().clipboard = text);
}

void Window::SetTitle(const std::string& title) {
  if (HasDisplay()) SDL_SetWindowTitle(The().window, title.c_str());
}

void Window::Draw(const DrawList& frame) {
  State& s = The();
  if (!s.renderer) return;
  ++s.frame;
  Render(frame);
  SDL_RenderPresent(s.renderer);
  if (s.window) s.last = frame;
  s.needsDraw = false;
  TexturePages::EndFrame(s.frame);
  DropUnusedTextures();
}

bool Window::NeedsDraw() { return The().needsDraw; }

void Window::SavePicture(const std::string& path) {
  State& s = The();
  if (!s.renderer) throw std::runtime_error("There is no window to take a picture of");
  if (s.window && s.last) Render(*s.last);  // what was shown can't be read back
  const SDL_Rect view = Viewport();
  SDL_Surface* const picture =
      SDL_CreateRGBSurfaceWithFormat(0, view.w, view.h, 24, SDL_PIXELFORMAT_RGB24);
  if (!picture) throw Failure("The picture can't be taken");
  SDL_RenderReadPixels(s.renderer, nullptr, SDL_PIXELFORMAT_RGB24, picture->pixels, picture->pitch);
  Bytes bytes(static_cast<size_t>(picture->pitch) * view.h * 2 + 4096);
  SDL_RWops* const file = SDL_RWFromMem(bytes.data(), static_cast<int>(bytes.size()));
  const bool isDone = IMG_SavePNG_RW(picture, file, 0) == 0;
  bytes.resize(static_cast<size_t>(SDL_RWtell(file)));
  SDL_RWclose(file);
  SDL_FreeSurface(picture);
  if (!isDone) throw Failure("The picture can't be written");
  Files::Write(path, bytes);
}

}  // namespace engine
