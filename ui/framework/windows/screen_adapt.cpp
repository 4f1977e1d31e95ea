/*
 * Fits the camera and things placed by pixels to screens of other shapes than the design.
 * CameraResolutionPolicy picks a policy and lets OrthographicSize work out the camera's size,
 * which also writes ScreenSize, the visible area in design pixels. TransformAdapted2d reads that
 * area to place its object, so it depends on the policy having been applied before.
 * EventSystemAdapter separately turns a drag threshold in inches into pixels.
 */
#include "ui/framework/windows/screen_adapt.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/register_geometry.h"
#include "engine/platform/device.h"
#include "engine/render/window.h"
#include "engine/scene/camera.h"
#include "engine/ui/pointer.h"
#include "framework/core/hears.h"

static const auto policyType =
    engine::Register<CameraResolutionPolicy, engine::Script>("CameraResolutionPolicy")
        .Fields<&CameraResolutionPolicy::theCamera, &CameraResolutionPolicy::resolutionPolicy,
                &CameraResolutionPolicy::adaptSmallerScreen>();
static const auto adaptedType =
    engine::Register<TransformAdapted2d, BaseScript>("TransformAdapted2d")
        .Fields<&TransformAdapted2d::anchor, &TransformAdapted2d::position>();
static const auto adapterType =
    engine::Register<EventSystemAdapter, BaseScript>("EventSystemAdapter")
        .Fields<&EventSystemAdapter::inchDragThreshold>();

float ScreenAdapt::OrthographicSize(ResolutionPolicy policy) {
  if (!App::Instance()) return 0;
  if (policy == ResolutionPolicy::None) return 1;
  const engine::Vec2 design = App::Instance()->designSize;
  const engine::Vec2 screen = engine::Window::ScreenSize();
  const float widthShows = design.x * screen.y / screen.x;  // the height that shows the whole width
  // Above 0 when the screen is taller in shape than the design. A design of 1280 x 720 on 1920 x
  // 1440 gives 2 - 1.5 = 0.5.
  const float taller = screen.y / design.y - screen.x / design.x;

  const bool fitWidth = policy == ResolutionPolicy::FixedWidth ||
                        (policy == ResolutionPolicy::ShowAll && taller > 0) ||
                        (policy == ResolutionPolicy::NoBorder && taller < 0);
  const float visible = fitWidth ? widthShows : design.y;
  // In that example ShowAll fits the width: 1280 * 1440 / 1920 = 960 is visible in height, and
  // ScreenSize is 1280 x 960. NoBorder keeps the height and gets 960 x 720.
  ScreenSize = {visible * screen.x / screen.y, visible};
  // An orthographic camera's size is half the visible height, in world units.
  return visible / PixelsPerUnit * 0.5f;
}

bool ScreenAdapt::IsSmallerScreen(ResolutionPolicy policy) {
  if (!App::Instance()) return false;
  const engine::Vec2 design = App::Instance()->designSize;
  const engine::Vec2 screen = engine::Window::ScreenSize();
  // Above 0 the design is wider in shape than the screen, so a fixed height would cut its sides;
  // below 0 a fixed width would cut its top and bottom.
  const float wider = design.x / design.y - screen.x / screen.y;
  return (policy == ResolutionPolicy::FixedHeight && wider > 0) ||
         (policy == ResolutionPolicy::FixedWidth && wider < 0);
}

float ScreenAdapt::InchToPixels(float inches) { return inches * engine::Device::Dpi(); }

void ScreenAdapt::SetPosition(engine::SceneObject& object, engine::Vec3 pixels) {
  object.SetWorldPosition(PixelsToWorld(pixels.x, pixels.y, pixels.z));
}

void CameraResolutionPolicy::OnCreated() {
  // The policy created last is the one CurrentResolutionPolicy asks.
  active_ = this;
  if (!theCamera) theCamera = Owner()->Get<engine::Camera>();
  if (!theCamera) theCamera = engine::Camera::Main();
  Apply();
}

void CameraResolutionPolicy::OnFrame() {
  // Catches a turned device or a resized window.
  if (engine::Window::ScreenSize() != appliedTo_) Apply();
}

void CameraResolutionPolicy::Apply() {
  // Noted even if there is no camera, or OnFrame would call Apply again in every frame.
  appliedTo_ = engine::Window::ScreenSize();
  if (!theCamera) return;
  ResolutionPolicy policy = resolutionPolicy;
  // None means here that the app's own policy is used.
  if (policy == ResolutionPolicy::None) {
    policy = App::Instance() ? App::Instance()->resolutionPolicy : ResolutionPolicy::ShowAll;
  }
  if (adaptSmallerScreen && ScreenAdapt::IsSmallerScreen(policy)) {
    policy = ResolutionPolicy::ShowAll;
  }
  const float size = ScreenAdapt::OrthographicSize(policy);
  // Without an app the size is 0, and the camera keeps the one it has.
  if (size > 0) theCamera->SetSize(size);
}

ResolutionPolicy CameraResolutionPolicy::CurrentResolutionPolicy() {
  if (active_ && active_->resolutionPolicy != ResolutionPolicy::None) {
    // This is the policy as set, even where Apply has used ShowAll for a smaller screen.
    return active_->resolutionPolicy;
  }
  return App::Instance() ? App::Instance()->resolutionPolicy : ResolutionPolicy::None;
}

void TransformAdapted2d::Init() {
  BaseScript::Init();
  // The place depends on ScreenSize, so before the app has started it waits for the event.
  if (App::Started()) {
    Apply(position);
  } else {
    Handle("app_start", Hears(this, &TransformAdapted2d::OnAppStart));
  }
}

void TransformAdapted2d::Apply(engine::Vec2 place) {
  position = place;
  // The anchor runs from 0 to 1 and the origin is the centre: {1, 1} on 1280 x 960 gives {640,
  // 480}. The result isn't kept up to date, so a new screen size needs another call.
  const engine::Vec2 fromCenter = (anchor - engine::Vec2{0.5f, 0.5f}) * ScreenAdapt::ScreenSize;
  ScreenAdapt::SetPosition(*Owner(), place + fromCenter);
}

void EventSystemAdapter::Init() {
  BaseScript::Init();
  if (engine::EventSystem* events = Owner()->Get<engine::EventSystem>()) {
    const int pixels = engine::Truncate(ScreenAdapt::InchToPixels(inchDragThreshold));
    // A low or unknown pixel density could give 0, and then the slightest move would count as a
    // drag.
    events->SetDragThreshold(std::max(pixels, 1));
  }
}
