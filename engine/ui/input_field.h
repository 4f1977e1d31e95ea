// A line (or several) to type in: caret, selection, clipboard, and the unfinished text of an input
// method shown in place.
#pragma once

#include <optional>
#include <string>

#include "engine/render/input_event.h"
#include "engine/ui/control.h"

namespace engine {

class FieldText;

class InputField : public Control, public KeyReceiver {
 public:
  enum class Content { Standard = 0, Integer = 2, Password };  // a password shows as dots

  InputField();

  // Every text, typed or set, keeps to the limit, the content type and the number of lines.
  const std::string& Text() const { return text_; }
  void SetText(std::string text) { Set(std::move(text), true); }  // reports a change, ends no edit
  void SetTextSilently(std::string text) { Set(std::move(text), false); }

  bool IsReadOnly() const { return readOnly_; }
  void SetReadOnly(bool on);
  int CharacterLimit() const { return limit_; }  // in UTF-16 units; 0 = none
  void SetCharacterLimit(int limit);
  Content ContentType() const { return content_; }
  void SetContentType(Content type);
  bool IsMultiLine() const { return multiLine_; }
  void SetMultiLine(bool on);
  const std::string& Placeholder() const { return placeholder_; }
  void SetPlaceholder(std::string text);  // shown while the field is empty

  // Taking and giving back the keyboard. The end of an edit is reported before the click of the
  // button that took the focus.
  void ActivateInputField();
  void DeactivateInputField();
  bool IsEditing() const { return editing_; }

  // Positions in UTF-16 units; the anchor is where the selection began.
  int Caret() const { return caret_; }
  int SelectionAnchor() const { return anchor_; }
  void Select(int anchor, int caret);
  std::string SelectedText() const;

  // What the input method has not finished yet. It shows at the caret, but is no text.
  const std::string& Composition() const { return composition_; }
  int CompositionCaret() const { return compositionCaret_; }

  TemplateEvent onValueChanged;  // with the text, at every change
  TemplateEvent onEndEdit;       // with the text

  bool OnKey(const InputEvent& event) override;
  void OnPointerEnter(PointerData& data) override;
  void OnPointerExit(PointerData& data) override;
  void OnPointerDown(PointerData& data) override;
  void OnInitializePotentialDrag(PointerData& data) override;
  void OnDrag(PointerData& data) override;
  void OnSelect(EventData& data) override;
  void OnDeselect(EventData& data) override;
  void OnSubmit(EventData& data) override;

 protected:
  void OnCreated() override;
  void OnDisabled() override;
  bool ShowsSelected() const override { return editing_; }
  void ShowState() override;

 private:
  void Set(std::string text, bool report);
  std::string Cleaned(std::string_view text) const;
  void Insert(std::string_view typed);  // in place of the selection
  void Erase(int from, int to);
  void Compose(const std::string& text, int caret);
  bool PressKey(const InputEvent& event);
  std::optional<int> CaretAfter(const InputEvent& event);
  void RunCommand(Key key);
  int Beside(int position, int direction, bool byWord) const;
  int IndexOn(int line);
  int IndexAt(const PointerData& data);
  void TextChanged();
  void CaretMoved();
  Task<> Blink();

  std::string text_;
  std::string placeholder_;
  std::string composition_;
  std::string before_;  // what Escape brings back
  int compositionCaret_ = 0;
  int caret_ = 0;
  int anchor_ = 0;
  int pressedAt_ = 0;  // where a drag begins to select
  int limit_ = 0;
  Content content_ = Content::Standard;
  bool readOnly_ = false;
  bool multiLine_ = false;
  bool editing_ = false;
  bool isUntouched_ = false;  // by keys and presses, since this edit began
  Weak<FieldText> shown_;
};

}  // namespace engine
