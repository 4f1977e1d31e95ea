/*
 * Keeps a list of the enabled sprite scripts and draws them from the greatest z to the least.
 * OnEnabled and OnDisabled maintain the list, DrawAll sorts a fresh selection of it on each call,
 * and the setters ask for a redraw only when something changes.
 */
#include "engine/scene/sprite_renderer.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/core/register_geometry.h"
#include "engine/render/draw_list.h"
#include "engine/scene/camera.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"

namespace engine {

static std::vector<SpriteRenderer*>& Shown() {
  // Never freed, so the list outlasts other static objects when the program ends.
  static auto* shown = new std::vector<SpriteRenderer*>;
  return *shown;
}

void SpriteRenderer::OnEnabled() { Shown().push_back(this); }
void SpriteRenderer::OnDisabled() { std::erase(Shown(), this); }

void SpriteRenderer::SetSprite(Ref<Sprite> sprite) {
  if (sprite.get() == sprite_.get()) return;
  sprite_ = std::move(sprite);
  MainLoop::Redraw();
}

float SpriteRenderer::Width() const { return sprite_ ? sprite_->Size().x : 0; }

void SpriteRenderer::SetColor(Color color) {
  if (color == color_) return;
  color_ = color;
  MainLoop::Redraw();
}

void SpriteRenderer::SetAlpha(float alpha) {
  Color color = color_;
  // Rounded to the nearest of 256 steps: 0.5 gives 127.5, stored as 128, so Alpha then returns
  // about 0.502.
  color.a = static_cast<uint8_t>(std::lround(std::clamp(alpha, 0.0f, 1.0f) * 255));
  SetColor(color);
}

void SpriteRenderer::Draw(DrawList& list) const {
  // Half the size in world units, as the picture is centred on its object: 200 pixels at 100 per
  // unit would reach from -1 to 1. DrawAll has made sure that there is a sprite.
  const Vec2 half = sprite_->Size() * (0.5f / Camera::PixelsPerUnit);
  const Vec3 place = Owner()->WorldPosition();
  const Vec3 scale = Owner()->WorldScale();
  list.PushTransform(
      Transform::Of({place.x, place.y}, Owner()->WorldRotation(), {scale.x, scale.y}));
  list.Draw(*sprite_, {half * -1, half}, color_);
  list.PopTransform();
}

void SpriteRenderer::DrawAll(DrawList& list) {
  std::vector<std::pair<float, const SpriteRenderer*>> order;
  for (const SpriteRenderer* sprite : Shown()) {
    // A destroyed script stays in the list until its OnDisabled at the end of the frame.
    if (sprite->IsAlive() && sprite->sprite_) {
      order.emplace_back(sprite->Owner()->WorldPosition().z, sprite);
    }
  }
  // Stable, so that sprites of equal z keep the order in which they were enabled and don't
  // flicker.
  std::stable_sort(order.begin(), order.end(),
                   [](const auto& a, const auto& b) { return a.first > b.first; });
  for (const auto& [z, sprite] : order) sprite->Draw(list);
}

static const auto type =
    Register<SpriteRenderer, Script>("SpriteRenderer")
        .Property("sprite", &SpriteRenderer::GetSprite, &SpriteRenderer::SetSprite)
        .Property("color", &SpriteRenderer::GetColor, &SpriteRenderer::SetColor)
        .Property("alpha", &SpriteRenderer::Alpha, &SpriteRenderer::SetAlpha);

}  // namespace engine
