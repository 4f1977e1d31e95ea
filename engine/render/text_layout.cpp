/*
 * Turns marked-up text into placed characters, breaks them into lines and draws the lines. A
 * change of text or style is read at once into characters, styles and quads, while lines wait
 * until a query or a draw calls LayOut. Positions run along the whole paragraph, so a line is only
 * a range of characters and wrapping moves none of them. Reading leaves restart points after line
 * breaks, and a changed text keeps what stands before the last one it shares with the old text.
 * Aligning needs the finished lines, and placing the quads needs the aligned ones.
 */
#include "engine/render/text_layout.h"

#include <algorithm>
#include <cmath>

#include "engine/render/draw_list.h"
#include "engine/render/font.h"
#include "engine/render/text_markup.h"

namespace engine {

namespace {

constexpr char32_t kQuad = 0xFFFC;  // stands for a picture in the text

constexpr char32_t kNoBreak = 0xA0;  // a blank that keeps its neighbours together

bool IsDigit(char32_t c) { return c >= '0' && c <= '9'; }
bool IsBlank(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }

// Characters that lines can be broken around: ideographs, kana, and full-width signs.
bool IsWide(char32_t c) {
  // A picture counts as wide, so a line can break on either side of it. It is named by itself
  // because 0xFFFC lies behind the full-width range.
  return c == kQuad || (c >= 0x2E80 && c < 0xA4D0) || (c >= 0xAC00 && c < 0xD7B0) ||
         (c >= 0xF900 && c < 0xFB00) || (c >= 0xFE30 && c < 0xFE50) ||
         (c >= 0xFF00 && c < 0xFFEF) || (c >= 0x20000 && c < 0x40000);
}

bool StandsAtNoLineStart(char32_t c) {
  constexpr std::u32string_view closing = U"，。、；：？！）》」』】〕〉”’…—·～％,.;:?!)]}%+-−";
  return closing.find(c) != closing.npos;
}

bool StandsAtNoLineEnd(char32_t c) {
  constexpr std::u32string_view opening = U"（《「『【〔〈“‘([{";
  return opening.find(c) != opening.npos;
}

// "三十", "一封", "半天": a numeral and what is counted, or the rest of the number.
bool IsCount(char32_t before, char32_t after) {
  constexpr std::u32string_view numerals = U"一二两三四五六七八九十百千几半每";
  constexpr std::u32string_view measures =
      U"个只条张把封本碗颗件间口头匹座杯壶块句声天年回次顿位名门双顶份家枚根支盏棵场趟遍步层种段"
      U"笔盘串包袋桶篮艘夜月日岁页幅对面扇道身里斤石文人级局";
  return numerals.find(before) != numerals.npos &&
         (numerals.find(after) != numerals.npos || measures.find(after) != measures.npos);
}

// The first rule that matches decides, so the order counts. What passes them all still breaks only
// beside a wide character, behind a hyphen or behind a dash; two letters of a word stay together.
bool CanBreakBetween(char32_t before, char32_t after) {
  if (IsBlank(after)) return false;  // blanks hang over the end of a line
  // Behind a blank a line may end, except in "50 %".
  if (IsBlank(before)) return after != '%';
  if (before == kNoBreak || after == kNoBreak) return false;
  if (StandsAtNoLineStart(after) || StandsAtNoLineEnd(before)) return false;
  if (IsDigit(before) && IsWide(after) && after != kQuad) return false;  // "3碗"
  if (IsCount(before, after)) return false;
  // The "-" itself can't start a line, so "well-known" breaks only behind its hyphen, while "-4"
  // stays whole.
  const bool isHyphen = before == '-' && !IsDigit(after);  // but no minus sign
  return IsWide(before) || IsWide(after) || isHyphen || before == 0x2014;
}

}  // namespace

// A kept tag leaves no character, and a quad leaves exactly one, so places in `characters` and
// indices of the text drift apart: in "<b>ab</b>c" the "c" is character 2 at index 9.
struct TextLayout::Body {
  struct Character {
    char32_t code;
    uint32_t index;  // in the text as it was set
    uint32_t style;  // of `styles`
    // Not reset where a line wraps: whoever needs a place within the line subtracts the x of the
    // line's first character.
    float x;         // from the paragraph's start
    float advance;
    float End() const { return x + advance; }
  };
  struct Line {
    // The end of a wrapped line is the first character of the next one. The last line of a
    // paragraph ends at the line break, which belongs to no line's range.
    uint32_t first, end;  // characters, without the line break
    float top, height;
    float width;  // without blanks at the end
    // Set by LayOut alone, since aligning may need the widest line; lines that are only measured
    // keep 0.
    float left = 0;
  };
  // Where reading can start again: no tag is open there.
  struct Restart {
    // The same spot counted three ways: after "é\n" it is byte 3, index 2 and character 2.
    size_t byte;
    uint32_t index;
    uint32_t character;
  };

