// A text in a rectangle. Its preferred size is right as soon as the text is set.
#pragma once

#include <string>

#include "engine/render/text_layout.h"
#include "engine/ui/graphic.h"

namespace engine {

struct FontStyle;

class Label : public Graphic {
 public:
  const std::string& Text() const { return text_; }
  void SetText(std::string text);

  const std::string& Font() const { return font_; }
  void SetFont(std::string font);  // a kind of text of the theme: size, colour and shadow
  void SetFontStyle(const FontStyle& font);
  float FontSize() const { return style_.size; }
  void SetFontSize(float size);
  bool IsBold() const { return style_.bold; }
  void SetBold(bool on);
  bool IsItalic() const { return style_.italic; }
  void SetItalic(bool on);
  float LineHeight() const { return lineHeight_; }
  void SetLineHeight(float height);  // 0 follows the font
  float LineSpacing() const { return lineSpacing_; }
  void SetLineSpacing(float factor);  // of the font's size, for as long as no line height is set

  Align Alignment() const { return style_.align; }
  VerticalAlign VerticalAlignment() const { return verticalAlign_; }
  void SetAlignment(Align across, VerticalAlign down);
  bool Wraps() const { return style_.wrap; }
  void SetWraps(bool on);
  bool ReadsMarkup() const { return style_.markup; }
  void SetReadsMarkup(bool on);
  // A text too long for its rectangle is drawn smaller, down to this size; 0 never shrinks.
  float SmallestSize() const { return smallestSize_; }
  void SetSmallestSize(float size);

  float PreferredWidth() override;
  float PreferredHeight(float width) override;
  bool GivesWay(bool down) const override { return smallestSize_ > 0 || (!down && style_.wrap); }
  void Draw(DrawList& list) override;

  // Where things stand: lines, characters and free squares, in the label's local space.
  const TextLayout& Lines();  // laid out for the present rectangle
  Vec2 TopLeft();             // the origin of its positions
  Area CharacterBox(int index);
  int IndexAt(Vec2 screenPoint);  // the nearest gap between characters

 protected:
  // What is really drawn for the text; asked once after every change.
  virtual std::string ShownText() const { return text_; }
  // Whatever changes the text ends here; a label that adds to its text can override it.
  virtual void TextChanged();
  Vec2 shift;  // moves the text within the rectangle

 private:
  void SetTextStyle(const TextStyle& style);
  template <class T>
  void SetInStyle(T TextStyle::*member, T value) {
    TextStyle style = style_;
    style.*member = value;
    SetTextStyle(style);
  }
  void Changed();
  TextLayout& Measured();

  std::string text_;
  std::string font_;
  TextStyle style_;
  VerticalAlign verticalAlign_ = VerticalAlign::Middle;
  Color shadow_{0, 0, 0, 0};
  float smallestSize_ = 0;
  float lineHeight_ = 0;
  float lineSpacing_ = 0;
  TextLayout layout_;
  bool shownIsStale_ = true;
  Vec2 wish_{-1, -1};    // the preferred size, negative until it is asked for
  float wishWidth_ = 0;  // the width that its height was for
};

}  // namespace engine
