// A dungeon as the player sees it: its ground, a figure for whoever and whatever stands there, and
// the eye that goes with him. It is there as long as it is looked at.
#pragma once

#include "framework/core/types.h"

class Dungeon;
class MapFigure;
class MapObject;
class TilemapMgr;

class DungeonView {
 public:
  explicit DungeonView(const Dungeon& dungeon);
  ~DungeonView();
  DungeonView(const DungeonView&) = delete;
  DungeonView& operator=(const DungeonView&) = delete;

  static MapFigure* Find(const MapObject& object);  // null: it isn't seen

 private:
  Weak<TilemapMgr> world_;
};
