// How the design's size is fitted to screens of other shapes: the world camera's height, the
// layers' scale and the place of objects that hang at the screen's edges follow from one policy.
#pragma once

#include <string_view>

#include "engine/core/geometry.h"
#include "framework/core/app.h"

namespace engine {
class Camera;
}

class ScreenAdapt {
 public:
  static constexpr float PixelsPerUnit = 100;
  static inline engine::Vec2 ScreenSize;  // what is visible, in design pixels; known with a camera

  enum Direction { None = -1, Down = 0, Right = 1, Up = 2, Left = 3 };
  static constexpr engine::Vec2 DirectionVectors[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
  static constexpr float DirectionRotations[] = {180, -90, 0, 90};  // degrees around z
  static constexpr std::string_view DirectionNames[] = {"down", "right", "up", "left"};

  // Half the visible height in world units; keeps ScreenSize. 0 without the application.
  static float OrthographicSize(ResolutionPolicy policy);
  // Whether a policy that fixes one side would cut the design.
  static bool IsSmallerScreen(ResolutionPolicy policy);

  static float InchToPixels(float inches);
  static float PixelsToUnits(float pixels) { return pixels / PixelsPerUnit; }
  static engine::Vec3 PixelsToWorld(float x, float y, float z) {
    return {x / PixelsPerUnit, y / PixelsPerUnit, z};
  }
  static void SetPosition(engine::SceneObject& object, engine::Vec3 pixels);
  static void SetPosition(engine::SceneObject& object, engine::Vec2 pixels) {
    SetPosition(object, {pixels.x, pixels.y, 0});
  }
};

// Fits its camera to the screen, now and whenever the screen changes.
class CameraResolutionPolicy : public engine::Script {
 public:
  Weak<engine::Camera> theCamera;  // none: the one on the same object, else the main one
  ResolutionPolicy resolutionPolicy = ResolutionPolicy::None;  // none: the application's
  bool adaptSmallerScreen = false;  // shows all where the policy would cut the design

  void Apply();
  static ResolutionPolicy CurrentResolutionPolicy();

 protected:
  void OnCreated() override;
  void OnFrame() override;

 private:
  static inline Weak<CameraResolutionPolicy> active_;
  engine::Vec2 appliedTo_;
};

// Keeps an object at a place counted from a point of the visible screen: (0, 0) is its bottom-left
// corner, (1, 1) its top-right one.
class TransformAdapted2d : public BaseScript {
 public:
  engine::Vec2 anchor{0.5f, 0.5f};
  engine::Vec2 position;  // in design pixels

  engine::Vec2 Position() const { return position; }
  void SetPosition(engine::Vec2 place) { Apply(place); }
  void Apply(engine::Vec2 place);

  void Init() override;

 private:
  void OnAppStart() { Apply(position); }
};

// Tells taps from drags by a length that is the same on every screen.
class EventSystemAdapter : public BaseScript {
 public:
  float inchDragThreshold = 0.04375f;
  void Init() override;
};
