// A line (or several) to type in: caret, selection, clipboard, and the unfinished text of an input
// method shown in place.
#pragma once

#include <string>

#include "engine/ui/control.h"

namespace engine {

class Label;

class InputField : public Control {
 public:
  enum class Content { Standard = 0, Integer = 2 };

  InputField();

  const std::string& Text() const { return text_; }
  void SetText(std::string text);  // reports a change, and ends no edit
  void SetTextSilently(std::string text);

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

  // Taking and giving back the keyboard. Ending an edit reports onEndEdit, before the click of the
  // button that took the focus.
  void ActivateInputField();
  void DeactivateInputField();
  bool IsEditing() const { return editing_; }

  // Positions in UTF-16 units; the anchor is where the selection began.
  int Caret() const { return caret_; }
  int SelectionAnchor() const { return anchor_; }
  void Select(int anchor, int caret);
  std::string SelectedText() const;

  TemplateEvent onValueChanged;  // with the text, at every change
  TemplateEvent onEndEdit;       // with the text

  void OnPointerDown(PointerData& data) override;
  void OnPointerClick(PointerData& data) override;
  void OnInitializePotentialDrag(PointerData& data) override;
  void OnDrag(PointerData& data) override;
  void OnSelect(EventData& data) override;
  void OnDeselect(EventData& data) override;
  void OnUpdateSelected(EventData& data) override;
  void OnSubmit(EventData& data) override;
  void OnMove(AxisData& data) override;

 protected:
  void OnStarted() override;
  void OnDisabled() override;
  bool ShowsSelected() const override { return editing_; }

 private:
  friend class InputFieldText;

  std::string text_;
  std::string placeholder_;
  std::string composition_;
  int compositionCaret_ = 0;
  int caret_ = 0;
  int anchor_ = 0;
  int limit_ = 0;
  Content content_ = Content::Standard;
  bool readOnly_ = false;
  bool multiLine_ = false;
  bool editing_ = false;
};

}  // namespace engine
