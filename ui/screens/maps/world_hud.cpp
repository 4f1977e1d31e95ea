/*
 * Gives a figure one point in each layer it needs, a copy of the template tied to the figure's
 * place on the screen, and hangs bars, names and numbers beneath that point. The Add methods go
 * through AddCopy, which gets the point from PointOf, and PointOf makes it on first use.
 * AfterUpdateLogic then shows or hides the points by the light on the ground and reorders them by
 * depth. Init has to run first, since it makes the roots that the points are copied under.
 */
#include "ui/screens/maps/world_hud.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/scene/camera.h"
#include "engine/scene/tween.h"
#include "engine/ui/label.h"
#include "ui/framework/controls/simple_ctrls.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/maps/map_figure.h"
#include "ui/screens/maps/tile_map.h"

namespace {

const auto type = engine::Register<HudMgr, BaseScript>("HudMgr")
                      .Field("hudPointTemplate", &HudMgr::hudPointTemplate)
                      .Field("bloodBarTemplate", &HudMgr::bloodBarTemplate)
                      .Field("textTemplates", &HudMgr::textTemplates);

constexpr float kRaise = 45, kRise = 120;  // of a number, in design units

}  // namespace

void HudMgr::Init() {
  BaseScript::Init();
  current_ = this;
  engine::SceneObject* objs = Owner()->FindChild("objs", true);
  // The roots are made in index order, so that of the bars comes before that of the texts and
  // stays below it.
  for (size_t i = 0; i < std::size(layers_); ++i) {
    layers_[i].root = engine::SceneObject::Create(std::to_string(i), objs ? objs : Owner());
  }
}

// ---- what belongs to a figure ----

engine::SceneObject* HudMgr::PointOf(engine::SceneObject& target, size_t layer) {
  auto& [root, points] = layers_[layer];
  Weak<engine::SceneObject>& point = points[&target];
  // A living point is shared by all that is added to the same figure in this layer. The map holds
  // it weakly, so a point destroyed elsewhere reads as null here and is made anew.
  if (point || !hudPointTemplate) return point.get();
  point = hudPointTemplate->Copy(root.get());
  point->SetActive(true);
  auto* follower = point->GetOrAdd<engine::ScreenFollower>();
  follower->target = &target;
  if (const MapFigure* figure = target.Get<MapFigure>()) {
    follower->offset = {figure->hudOffset.x, figure->hudOffset.y, 0};
  }
  // Placed at once, so that it need not wait for the follower's own update at the place it got
  // from the template.
  follower->FollowNow();
  return point.get();
}

engine::SceneObject* HudMgr::AddCopy(engine::SceneObject& target, size_t layer,
                                     const Weak<engine::SceneObject>& original) {
  // The original is checked before PointOf is called, so a missing template leaves no bare point
  // behind.
  engine::SceneObject* point = original ? PointOf(target, layer) : nullptr;
  if (!point) return nullptr;
  engine::SceneObject* copy = original->Copy(point);
  copy->SetActive(true);
  return copy;
}

void HudMgr::RemoveTargetHuds(const engine::SceneObject& target) {
  for (Layer& layer : layers_) {
    const auto found = layer.points.find(&target);
    if (found == layer.points.end()) continue;
    if (found->second) found->second->Destroy();
    // The key is a bare address, which a later object may get again; an entry left here would then
    // be taken for that object's.
    layer.points.erase(found);
  }
}

void HudMgr::ClearHudLayers() {
  for (Layer& layer : layers_) {
    for (const auto& [target, point] : layer.points) {
      if (point) point->Destroy();
    }
    layer.points.clear();
  }
}

// Whoever stands further back is drawn first, and whoever stands in the dark has no name.
void HudMgr::AfterUpdateLogic() {
  const TilemapMgr* ground = TilemapMgr::Instance();
  for (Layer& layer : layers_) {
    std::vector<std::pair<float, engine::SceneObject*>> order;
    for (const auto& [target, point] : layer.points) {
      const auto* follower = point ? point->Get<engine::ScreenFollower>() : nullptr;
      if (!follower || !follower->target) continue;
      point->SetActive(!ground || ground->IsLit(follower->target->WorldPosition()));
      order.emplace_back(follower->target->WorldPosition().z, point.get());
    }
    // Sorted by falling z, then each is moved to the front in turn, so the last one ends on top:
    // depths 3, 8 and 5 are handled as 8, 5, 3, and 3 covers the others. Equal depths keep the
    // order in which the map gave them.
    std::stable_sort(order.begin(), order.end(),
                     [](const auto& a, const auto& b) { return a.first > b.first; });
    for (const auto& [z, point] : order) point->MoveToFront();
  }
}

// ---- what can be seen ----

TextCtrl* HudMgr::AddText(engine::SceneObject& target, const std::string& text, size_t kind) {
  if (textTemplates.empty()) return nullptr;
  // A kind beyond the list takes the last template: kind 5 of two templates uses index 1. The
  // check for an empty list must come first, because size() - 1 would wrap around.
  const auto& original = textTemplates[std::min(kind, textTemplates.size() - 1)];
  engine::SceneObject* copy = AddCopy(target, kTexts, original);
  TextCtrl* label = copy ? copy->GetBelow<TextCtrl>(true) : nullptr;
  if (label) label->SetTextRaw(text);
  return label;
}

Progressbar* HudMgr::AddBloodBar(engine::SceneObject& target) {
  engine::SceneObject* copy = AddCopy(target, kBars, bloodBarTemplate);
  return copy ? copy->GetBelow<Progressbar>(true) : nullptr;
}

// The number starts 45 above its place in the template, jumps to twice its size, shrinks to three
// quarters, settles and rests. For kind 1 the scales are 4, 1.5 and 2, otherwise 2, 0.75 and 1.
// After 0.57 seconds it leaves.
TextCtrl* HudMgr::AddNum(engine::SceneObject& target, int32_t value, size_t kind) {
  using namespace engine;
  TextCtrl* text = AddText(target, std::to_string(value), kind);
  if (!text) return nullptr;
  SceneObject* shown = text->Owner();
  const Vec3 place = shown->LocalPosition();
  shown->SetLocalPosition({place.x, place.y + kRaise, place.z});
  const float size = kind == 1 ? 2 : 1;
  // It ends 165 above the template's place. The fade takes 0.5 seconds and the climb 0.6, so the
  // object is destroyed only when the text can no longer be seen.
  const auto leave = [shown, top = place.y + kRaise + kRise, label = text->Label()] {
    if (label) Tween::Start(FadeTo(label, 0, 0.5f).InRealTime());
    Tween::Start(MoveToY(shown, top, 0.6f).Then([shown] { shown->Destroy(); }));
  };
  Tween::Start(InSequence({ScaleTo(shown, 2 * size, 0.07f), ScaleTo(shown, 0.75f * size, 0.1f),
                           ScaleTo(shown, size, 0.1f), Hold(0.3f)})
                   .Then(VoidCallback(text, leave)));
  return text;
}