  std::string text;
  TextStyle style;
  float width = 0;

  std::vector<Character> characters;
  std::vector<MarkupStyle> styles;
  std::vector<Quad> quads;
  std::vector<Restart> restarts;
  std::vector<Line> lines;
  float widest = 0;
  bool isLaidOut = false;
  Vec2 preferred{-1, -1};  // negative until asked for
  Vec2 measured{-1, -1};
  float measuredWidth = -1;

  // Leaves the lines alone. The caller first drops those that no longer hold, and LayOut goes on
  // behind the rest.
  void Forget() {
    isLaidOut = false;
    preferred.x = measured.x = -1;
  }
  void Read(const Restart& from);
  void ReadTag(const MarkupTag& tag, uint32_t index, std::vector<uint32_t>& open);
  uint32_t StyleInside(const MarkupTag& tag, uint32_t outer);
  float AdvanceOf(char32_t code, const MarkupStyle& look) const;
  void AddCharacter(char32_t code, uint32_t index, uint32_t styleIndex, float advance);
  bool CanBreakAt(size_t character) const;
  size_t BeforeAside(size_t start, size_t cut, size_t end, float limit) const;
  void Break(size_t first, float limit, std::vector<Line>& into) const;
  size_t Wrap(size_t start, size_t end, float limit, std::vector<Line>& into) const;
  bool IsLoneCharacter(size_t start, size_t end) const;
  void AddLine(size_t first, size_t end, std::vector<Line>& into) const;
  Vec2 Measure(float limit) const;
  void LayOut();

