/*
 * Keeps the text of an input field and edits it by keys, input method, clipboard and pointer.
 * Typed text goes through Insert and removals through Erase; both end in Set, which cleans the
 * text, stores it, refreshes the label and reports the change. An edit runs from
 * ActivateInputField to DeactivateInputField, and keys count only in between. Caret, anchor and
 * drag start are UTF-16 positions in the text, and the unfinished composition is kept apart from
 * it. The label is a child object, so methods that can run before OnCreated check for it first.
 */
#include "engine/ui/input_field.h"

#include <algorithm>
#include <utility>

#include "engine/render/input_event.h"
#include "engine/render/theme.h"
#include "engine/render/window.h"
#include "engine/ui/field_text.h"
#include "engine/ui/graphic.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"

namespace engine {

static const auto names = [] {
  EnumNames::Add<InputField::Content>({{"standard", InputField::Content::Standard},
                                       {"integer", InputField::Content::Integer},
                                       {"password", InputField::Content::Password}});
  return true;
}();
static const auto fieldType =
    Register<InputField, Control>("InputField")
        .Fields<&InputField::onValueChanged, &InputField::onEndEdit>()
        .Property("readOnly", &InputField::IsReadOnly, &InputField::SetReadOnly)
        .Property("limit", &InputField::CharacterLimit, &InputField::SetCharacterLimit)
        .Property("content", &InputField::ContentType, &InputField::SetContentType)
        .Property("multiLine", &InputField::IsMultiLine, &InputField::SetMultiLine)
        .Property("placeholder", &InputField::Placeholder, &InputField::SetPlaceholder)
        .Property("text", &InputField::Text, &InputField::SetTextSilently);

// ---- the parts ----

InputField::InputField()
    : Control({EventKind::PotentialDrag, EventKind::Drag, EventKind::Submit}) {}

void InputField::OnCreated() {
  // The parts are built only if the object doesn't have them yet; otherwise the label in the
  // existing view is used with its own settings.
  if (!Part("_view")) {
    SceneObject& view = NeedPart("_view");
    view.Add<Clip>();
    const ControlStyle& style = Theme::Current().Style(Style().empty() ? "input" : Style());
    const Edges& edge = style.padding;
    Rect::Of(view).Place({0, 0}, {1, 1}, {edge.left, edge.bottom}, {-edge.right, -edge.top});
    FieldText* label = SceneObject::Create("_text", &view)->Add<FieldText>();
    label->GetRect().Fill();
    label->SetFontStyle(Font().empty() ? style.font : Theme::Current().Font(Font()));
    // Presses must reach the field, not stop at its text.
    label->SetTakesHits(false);
    // What is typed shows as it is, even if it looks like markup.
    label->SetReadsMarkup(false);
  }
  shown_ = Part("_view")->GetBelow<FieldText>(true);
  shown_->field = this;
  // Setting the same value again is no waste: an earlier call found no label, so wrapping and
  // alignment reach it only now.
  SetMultiLine(multiLine_);
  Control::OnCreated();
  TextChanged();
}

void InputField::OnDisabled() {
  // Comes first, so that the end of the edit is handled before the control itself is disabled.
  DeactivateInputField();
  Control::OnDisabled();
}

void InputField::ShowState() {
  Control::ShowState();
  if (!shown_) return;
  const Theme& theme = Theme::Current();
  // An unfinished composition is visible text, so the quiet colour of the placeholder ends with
  // it.
  const bool empty = text_.empty() && composition_.empty();
  shown_->SetColor(theme.ColorOf(!IsInteractable() ? "off" : empty ? "quiet" : "body"));
}

void InputField::TextChanged() {
  if (!shown_) return;
  shown_->TextChanged();
  ShowState();
  CaretMoved();
}

void InputField::CaretMoved() {
  if (!shown_) return;
  // Also brings back a caret that Blink has just hidden, so it is seen at once wherever it moves.
  shown_->ShowCaret(editing_);
  if (!editing_ || readOnly_) return;
  // The input method shows its choices beside the caret.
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
    // A line break passes only in a field of several lines; other control characters, tabs among
    // them, are dropped.
    if (character == '\n' ? !multiLine_ : character < ' ' || character == 127) continue;
    const bool isDigit = character >= '0' && character <= '9';
    // The minus counts only as the first character kept: "4-2" becomes "42", and "-4" stays.
    if (content_ == Content::Integer && !isDigit && !(character == '-' && clean.empty())) continue;
    units += character > 0xFFFF ? 2 : 1;
    // A character that needs two units is taken whole or not at all: with a limit of 3 and two
    // units used, an emoji ends the text. Nothing behind it is taken, even if it would fit.
    if (limit_ > 0 && units > static_cast<size_t>(limit_)) break;
    text::Append(clean, character);
  }
  return clean;
}

