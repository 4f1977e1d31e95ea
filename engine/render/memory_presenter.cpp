#include <SDL.h>

#include <algorithm>

#include "engine/render/presenter.h"
#include "engine/render/software_renderer.h"

namespace engine {

namespace {

constexpr uint32_t kNightPixel = 0xFF000000 | kNight.r << 16 | kNight.g << 8 | kNight.b;

class MemoryPresenter : public Presenter {
 public:
  MemoryPresenter(SDL_Window* window, int width, int height)
      : window_(window), width_(width), height_(height) {}

  int WidthInPixels() override { return width_; }

  void Show(const DrawList& frame, const ScreenPlace& screen) override {
    if (window_) SDL_GetWindowSize(window_, &width_, &height_);
    pixels_.assign(static_cast<size_t>(width_) * height_, kNightPixel);
    SoftwareRenderer::Draw(frame, {At(screen, 0), screen.width, screen.height, width_});
    if (window_) CopyToWindow();
  }

  std::vector<uint8_t> Read(const ScreenPlace& screen) override {
    std::vector<uint8_t> bytes;
    bytes.reserve(static_cast<size_t>(screen.width) * screen.height * 3);
    if (pixels_.empty()) bytes.resize(bytes.capacity());  // nothing was shown yet
    for (int y = 0; y < screen.height && !pixels_.empty(); ++y) {
      const uint32_t* const row = At(screen, y);
      for (int x = 0; x < screen.width; ++x) {
        for (const int shift : {16, 8, 0}) bytes.push_back(static_cast<uint8_t>(row[x] >> shift));
      }
    }
    return bytes;
  }

 private:
  uint32_t* At(const ScreenPlace& screen, int y) {
    return &pixels_[static_cast<size_t>(screen.top + y) * width_ + screen.left];
  }

  void CopyToWindow() {
    SDL_Surface* const frame = SDL_CreateRGBSurfaceWithFormatFrom(
        pixels_.data(), width_, height_, 32, width_ * 4, SDL_PIXELFORMAT_RGB888);
    if (SDL_Surface* const window = SDL_GetWindowSurface(window_)) {
      SDL_BlitSurface(frame, nullptr, window, nullptr);
      SDL_UpdateWindowSurface(window_);
    }
    SDL_FreeSurface(frame);
  }

  SDL_Window* window_;  // null offscreen
  int width_, height_;
  std::vector<uint32_t> pixels_;
};

}  // namespace

std::unique_ptr<Presenter> Presenter::InMemory(SDL_Window* window, int width, int height) {
  return std::make_unique<MemoryPresenter>(window, width, height);
}

}  // namespace engine
