// Tells of slides in the four directions and of double taps.
#pragma once

#include "engine/core/geometry.h"
#include "engine/ui/pointer.h"
#include "engine/ui/template_event.h"
#include "ui/framework/binding/base_ctrl.h"

class SlideCtrl : public BaseCtrl {
 public:
  float slideMinDistance2 = 100;  // the least way of a slide in screen pixels, squared
  float doubleClickTimeout = 0.2f;
  engine::TemplateEvent onDoubleClick;
  engine::TemplateEvent onSlide;  // with a ScreenAdapt::Direction

  void Init() override;
  void OnDown(engine::PointerData& data);
  void OnUp(engine::PointerData& data);
  void ResetClickCount() { clickCount_ = 0; }

 private:
  engine::Vec2 downPosition_;
  int clickCount_ = 0;
};
