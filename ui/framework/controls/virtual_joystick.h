// On-screen controls for the input by name: a pad that feeds two axes, and a button.
#pragma once

#include <optional>
#include <string>

#include "engine/core/geometry.h"
#include "engine/scene/script.h"
#include "engine/ui/pointer.h"
#include "framework/core/types.h"

namespace engine {
class Image;
}

class VirtualJoystick : public engine::Script {
 public:
  enum class JoystickType { Axis, Button };  // any offset, or one of four directions
  enum class ButtonMethod {
    Rectangle,
    Fan
  };  // where a direction counts: in a cross, or off the middle
  enum class AxisOption { Both, Horizontal, Vertical };

  // ---- settings ----
  Weak<engine::Image> imgBg;     // its place is the middle of the pad
  Weak<engine::Image> imgThumb;  // follows the finger
  JoystickType joystickType = JoystickType::Axis;
  ButtonMethod buttonMethod = ButtonMethod::Rectangle;
  AxisOption axisOption = AxisOption::Both;
  int joystickRadius = -1;  // -1: half the width of imgBg
  // Rectangle: "half width of the bars;least distance". Fan: the least distance as a share of the
  // radius.
  std::string buttonParam = "0";
  bool dynamicPosition = false;  // appears where the finger goes down
  std::string horizontalAxisName = "Horizontal";
  std::string verticalAxisName = "Vertical";

  // Down 0, right 1, up 2, left 3; -1 for no direction.
  static int AxisToRegion(float x, float y);
  static engine::Vec2 Axis();  // what "Horizontal" and "Vertical" read now
  static int Direction() { return AxisToRegion(Axis().x, Axis().y); }

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnStarted() override;

 private:
  void OnTouchDown(engine::PointerData& data);
  void OnDrag(engine::PointerData& data);
  void OnTouchUp();
  std::optional<engine::Vec2> PointOn(const engine::PointerData& data) const;
  void HandleOffset(engine::Vec2 point);
  void MoveAxis(engine::Vec2 offset);
  void MoveButton(engine::Vec2 offset);
  void SetThumb(engine::Vec2 offset);
  bool UsesX() const { return axisOption != AxisOption::Vertical; }
  bool UsesY() const { return axisOption != AxisOption::Horizontal; }

  engine::Vec3 centre_;
  float bandHalfWidth_ = 0;
  float minDistanceSquared_ = 0;
};

class VirtualButton : public engine::Script, public engine::EventReceiver {
 public:
  VirtualButton() : EventReceiver({engine::EventKind::PointerDown, engine::EventKind::PointerUp}) {}

  std::string buttonName;      // of the input
  float activateInterval = 0;  // above 0: pressed anew that often while held

  void SetDownState();
  void SetUpState();
  void Activate();

  void OnPointerDown(engine::PointerData& data) override { SetDownState(); }
  void OnPointerUp(engine::PointerData& data) override { SetUpState(); }
};
