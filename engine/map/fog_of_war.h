// Darkness over a level: it lifts around the figure that is followed, and stays thin where the
// figure has been.
#pragma once

#include <optional>
#include <unordered_map>

#include "engine/map/grid.h"
#include "engine/scene/script.h"

namespace engine {

class DrawList;

class FogOfWar : public Script {
 public:
  float sight = 3;        // how far the figure sees, in world units
  float softness = 1.2f;  // width of the edge
  float thinFog = 0.55f;  // darkness of what was seen before, 0 to 1

  // Null follows nobody: what was seen stays explored.
  SceneObject* Target() const { return target_; }
  void SetTarget(SceneObject* target);

  // Forgets what was explored.
  void Initialize();

  float DarknessAt(Vec2 world) const;  // 0 clear to 1 black

  static void DrawAll(DrawList& list, Area visible);  // in world units

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnAfterFrame() override;

 private:
  float SeenNow(Vec2 world) const;
  float SeenBefore(Cell point) const;
  void Explore();
  void Draw(DrawList& list, Area visible) const;

  Weak<SceneObject> target_;
  std::optional<Vec2> eye_;  // where the target is
  std::unordered_map<int64_t, float>
      explored_;  // how clearly points of a net were ever seen, 0 to 1
};

}  // namespace engine
