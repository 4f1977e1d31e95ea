/*
 * Shows a text in its rectangle and tells the layout what size it would like. One TextLayout
 * serves both: Measured brings it to the full font size, and Lines then sets the width and may
 * shrink the font until the text fits. Setters only note what has changed; text is handed to the
 * layout when next measured or drawn. Indices and points are turned to and from the label's space
 * by TopLeft, which drawing uses too, so boxes and hits agree with what is seen.
 */
#include "engine/ui/label.h"

#include <algorithm>
#include <cmath>

#include "engine/render/draw_list.h"
#include "engine/render/theme.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"

namespace engine {

static const auto names = [] {
  EnumNames::Add<Align>(
      {{"left", Align::Left}, {"center", Align::Center}, {"right", Align::Right}});
  EnumNames::Add<VerticalAlign>({{"top", VerticalAlign::Top},
                                 {"middle", VerticalAlign::Middle},
                                 {"bottom", VerticalAlign::Bottom}});
  return true;
}();
static const auto type =
    Register<Label, Graphic>("Label")
        .Property("font", &Label::Font, &Label::SetFont)
        .Property("fontSize", &Label::FontSize, &Label::SetFontSize)
        .Property("bold", &Label::IsBold, &Label::SetBold)
        .Property("italic", &Label::IsItalic, &Label::SetItalic)
        .Property("lineSpacing", &Label::LineSpacing, &Label::SetLineSpacing)
        .Property("lineHeight", &Label::LineHeight, &Label::SetLineHeight)
        .Property(
            "align", &Label::Alignment,
            [](Label& label, Align align) { label.SetAlignment(align, label.VerticalAlignment()); })
        .Property(
            "valign", &Label::VerticalAlignment,
            [](Label& label, VerticalAlign align) { label.SetAlignment(label.Alignment(), align); })
        .Property("wrap", &Label::Wraps, &Label::SetWraps)
        .Property("markup", &Label::ReadsMarkup, &Label::SetReadsMarkup)
        .Property("smallestSize", &Label::SmallestSize, &Label::SetSmallestSize)
        .Property("text", &Label::Text, &Label::SetText);

void Label::SetText(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  TextChanged();
}

void Label::TextChanged() {
  // Subclasses can show something other than text_, so they call this when ShownText would give a
  // new result, even with text_ unchanged.
  shownIsStale_ = true;
  Changed();
}

void Label::Changed() {
  // Negative means not measured yet.
  wish_ = {-1, -1};
  LayoutChanged();
  Redraw();
}

// Changes the style, and lays out again only when that makes a difference.
void Label::SetTextStyle(const TextStyle& style) {
  if (style == style_) return;
  style_ = style;
  Changed();
}

void Label::SetFont(std::string font) {
  font_ = std::move(font);
  SetFontStyle(Theme::Current().Font(font_));
}

void Label::SetFontStyle(const FontStyle& font) {
  shadow_ = font.shadow;
  SetFontSize(font.size);
  SetColor(font.color);
}

void Label::SetFontSize(float size) {
  TextStyle style = style_;
  style.size = size;
  // A fixed line height wins over the factor. Otherwise size 15 with a factor of 1.25 gives 18.75,
  // rounded to 19.
  style.lineHeight = lineHeight_ > 0 ? lineHeight_ : std::round(size * lineSpacing_);
  SetTextStyle(style);
}

void Label::SetBold(bool on) { SetInStyle(&TextStyle::bold, on); }
void Label::SetItalic(bool on) { SetInStyle(&TextStyle::italic, on); }

void Label::SetLineHeight(float height) {
  lineHeight_ = height;
  // Passing the present size again works out the line height anew; SetTextStyle stops it if
  // nothing differs.
  SetFontSize(style_.size);
}

void Label::SetLineSpacing(float factor) {
  lineSpacing_ = factor;
  SetFontSize(style_.size);
}

void Label::SetAlignment(Align across, VerticalAlign down) {
  // The vertical alignment is not part of the text style, so SetInStyle would not notice a change
  // of it alone. It moves the text but leaves its size as it was.
  if (down != verticalAlign_) Redraw();
  verticalAlign_ = down;
  SetInStyle(&TextStyle::align, across);
}

void Label::SetWraps(bool on) { SetInStyle(&TextStyle::wrap, on); }
void Label::SetReadsMarkup(bool on) { SetInStyle(&TextStyle::markup, on); }

void Label::SetSmallestSize(float size) {
  smallestSize_ = size;
  Redraw();
}

// ---- size ----

// The text at its full size.
TextLayout& Label::Measured() {
  if (std::exchange(shownIsStale_, false)) layout_.SetText(ShownText());
  // Needed each time, since Lines may have left the layout with a smaller font.
  layout_.SetStyle(style_);
  return layout_;
}

float Label::PreferredWidth() {
  // Rounded up, so that a text 40.2 wide gets 41 and not a little too little.
  if (wish_.x < 0) wish_.x = std::ceil(Measured().PreferredSize().x);
  return wish_.x;
}

float Label::PreferredHeight(float width) {
  // The height is remembered for one width only, as wrapped text grows taller when it gets
  // narrower.
  if (wish_.y < 0 || wishWidth_ != width) {
    wish_.y = std::ceil(Measured().PreferredSize(style_.wrap ? width : 0).y);
    wishWidth_ = width;
  }
  return wish_.y;
}

// ---- the text in its rectangle ----

const TextLayout& Label::Lines() {
  const Vec2 room = GetRect().Size();
  TextLayout& text = Measured();
  text.SetWidth(room.x);
  TextStyle style = style_;
  const auto fits = [&] {
    const Vec2 size = text.Size();
    // Half a unit of tolerance keeps rounding from shrinking a text that fits.
    return size.x <= room.x + 0.5f && size.y <= room.y + 0.5f;
  };
  while (style.size > smallestSize_ && smallestSize_ > 0 && !fits()) {
    // Goes down by 1 at a time but never below the limit: from 19 with a smallest size of 17.5 it
    // tries 18, then 17.5. A smallest size of 0 turns shrinking off.
    style.size = std::max(smallestSize_, style.size - 1);
    // Taken from the full style each time, so rounding doesn't add up: 24 at size 20 becomes 18 at
    // size 15.
    style.lineHeight = style_.lineHeight * style.size / style_.size;
    text.SetStyle(style);
  }
  return text;
}

Vec2 Label::TopLeft() {
  const Area area = GetRect().LocalArea();
  // The height left over: with 40 for a text of 24 it is 16, and the middle starts 8 below the
  // top. It is negative for a text that is too tall, which then sticks out at both ends when
  // centred.
  const float left = area.Size().y - Lines().Size().y;
  const float above = verticalAlign_ == VerticalAlign::Top      ? 0
                      : verticalAlign_ == VerticalAlign::Middle ? left / 2
                                                                : left;
  return Vec2{area.min.x, area.max.y - above} + shift;
}

Area Label::CharacterBox(int index) {
  const Vec2 corner = TopLeft();
  const Area box = Lines().CharacterBox(index);
  return {box.min + corner, box.max + corner};
}

int Label::IndexAt(Vec2 screenPoint) {
  const std::optional<Vec2> local = GetRect().ToLocal(screenPoint);
  // A point that can't be brought into the rectangle's space counts as the start of the text.
  return local ? Lines().IndexAt(*local - TopLeft()) : 0;
}

void Label::Draw(DrawList& list) {
  if (Measured().Text().empty()) return;
  const Area area = GetRect().LocalArea();
  // Saves the search for a fitting size when nothing would be seen. A text that doesn't shrink can
  // reach far out of its rectangle, so for it this test is not enough.
  if (!list.IsVisible(area) && smallestSize_ > 0) return;
  const Vec2 corner = TopLeft();
  Lines().Draw(list, corner, GetColor(), shadow_);
}

}  // namespace engine
