/*
 * Builds the figure of a map object out of small pictures and keeps it in step with that object.
 * Show adds the parts, for a person or for a thing, and then calls Refresh, which sets depth,
 * lantern and place from the object's cell and face. Turn and MoveTo change the object and come
 * back to Refresh, so the object stays the source of what is seen. While a step lasts, the tween
 * alone moves the figure.
 */
#include "ui/screens/maps/map_figure.h"

#include <cmath>

#include "engine/core/register.h"
#include "engine/scene/camera.h"
#include "engine/scene/resources.h"
#include "engine/scene/sprite_renderer.h"
#include "engine/scene/tween.h"
#include "game/roles/role.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/maps/tile_map.h"
#include "ui/screens/maps/world_hud.h"

namespace {

const auto type = engine::Register<MapFigure, BaseScript>("MapFigure");

constexpr float kStepTime = 0.2f;
constexpr engine::Color kOwn{94, 200, 168, 255}, kFoe{232, 84, 62, 255}, kFind{240, 206, 130, 255},
    kEvent{150, 190, 250, 255};

// Without a ground or a grid this is the origin.
engine::Vec3 CenterOf(Cell cell) {
  const TilemapMgr* ground = TilemapMgr::Instance();
  return ground && ground->GetGrid() ? ground->GetGrid()->CellCenterWorld({cell.x, cell.y})
                                     : engine::Vec3();
}

Ref<engine::Sprite> Picture(const char* name) {
  return engine::Resources::Load<engine::Sprite>("res://skin/" + std::string(name));
}

}  // namespace

engine::SpriteRenderer& MapFigure::AddPart(const char* name, Ref<engine::Sprite> sprite,
                                           float width, int layer) {
  constexpr float kLayer = 0.001f;  // less than from row to row
  engine::SceneObject* part = engine::SceneObject::Create(name, Owner());
  engine::SpriteRenderer& renderer = *part->Add<engine::SpriteRenderer>();
  renderer.SetSprite(std::move(sprite));
  const float own = renderer.Width() / engine::Camera::PixelsPerUnit;
  // A picture 200 pixels wide, at 100 pixels to the unit, measures 2 units; for a width of 1.3 it
  // is scaled by 0.65. One without width keeps its size, which avoids dividing by zero.
  const float scale = own > 0 ? width / own : 1;
  part->SetLocalScale({scale, scale, 1});
  part->SetLocalPosition({0, 0, -kLayer * static_cast<float>(layer)});
  return renderer;
}

// Call it once for a figure, since parts are only added. A person whose role isn't found is shown
// as a thing if he has an icon. Refresh comes after the parts, because it works on them.
void MapFigure::Show(MapObject& object) {
  object_ = &object;
  const bool isPerson = object.ObjectType() == MapObject::Type::Role || object.IsPlayer();
  const Role* role = isPerson ? Role::Find(object.Tid()) : nullptr;
  if (role) {
    ShowPerson(*role);
  } else if (object.Icon()) {
    ShowThing();
  }
  Refresh();
  HudMgr* hud = HudMgr::Current();
  if (hud && object.Icon() && !object.IsPlayer()) {
    hud->AddText(*Owner(), object.Name(), static_cast<size_t>(object.Group()));
  }
}

// Nobody is seen from behind: the face is a character, and has only one side. The player carries a
// lantern on the side to which he turns.
void MapFigure::ShowPerson(const Role& role) {
  const bool isPlayer = object_->IsPlayer();
  if (isPlayer) AddPart("light", Picture("lamplight"), 6.5f, -1000).SetAlpha(0.62f);
  AddPart("shadow", Picture("dungeon/stand"), 1.1f, 0).Owner()->SetLocalPosition({0, -0.42f, 0});
  engine::SpriteRenderer& ring = AddPart("ring", Picture("dungeon/ring"), 1.05f, 0);
  ring.Owner()->SetLocalPosition({0, -0.42f, 0});
  ring.SetColor(isPlayer ? kOwn : object_->Group() == 1 ? kFoe : kFind);
  body_ = AddPart("body", GameHelper::Face(role, Portrait::Crop::Walker), 1.3f, 1).Owner();
  if (isPlayer) AddPart("lantern", Picture("dungeon/lantern"), 0.62f, 2);
}

