#include "engine/ui/input_field.h"

#include <algorithm>

#include "engine/render/draw_list.h"
#include "engine/render/input_event.h"
#include "engine/render/theme.h"
#include "engine/render/window.h"
#include "engine/ui/graphic.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"

namespace engine {

static const auto names = [] {
  EnumNames::Add<InputField::Content>(
      {{"standard", InputField::Content::Standard}, {"integer", InputField::Content::Integer}});
  return true;
}();
static const auto fieldType =
    Register<InputField, Control>("InputField")
        .Field("onValueChanged", &InputField::onValueChanged)
        .Field("onEndEdit", &InputField::onEndEdit)
        .Property("readOnly", &InputField::IsReadOnly, &InputField::SetReadOnly)
        .Property("limit", &InputField::CharacterLimit, &InputField::SetCharacterLimit)
        .Property("content", &InputField::ContentType, &InputField::SetContentType)
        .Property("multiLine", &InputField::IsMultiLine, &InputField::SetMultiLine)
        .Property("placeholder", &InputField::Placeholder, &InputField::SetPlaceholder)
        .Property("text", &InputField::Text, &InputField::SetTextSilently);

// ---- what is seen: the text with the composition in it, selection and caret ----

class FieldText : public Label {
 public:
  Weak<InputField> field;

  void Draw(DrawList& list) override {
    KeepCaretInView();
    if (field && field->editing_) DrawSelection(list);
    Label::Draw(list);
    if (!field || !field->editing_) return;
    if (!field->composition_.empty()) {
      const int length = static_cast<int>(text::Length(field->composition_));
      ForEachLine(field->caret_, field->caret_ + length, [&](Area box) {
        list.Fill({box.min, {box.max.x, box.min.y + 1}}, GetColor());
      });
    }
    if (field->caretShows_) list.Fill(CaretArea(), Theme::Current().ColorOf("gilt"));
  }

  // In the label's space.
  Area CaretArea() {
    const int index = field->caret_ + (field->composition_.empty() ? 0 : field->compositionCaret_);
    const Vec2 corner = TopLeft();
    const bool empty = field->text_.empty() && field->composition_.empty();
    const Vec2 foot = Lines().Caret(empty ? 0 : index) + corner;
    const Area line = Lines().LineBox(Lines().LineAt(empty ? 0 : index));
    return {{foot.x - 0.5f, line.min.y + corner.y + 2}, {foot.x + 1, line.max.y + corner.y - 2}};
  }

  // A long text moves behind the field's window, as far as the caret needs.
  void KeepCaretInView() {
    if (!field || !field->editing_) {
      shift = {};
      return;
    }
    const Area view = GetRect().LocalArea();
    const Area caret = CaretArea();
    const Vec2 text = Lines().Size();
    shift.x += std::max(0.0f, view.min.x - caret.min.x) - std::max(0.0f, caret.max.x - view.max.x);
    shift.x = std::clamp(shift.x, std::min(0.0f, view.Size().x - text.x - 2), 0.0f);
    if (!field->multiLine_) return;
    shift.y += std::max(0.0f, view.min.y - caret.min.y) - std::max(0.0f, caret.max.y - view.max.y);
    shift.y = std::clamp(shift.y, 0.0f, std::max(0.0f, text.y - view.Size().y));
  }

  void ShownTextChanged() { TextChanged(); }

 protected:
  std::string ShownText() const override {
    if (!field) return {};
    if (field->text_.empty() && field->composition_.empty()) return field->placeholder_;
    std::string shown = field->text_;
    return shown.insert(text::ByteOffset(shown, static_cast<size_t>(field->caret_)),
                        field->composition_);
  }

 private:
  void DrawSelection(DrawList& list) {
    Color color = Theme::Current().ColorOf("gilt");
    color.a = 90;
    const auto [from, to] = std::minmax({field->caret_, field->anchor_});
    if (from < to) ForEachLine(from, to, [&](Area box) { list.Fill(box, color); });
  }

