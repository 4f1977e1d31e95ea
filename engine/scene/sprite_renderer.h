// A picture in the world, seen through the camera. Those with the greater z are drawn first.
#pragma once

#include "engine/core/geometry.h"
#include "engine/render/sprite.h"
#include "engine/scene/script.h"

namespace engine {

class DrawList;

class SpriteRenderer : public Script {
 public:
  const Ref<Sprite>& GetSprite() const { return sprite_; }
  void SetSprite(Ref<Sprite> sprite);
  float Width() const;  // of the picture, in pixels; 0 without one

  Color GetColor() const { return color_; }
  void SetColor(Color color);
  float Alpha() const { return static_cast<float>(color_.a) / 255; }
  void SetAlpha(float alpha);

  // A negative x scale of the object mirrors the picture.
  static void DrawAll(DrawList& list);  // in world units

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Draw(DrawList& list) const;

  Ref<Sprite> sprite_;
  Color color_;
};

}  // namespace engine