void MapFigure::ShowThing() {
  // Things are lower than people, so the name hangs lower; set here, before Show adds it.
  hudOffset.y = 0.36f;
  const bool isEvent = object_->ObjectType() == MapObject::Type::Event;
  const engine::Color color = isEvent ? kEvent : kFind;
  AddPart("shadow", Picture("dungeon/stand"), 1.0f, 0).Owner()->SetLocalPosition({0, -0.3f, 0});
  engine::SpriteRenderer& ring = AddPart("ring", Picture("dungeon/ring"), 0.9f, 0);
  ring.Owner()->SetLocalPosition({0, -0.3f, 0});
  ring.SetColor(color);
  engine::SpriteRenderer& icon = AddPart("body", object_->Icon(), isEvent ? 0.8f : 0.62f, 1);
  icon.SetColor(color);
  body_ = icon.Owner();
}

void MapFigure::Refresh() {
  if (!object_) return;
  constexpr float kRow = 0.01f;  // whoever stands further down stands nearer
  for (engine::SceneObject* part : Owner()->Children()) {
    const engine::Vec3 place = part->LocalPosition();
    // Takes the old row out of the depth and leaves the part's layer. At row 3 the body lies at
    // 0.03 - 0.001 = 0.029; the remainder is -0.001, and row 2 then makes it 0.019. This gives
    // back only offsets below half a row, 0.005.
    const float layer = std::remainder(place.z, kRow);
    part->SetLocalPosition({place.x, place.y, static_cast<float>(object_->Pos().y) * kRow + layer});
  }
  if (engine::SceneObject* lantern = Owner()->FindChild("lantern")) {
    const float side = static_cast<float>(object_->Face());
    const engine::Vec3 scale = lantern->LocalScale();
    // The absolute value keeps a second turn to the same side from flipping the lantern back.
    lantern->SetLocalScale({std::abs(scale.x) * side, scale.y, 1});
    lantern->SetLocalPosition({0.46f * side, -0.2f, lantern->LocalPosition().z});
  }
  // A turn during a step must not throw the figure back to the cell it is leaving.
  if (!moving_) Owner()->SetWorldPosition(CenterOf(object_->Pos()));
}

void MapFigure::Turn(int32_t direction) {
  if (object_) object_->SetFace(direction);
  Refresh();
}

void MapFigure::MoveTo(Cell pos, const VoidCallback& done) {
  if (moving_) return;
  moving_ = true;
  const VoidCallback arrive(this, [this, pos, done] {
    // Cleared first, so that Refresh puts the figure on its new cell and the callback can start
    // the next step at once. Until now the object has stood on the old cell.
    moving_ = false;
    if (object_) object_->SetPos(pos);
    Refresh();
    done();
  });
  engine::Tween::Start(engine::MoveInWorldTo(Owner(), CenterOf(pos), kStepTime).Then(arrive));
  if (!body_) return;
  constexpr float kHop = 0.12f;
  // Up for 0.1 s and down for 0.1 s, so the hop ends together with the step.
  engine::Tween::Start(engine::InSequence(
      {engine::MoveToY(body_.get(), kHop, kStepTime / 2).Eased(engine::Ease::OutQuad),
       engine::MoveToY(body_.get(), 0, kStepTime / 2).Eased(engine::Ease::InQuad)}));
}

void MapFigure::Remove() {
  BaseScript::Remove();
  // The name belongs to the HUD and not to the figure's parts, so it has to be taken away
  // separately.
  if (HudMgr* hud = HudMgr::Current()) hud->RemoveTargetHuds(*Owner());
}