  template <class Visit>
  void ForEachLine(int from, int to, Visit visit) {
    const TextLayout& lines = Lines();
    const Vec2 corner = TopLeft();
    for (int line = lines.LineAt(from); line <= lines.LineAt(to); ++line) {
      const Area box = lines.LineBox(line);
      const float left = lines.Caret(std::max(from, lines.LineStart(line))).x;
      const float right = lines.Caret(std::min(to, lines.LineEnd(line))).x;
      visit(
          Area{{left + corner.x, box.min.y + corner.y}, {right + corner.x, box.max.y + corner.y}});
    }
  }
};
static const auto textType = Register<FieldText, Label>("FieldText");

// ---- the parts ----

InputField::InputField()
    : Control({EventKind::PotentialDrag, EventKind::Drag, EventKind::Submit}) {}

void InputField::OnCreated() {
  if (!Part("_view")) {
    SceneObject& view = NeedPart("_view");
    view.Add<Clip>();
    const Edges edge = Theme::Current().Style(Style().empty() ? "input" : Style()).padding;
    Rect::Of(view).Place({0, 0}, {1, 1}, {edge.left, edge.bottom}, {-edge.right, -edge.top});
    FieldText* label = SceneObject::Create("_text", &view)->Add<FieldText>();
    label->GetRect().Fill();
    label->SetFont("body");
    label->SetTakesHits(false);
    label->SetReadsMarkup(false);
  }
  shown_ = Part("_view")->GetBelow<FieldText>(true);
  shown_->field = this;
  SetMultiLine(multiLine_);
  Control::OnCreated();
  TextChanged();
}

void InputField::OnDisabled() {
  DeactivateInputField();
  Control::OnDisabled();
}

void InputField::ShowState() {
  Control::ShowState();
  if (!shown_) return;
  const Theme& theme = Theme::Current();
  const bool empty = text_.empty() && composition_.empty();
  shown_->SetColor(theme.ColorOf(!IsInteractable() ? "off" : empty ? "quiet" : "body"));
}

void InputField::TextChanged() {
  if (!shown_) return;
  shown_->ShownTextChanged();
  ShowState();
  CaretMoved();
}

void InputField::CaretMoved() {
  if (!shown_) return;
  caretShows_ = editing_;
  shown_->Redraw();
  if (!editing_ || readOnly_) return;
  // The input method shows its choices beside the caret.
  shown_->KeepCaretInView();
  const Area caret = shown_->CaretArea();
  const Vec3 low = shown_->Owner()->ToWorld({caret.min.x, caret.min.y, 0});
  const Vec3 high = shown_->Owner()->ToWorld({caret.max.x, caret.max.y, 0});
  Window::StartTextInput({{low.x, low.y}, {high.x, high.y}});
}

// ---- the text ----

std::string InputField::Cleaned(std::string_view text) const {
  std::string clean;
  size_t units = 0;
  for (size_t at = 0; at < text.size();) {
    const char32_t character = text::Next(text, at);
    if (character == '\n' ? !multiLine_ : character < ' ' || character == 127) continue;
    const bool isDigit = character >= '0' && character <= '9';
    if (content_ == Content::Integer && !isDigit && !(character == '-' && clean.empty())) continue;
    units += character > 0xFFFF ? 2 : 1;
    if (limit_ > 0 && units > static_cast<size_t>(limit_)) break;
    text::Append(clean, character);
  }
  return clean;
}

void InputField::Set(std::string text, bool report) {
  text = Cleaned(text);
  if (text == text_) return;
  text_ = std::move(text);
  const int length = static_cast<int>(text::Length(text_));
  caret_ = std::min(caret_, length);
  anchor_ = std::min(anchor_, length);
  TextChanged();
  if (report) onValueChanged.Invoke(Owner(), {text_});
}

void InputField::SetReadOnly(bool on) { readOnly_ = on; }

void InputField::SetCharacterLimit(int limit) {
  limit_ = limit;
  Set(text_, false);
}

void InputField::SetContentType(Content type) {
  content_ = type;
  Set(text_, false);
}

void InputField::SetMultiLine(bool on) {
  multiLine_ = on;
  if (!shown_) return;
  shown_->SetWraps(on);
  shown_->SetAlignment(Align::Left, on ? VerticalAlign::Top : VerticalAlign::Middle);
  Set(text_, false);
}

void InputField::SetPlaceholder(std::string text) {
  placeholder_ = std::move(text);
  TextChanged();
}

// What would not fit is left out of the typed text, never of the text that is there.
void InputField::Insert(std::string_view typed) {
  if (readOnly_) return;
  const auto [from, to] = std::minmax({caret_, anchor_});
  const std::string head = text::Part(text_, 0, static_cast<size_t>(from));
  const std::string tail = text::Part(text_, static_cast<size_t>(to));
  std::string middle(typed);
  if (limit_ > 0) {
    const size_t room = static_cast<size_t>(limit_) -
                        std::min(static_cast<size_t>(limit_), text::Length(head + tail));
    middle = text::Part(middle, 0, room);
  }
  const std::string before = Cleaned(head + middle);
  std::string whole = before + tail;
  if (Cleaned(whole) != whole) return;  // a minus behind a digit, or a digit before the minus
  caret_ = anchor_ = static_cast<int>(text::Length(before));
  SetText(std::move(whole));
  CaretMoved();
}

void InputField::Erase(int from, int to) {
  if (readOnly_ || from == to) return;
  std::tie(from, to) = std::minmax({from, to});
  caret_ = anchor_ = from;
  SetText(text::Part(text_, 0, static_cast<size_t>(from)) +
          text::Part(text_, static_cast<size_t>(to)));
  CaretMoved();
}

void InputField::Select(int anchor, int caret) {
  const int length = static_cast<int>(text::Length(text_));
  anchor_ = std::clamp(anchor, 0, length);
  caret_ = std::clamp(caret, 0, length);
  CaretMoved();
}

std::string InputField::SelectedText() const {
  const auto [from, to] = std::minmax({caret_, anchor_});
  return text::Part(text_, static_cast<size_t>(from), static_cast<size_t>(to - from));
}

// ---- editing ----

void InputField::ActivateInputField() {
  if (editing_ || !IsInteractable() || !IsActiveAndEnabled()) return;
  editing_ = true;
  before_ = text_;
  const Ref<InputField> self(this);
  if (EventSystem* events = EventSystem::Current()) events->SetSelected(Owner());
  if (!editing_) return;
  Select(0, static_cast<int>(text::Length(text_)));
  StartTask(Blink(), "blink");
  ShowState();
}

void InputField::DeactivateInputField() {
  if (!editing_) return;
  editing_ = false;
  composition_.clear();
  StopTask("blink");
  Window::StopTextInput();
  anchor_ = caret_;
  TextChanged();
  onEndEdit.Invoke(Owner(), {text_});
}

Task<> InputField::Blink() {
  while (true) {
    co_await RealSeconds(0.5);
    caretShows_ = !caretShows_;
    if (shown_) shown_->Redraw();
  }
}

bool InputField::OnKey(const InputEvent& event) {
  if (!editing_) return false;
  if (event.kind == InputEvent::Kind::Text) {
    composition_.clear();
    Insert(event.text);
    return true;
  }
  if (event.kind == InputEvent::Kind::Composition) {
    if (readOnly_) return true;
    if (!event.text.empty() && caret_ != anchor_) Erase(anchor_, caret_);
    composition_ = event.text;
    compositionCaret_ = event.caret;
    TextChanged();
    return true;
  }
  if (!composition_.empty()) return true;  // the input method's own keys
  return PressKey(event);
}

bool InputField::PressKey(const InputEvent& event) {
  const int length = static_cast<int>(text::Length(text_));
  const bool command = event.control && !event.alt;
  switch (event.key) {
    case Key::Left:
    case Key::Right: {
      const int direction = event.key == Key::Left ? -1 : 1;
      const bool leaves = caret_ != anchor_ && !event.shift && !command;
      const auto [from, to] = std::minmax({caret_, anchor_});
      Move(leaves ? (direction < 0 ? from : to) : Beside(caret_, direction, command), event.shift);
      return true;
    }
    case Key::Up:
      Move(multiLine_ ? LineAway(-1) : 0, event.shift);
      return true;
    case Key::Down:
      Move(multiLine_ ? LineAway(1) : length, event.shift);
      return true;
    case Key::Home:
      Move(multiLine_ && !command ? shown_->Lines().LineStart(shown_->Lines().LineAt(caret_)) : 0,
           event.shift);
      return true;
    case Key::End:
      Move(
          multiLine_ && !command ? shown_->Lines().LineEnd(shown_->Lines().LineAt(caret_)) : length,
          event.shift);
      return true;
    case Key::Backspace:
      Erase(anchor_, caret_ != anchor_ ? caret_ : Beside(caret_, -1, command));
      return true;
    case Key::Delete:
      Erase(anchor_, caret_ != anchor_ ? caret_ : Beside(caret_, 1, command));
      return true;
    case Key::Enter:
      multiLine_ ? Insert("\n") : DeactivateInputField();
      return true;
    case Key::Escape:
      SetText(before_);
      DeactivateInputField();
      return true;
    case Key::Tab:
      return false;
    default:
      break;
  }
  if (!command) return event.kind == InputEvent::Kind::KeyDown && event.key < Key::F1;
  if (event.key == Key('A')) Select(0, length);
  if (event.key == Key('C') || event.key == Key('X')) {
    if (caret_ != anchor_) Window::SetClipboard(SelectedText());
  }
  if (event.key == Key('X')) Erase(anchor_, caret_);
  if (event.key == Key('V')) Insert(Window::Clipboard());
  return true;
}

void InputField::Move(int caret, bool selecting) { Select(selecting ? anchor_ : caret, caret); }

int InputField::Beside(int position, int direction, bool byWord) const {
  const std::u16string units = text::ToUtf16(text_);
  const int length = static_cast<int>(units.size());
  const auto unit = [&](int index) { return units[static_cast<size_t>(index)]; };
  const auto step = [&] {
    position = std::clamp(position + direction, 0, length);
    const bool splits = position > 0 && position < length && (unit(position) & 0xFC00) == 0xDC00;
    if (splits) position += direction;
  };
  step();
  const auto isWithinWord = [&] {
    return position > 0 && position < length &&
           !(unit(position - 1) == ' ' && unit(position) != ' ');
  };
  while (byWord && isWithinWord()) step();
  return position;
}

int InputField::LineAway(int lines) {
  const TextLayout& layout = shown_->Lines();
  const int line = layout.LineAt(caret_) + lines;
  if (line < 0) return 0;
  if (line >= layout.LineCount()) return static_cast<int>(text::Length(text_));
  return layout.IndexAt({layout.Caret(caret_).x, layout.LineBox(line).Center().y});
}

// ---- pointer and selection ----

int InputField::IndexAt(const PointerData& data) {
  return text_.empty() || !shown_ ? 0 : shown_->IndexAt(data.position);
}

void InputField::OnPointerEnter(PointerData& data) {
  Control::OnPointerEnter(data);
  if (IsInteractable()) Window::SetCursor(Window::Cursor::Text);
}

void InputField::OnPointerExit(PointerData& data) {
  Control::OnPointerExit(data);
  Window::SetCursor(Window::Cursor::Arrow);
}

void InputField::OnPointerDown(PointerData& data) {
  Control::OnPointerDown(data);
  ActivateInputField();
  if (editing_ && composition_.empty()) Move(IndexAt(data), false);
}

// A drag selects text; a list around the field must not take it.
void InputField::OnInitializePotentialDrag(PointerData& data) { data.dragObject = Owner(); }

void InputField::OnDrag(PointerData& data) {
  if (editing_ && composition_.empty()) Move(IndexAt(data), true);
}

void InputField::OnSelect(EventData& data) {
  Control::OnSelect(data);
  ActivateInputField();
}

void InputField::OnDeselect(EventData& data) {
  DeactivateInputField();
  Control::OnDeselect(data);
}

void InputField::OnSubmit(EventData& data) { ActivateInputField(); }

}  // namespace engine
