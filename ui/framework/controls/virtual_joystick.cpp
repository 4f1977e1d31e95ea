/*
 * Turns a finger on a pad into two named axes of VirtualInput, and a press on a button into a
 * named button state. OnStarted works out the radius and thresholds once and hooks up the pointer
 * events. From then on a press or drag goes through HandleOffset to MoveAxis or MoveButton, and
 * both end in SetThumb, which moves the thumb and writes the axes. Letting go sends a zero offset
 * the same way.
 */
#include "ui/framework/controls/virtual_joystick.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"
#include "engine/ui/rect.h"
#include "engine/ui/virtual_input.h"
#include "ui/framework/controls/pointer_events.h"

using engine::Vec2;
using engine::VirtualInput;

static const auto joystickType =
    engine::Register<VirtualJoystick, engine::Script>("VirtualJoystick")
        .Fields<&VirtualJoystick::imgBg, &VirtualJoystick::imgThumb, &VirtualJoystick::joystickType,
                &VirtualJoystick::buttonMethod, &VirtualJoystick::axisOption,
                &VirtualJoystick::joystickRadius, &VirtualJoystick::buttonParam,
                &VirtualJoystick::dynamicPosition, &VirtualJoystick::horizontalAxisName,
                &VirtualJoystick::verticalAxisName>();
// SetDownState and SetUpState name Activate as a string, so a rename has to reach them too.
static const auto buttonType =
    engine::Register<VirtualButton, engine::Script>("VirtualButton")
        .Fields<&VirtualButton::buttonName, &VirtualButton::activateInterval>()
        .Methods<&VirtualButton::Activate>();

namespace {

constexpr Vec2 kRegionDirections[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};

float LengthSquared(Vec2 v) { return v.x * v.x + v.y * v.y; }

float Number(const std::string& text) {
  return static_cast<float>(engine::ParseDouble(text).value_or(0));
}

}  // namespace

// Shifts the angle so that each direction fills a quarter around its own middle. Straight up is
// pi/2: (pi/2 + pi/4) / pi * 2 + 1 = 2.5, cut to 2. Straight left is pi and gives 3.5, so 3.
// Angles up to -3/4 pi take a full turn first, or the lower half of left would come out negative.
int VirtualJoystick::AxisToRegion(float x, float y) {
  constexpr float kPi = std::numbers::pi_v<float>;
  if (x == 0 && y == 0) return -1;
  float angle = std::atan2(y, x);
  if (angle <= -3 * kPi / 4) angle += 2 * kPi;
  return static_cast<int>((angle + kPi / 4) / kPi * 2 + 1) % 4;  // the border of left is down
}

// Reads the two default names, whatever axis names a pad has been given.
Vec2 VirtualJoystick::Axis() {
  return {VirtualInput::Axis("Horizontal"), VirtualInput::Axis("Vertical")};
}

// OnDisabled takes back the same names, so axisOption and the axis names must not change while the
// pad is enabled.
void VirtualJoystick::OnEnabled() {
  if (UsesX()) VirtualInput::RegisterAxis(horizontalAxisName);
  if (UsesY()) VirtualInput::RegisterAxis(verticalAxisName);
}

void VirtualJoystick::OnDisabled() {
  if (UsesX()) VirtualInput::UnregisterAxis(horizontalAxisName);
  if (UsesY()) VirtualInput::UnregisterAxis(verticalAxisName);
}

void VirtualJoystick::OnStarted() {
  EventTriggerListener& listener = EventTriggerListener::Get(*Owner(), false);
  listener.onPointerDown = [this](engine::PointerData& data) { OnTouchDown(data); };
  listener.onDrag = [this](engine::PointerData& data) { OnDrag(data); };
  listener.onPointerUp = [this](engine::PointerData&) { OnTouchUp(); };

  if (imgBg) {
    centre_ = imgBg->Owner()->LocalPosition();
    if (joystickRadius == -1) joystickRadius = engine::Truncate(imgBg->GetRect().Width() / 2);
  }
  joystickRadius = std::max(joystickRadius, 1);  // the axes are shares of it

  const std::vector<std::string> numbers = engine::text::Split(buttonParam, ';');
  bandHalfWidth_ = Number(numbers[0]);
  float distance = 0;
  // The distance is kept squared to compare without a root. Fan "0.5" with radius 80 gives 40,
  // kept as 1600; Rectangle "30;20" gives bars 30 to each side and a distance of 20, kept as 400.
  if (buttonMethod == ButtonMethod::Fan) {
    distance = Number(numbers[0]) * static_cast<float>(joystickRadius);
  } else if (numbers.size() > 1) {
    distance = Number(numbers[1]);
  }
  minDistanceSquared_ = distance * distance;
}

