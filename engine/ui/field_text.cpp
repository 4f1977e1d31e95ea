/*
 * Draws the text of an input field: what was typed with the unfinished composition put in at the
 * caret, or the placeholder, and during editing also the selection, an underline and the caret.
 * Caret positions count characters of the shown text. While editing, Draw brings the shift up to
 * date before it places anything.
 */
#include "engine/ui/field_text.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/render/draw_list.h"
#include "engine/render/theme.h"
#include "engine/ui/rect.h"

namespace engine {

static const auto type = Register<FieldText, Label>("FieldText");

bool FieldText::IsEmpty() const { return field->Text().empty() && field->Composition().empty(); }

std::string FieldText::ShownText() const {
  if (!field) return {};
  if (IsEmpty()) return field->Placeholder();
  std::string shown = field->Text();
  if (field->ContentType() == InputField::Content::Password) {
    std::string dots;  // one for each position of the caret
    for (size_t i = text::Length(shown); i > 0; --i) text::Append(dots, U'•');
    shown = dots;
  }
  // The offset is taken from what is shown: with dots of three bytes each, caret 2 is byte 6,
  // whatever the typed characters take.
  return shown.insert(text::ByteOffset(shown, static_cast<size_t>(field->Caret())),
                      field->Composition());
}

void FieldText::ShowCaret(bool on) {
  showsCaret_ = on;
  KeepCaretInView();
  Redraw();
}

Area FieldText::CaretArea() {
  const int unfinished = field->Composition().empty() ? 0 : field->CompositionCaret();
  // The composition stands at the caret, so its own caret is added: 3 and 2 give 5. Before the
  // placeholder the caret stays at the start.
  const int index = IsEmpty() ? 0 : field->Caret() + unfinished;
  const Vec2 corner = TopLeft();
  const float x = corner.x + Lines().Caret(index).x;
  const Area line = Lines().LineBox(Lines().LineAt(index));
  return {{x - 0.5f, corner.y + line.min.y + 2}, {x + 1, corner.y + line.max.y - 2}};
}

// A long text moves behind the field's window, as far as the caret needs.
void FieldText::KeepCaretInView() {
  if (!field || !field->IsEditing()) {
    shift = {};
    return;
  }
  const Area view = GetRect().LocalArea();
  const Area caret = CaretArea();
  const Vec2 text = Lines().Size();
  shift.x += std::max(0.0f, view.min.x - caret.min.x) - std::max(0.0f, caret.max.x - view.max.x);
  // In a view 100 wide a text of 150 can move left by at most 52, the 2 leaving room for the caret
  // at its end; a short text stays at 0.
  shift.x = std::clamp(shift.x, std::min(0.0f, view.Size().x - text.x - 2), 0.0f);
  if (!field->IsMultiLine()) return;
  shift.y += std::max(0.0f, view.min.y - caret.min.y) - std::max(0.0f, caret.max.y - view.max.y);
  shift.y = std::clamp(shift.y, 0.0f, std::max(0.0f, text.y - view.Size().y));
}

std::vector<Area> FieldText::AreasOf(int from, int to) {
  const TextLayout& lines = Lines();
  const Vec2 corner = TopLeft();
  std::vector<Area> areas;
  // Gives one area for each line touched and none if from equals to. For 3 to 8 with lines
  // starting at 0 and 6, the first runs from 3 to its line's end, the second from 6 to 8.
  for (int line = lines.LineAt(from); from < to && line <= lines.LineAt(to); ++line) {
    const Area box = lines.LineBox(line);
    const float left = lines.Caret(std::max(from, lines.LineStart(line))).x;
    const float right = lines.Caret(std::min(to, lines.LineEnd(line))).x;
    areas.push_back({corner + Vec2{left, box.min.y}, corner + Vec2{right, box.max.y}});
  }
  return areas;
}

void FieldText::Draw(DrawList& list) {
  if (!field || !field->IsEditing()) return Label::Draw(list);
  KeepCaretInView();
  const Color gilt = Theme::Current().ColorOf("gilt");
  // The anchor may lie on either side of the caret. The braces make minmax return values, not
  // references to temporaries.
  const auto [from, to] = std::minmax({field->Caret(), field->SelectionAnchor()});
  for (const Area& area : AreasOf(from, to)) list.Fill(area, {gilt.r, gilt.g, gilt.b, 90});
  Label::Draw(list);
  const int unfinished = static_cast<int>(text::Length(field->Composition()));
  for (const Area& area : AreasOf(field->Caret(), field->Caret() + unfinished)) {
    list.Fill({area.min, {area.max.x, area.min.y + 1}}, GetColor());
  }
  if (showsCaret_) list.Fill(CaretArea(), gilt);
}

}  // namespace engine
