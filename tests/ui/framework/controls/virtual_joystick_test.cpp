/*
 * Drags a finger over a pad in the middle of the screen and compares the axes it gives, then
 * checks how a pair of axes maps to a direction. The axes are read through a static method, so
 * they outlive a single pad: the fixture resets the virtual input first, and a press has to be let
 * go before the next one.
 */
#include "ui/framework/controls/virtual_joystick.h"

#include <cmath>

#include "engine/ui/virtual_input.h"
#include "tests/engine/ui/test_screen.h"

namespace {

using engine::Vec2;
using engine::VirtualInput;

class JoystickTest : public engine::UiTest {
 protected:
  JoystickTest() { VirtualInput::Reset(); }
  void MakePad(const std::string& attributes) {
    Make(
        "<Group name=\"pad\" anchor=\"center\" size=\"200 200\" script=\"HitArea VirtualJoystick\" "
        "imgBg=\"bg\" imgThumb=\"thumb\" " +
        attributes + R"(><Image name="bg" anchor="center" size="200 200"/>
                          <Image name="thumb" anchor="center" size="40 40"/></Group>)");
  }
  // Presses at an offset from the middle and tells what the axes read.
  Vec2 AxesAt(Vec2 offset) {
    Press(Vec2{640, 360});
    Move(Vec2{640, 360} + offset);
    return VirtualJoystick::Axis();
  }
  void LetGo() { Release({640, 360}); }
};

TEST_F(JoystickTest, TheThumbStaysInItsCircle) {
  MakePad("");
  EXPECT_EQ(AxesAt({50, 0}), (Vec2{0.5f, 0}));
  // The offset is about 360 units long, far outside the pad's radius of 100, so only its direction
  // counts: 300 / 360.6 is about 0.83.
  EXPECT_EQ(AxesAt({300, 200}).x, 300 / std::sqrt(130000.f));
  LetGo();
  EXPECT_EQ(VirtualJoystick::Axis(), Vec2());
}

TEST_F(JoystickTest, DirectionsCountWhereTheirMethodSays) {
  struct Case {
    const char* settings;
    Vec2 offset, axes;
  };
  const char* cross = "joystickType=\"1\" buttonParam=\"20;30\"";
  const char* fan = "joystickType=\"1\" buttonMethod=\"1\" buttonParam=\"0.3\"";
  // The cross gives nothing for the diagonal {50, 50}, while the fan still reads {-40, -35} as
  // full left.
  for (const Case& one :
       {Case{cross, {50, 10}, {1, 0}}, Case{cross, {50, 50}, {0, 0}}, Case{cross, {10, 20}, {0, 0}},
        Case{fan, {-40, -35}, {-1, 0}}, Case{fan, {0, -50}, {0, -1}}, Case{fan, {20, 0}, {0, 0}}}) {
    MakePad(one.settings);
    EXPECT_EQ(AxesAt(one.offset), one.axes) << one.offset.x << " " << one.offset.y;
    LetGo();
    // The next pad has the same name and place, so the old one must be gone before it is pressed.
    layer->DestroyChildren();
    engine::MainLoop::RunFrame();
  }
}

TEST(VirtualJoystick, EveryAngleHasADirection) {
  EXPECT_EQ(VirtualJoystick::AxisToRegion(0, 0), -1);
  EXPECT_EQ(VirtualJoystick::AxisToRegion(0.7f, 0.7f), 2);
  // Both -180 and 180 are tried, as the angle jumps from one to the other there.
  for (int degrees = -180; degrees <= 180; ++degrees) {
    const float angle = static_cast<float>(degrees) * 3.14159265f / 180;
    const int region = VirtualJoystick::AxisToRegion(std::cos(angle), std::sin(angle));
    EXPECT_TRUE(region >= 0 && region <= 3) << degrees;
  }
  // An exact diagonal, which rounded sines and cosines may miss.
  EXPECT_LE(VirtualJoystick::AxisToRegion(-1, -1), 3);
}

}  // namespace
