/*
 * Puts a dungeon on the scene's ground while the view lives, and clears it away afterwards. The
 * constructor switches the ground on, paints the cells and then sets a figure below the ground for
 * each object, with the eye on the player's. Find goes through those same figures.
 */
#include "ui/screens/maps/dungeon_view.h"

#include "engine/map/tile_map.h"
#include "framework/data/json.h"
#include "game/maps/dungeon.h"
#include "ui/screens/maps/dungeon_look.h"
#include "ui/screens/maps/map_figure.h"
#include "ui/screens/maps/tile_map.h"

DungeonView::DungeonView(const Dungeon& dungeon) : world_(TilemapMgr::Instance()) {
  if (!world_) return;
  world_->Owner()->SetActive(true);
  const engine::TileMap* ground = world_->Ground();
  if (!ground) return;
  DungeonLook(dungeon.Row()->Text("look")).Paint(dungeon.Ground(), *world_->GetGrid());
  for (const auto& [id, object] : dungeon.Objects()) {
    engine::SceneObject* figure = engine::SceneObject::Create(object->Name(), ground->Owner());
    figure->Add<MapFigure>()->Show(*object);
    if (object->IsPlayer()) world_->Follow(figure);
  }
}

DungeonView::~DungeonView() {
  if (!world_) return;
  // Before the figures go, so that neither eye nor fog is left with one of them as its target.
  world_->Follow(nullptr);
  if (const engine::TileMap* ground = world_->Ground()) ground->Owner()->DestroyChildren();
  world_->Owner()->SetActive(false);
}

MapFigure* DungeonView::Find(const MapObject& object) {
  const TilemapMgr* world = TilemapMgr::Instance();
  if (!world || !world->Ground()) return nullptr;
  for (MapFigure* figure : world->Ground()->Owner()->GetAll<MapFigure>(true)) {
    // Compared by address: an equal object elsewhere is not the one shown.
    if (figure->Shown() == &object) return figure;
  }
  return nullptr;
}
