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
  const std::string& Icon() const { return icon_; }
  void SetIcon(std::string name);  // a sprite of the icon package; none for an unknown name

  // How much of the picture shows, 0 to 1.
  enum class FillFrom { Left, Right, Bottom, Top };
  float FillAmount() const { return fill_; }
  void SetFillAmount(float share);
  FillFrom FillSide() const { return fillFrom_; }
  void SetFillFrom(FillFrom side);

  // Fits the whole sprite into the rectangle instead of stretching it.
  bool KeepsShape() const { return keepsShape_; }
  void SetKeepsShape(bool on);

  // A plate of the theme behind the sprite, which then stands within the style's padding, in its
  // icon colour. States are ControlState values added up.
  const std::string& Style() const { return style_; }
  void SetStyle(std::string name);
  unsigned States() const { return states_; }
  void SetStates(unsigned states);

  void Draw(DrawList& list) override;
  float PreferredWidth() override;
  float PreferredHeight(float width) override;

 private:
  void DrawFilled(DrawList& list, const Sprite& sprite, Area area, Color tint) const;

  Ref<Sprite> sprite_;
  std::string icon_;
  std::string style_;
  unsigned states_ = 0;
  float fill_ = 1;
  FillFrom fillFrom_ = FillFrom::Left;
  bool keepsShape_ = false;
};

}  // namespace engine
