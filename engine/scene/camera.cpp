/*
 * Converts between world and screen points, with the camera's position at the centre of the
 * screen. Enabled cameras enter a shared list, from which Main picks the one that ScreenFollower
 * looks through. Both followers move their owner after the frame's scripts have run, so they see
 * where the target ended up.
 */
#include "engine/scene/camera.h"

#include <algorithm>
#include <vector>

#include "engine/core/register_geometry.h"
#include "engine/render/window.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"

namespace engine {

// Kept in the order of enabling, which decides between several main cameras in Main.
static std::vector<Camera*>& Enabled() {
  static auto* cameras = new std::vector<Camera*>;
  return *cameras;
}

void Camera::OnEnabled() { Enabled().push_back(this); }
void Camera::OnDisabled() { std::erase(Enabled(), this); }

Camera* Camera::Main() {
  const auto& cameras = Enabled();
  const auto isUsable = [](const Camera* camera) { return camera->IsAlive(); };
  const auto main = std::find_if(cameras.begin(), cameras.end(), [&](const Camera* camera) {
    return isUsable(camera) && camera->isMain;
  });
  if (main != cameras.end()) return *main;
  const auto any = std::find_if(cameras.begin(), cameras.end(), isUsable);
  return any == cameras.end() ? nullptr : *any;
}

void Camera::SetSize(float size) {
  if (size == size_) return;
  size_ = size;
  MainLoop::Redraw();
}

// At size 3.6 a screen 720 pixels high gives 720 / 7.2 = 100. A size of 0 or less would break the
// division, so it falls back to PixelsPerUnit.
float Camera::ScreenPixelsPerUnit() const {
  return size_ > 0 ? Window::ScreenSize().y / (2 * size_) : PixelsPerUnit;
}

// On a 1280 x 720 screen at 100 pixels a unit, a point 1 right of and 1 above the camera lands at
// (740, 460). z isn't scaled, and ScreenToWorld relies on that to undo this.
Vec3 Camera::WorldToScreen(Vec3 world) const {
  const Vec3 from = world - Owner()->WorldPosition();
  const Vec2 center = Window::ScreenSize() * 0.5f;
  const float scale = ScreenPixelsPerUnit();
  return {center.x + from.x * scale, center.y + from.y * scale, from.z};
}

Vec3 Camera::ScreenToWorld(Vec3 screen) const {
  const Vec2 center = Window::ScreenSize() * 0.5f;
  const float scale = ScreenPixelsPerUnit();
  return Owner()->WorldPosition() +
         Vec3{(screen.x - center.x) / scale, (screen.y - center.y) / scale, screen.z};
}

Area Camera::VisibleArea() const {
  const Vec2 screen = Window::ScreenSize();
  const Vec3 min = ScreenToWorld({});
  const Vec3 max = ScreenToWorld({screen.x, screen.y, 0});
  return {{min.x, min.y}, {max.x, max.y}};
}

void Follow::OnAfterFrame() {
  if (!target) return;
  const Vec3 to = target->WorldPosition();
  Owner()->SetWorldPosition({to.x, to.y, Owner()->WorldPosition().z});
}

// The offset is added before the conversion, so it is in world units even for Space::Screen.
// Without a target or a main camera the owner stays where it is.
void ScreenFollower::FollowNow() {
  const Camera* camera = Camera::Main();
  if (!target || !camera) return;
  Vec3 to = target->WorldPosition() + offset;
  if (space == Space::Screen) to = camera->WorldToScreen(to);
  Owner()->SetWorldPosition({to.x, to.y, Owner()->WorldPosition().z});
}

// Size is registered through SetSize, so that setting it by name also asks for a new picture.
static const auto cameraType = Register<Camera, Script>("Camera")
                                   .Property("size", &Camera::Size, &Camera::SetSize)
                                   .Field("main", &Camera::isMain);
static const auto followType = Register<Follow, Script>("Follow").Fields<&Follow::target>();
static const auto followerType =
    Register<ScreenFollower, Script>("ScreenFollower")
        .Fields<&ScreenFollower::target, &ScreenFollower::offset, &ScreenFollower::space>();

}  // namespace engine
