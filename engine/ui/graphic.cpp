/*
 * Changes of colour and alpha all pass through SetColor, which asks the main loop for a redraw
 * only when the value differs and the graphic is active and enabled. On attaching, a graphic or
 * clip enters itself in its object's Rect, where a later one takes the place of an earlier.
 */
#include "engine/ui/graphic.h"

#include <algorithm>
#include <cmath>

#include "engine/core/register.h"
#include "engine/core/register_geometry.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/layout.h"
#include "engine/ui/rect.h"

namespace engine {

static const auto graphic = Register<Graphic, Script>("Graphic")
                                .Property("color", &Graphic::GetColor, &Graphic::SetColor)
                                .Property("alpha", &Graphic::Alpha, &Graphic::SetAlpha)
                                .Property("takesHits", &Graphic::TakesHits, &Graphic::SetTakesHits);
static const auto hitArea = Register<HitArea, Graphic>("HitArea");
static const auto clip = Register<Clip, Script>("Clip");

void Graphic::SetColor(Color color) {
  if (color == color_) return;
  color_ = color;
  Redraw();
}

void Graphic::SetAlpha(float alpha) {
  Color color = color_;
  // Alpha is kept in 8 bits: 0.5 becomes 128 and reads back as about 0.502.
  color.a = static_cast<uint8_t>(std::lround(std::clamp(alpha, 0.0f, 1.0f) * 255));
  SetColor(color);
}

Rect& Graphic::GetRect() const { return Rect::Of(*Owner()); }

void Graphic::Redraw() {
  if (IsActiveAndEnabled()) MainLoop::Redraw();
}

void Graphic::LayoutChanged() {
  // GetRect needs an owner; a change before attaching is made up for by OnAttached.
  if (Owner()) Layout::Changed(GetRect());
}

void Graphic::OnAttached() {
  GetRect().parts.graphic = this;
  LayoutChanged();
}

void Clip::OnAttached() { Rect::Of(*Owner()).parts.clip = this; }

Area Clip::Window() const { return Rect::Of(*Owner()).LocalArea(); }

}  // namespace engine