void InputField::Set(std::string text, bool report) {
  // Cleaning comes before the comparison, so the setters of limit, content and lines can pass the
  // present text in to have the new rule applied.
  text = Cleaned(text);
  if (text == text_) return;
  text_ = std::move(text);
  const int length = static_cast<int>(text::Length(text_));
  // Both positions must lie within the new text before TextChanged, which measures the caret's
  // area. The event comes last, when handlers find everything up to date.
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
  // The selection may have been made in either direction: anchor 5 and caret 2 give from 2 to 5.
  const auto [from, to] = std::minmax({caret_, anchor_});
  const std::string head = text::Part(text_, 0, static_cast<size_t>(from));
  const std::string tail = text::Part(text_, static_cast<size_t>(to));
  std::string middle(typed);
  if (limit_ > 0) {
    // With a limit of 10 and 8 units around the selection, there is room for 2, and "abc" goes in
    // as "ab". The inner min keeps the unsigned difference from falling below zero.
    const size_t room = static_cast<size_t>(limit_) -
                        std::min(static_cast<size_t>(limit_), text::Length(head + tail));
    middle = text::Part(middle, 0, room);
  }
  const std::string before = Cleaned(head + middle);
  std::string whole = before + tail;
  // Typing 1 before "-5" would give "1-5", which cleans to "15"; the typed character is refused
  // rather than the minus lost.
  if (Cleaned(whole) != whole) return;  // a minus behind a digit, or a digit before the minus
  // Set before SetText, so that handlers of the change see the new caret. CaretMoved is still
  // needed below: typing "a" over a selected "a" changes no text, and Set returns early.
  caret_ = anchor_ = static_cast<int>(text::Length(before));
  SetText(std::move(whole));
  CaretMoved();
}

void InputField::Erase(int from, int to) {
  if (readOnly_ || from == to) return;
  std::tie(from, to) = std::minmax({from, to});
  // The arguments are copies, so callers can pass anchor_ and caret_ themselves. Equal ends were
  // sent back above, as there is nothing to erase.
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
  // Set before SetSelected, because OnSelect calls this method too and has to find the edit begun.
  editing_ = true;
  isUntouched_ = true;
  before_ = text_;
  // Holds a reference to the field while the selection changes, as editing_ is read right after.
  const Ref<InputField> self(this);
  if (EventSystem* events = EventSystem::Current()) events->SetSelected(Owner());
  // The change of selection may have ended the edit again, through OnDeselect or OnDisabled.
  if (!editing_) return;
  Select(0, static_cast<int>(text::Length(text_)));
  StartTask(Blink(), "blink");
  ShowState();
}

void InputField::DeactivateInputField() {
  if (!editing_) return;
  // Must be false before TextChanged below: CaretMoved then hides the caret and doesn't start the
  // text input that has just been stopped. It also makes a second call from a handler of onEndEdit
  // return at once.
  editing_ = false;
  composition_.clear();
  StopTask("blink");
  Window::StopTextInput();
  anchor_ = caret_;
  TextChanged();
  onEndEdit.Invoke(Owner(), {text_});
}

Task<> InputField::Blink() {
  while (shown_) {
    co_await RealSeconds(0.5);
    shown_->ShowCaret(!shown_->ShowsCaret());
  }
}

bool InputField::OnKey(const InputEvent& event) {
  if (!editing_ || !shown_) return false;
  // From now on a press puts the caret somewhere instead of selecting everything.
  isUntouched_ = false;
  if (event.kind == InputEvent::Kind::Text) {
    // The finished text replaces the composition, so that goes first. With the composition gone,
    // Insert works at the caret.
    Compose({}, 0);
    Insert(event.text);
    return true;
  }
  if (event.kind == InputEvent::Kind::Composition) {
    // A composition takes the place of the selection as soon as it has text; an empty one, which
    // only clears it, leaves the selection alone.
    if (!event.text.empty()) Erase(anchor_, caret_);
    if (!readOnly_) Compose(event.text, event.caret);
    return true;
  }
  if (!composition_.empty()) return true;  // the input method's own keys
  return PressKey(event);
}

void InputField::Compose(const std::string& text, int caret) {
  // Spares ordinary typing, which comes through here with each text event, a needless refresh.
  if (text.empty() && composition_.empty()) return;
  composition_ = text;
  compositionCaret_ = caret;
  TextChanged();
}

bool InputField::PressKey(const InputEvent& event) {
  if (const std::optional<int> caret = CaretAfter(event)) {
    // Shift leaves the anchor where it is and so stretches the selection; without it both ends
    // meet at the new caret.
    Select(event.shift ? anchor_ : *caret, *caret);
    return true;
  }
  // Control with Alt is what AltGr gives on Windows, where it types characters, so it is no
  // command.
  const bool command = event.control && !event.alt;
  const bool selects = caret_ != anchor_;
  switch (event.key) {
    case Key::Backspace:
      // Without a selection the anchor equals the caret, so this erases up to the neighbouring
      // place. At the start of the text Beside returns 0 and nothing happens.
      Erase(anchor_, selects ? caret_ : Beside(caret_, -1, command));
      return true;
    case Key::Delete:
      Erase(anchor_, selects ? caret_ : Beside(caret_, 1, command));
      return true;
    case Key::Enter:
      multiLine_ ? Insert("\n") : DeactivateInputField();
      return true;
    case Key::Escape: {
      const bool isChanged = text_ != before_;  // else it means the window
      // Restored before the edit ends, so that onEndEdit is given the old text.
      SetText(before_);
      DeactivateInputField();
      return isChanged;
    }
    default:
      if (command) RunCommand(event.key);
      // Letters and the like are used up even if they do nothing here. Tab, and the keys from F1
      // on in the order of Key, are left to others.
      return event.key != Key::Tab && event.key < Key::F1;
  }
}

