// A picture: a sprite, a style of the theme, or the one in the other, as an icon on its plate.
#pragma once

#include <string>

#include "engine/render/sprite.h"
#include "engine/ui/graphic.h"

namespace engine {

class Image : public Graphic {
 public:
  Sprite* GetSprite() const { return sprite_; }
  void SetSprite(Ref<Sprite> sprite);
  void SetSprite(std::string_view icon);  // by its name among the icons; none for an unknown one

  // How much of the picture shows, 0 to 1.
  enum class FillFrom { Left, Right, Bottom, Top };
  float FillAmount() const { return fill_; }
  void SetFillAmount(float share);
  void SetFillFrom(FillFrom side);

  // Fits the whole sprite into the rectangle instead of stretching it.
  bool KeepsShape() const { return keepsShape_; }
  void SetKeepsShape(bool on);
  void SetNativeSize();

  // The theme's plate behind the sprite, and what lies over both. The sprite then stands within the
  // style's padding, in its icon colour. States are ControlState values added up.
  const std::string& Style() const { return style_; }
  void SetStyle(std::string name);
  unsigned States() const { return states_; }
  void SetStates(unsigned states);

  void Draw(DrawList& list) override;
  float PreferredWidth() override;
  float PreferredHeight(float width) override;

 private:
  Ref<Sprite> sprite_;
  std::string style_;
  unsigned states_ = 0;
  float fill_ = 1;
  FillFrom fillFrom_ = FillFrom::Left;
  bool keepsShape_ = false;
};

}  // namespace engine
