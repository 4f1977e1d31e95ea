#include "ui/framework/controls/late_ctrl.h"

#include <cmath>

#include "engine/core/register.h"
#include "engine/core/time.h"
#include "engine/platform/device.h"

static const auto type = engine::Register<LateCtrl, BaseCtrl>("LateCtrl");

void LateCtrl::Come() {
  before_ = engine::Input::LastPress();
  frame_ = engine::Time::Frame();
}

bool LateCtrl::IsRaycastLocationValid(engine::Vec2 screenPoint, engine::Camera*) {
  constexpr double kSeconds = 0.35;  // from press to press
  constexpr float kInches = 0.3f;    // between two taps of a finger
  // What the next frame hears of was pressed before anybody saw this one.
  const bool isSoon =
      engine::Time::RealNow() - before_.time < kSeconds || engine::Time::Frame() <= frame_ + 1;
  const engine::Vec2 way = screenPoint - before_.position;
  return !isSoon || std::hypot(way.x, way.y) > kInches * engine::Device::Dpi();
}
