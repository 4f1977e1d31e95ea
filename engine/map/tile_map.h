// A level's cells, each with a tile or none. The whole map is drawn in a few batches; cells are no
// objects.
#pragma once

#include <string>
#include <vector>

#include "engine/map/grid.h"
#include "engine/render/sprite.h"
#include "engine/scene/script.h"

namespace engine {

class DrawList;

// What a cell shows. One tile serves any number of cells.
class Tile : public Object {
 public:
  std::string name;
  Ref<Sprite> sprite;

  // The picture for a cell; asked when the tile is set, and when the cell is refreshed.
  virtual Ref<Sprite> GetSprite(Cell cell) const { return sprite; }
  std::string ToText() const override { return name; }
};

class TileMap : public Script {
 public:
  Grid* GetGrid() const;  // on this object or above it

  // A cell outside the map is empty. Setting one extends the map to it; null empties it.
  Tile* GetTile(Cell cell) const;
  void SetTile(Cell cell, Ref<Tile> tile);
  void RefreshTile(Cell cell);
  void ClearTiles();  // the size stays

  // Cuts the map to a size, or extends it. It reaches up and right from its origin, which is (0, 0)
  // unless a cell left of it or below it was set.
  Cell Size() const { return size_; }
  void SetSize(Cell size) { SetBounds(origin_, size); }
  Cell Origin() const { return origin_; }

  // Draws all active maps, those with the greater z first. `visible` is in world units.
  static void DrawAll(DrawList& list, Area visible);

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void CopyFrom(const Script& original) override;

 private:
  struct Content {
    Ref<Tile> tile;
    Ref<Sprite> sprite;
  };
  const Content* Find(Cell cell) const;
  void SetBounds(Cell origin, Cell size);
  void Draw(DrawList& list, Area visible) const;

  Cell origin_, size_;
  std::vector<Content> cells_;  // row by row from the bottom
};

}  // namespace engine