// Where a key takes the caret; empty for a key that doesn't move it.
std::optional<int> InputField::CaretAfter(const InputEvent& event) {
  const int length = static_cast<int>(text::Length(text_));
  const TextLayout& lines = shown_->Lines();
  const int line = lines.LineAt(caret_);
  const bool byWord = event.control;
  const bool leavesSelection = caret_ != anchor_ && !event.shift && !byWord;
  switch (event.key) {
    case Key::Left:
      // With a selection from 2 to 5, Left goes to 2 and Right to 5, whichever end the caret is
      // at.
      return leavesSelection ? std::min(caret_, anchor_) : Beside(caret_, -1, byWord);
    case Key::Right:
      return leavesSelection ? std::max(caret_, anchor_) : Beside(caret_, 1, byWord);
    case Key::Up:
      // In a field of one line, Up and Down thus lead to the start and the end.
      return line == 0 ? 0 : IndexOn(line - 1);
    case Key::Down:
      return line + 1 >= lines.LineCount() ? length : IndexOn(line + 1);
    case Key::Home:
      return event.control ? 0 : lines.LineStart(line);
    case Key::End:
      return event.control ? length : lines.LineEnd(line);
    default:
      return {};
  }
}

// The place on another line that lies below or above the caret.
int InputField::IndexOn(int line) {
  const TextLayout& lines = shown_->Lines();
  // Aims at the middle of the line's height, at the caret's present x.
  return lines.IndexAt({lines.Caret(caret_).x, lines.LineBox(line).Center().y});
}

void InputField::RunCommand(Key key) {
  if (key == Key('A')) Select(0, static_cast<int>(text::Length(text_)));
  const bool isSecret = content_ == Content::Password;  // neither copied nor cut
  const bool cuts = key == Key('X') && !isSecret;
  const bool copies = key == Key('C') && !isSecret;
  // The clipboard is filled before Erase, which drops the selection. In a read-only field Erase
  // does nothing, so cutting there only copies.
  if ((cuts || copies) && caret_ != anchor_) Window::SetClipboard(SelectedText());
  if (cuts) Erase(anchor_, caret_);
  // Insert cleans what is pasted: line breaks vanish in a field of one line, and letters in a
  // number.
  if (key == Key('V')) Insert(Window::Clipboard());
}

int InputField::Beside(int position, int direction, bool byWord) const {
  const std::u16string units = text::ToUtf16(text_);
  const int length = static_cast<int>(units.size());
  const auto unit = [&](int index) { return units[static_cast<size_t>(index)]; };
  const auto step = [&] {
    position = std::clamp(position + direction, 0, length);
    // A low surrogate at the position means that it lies inside a pair, so one more unit is
    // passed. In "a", emoji, "b", a step right from 1 reaches 2 and goes on to 3.
    const bool splits = position > 0 && position < length && (unit(position) & 0xFC00) == 0xDC00;
    if (splits) position += direction;
  };
  step();
  const auto isBlank = [&](int index) { return unit(index) == ' ' || unit(index) == '\n'; };
  const auto isWithinWord = [&] {
    // Word steps stop where a blank is followed by something else, or at either end of the text.
    // In "one two" they lead from 0 right to 4, and from 7 left to 4 as well.
    return position > 0 && position < length && !(isBlank(position - 1) && !isBlank(position));
  };
  while (byWord && isWithinWord()) step();
  return position;
}

// ---- pointer and selection ----

int InputField::IndexAt(const PointerData& data) {
  // In an empty field the label may show the placeholder, whose positions mean nothing for the
  // text.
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
  if (!editing_ || !composition_.empty()) return;
  // Kept even if this press selects everything, since a drag that follows selects from here.
  pressedAt_ = IndexAt(data);
  // The first press leaves all of it selected, and what is typed takes its place; the next one puts
  // the caret there. A number is always typed anew.
  const bool isFirst = std::exchange(isUntouched_, false);
  if (!multiLine_ && (isFirst || content_ == Content::Integer)) {
    return Select(0, static_cast<int>(text::Length(text_)));
  }
  Select(pressedAt_, pressedAt_);
}

// A drag selects text; a list around the field must not take it.
void InputField::OnInitializePotentialDrag(PointerData& data) { data.dragObject = Owner(); }

void InputField::OnDrag(PointerData& data) {
  if (editing_ && composition_.empty()) Select(pressedAt_, IndexAt(data));
}

void InputField::OnSelect(EventData& data) {
  Control::OnSelect(data);
  ActivateInputField();
}

void InputField::OnDeselect(EventData& data) {
  // The edit ends, and is reported, before the control handles the loss of the selection.
  DeactivateInputField();
  Control::OnDeselect(data);
}

void InputField::OnSubmit(EventData& data) { ActivateInputField(); }

}  // namespace engine
