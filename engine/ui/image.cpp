/*
 * Draws a picture in up to three layers. Without a style it is the sprite, stretched, fitted or
 * partly filled, or a plain area of the graphic's colour if there is no sprite. With a style, the
 * theme's look for the current states gives a plate and perhaps an overlay, and the sprite stands
 * on them as an icon. Setters store their value and ask for a redraw; those that can alter the
 * wished size tell the layout too.
 */
#include "engine/ui/image.h"

#include <algorithm>
#include <cmath>

#include "engine/core/log.h"
#include "engine/render/draw_list.h"
#include "engine/render/theme.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"

namespace engine {

static const auto names = [] {
  EnumNames::Add<Image::FillFrom>({{"left", Image::FillFrom::Left},
                                   {"right", Image::FillFrom::Right},
                                   {"bottom", Image::FillFrom::Bottom},
                                   {"top", Image::FillFrom::Top}});
  return true;
}();
static const auto type = Register<Image, Graphic>("Image")
                             .Property("style", &Image::Style, &Image::SetStyle)
                             .Property("icon", &Image::Icon, &Image::SetIcon)
                             .Property("sprite", &Image::GetSprite, &Image::SetSprite)
                             .Property("fill", &Image::FillAmount, &Image::SetFillAmount)
                             .Property("fillFrom", &Image::FillSide, &Image::SetFillFrom)
                             .Property("keepsShape", &Image::KeepsShape, &Image::SetKeepsShape);

void Image::SetSprite(Ref<Sprite> sprite) {
  if (sprite == sprite_) return;
  sprite_ = std::move(sprite);
  icon_.clear();
  LayoutChanged();
  Redraw();
}

void Image::SetIcon(std::string name) {
  if (name == icon_) return;
  SpriteAtlas* icons = SpriteAtlas::Load("icons");
  SetSprite(icons ? icons->Find(name) : nullptr);
  if (!sprite_ && !name.empty()) Log::Warning("there is no icon " + name);
  // Has to follow SetSprite, which clears the icon's name. An unknown name is kept as well, so
  // setting it again returns early and warns only once.
  icon_ = std::move(name);
  SetKeepsShape(true);
}

void Image::SetFillAmount(float share) {
  // NaN would pass through clamp and never equal itself, so it counts as 0.
  share = std::isnan(share) ? 0 : std::clamp(share, 0.0f, 1.0f);
  if (share == fill_) return;
  fill_ = share;
  Redraw();
}

void Image::SetFillFrom(FillFrom side) {
  fillFrom_ = side;
  Redraw();
}

void Image::SetKeepsShape(bool on) {
  keepsShape_ = on;
  Redraw();
}

void Image::SetStyle(std::string name) {
  if (name == style_) return;
  style_ = std::move(name);
  LayoutChanged();
  Redraw();
}

void Image::SetStates(unsigned states) {
  if (states == states_) return;
  states_ = states;
  Redraw();
}

// ---- size ----

static float WishOf(float length) { return length > 0 ? length : -1; }

float Image::PreferredWidth() {
  if (!style_.empty()) return WishOf(Theme::Current().Style(style_).size.x);
  if (!sprite_) return -1;
  const Edges& slice = sprite_->slice;
  // A sliced sprite can be stretched between its borders, so it wishes for no more than these:
  // with 12 left and 12 right, a width of 24.
  return slice.IsZero() ? sprite_->Size().x : slice.left + slice.right;
}

float Image::PreferredHeight(float width) {
  if (!style_.empty()) return WishOf(Theme::Current().Style(style_).size.y);
  if (!sprite_) return -1;
  const Edges& slice = sprite_->slice;
  return slice.IsZero() ? sprite_->Size().y : slice.top + slice.bottom;
}

// ---- drawing ----

static Color Times(Color a, Color b) {
  // Adding 127 rounds to the nearest value and keeps 255 neutral: 200 * 255 gives 200 again.
  const auto times = [](uint8_t x, uint8_t y) { return static_cast<uint8_t>((x * y + 127) / 255); };
  return {times(a.r, b.r), times(a.g, b.g), times(a.b, b.b), times(a.a, b.a)};
}

static Area Fitted(Vec2 size, Area room) {
  if (size.x <= 0 || size.y <= 0) return room;
  // The smaller ratio decides, so that both sides fit: 100 x 50 in a room of 200 x 200 is scaled
  // by 2 to 200 x 100, centred.
  const Vec2 half = size * (0.5f * std::min(room.Size().x / size.x, room.Size().y / size.y));
  return {room.Center() - half, room.Center() + half};
}

void Image::DrawFilled(DrawList& list, const Sprite& sprite, Area area, Color tint) const {
  if (fill_ >= 1) return list.Draw(sprite, area, tint);
  if (fill_ <= 0) return;
  // The part is given in shares of the whole, with y upwards: a fill of 0.25 from the top leaves y
  // from 0.75 to 1.
  Area part{{0, 0}, {1, 1}};
  switch (fillFrom_) {
    case FillFrom::Left:
      part.max.x = fill_;
      break;
    case FillFrom::Right:
      part.min.x = 1 - fill_;
      break;
    case FillFrom::Bottom:
      part.max.y = fill_;
      break;
    case FillFrom::Top:
      part.min.y = 1 - fill_;
      break;
  }
  list.DrawPart(sprite, area, part, tint);
}

void Image::Draw(DrawList& list) {
  const Area area = GetRect().LocalArea();
  const Color color = GetColor();
  if (style_.empty()) {
    if (sprite_) {
      DrawFilled(list, *sprite_, keepsShape_ ? Fitted(sprite_->Size(), area) : area, color);
    } else {
      list.Fill(area, color);
    }
    return;
  }
  const ControlStyle& style = Theme::Current().Style(style_);
  const Look& look = style.In(states_);
  // The fill cuts only the plate's picture; overlay and icon are drawn whole.
  if (look.picture) DrawFilled(list, *look.picture, area, Times(look.tint, color));
  if (look.over) list.Draw(*look.over, area, Times(look.overTint, color));
  if (sprite_) {  // a frame that is smaller than usual is thinner, too
    const Edges& edge = style.padding;
    // At half the style's width, a padding of 10 counts as 5. It never grows beyond its own size,
    // and a style without a width keeps it as it is.
    const float thin = style.size.x > 0 ? std::min(area.Size().x / style.size.x, 1.f) : 1;
    const Area room{area.min + Vec2{edge.left, edge.bottom} * thin,
                    area.max - Vec2{edge.right, edge.top} * thin};
    list.Draw(*sprite_, Fitted(sprite_->Size(), room), Times(look.iconColor, color));
  }
}

}  // namespace engine
