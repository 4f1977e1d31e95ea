// A frame that a test fills, and the pixels that come of it.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "engine/render/draw_list.h"
#include "engine/render/software_renderer.h"
#include "engine/render/sprite.h"
#include "engine/render/window.h"

namespace engine {

// gtest prints colours with this when a check fails; it finds the operator because it stands in
// the namespace of Color.
inline std::ostream& operator<<(std::ostream& out, Color c) {
  return out << "#" << text::ColorText(c, true);
}

class PaintingTest : public testing::Test {
 protected:
  PaintingTest() {
    Files::SetFolders({.shipped = BINARY_DIR "/assets/"});
    SetScreen(1280, 720);
    // The hook comes last, so that the log starts empty after the set-up. It holds this, so the
    // destructor must remove it before the log is gone.
    hook_ = Log::AddHook([this](const LogLine& line) { log.push_back(line.text); });
  }
  ~PaintingTest() override {
    Log::RemoveHook(hook_);
    // The size belongs to the window and outlives the fixture, so the next test must find the
    // usual one.
    SetScreen(1280, 720);
  }

  void SetScreen(int width, int height) {
    Window::Resize(width, height);
    list.Clear();
  }

  // What the list shows at a pixel, counted from the bottom-left corner. The ground is black.
  Color At(int x, int y) {
    Paint();
    // The rows are stored from the top down. At 1280 x 720, (0, 0) is pixel 921600 - 1280 =
    // 920320, the first of the last row. The position must lie on the screen.
    const uint32_t pixel = pixels_[pixels_.size() - static_cast<size_t>(y + 1) * width_ + x];
    return {static_cast<uint8_t>(pixel >> 16), static_cast<uint8_t>(pixel >> 8),
            static_cast<uint8_t>(pixel)};
  }

  static Ref<Sprite> Svg(int width, int height, const std::string& body) {
    return Sprite::FromBytes(
        "test.svg",
        CopyBytes("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" + std::to_string(width) +
                  "\" height=\"" + std::to_string(height) + "\">" + body + "</svg>"));
  }

  DrawList list;
  std::vector<std::string> log;

 private:
  void Paint() {
    const auto* const bytes = reinterpret_cast<const char*>(list.Corners().data());
    const std::string shown(bytes, list.Corners().size() * sizeof(DrawList::Corner));
    const Vec2 size = Window::ScreenSize();
    const size_t count = static_cast<size_t>(size.x * size.y);
    // Many calls of At in a row share one painting, as long as the corners and the number of
    // pixels stay the same. The first call finds no pixels and so paints even an empty list.
    if (shown == painted_ && count == pixels_.size()) return;
    painted_ = shown;
    width_ = static_cast<int>(size.x);
    pixels_.assign(count, 0xFF000000);
    SoftwareRenderer::Draw(list, {pixels_.data(), width_, static_cast<int>(size.y), width_});
  }

  int hook_;
  std::string painted_;
  std::vector<uint32_t> pixels_;
  int width_ = 0;
};

inline constexpr Color kRed{255, 0, 0}, kGreen{0, 255, 0}, kBlue{0, 0, 255}, kBlack{0, 0, 0};

}  // namespace engine
