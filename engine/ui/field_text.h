// What is seen in an input field: its text with the unfinished part in place, selection and caret.
#pragma once

#include "engine/ui/input_field.h"
#include "engine/ui/label.h"

namespace engine {

class FieldText : public Label {
 public:
  Weak<InputField> field;

  bool ShowsCaret() const { return showsCaret_; }
  void ShowCaret(bool on);
  Area CaretArea();  // in the label's space

  void TextChanged() override { Label::TextChanged(); }
  void Draw(DrawList& list) override;

 protected:
  std::string ShownText() const override;

 private:
  bool IsEmpty() const;
  void KeepCaretInView();
  // The areas that a range covers, line by line.
  std::vector<Area> AreasOf(int from, int to);

  bool showsCaret_ = false;
};

}  // namespace engine
