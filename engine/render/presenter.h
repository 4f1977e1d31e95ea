// Brings frames onto the screen, or into memory. For the window only.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/geometry.h"

struct SDL_Window;

namespace engine {

class DrawList;

constexpr Color kNight{0x14, 0x11, 0x0e};  // behind everything, and in the bars

// Where the screen is in the window, in pixels from the top-left corner.
struct ScreenPlace {
  int left = 0, top = 0, width = 0, height = 0;
  int windowWidth = 0, windowHeight = 0;
  friend bool operator==(const ScreenPlace&, const ScreenPlace&) = default;
};

class Presenter {
 public:
  virtual ~Presenter() = default;
  // Of a window with this width in its own units.
  virtual int WidthInPixels(int width) { return width; }
  virtual void Show(const DrawList& frame, const ScreenPlace& screen) = 0;
  virtual void DropTextures() {}  // the graphics card has lost them

  // The last frame without the bars; empty before the first.
  struct Shot {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // red, green, blue
  };
  virtual Shot Read() = 0;

  // With a graphics card; null when the window has none.
  static std::unique_ptr<Presenter> OnCard(SDL_Window* window);
  // With the processor. Without a window the frames stay in memory.
  static std::unique_ptr<Presenter> InMemory(SDL_Window* window);
};

}  // namespace engine
