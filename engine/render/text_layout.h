// A text laid out for drawing: markup, wrapping, alignment, and where each character stands.
//
// Markup nests: <color=name>, <color=#RRGGBB>, <color=#RRGGBBAA>, <b>, <i>, and <quad name=…
// size=… width=… />, which keeps a free square. Tags that are unknown, broken or unmatched are
// plain text, so that players' names can stand anywhere.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/core/text.h"

namespace engine {

class DrawList;

enum class Align { Left, Center, Right };
enum class VerticalAlign { Top, Middle, Bottom };

struct TextStyle {
  float size = 18;       // of the font, in design units
  float lineHeight = 0;  // from line to line; 0 follows the font
  Align align = Align::Left;
  bool bold = false, italic = false;
  bool wrap = true;    // at the width; else only line breaks end a line
  bool markup = true;  // else tags are plain text
  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

// All lengths are in design units. Positions count from the text's top-left corner, upwards, so
// that lines lie at negative heights. Indices are UTF-16 units of the text as it was set, markup
// counted.
class TextLayout {
 public:
  TextLayout();
  ~TextLayout();
  TextLayout(TextLayout&&) noexcept;
  TextLayout& operator=(TextLayout&&) noexcept;

  // Setting what is set already costs nothing. Text that grows at its end lays out only its last
  // paragraph again.
  void SetText(std::string text);
  const std::string& Text() const;
  void SetStyle(const TextStyle& style);
  const TextStyle& Style() const;
  void SetWidth(float width);  // of the box: lines wrap at it and are aligned in it; 0 = no limit
  float Width() const;

  // The size that the text takes: on one line a paragraph, and for a given width. Right at once.
  Vec2 PreferredSize() const;
  Vec2 PreferredSize(float width) const;

  // ---- the lines ----
  Vec2 Size() const;  // of the lines at the set width
  int LineCount() const;
  Area LineBox(int line) const;

  // ---- single characters, for links, pictures and carets ----
  // Characters of tags have empty boxes where they stand.
  Area CharacterBox(int index) const;
  Vec2 Caret(int index) const;  // the foot of the gap before the character; its line is LineAt
  int LineAt(int index) const;
  int LineStart(int line) const;
  int LineEnd(int line) const;    // before the line break
  int IndexAt(Vec2 point) const;  // the gap nearest to a point

  // The squares that <quad> keeps free.
  struct Quad {
    int index = 0;
    std::string name;
    Area box;
  };
  const std::vector<Quad>& Quads() const;

  // Draws with the top-left corner at a point. Parts with a colour of their own keep it and take
  // only the colour's alpha.
  void Draw(DrawList& list, Vec2 topLeft, Color color, Color shadow = {0, 0, 0, 0}) const;

 private:
  struct Body;
  std::unique_ptr<Body> body_;
};

}  // namespace engine