// ---- the finger ----

std::optional<Vec2> VirtualJoystick::PointOn(const engine::PointerData& data) const {
  return Owner()->GetRect()->ToLocal(data.position);
}

void VirtualJoystick::OnTouchDown(engine::PointerData& data) {
  const std::optional<Vec2> point = PointOn(data);
  if (!point) return;
  if (!dynamicPosition) {
    HandleOffset(*point);
    return;
  }
  // The middle moves under the finger, so the press itself is no offset yet; the axes change with
  // the first drag.
  centre_ = {point->x, point->y, centre_.z};
  if (!imgBg) return;
  imgBg->Owner()->SetActive(true);
  imgBg->Owner()->SetLocalPosition(centre_);
}

void VirtualJoystick::OnDrag(engine::PointerData& data) {
  if (const std::optional<Vec2> point = PointOn(data)) HandleOffset(*point);
}

void VirtualJoystick::OnTouchUp() {
  if (dynamicPosition && imgBg) imgBg->Owner()->SetActive(false);
  SetThumb({0, 0});
}

// ---- the offset from the middle ----

void VirtualJoystick::HandleOffset(Vec2 point) {
  // An axis that isn't used counts as zero, which keeps the thumb on a line.
  const Vec2 offset{UsesX() ? point.x - centre_.x : 0, UsesY() ? point.y - centre_.y : 0};
  joystickType == JoystickType::Axis ? MoveAxis(offset) : MoveButton(offset);
}

// Shortens the offset to the radius but keeps its direction: with radius 50, (60, 80) becomes (30,
// 40), and the axes read 0.6 and 0.8.
void VirtualJoystick::MoveAxis(Vec2 offset) {
  const float length = std::sqrt(LengthSquared(offset));
  const float radius = static_cast<float>(joystickRadius);
  SetThumb(length > radius ? offset * (radius / length) : offset);
}

// An offset that doesn't count returns before SetThumb, so the last direction stays held until
// another one counts or the finger lifts. One that counts is pushed out to the full radius, which
// makes its axis exactly 1 or -1.
void VirtualJoystick::MoveButton(Vec2 offset) {
  const float radius = static_cast<float>(joystickRadius);
  const float x = std::abs(offset.x), y = std::abs(offset.y);
  const bool isInCross =
      (x <= bandHalfWidth_ && y <= radius) || (y <= bandHalfWidth_ && x <= radius);
  if (LengthSquared(offset) < minDistanceSquared_) return;
  if (buttonMethod == ButtonMethod::Rectangle && !isInCross) return;
  const int region = AxisToRegion(offset.x, offset.y);
  if (region >= 0) SetThumb(kRegionDirections[region] * radius);
}

void VirtualJoystick::SetThumb(Vec2 offset) {
  if (imgThumb) {
    const float z = imgThumb->Owner()->LocalPosition().z;
    imgThumb->Owner()->SetLocalPosition({offset.x, offset.y, z});
  }
  const float radius = static_cast<float>(joystickRadius);
  if (UsesX()) VirtualInput::SetAxis(horizontalAxisName, offset.x / radius);
  if (UsesY()) VirtualInput::SetAxis(verticalAxisName, offset.y / radius);
}

// ---- the button ----

void VirtualButton::SetDownState() {
  VirtualInput::SetButtonDown(buttonName);
  if (activateInterval > 0) CallRepeatedly("Activate", activateInterval, activateInterval);
}

// Ends the repeats as well; otherwise the next Activate would press the button again after the
// release.
void VirtualButton::SetUpState() {
  VirtualInput::SetButtonUp(buttonName);
  CancelCalls("Activate");
}

// Up and then down makes a new press out of a held button, and leaves it down for the rest of the
// hold.
void VirtualButton::Activate() {
  VirtualInput::SetButtonUp(buttonName);
  VirtualInput::SetButtonDown(buttonName);
}
