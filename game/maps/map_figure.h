// How somebody or something of a dungeon is to be seen: a picture that walks, and a name above it.
#pragma once

#include <string>

#include "engine/core/geometry.h"
#include "framework/core/base_script.h"
#include "game/maps/map_object.h"

class MapFigure : public BaseScript {
 public:
  engine::Vec2 hudOffset{0, 0.6f};  // where its name hangs, in world units

  MapObject* Shown() const { return object_.get(); }
  void Show(MapObject& object);
  void Refresh();  // picture, place and direction

  void MoveTo(Cell pos, const VoidCallback& done);
  void StopMove();
  bool IsMoving() const { return moving_; }

  void Remove() override;

 private:
  Weak<MapObject> object_;
  bool moving_ = false;
};
