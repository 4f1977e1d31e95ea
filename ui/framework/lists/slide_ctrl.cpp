/*
 * Turns the presses and releases of one PointerEvent into slides and double taps. OnDown notes
 * where the pointer went down and counts presses; OnUp measures the way from there. They share
 * clickCount_, which keeps the release after a double tap from being reported as a slide too.
 */
#include "ui/framework/lists/slide_ctrl.h"

#include <cmath>

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/register_ui.h"
#include "ui/framework/controls/pointer_events.h"
#include "ui/framework/windows/screen_adapt.h"

using engine::Vec2;

static const auto type = engine::Register<SlideCtrl, BaseCtrl>("SlideCtrl")
                             .Fields<&SlideCtrl::slideMinDistance2, &SlideCtrl::doubleClickTimeout,
                                     &SlideCtrl::onDoubleClick, &SlideCtrl::onSlide>()
                             .Methods<&SlideCtrl::ResetClickCount>();

void SlideCtrl::Init() {
  BaseCtrl::Init();
  PointerEvent& pointer = *Owner()->Add<PointerEvent>();
  pointer.onPointerDown = [this](engine::PointerData& data) { OnDown(data); };
  pointer.onPointerUp = [this](engine::PointerData& data) { OnUp(data); };
}

void SlideCtrl::OnDown(engine::PointerData& data) {
  downPosition_ = data.position;
  if (++clickCount_ == 2) {
    // Left pending, the reset could set the count to 0 before the release, and OnUp might then
    // report a slide.
    CancelCalls("ResetClickCount");
    onDoubleClick.Invoke(Owner());
  } else if (!IsCallPending("ResetClickCount")) {
    CallLater("ResetClickCount", doubleClickTimeout, true);  // a hand doesn't stop with the game
  }
}

void SlideCtrl::OnUp(engine::PointerData& data) {
  if (clickCount_ > 1) {
    clickCount_ = 0;
    return;
  }
  const Vec2 way = data.position - downPosition_;
  // Both sides are squares, so no root is needed: with the default 100, a way of (6, 8) gives 36 +
  // 64 and just counts.
  if (way.x * way.x + way.y * way.y < slideMinDistance2) return;
  // (-12, 5) goes Left; an exact diagonal counts as horizontal.
  const bool isHorizontal = std::abs(way.x) >= std::abs(way.y);
  const ScreenAdapt::Direction direction =
      isHorizontal ? (way.x >= 0 ? ScreenAdapt::Right : ScreenAdapt::Left)
                   : (way.y >= 0 ? ScreenAdapt::Up : ScreenAdapt::Down);
  onSlide.Invoke(Owner(), {direction});
}
