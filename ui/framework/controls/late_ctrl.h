// Keeps what costs something from being pressed by mistake: what has just come to the front doesn't
// take the second half of a double click, which was meant for what lay there before. A press at
// another place counts at once.
#pragma once

#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "ui/framework/binding/base_ctrl.h"

class LateCtrl : public BaseCtrl, public engine::HitFilter {
 public:
  void Enter() override { Come(); }
  void OnMoveFront() override { Come(); }
  void Come();  // also when something else comes to lie here

  bool IsRaycastLocationValid(engine::Vec2 screenPoint, engine::Camera* camera) override;

 private:
  engine::Input::Press before_;  // the last press before it came
  int64_t frame_ = 0;
};
