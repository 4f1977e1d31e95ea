// The text label of windows: a plain text, a text of the tables, or one of those as a format with
// its arguments filled in. The last two follow the player's language.
#pragma once

#include <optional>
#include <string>

#include "engine/core/text.h"
#include "ui/framework/binding/base_ctrl.h"

namespace engine {
class Label;
}

class TextCtrl : public BaseCtrl {
 public:
  // ---- settings ----
  std::string textId;             // the key of the text that shows
  bool autoSetText = true;        // show it at the start, unless something was written before
  int maxChar = 0;                // longer texts are cut, markup counted; 0: no limit
  std::string endString = "...";  // how a cut text ends

  // ---- writing; the language changes all but plain texts ----
  void SetTextRaw(const std::string& text);
  void SetText(const std::string& id);
  void SetText(int id) { SetText(std::to_string(id)); }
  void SetTextFormatId(const std::string& formatId, Args args);
  void SetTextFormatId(int formatId, Args args) {
    SetTextFormatId(std::to_string(formatId), std::move(args));
  }
  void SetTextFormat(Args args) { SetTextFormatId(textId, std::move(args)); }  // of the present id
  void ResetFormat();
  void UpdateText();

  // ---- bindable ----
  std::string Text() const;
  void SetTextProperty(const std::string& text);
  int TextId() const;
  void SetTextId(int id);
  const Value& ArgsValue() const { return argsValue_; }
  void SetArgsValue(const Value& args);
  engine::Color Color() const;
  void SetColor(engine::Color color);

  static const Ref<DependencyProperty> TextProperty;
  static const Ref<DependencyProperty> TextIdProperty;
  static const Ref<DependencyProperty> ArgsProperty;
  static const Ref<DependencyProperty> ColorProperty;

  engine::Label* Label() const { return label_.get(); }

  void Init() override;
  void Active() override;
  void OnChangeLanguage(const Args& args) override { UpdateText(); }

 private:
  void SetUIText(std::string text);

  Weak<engine::Label> label_;
  std::optional<std::string> formatId_;
  Args args_;
  Value argsValue_;  // the list that was bound, by identity
  bool alreadySet_ = false;
};
