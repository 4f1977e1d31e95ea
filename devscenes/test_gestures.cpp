// Slides and double taps, and a figure that on-screen pads move about.
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "ui/framework/lists/slide_ctrl.h"
#include "ui/framework/windows/ui_debug.h"

namespace {

// Two scripts for trying input by hand. This one listens to a slide control and shows each slide
// or double tap as a debug flag. TestJoystick shows one of several pads at a time and moves a
// figure by the input axes at each update.
class TestSlideCtrl : public BaseScript {
 public:
  Weak<SlideCtrl> slideCtrl;

  void Init() override {
    BaseScript::Init();
    slideCtrl->onSlide.Add(Hears(this, &TestSlideCtrl::OnSlide));
    slideCtrl->onDoubleClick.Add(Hears(this, &TestSlideCtrl::OnDoubleClick));
  }

 private:
  void OnSlide(int direction) {
    static constexpr const char* kNames[] = {"None", "Down", "Right", "Up", "Left"};
    // Directions run from -1 to 3, so the names are shifted by one: -1 is "None", 0 "Down" and 3
    // "Left".
    UIDebug::Flag0(kNames[direction + 1]);
  }
  void OnDoubleClick() { UIDebug::Flag0("double click"); }
};
const auto slideType = engine::Register<TestSlideCtrl, BaseScript>("Framework.TestSlideCtrl")
                           .Fields<&TestSlideCtrl::slideCtrl>();

class TestJoystick : public BaseScript {
 public:
  Weak<engine::SceneObject> role;
  std::vector<Weak<engine::SceneObject>> joysticks;
  int curJoystick = 0;

  void Active() override {
    // All are hidden first, so that exactly one pad shows whatever the scene had switched on.
    for (const Weak<engine::SceneObject>& joystick : joysticks) joystick->SetActive(false);
    Current().SetActive(true);
  }
  void OnBtnSwitch() {
    Current().SetActive(false);
    // Wraps round: with three pads, 2 is followed by 0. With no pads, Current has already thrown
    // in the line above, before the division by zero.
    curJoystick = (curJoystick + 1) % static_cast<int>(joysticks.size());
    Current().SetActive(true);
  }

 private:
  engine::SceneObject& Current() const { return *joysticks.at(static_cast<size_t>(curJoystick)); }
  void UpdateLogic() override {
    const engine::Vec3 step{0.5f * AppUtil::InputAxisX(), 0.5f * AppUtil::InputAxisY(), 0};
    // Without input the position is not written at all. The step is up to half a unit for each
    // update on an axis at full tilt, whatever time has passed.
    if (step != engine::Vec3()) role->SetLocalPosition(role->LocalPosition() + step);
  }
};
const auto joystickType =
    engine::Register<TestJoystick, BaseScript>("Framework.TestJoystick")
        .Fields<&TestJoystick::role, &TestJoystick::joysticks, &TestJoystick::curJoystick>()
        .Methods<&TestJoystick::OnBtnSwitch>();

}  // namespace
