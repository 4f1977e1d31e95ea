/*
 * Draws a frame with the processor into a buffer as large as the window, and copies it to the
 * window if there is one. Show keeps both the buffer and the place of the screen in it. Read cuts
 * its picture out of these two, so it gives the frame that Show drew last.
 */
#include <SDL.h>

#include <algorithm>

#include "engine/render/presenter.h"
#include "engine/render/software_renderer.h"

namespace engine {

namespace {

constexpr uint32_t kNightPixel = 0xFF000000 | kNight.r << 16 | kNight.g << 8 | kNight.b;

class MemoryPresenter : public Presenter {
 public:
  explicit MemoryPresenter(SDL_Window* window) : window_(window) {}

  int WidthInPixels(int width) override {
    if (window_) SDL_GetWindowSizeInPixels(window_, &width, nullptr);
    return width;
  }

  void Show(const DrawList& frame, const ScreenPlace& screen) override {
    screen_ = screen;
    // Fills the bars too, as the renderer gets only the screen's part of the buffer.
    pixels_.assign(static_cast<size_t>(screen.windowWidth) * screen.windowHeight, kNightPixel);
    // Rows are a window's width apart: in a window 800 wide with the screen at left 0 and top 75,
    // Row(0) is pixel 60000.
    SoftwareRenderer::Draw(frame, {Row(0), screen.width, screen.height, screen.windowWidth});
    if (window_) CopyToWindow();
  }

  Shot Read() override {
    Shot shot{screen_.width, screen_.height, {}};
    shot.pixels.reserve(static_cast<size_t>(shot.width) * shot.height * 3);
    for (int y = 0; y < shot.height; ++y) {
      const uint32_t* const row = Row(y);
      for (int x = 0; x < shot.width; ++x) {
        for (const int shift : {16, 8, 0}) {
          shot.pixels.push_back(static_cast<uint8_t>(row[x] >> shift));
        }
      }
    }
    return shot;
  }

 private:
  uint32_t* Row(int y) {
    return &pixels_[static_cast<size_t>(screen_.top + y) * screen_.windowWidth + screen_.left];
  }

  void CopyToWindow() {
    // Borrows the memory of pixels_; freeing the surface leaves the pixels alone.
    SDL_Surface* const frame = SDL_CreateRGBSurfaceWithFormatFrom(
        pixels_.data(), screen_.windowWidth, screen_.windowHeight, 32, screen_.windowWidth * 4,
        SDL_PIXELFORMAT_RGB888);
    // Asked for anew at each frame, because a resized window gets another surface.
    if (SDL_Surface* const window = SDL_GetWindowSurface(window_)) {
      SDL_BlitSurface(frame, nullptr, window, nullptr);
      SDL_UpdateWindowSurface(window_);
    }
    SDL_FreeSurface(frame);
  }

  SDL_Window* window_;  // null offscreen
  ScreenPlace screen_;
  std::vector<uint32_t> pixels_;
};

}  // namespace

std::unique_ptr<Presenter> Presenter::InMemory(SDL_Window* window) {
  return std::make_unique<MemoryPresenter>(window);
}

}  // namespace engine
