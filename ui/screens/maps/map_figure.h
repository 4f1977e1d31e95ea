// How somebody or something of a dungeon is to be seen: a picture that walks, a ring on the ground
// that tells friend from foe, and a name above it.
#pragma once

#include <string>

#include "engine/core/geometry.h"
#include "framework/core/base_script.h"
#include "game/maps/map_object.h"

namespace engine {
class SpriteRenderer;
}
class Role;

class MapFigure : public BaseScript {
 public:
  engine::Vec2 hudOffset{0, 0.62f};  // where its name hangs, in world units

  MapObject* Shown() const { return object_.get(); }
  void Show(MapObject& object);

  void Turn(int32_t direction);  // 1: to the right, -1: to the left
  // To the next cell, in 0.2 s; who is shown stands there when it is over. Nothing happens, not
  // even the callback, while he is on the way already.
  void MoveTo(Cell pos, const VoidCallback& done = {});
  bool IsMoving() const { return moving_; }

  void Remove() override;

 private:
  // A picture of its own, `width` world units wide, in a layer above the others at this place.
  engine::SpriteRenderer& AddPart(const char* name, Ref<engine::Sprite> sprite, float width,
                                  int layer);
  void ShowPerson(const Role& role);
  void ShowThing();
  void Refresh();  // place and direction

  Weak<MapObject> object_;
  Weak<engine::SceneObject> body_;  // it hops
  bool moving_ = false;
};
