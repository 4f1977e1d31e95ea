/*
 * Draws a MapObject as a sprite on the grid of the tile map and slides it from cell to cell. Show
 * ties the figure to its object, and Refresh then copies the object's state to the scene. During a
 * walk the object keeps its old cell until the figure arrives.
 */
#include "game/maps/map_figure.h"

#include "engine/core/register.h"
#include "engine/scene/sprite_renderer.h"
#include "engine/scene/tween.h"
#include "game/maps/tile_map.h"
#include "game/maps/world_hud.h"

namespace {

const auto type = engine::Register<MapFigure, BaseScript>("MapFigure");

constexpr float kPictureSize = 120;  // of tiles, in pixels
constexpr float kStepTime = 0.2f;

engine::Vec3 CenterOf(Cell cell) {
  const TilemapMgr* ground = TilemapMgr::Instance();
  return ground && ground->GetGrid() ? ground->GetGrid()->CellCenterWorld({cell.x, cell.y})
                                     : engine::Vec3();
}

}  // namespace

void MapFigure::Show(MapObject& object) {
  object_ = &object;
  object.figure_ = this;
  Refresh();
  if (HudMgr* hud = HudMgr::Current(); hud && object.Icon()) {
    hud->AddText(*Owner(), object.Name(), static_cast<size_t>(object.Group()));
  }
}

void MapFigure::Refresh() {
  if (!object_) return;
  engine::SpriteRenderer& renderer = *Owner()->GetOrAdd<engine::SpriteRenderer>();
  renderer.SetSprite(object_->Icon());
  // A sprite 240 wide is scaled by 0.5; a width of 0 must not be divided by. A face of -1 mirrors
  // it.
  const float scale = renderer.Width() > 0 ? kPictureSize / renderer.Width() : 1;
  Owner()->SetLocalScale({scale * static_cast<float>(object_->Face()), scale, 1});
  if (!moving_) Owner()->SetWorldPosition(CenterOf(object_->Pos()));
}

void MapFigure::MoveTo(Cell pos, const VoidCallback& done) {
  if (moving_) return;
  moving_ = true;
  const VoidCallback arrive(this, [this, pos, done] {
    // Cleared before `done`, so that it can start the next step; otherwise MoveTo would ignore it.
    moving_ = false;
    if (object_) object_->SetPos(pos);
    done();
  });
  engine::Tween::Start(engine::MoveInWorldTo(Owner(), CenterOf(pos), kStepTime).Then(arrive));
}

void MapFigure::StopMove() {
  // Refresh sets the position only when moving_ is false. It puts the figure back on the cell it
  // set out from.
  if (!std::exchange(moving_, false)) return;
  engine::Tween::StopAll(*Owner());
  Refresh();
}

void MapFigure::Remove() {
  BaseScript::Remove();
  if (HudMgr* hud = HudMgr::Current()) hud->RemoveTargetHuds(*Owner());
}