  float NaturalHeight() const { return style.size * (Font::Ascent() + Font::Descent()); }
  float BaseLine(const Line& line) const {  // the text is in the middle of its line
    return line.top + (line.height - NaturalHeight()) / 2 + style.size * Font::Ascent();
  }
  float XOf(const Line& line, size_t character) const;
  size_t CharacterAt(int index) const;
  size_t LineOf(size_t character) const;
  void PrepareGlyphs(const DrawList& list, const std::vector<const Line*>& visible) const;
  void DrawLine(DrawList& list, const Line& line, Vec2 topLeft, Color color, bool isShadow) const;
};

// ---- reading ----

void TextLayout::Body::AddCharacter(char32_t code, uint32_t index, uint32_t styleIndex,
                                    float advance) {
  const bool startsParagraph = characters.empty() || characters.back().code == '\n';
  characters.push_back(
      {code, index, styleIndex, startsParagraph ? 0 : characters.back().End(), advance});
}

float TextLayout::Body::AdvanceOf(char32_t code, const MarkupStyle& look) const {
  constexpr char32_t kZeroWidthSpace = 0x200B;
  if (code == '\t') return 2 * style.size;
  // With no advance such a character is also never drawn, as DrawLine skips it.
  if (code < ' ' || code == kZeroWidthSpace) return 0;
  const FontFace face = style.bold || look.bold ? FontFace::Bold : FontFace::Regular;
  return Font::Advance(face, code) * style.size;
}

// Where the style stands that a tag makes of the one around it.
uint32_t TextLayout::Body::StyleInside(const MarkupTag& tag, uint32_t outer) {
  // A copy, because adding to `styles` below may move its elements. Equal looks share one place,
  // so a text with many like tags keeps a short list.
  MarkupStyle inner = styles[outer];
  if (tag.kind == MarkupTag::Kind::Color) inner.color = tag.color;
  inner.bold |= tag.kind == MarkupTag::Kind::Bold;
  inner.italic |= tag.kind == MarkupTag::Kind::Italic;
  const auto known = std::find(styles.begin(), styles.end(), inner);
  const uint32_t place = static_cast<uint32_t>(known - styles.begin());
  if (known == styles.end()) styles.push_back(inner);
  return place;
}

// `open` holds the styles of the tags that are open, the innermost one last.
void TextLayout::Body::ReadTag(const MarkupTag& tag, uint32_t index, std::vector<uint32_t>& open) {
  if (tag.kind == MarkupTag::Kind::Quad) {
    // A share arrives as a negative size: "120%" is -1.2, which makes 24 at font size 20. Zero
    // takes the font size itself.
    const float size = tag.size > 0 ? tag.size : tag.size < 0 ? -tag.size * style.size : style.size;
    const float length = size * tag.width;
    // Only the size of the box counts so far; LayOut moves it to its place. Quads are added in the
    // order of their indices, which AddLine needs for its search.
    quads.push_back({static_cast<int>(index), tag.name, {{0, 0}, {length, size}}});
    AddCharacter(kQuad, index, open.back(), length);
  } else if (tag.closes) {
    open.pop_back();
  } else {
    open.push_back(StyleInside(tag, open.back()));
  }
}

// Drops everything from the restart on and reads the text again from there. The characters before
// it refer to styles by number, so the list of styles starts afresh only when reading begins at
// byte 0.
void TextLayout::Body::Read(const Restart& from) {
  characters.resize(from.character);
  std::erase_if(quads,
                [&from](const Quad& quad) { return quad.index >= static_cast<int>(from.index); });
  std::erase_if(restarts, [&from](const Restart& restart) { return restart.byte > from.byte; });
  if (styles.empty() || from.byte == 0) styles.assign(1, {});

  const std::string_view rest = std::string_view(text).substr(from.byte);
  size_t firstUnclosed = std::string_view::npos;
  const std::vector<MarkupTag> tags =
      style.markup ? ReadMarkup(rest, &firstUnclosed) : std::vector<MarkupTag>();
  // Every character comes from at least one byte, so this is room enough for the whole loop.
  characters.reserve(characters.size() + rest.size());

  uint32_t index = from.index;
  // Place 0 is the plain look and is never popped, since ReadMarkup returns a closing tag only
  // together with its partner.
  std::vector<uint32_t> open{0};
  auto tag = tags.begin();
  for (size_t at = 0; at < rest.size();) {
    if (tag != tags.end() && tag->start == at) {
      ReadTag(*tag, index, open);
      // The tag's own characters are counted here, so the indices behind it still fit the text as
      // it was set.
      index += static_cast<uint32_t>(text::Length(rest.substr(at, tag->end - at)));
      at = (tag++)->end;
      continue;
    }
    const char32_t code = text::Next(rest, at);
    AddCharacter(code, index, open.back(), AdvanceOf(code, styles[open.back()]));
    index += code > 0xFFFF ? 2 : 1;  // UTF-16 units
    // Text added later could close a tag that is still waiting and change the look of all that
    // follows it. So "<b>a\n" gives no restart, while the line breaks before such a tag do.
    if (code == '\n' && open.size() == 1 && at <= firstUnclosed) {
      restarts.push_back({from.byte + at, index, static_cast<uint32_t>(characters.size())});
    }
  }
}

// ---- lines ----

void TextLayout::Body::AddLine(size_t first, size_t end, std::vector<Line>& into) const {
  // Each line hangs below the one added before it, so lines must be added from top to bottom.
  const float top = into.empty() ? 0 : into.back().top + into.back().height;
  float height = style.lineHeight > 0 ? style.lineHeight : NaturalHeight();
  if (!quads.empty() && first < end) {
    const int firstIndex = static_cast<int>(characters[first].index);
    const int lastIndex = static_cast<int>(characters[end - 1].index);
    auto quad = std::partition_point(quads.begin(), quads.end(),
                                     [firstIndex](const Quad& q) { return q.index < firstIndex; });
    // A picture taller than the line makes it higher; a smaller one changes nothing.
    for (; quad != quads.end() && quad->index <= lastIndex; ++quad) {
      height = std::max(height, quad->box.Size().y);
    }
  }
  // Blanks at the end stay in the line's range, so that carets can stand among them, but they
  // don't count for its width or alignment.
  size_t last = end;
  while (last > first && IsBlank(characters[last - 1].code)) --last;
  const float width = last > first ? characters[last - 1].End() - characters[first].x : 0;
  into.push_back({static_cast<uint32_t>(first), static_cast<uint32_t>(end), top, height, width});
}

// Goes paragraph by paragraph: Wrap adds the full lines, and what is left becomes the last one.
// Even an empty text gets a line, and a line break at the very end opens another empty one. So
// there is always a last line, and callers use back() without asking.
void TextLayout::Body::Break(size_t first, float limit, std::vector<Line>& into) const {
  const auto isBreak = [](const Character& character) { return character.code == '\n'; };
  while (true) {
    const auto found =
        std::find_if(characters.begin() + static_cast<ptrdiff_t>(first), characters.end(), isBreak);
    const size_t end = static_cast<size_t>(found - characters.begin());
    if (style.wrap && limit > 0) first = Wrap(first, end, limit, into);
    AddLine(first, end, into);
    if (found == characters.end()) return;
    first = end + 1;
  }
}

// What counts or changes stays with its number: "3万文", "Health -4", "气血-4". And the last
// character of a sentence isn't left alone with the remark behind it: "算了。（粮食+2）".
bool TextLayout::Body::CanBreakAt(size_t character) const {
  // Outside the text this gives 0, which matches no rule. That also covers `character - 2` for
  // character 1, which wraps round to a huge number.
  const auto code = [this](size_t at) { return at < characters.size() ? characters[at].code : 0; };
  const char32_t before = code(character - 1), after = code(character);
  const auto isChange = [&code](size_t at) {
    return (code(at) == '+' || code(at) == '-') && IsDigit(code(at + 1));
  };
  const bool isCounted = (before == U'万' || before == U'亿') && IsDigit(code(character - 2));
  const bool isInName = IsWide(before) && IsWide(after) && isChange(character + 1);
  const bool endsSentence =
      IsWide(after) && code(character + 1) == U'。' && code(character + 2) == U'（';
  return !isCounted && !isInName && !isChange(character) && !endsSentence &&
         CanBreakBetween(before, after);
}

// A short remark in brackets isn't torn apart: it all goes to the next line.
size_t TextLayout::Body::BeforeAside(size_t start, size_t cut, size_t end, float limit) const {
  const auto is = [this](size_t at, char32_t wide, char32_t narrow) {
    return characters[at].code == wide || characters[at].code == narrow;
  };
  // Looks back for the nearest bracket. If a closing one comes first, no remark is open at the
  // cut.
  size_t open = cut - 1;
  while (open > start && !is(open, U'（', '(') && !is(open, U'）', ')')) --open;
  if (open == start || !is(open, U'（', '(') || !CanBreakAt(open)) return cut;
  // Short means ending within half a line of its opening. At limit 200, a remark that opens at x
  // 150 and closes by 250 moves down whole; a longer one is cut where it was.
  const float right = characters[open].x + limit / 2;
  size_t close = cut;
  while (close < end && characters[close].End() <= right && !is(close, U'）', ')')) ++close;
  return close < end && characters[close].End() <= right ? open : cut;
}

// An ideograph by itself, with or without its mark.
bool TextLayout::Body::IsLoneCharacter(size_t start, size_t end) const {
  if (start >= end || !IsWide(characters[start].code) || characters[start].code == kQuad) {
    return false;
  }
  return std::all_of(characters.begin() + static_cast<ptrdiff_t>(start) + 1,
                     characters.begin() + static_cast<ptrdiff_t>(end), [](const Character& c) {
                       return IsBlank(c.code) || StandsAtNoLineStart(c.code);
                     });
}

// Adds the full lines of a paragraph; returns where its last one starts. A single character there
// would be overlooked: the line above gives it company.
size_t TextLayout::Body::Wrap(size_t start, size_t end, float limit,
                              std::vector<Line>& into) const {
  // Start of the line added last. While none has been added it equals `start`, which makes the
  // search at the end give up before it could remove a line of another paragraph.
  size_t above = start;
  while (start < end) {
    // The hundredth absorbs rounding, so text exactly as wide as the limit isn't wrapped.
    const float right = characters[start].x + limit + 0.01f;
    // The search starts one character in, so a line takes at least one however narrow the limit
    // is, and the loop moves on each time.
    const auto from = characters.begin() + static_cast<ptrdiff_t>(start) + 1;
    const auto over =
        std::partition_point(from, characters.begin() + static_cast<ptrdiff_t>(end),
                             [right](const Character& c) { return c.End() <= right; });
    size_t next = static_cast<size_t>(over - characters.begin());
    while (next < end && IsBlank(characters[next].code)) ++next;  // they hang over the end
    if (next >= end) break;
    // Goes back from the first character that doesn't fit to the last place where a break is
    // allowed.
    size_t cut = next;
    while (cut > start && !CanBreakAt(cut)) --cut;
    const bool isTooLong = cut == start;  // a word longer than the line
    cut = isTooLong ? next : BeforeAside(start, cut, end, limit);
    AddLine(start, cut, into);
    above = start;
    start = cut;
  }
  // Five ideographs, each 10 wide, at limit 40 would stand as four and one. The cut goes back to
  // the next allowed break, and they stand as three and two.
  if (!IsLoneCharacter(start, end)) return start;
  size_t cut = start;
  do {
    // The line above must keep at least one character, else things stay as they were.
    if (cut <= above + 1) return start;
    --cut;
  } while (!CanBreakAt(cut));
  // What comes down may be a long word; together with the lone character it must still fit.
  if (characters[end - 1].End() - characters[cut].x > limit) return start;
  into.pop_back();
  AddLine(above, cut, into);
  return cut;
}

// Breaks into a list of its own, so neither the current lines nor the boxes of the quads are
// touched.
Vec2 TextLayout::Body::Measure(float limit) const {
  std::vector<Line> found;
  Break(0, limit, found);
  float widestLine = 0;
  for (const Line& line : found) widestLine = std::max(widestLine, line.width);
  return {widestLine, found.back().top + found.back().height};
}

void TextLayout::Body::LayOut() {
  if (isLaidOut) return;
  isLaidOut = true;
  // Lines before the last change are still there.
  size_t first = 0;
  // The last line kept ends at a line break, so the next paragraph starts one character behind it.
  if (!lines.empty()) {
    first = lines.back().end + 1;
  }
  Break(first, width, lines);
  widest = 0;
  for (const Line& line : lines) widest = std::max(widest, line.width);
  // Without a width, lines are aligned within the widest of them. Since that may have changed,
  // kept lines are aligned again too.
  const float box = width > 0 ? width : widest;
  for (Line& line : lines) {
    // Negative for an unwrapped line wider than the box: aligned right it sticks out on the left,
    // centred on both sides.
    const float free = box - line.width;
    line.left = style.align == Align::Left ? 0 : style.align == Align::Right ? free : free / 2;
  }
  for (Quad& quad : quads) {
    const size_t character = CharacterAt(quad.index);
    const Line& line = lines[LineOf(character)];
    const Vec2 size = quad.box.Size();
    // The lower left corner, with the picture in the middle of its line: 20 high in a line of 30,
    // it lies from 5 to 25 below the line's top.
    const Vec2 corner{XOf(line, character), -line.top - (line.height + size.y) / 2};
    quad.box = {corner, corner + size};
  }
}

// A character at or behind the line's end gets the right edge of the last one, hanging blanks
// included.
float TextLayout::Body::XOf(const Line& line, size_t character) const {
  if (line.first == line.end) return line.left;
  const float start = characters[line.first].x;
  if (character >= line.end) return line.left + characters[line.end - 1].End() - start;
  return line.left + characters[character].x - start;
}

// The character at an index of the text; that after a tag for the tag's own characters.
size_t TextLayout::Body::CharacterAt(int index) const {
  const auto found =
      std::partition_point(characters.begin(), characters.end(), [index](const Character& c) {
        // A character beyond 0xFFFF takes two units, and the index of its second one still finds
        // it. An index past the text gives the number of characters, so callers check before they
        // use it.
        return static_cast<int>(c.index + (c.code > 0xFFFF ? 1 : 0)) < index;
      });
  return static_cast<size_t>(found - characters.begin());
}

// The last line that starts at or before the character. So a line break belongs to the line it
// ends, and the end of the text to the last line.
size_t TextLayout::Body::LineOf(size_t character) const {
  const auto after =
      std::partition_point(lines.begin(), lines.end(),
                           [character](const Line& line) { return line.first <= character; });
  return after == lines.begin() ? 0 : static_cast<size_t>(after - lines.begin()) - 1;
}

// ---- the outside ----

TextLayout::TextLayout() : body_(std::make_unique<Body>()) {}
// Stands here because deleting the body needs its full type. A layout that was moved from has no
// body, and may only be assigned to or destroyed.
TextLayout::~TextLayout() = default;
TextLayout::TextLayout(TextLayout&&) noexcept = default;
TextLayout& TextLayout::operator=(TextLayout&&) noexcept = default;

void TextLayout::SetText(std::string text) {
  Body& b = *body_;
  if (text == b.text) return;
  // The shared start may end within a UTF-8 character, but reading begins only at a restart at or
  // before it.
  const size_t same = static_cast<size_t>(
      std::mismatch(text.begin(), text.end(), b.text.begin(), b.text.end()).first - text.begin());
  Body::Restart from{0, 0, 0};
  for (const Body::Restart& restart : b.restarts) {
    if (restart.byte <= same) from = restart;
  }
  b.text = std::move(text);
  b.Read(from);
  // Lines of a finished layout are kept up to the restart. After a second change without a layout
  // between, all are dropped and LayOut begins at the top.
  if (!b.isLaidOut) {
    b.lines.clear();
  } else {
    std::erase_if(b.lines, [&from](const Body::Line& line) { return line.end >= from.character; });
  }
  b.Forget();
}

const std::string& TextLayout::Text() const { return body_->text; }

// Reads everything again, since size and boldness change the advances and `markup` decides what a
// tag is.
void TextLayout::SetStyle(const TextStyle& style) {
  if (style == body_->style) return;
  body_->style = style;
  body_->restarts.clear();
  body_->Read({0, 0, 0});
  body_->lines.clear();
  body_->Forget();
}

const TextStyle& TextLayout::Style() const { return body_->style; }

// Characters and the sizes already measured don't depend on the set width, so only the lines go.
void TextLayout::SetWidth(float width) {
  if (width == body_->width) return;
  body_->width = width;
  body_->lines.clear();
  body_->isLaidOut = false;
}

float TextLayout::Width() const { return body_->width; }

Vec2 TextLayout::PreferredSize() const {
  if (body_->preferred.x < 0) body_->preferred = body_->Measure(0);
  return body_->preferred;
}

// Remembers one width only: asking for two in turn measures each time. For the set width the real
// lines answer.
Vec2 TextLayout::PreferredSize(float width) const {
  Body& b = *body_;
  if (width == b.width) return Size();
  if (b.measured.x < 0 || b.measuredWidth != width) {
    b.measured = b.Measure(width);
    b.measuredWidth = width;
  }
  return b.measured;
}

// Lays out first if need be, as the queries below do. The pointer to the body doesn't pass on
// const, so a const call can change what it holds.
Vec2 TextLayout::Size() const {
  body_->LayOut();
  return {body_->widest, body_->lines.back().top + body_->lines.back().height};
}

int TextLayout::LineCount() const {
  body_->LayOut();
  return static_cast<int>(body_->lines.size());
}

Area TextLayout::LineBox(int line) const {
  body_->LayOut();
  const Body::Line& found = body_->lines[std::clamp(line, 0, LineCount() - 1)];
  return {{found.left, -found.top - found.height}, {found.left + found.width, -found.top}};
}

Area TextLayout::CharacterBox(int index) const {
  body_->LayOut();
  const size_t character = body_->CharacterAt(index);
  const Body::Line& line = body_->lines[body_->LineOf(character)];
  const float left = body_->XOf(line, character);
  // The first test also guards the second, as behind the text there is no character to look at.
  // Line breaks get an empty box as well.
  const bool isTag =
      character >= line.end || static_cast<int>(body_->characters[character].index) > index;
  const float right = isTag ? left : left + body_->characters[character].advance;
  return {{left, -line.top - line.height}, {right, -line.top}};
}

Vec2 TextLayout::Caret(int index) const { return CharacterBox(index).min; }

int TextLayout::LineAt(int index) const {
  body_->LayOut();
  return static_cast<int>(body_->LineOf(body_->CharacterAt(index)));
}

int TextLayout::LineStart(int line) const {
  body_->LayOut();
  // A tag at the start of the line is passed over: the index is that of the first character shown.
  // An empty last line has none and gives the text's length.
  const uint32_t character = body_->lines[std::clamp(line, 0, LineCount() - 1)].first;
  if (character < body_->characters.size()) {
    return static_cast<int>(body_->characters[character].index);
  }
  return static_cast<int>(text::Length(body_->text));
}

int TextLayout::LineEnd(int line) const {
  body_->LayOut();
  const uint32_t character = body_->lines[std::clamp(line, 0, LineCount() - 1)].end;
  if (character < body_->characters.size()) {
    return static_cast<int>(body_->characters[character].index);
  }
  return static_cast<int>(text::Length(body_->text));
}

// Points above the first line count for it, and points below the last for that one.
int TextLayout::IndexAt(Vec2 point) const {
  const Body& b = *body_;
  body_->LayOut();
  size_t at = 0;
  while (at + 1 < b.lines.size() && -point.y >= b.lines[at + 1].top) ++at;
  const Body::Line& line = b.lines[at];
  size_t character = line.first;
  // The middle of a character decides: left of it the gap before is nearest, right of it the one
  // behind.
  while (character < line.end &&
         b.XOf(line, character) + b.characters[character].advance / 2 <= point.x) {
    ++character;
  }
  // The gap after the last character of a wrapped line is the start of the next one.
  const bool isWrapped = character == line.end && character > line.first &&
                         at + 1 < b.lines.size() && b.lines[at + 1].first == line.end;
  // Steps back before the last character, so that the index found stays on the line that was
  // pointed at.
  if (isWrapped) --character;
  if (character < b.characters.size()) return static_cast<int>(b.characters[character].index);
  return static_cast<int>(text::Length(b.text));
}

const std::vector<TextLayout::Quad>& TextLayout::Quads() const {
  body_->LayOut();
  return body_->quads;
}

// ---- drawing ----

// A colour of the markup fades with the whole text. The shadow has none of them.
static Color ShownColor(const MarkupStyle& look, Color color, bool isShadow) {
  if (!look.color || isShadow) return color;
  Color shown = *look.color;
  // Alpha 200 in the markup and 128 for the text give 100.
  shown.a = static_cast<uint8_t>(shown.a * color.a / 255);
  return shown;
}

void TextLayout::Body::DrawLine(DrawList& list, const Line& line, Vec2 topLeft, Color color,
                                bool isShadow) const {
  const float rest = list.RestScale();
  const bool isAtRest = list.IsAtRest();
  const Vec2 start = topLeft + Vec2{line.left, -BaseLine(line)};
  const Vec2 pen = list.ToPixels(start);
  // The whole line shares one rounded base line, so its characters can't jump up and down against
  // each other.
  const float baseLine = std::floor(pen.y + 0.5f);
  for (size_t i = line.first; i < line.end; ++i) {
    const Character& character = characters[i];
    if (character.advance == 0 || IsBlank(character.code) || character.code == kQuad) continue;
    const MarkupStyle& look = styles[character.style];
    const FontFace face = style.bold || look.bold ? FontFace::Bold : FontFace::Regular;
    const bool slanted = style.italic || look.italic;
    const Color shown = ShownColor(look, color, isShadow);
    const float x = character.x - characters[line.first].x;
    if (!isAtRest) {
      // Drawn at the size it has at rest, then scaled back to design units; the list places it
      // without rounding to pixels.
      const Glyph& glyph = Font::Draw(face, slanted, character.code, style.size * rest, 0);
      if (glyph.part.page < 0) continue;
      const Vec2 corner = start + Vec2{x + static_cast<float>(glyph.left) / rest,
                                       -static_cast<float>(glyph.top + glyph.part.height) / rest};
      list.Draw(glyph.part, {corner, corner + glyph.part.Size() * (1 / rest)}, shown);
      continue;
    }
    // Ideographs are even at whole pixels; letters need finer steps.
    const float steps = IsWide(character.code) ? 1 : 4;
    // A letter at 10.3 goes to 10.25, which is pixel 10 and quarter 1; at 10.9 it goes to pixel 11
    // and quarter 0. An ideograph always has quarter 0, so one glyph serves every place.
    const float place = std::floor((pen.x + x * rest) * steps + 0.5f) / steps;
    const float whole = std::floor(place);
    const int quarter = static_cast<int>((place - whole) * 4);
    const Glyph& glyph = Font::Draw(face, slanted, character.code, style.size * rest, quarter);
    if (glyph.part.page < 0) continue;
    list.DrawPixels(
        glyph.part,
        {whole + static_cast<float>(glyph.left), baseLine + static_cast<float>(glyph.top)}, shown);
  }
}

// Ideographs come in great numbers; the rest of a text is soon known.
void TextLayout::Body::PrepareGlyphs(const DrawList& list,
                                     const std::vector<const Line*>& visible) const {
  std::u32string plain, bold;
  for (const Line* line : visible) {
    for (size_t i = line->first; i < line->end; ++i) {
      const Character& character = characters[i];
      if (!IsWide(character.code) || character.code == kQuad) continue;
      (style.bold || styles[character.style].bold ? bold : plain) += character.code;
    }
  }
  Font::Prepare(FontFace::Regular, style.italic, plain, style.size * list.RestScale());
  Font::Prepare(FontFace::Bold, style.italic, bold, style.size * list.RestScale());
}

void TextLayout::Draw(DrawList& list, Vec2 topLeft, Color color, Color shadow) const {
  body_->LayOut();
  std::vector<const Body::Line*> visible;
  for (const Body::Line& line : body_->lines) {
    // Some strokes reach over their line.
    const float reach = body_->style.size / 2;
    const Vec2 corner = topLeft + Vec2{line.left - reach, -line.top - line.height - reach};
    if (!list.IsVisible({corner, corner + Vec2{line.width + 2 * reach, line.height + 2 * reach}})) {
      continue;
    }
    visible.push_back(&line);
  }
  // Comes before any drawing, with the characters of all visible lines together.
  body_->PrepareGlyphs(list, visible);
  for (const Body::Line* line : visible) {
    // Drawn first, so that the text covers it; heights count upwards, so -1 is one unit down.
    if (shadow.a > 0) body_->DrawLine(list, *line, topLeft + Vec2{0, -1}, shadow, true);
    body_->DrawLine(list, *line, topLeft, color, false);
  }
}

}  // namespace engine
