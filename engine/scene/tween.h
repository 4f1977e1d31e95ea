// Motions: changes of a place, size, colour or number over time.
//
//   Tween::Start(MoveTo(tip, {0, 280}, 0.3f).Eased(Ease::OutQuad).InRealTime().Then(done));
//   Tween::Start(InSequence({ScaleTo(mark, 1.2f, 0.3f), ScaleTo(mark, 1, 0.5f)}).Forever());
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/delegate.h"
#include "engine/core/geometry.h"
#include "engine/scene/scene_object.h"

namespace engine {

enum class Ease { Linear, InQuad, OutQuad, InOutQuad, OutBack };
float Eased(Ease ease, float share);

// The description of a change. It does nothing until it is started, alone or as a part of another.
class Motion {
 public:
  Motion& Eased(Ease ease);
  Motion& InRealTime();  // goes on while the game is paused; counts for the whole of a sequence
  Motion& Times(int count);
  Motion& Forever();
  Motion& Named(std::string id);    // to stop it by
  Motion& Then(VoidCallback done);  // when it has ended by itself

  struct Body;
  explicit Motion(std::shared_ptr<Body> body) : body_(std::move(body)) {}

 private:
  friend class Tween;
  Body& Own();  // copies of a motion don't change with it

  std::shared_ptr<Body> body_;
};

// ---- places: local ones, and those in the world ----
Motion MoveTo(SceneObject* object, Vec3 position, float seconds);
Motion MoveTo(SceneObject* object, Vec2 position, float seconds);  // keeps z
Motion MoveToX(SceneObject* object, float x, float seconds);
Motion MoveToY(SceneObject* object, float y, float seconds);
Motion MoveInWorldTo(SceneObject* object, Vec3 position, float seconds);
Motion ScaleTo(SceneObject* object, Vec3 scale, float seconds);
Motion ScaleTo(SceneObject* object, float scale, float seconds);

// ---- numbers ----
// Any number of an object. `property` tells which: of two motions of the same one the later wins.
Motion ChangeTo(Object* target, std::string_view property, std::function<float()> get,
                std::function<void(float)> set, float value, float seconds);
// A number that belongs to nothing, from one value to another.
Motion Count(float from, float to, float seconds, std::function<void(float)> set);

// ---- looks: of whatever has Alpha and SetAlpha, or GetColor and SetColor ----
template <class T>
Motion FadeTo(T* target, float alpha, float seconds) {
  return ChangeTo(
      target, "alpha", [target] { return target->Alpha(); },
      [target](float value) { target->SetAlpha(value); }, alpha, seconds);
}
Motion ColorTo(Object* target, std::function<Color()> get, std::function<void(Color)> set,
               Color color, float seconds);
template <class T>
Motion ColorTo(T* target, Color color, float seconds) {
  return ColorTo(
      target, [target] { return target->GetColor(); },
      [target](Color value) { target->SetColor(value); }, color, seconds);
}

// ---- put together ----
Motion Hold(float seconds);
Motion Call(VoidCallback callback);
Motion InSequence(std::vector<Motion> parts);
Motion Together(std::vector<Motion> parts);

// A running motion. It starts from the present value and takes the place of a running one of the
// same property of the same object; time counts from the next frame, and so does its end. It ends
// without callbacks when its object dies.
class Tween : public Object {
 public:
  static Ref<Tween> Start(const Motion& motion);

  bool IsRunning() const { return running_; }
  void Stop();  // where it is, without callbacks

  // All of an object and its scripts; all of an id.
  static void StopAll(const SceneObject& object);
  static void StopAll(std::string_view id);
  static bool IsAnyRunning(std::string_view id);

  // ---- the frame loop's part ----
  static void RunFrame();
  static bool IsIdle();
  static void Clear();

  ~Tween() override;

 private:
  struct Run;
  explicit Tween(const Motion& motion);

  std::unique_ptr<Run> run_;
  int64_t startFrame_;
  bool running_ = true;
};

}  // namespace engine
