// What part of the world is on the screen. World units are 100 pixels of the design.
#pragma once

#include "engine/core/geometry.h"
#include "engine/scene/script.h"

namespace engine {

class Camera : public Script {
 public:
  static constexpr float PixelsPerUnit = 100;

  // Half the visible height, in world units.
  float Size() const { return size_; }
  void SetSize(float size);
  bool isMain = true;

  // The first enabled main camera, else any enabled one; null without.
  static Camera* Main();

  // Screen points are pixels from the bottom-left corner; their z is the distance from the camera.
  Vec3 WorldToScreen(Vec3 world) const;
  Vec3 ScreenToWorld(Vec3 screen) const;
  float ScreenPixelsPerUnit() const;
  Area VisibleArea() const;  // in world units

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  float size_ = 3.6f;
};

// Keeps a camera, or anything else, centred on a target; it keeps its own z.
class Follow : public Script {
 public:
  Weak<SceneObject> target;

 protected:
  void OnAfterFrame() override;
};

// Keeps an interface object at the place of a figure in the world, seen through the main camera.
class ScreenFollower : public Script {
 public:
  enum class Space { Screen = 0, World = 1 };  // World takes the figure's position as it is

  Weak<SceneObject> target;
  Vec3 offset{0, 1, 0};
  Space space = Space::Screen;

  void FollowNow();

 protected:
  void OnAfterFrame() override { FollowNow(); }
};

}  // namespace engine
