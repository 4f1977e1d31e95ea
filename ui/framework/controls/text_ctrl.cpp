/*
 * Writes text to a label from one of three sources: plain text, a text id, or a format id with
 * arguments. It remembers the id or the format, so that UpdateText can write the text anew; plain
 * text clears both and is left alone. All three go through SetUIText, which shortens the text and
 * finds the label if need be.
 */
#include "ui/framework/controls/text_ctrl.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/register_geometry.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/ui/label.h"
#include "framework/data/value_convert.h"
#include "ui/framework/binding/describe.h"

static const auto type = engine::Register<TextCtrl, BaseCtrl>("TextCtrl")
                             .Fields<&TextCtrl::textId, &TextCtrl::autoSetText, &TextCtrl::maxChar,
                                     &TextCtrl::endString>()
                             .Property<&TextCtrl::Text, &TextCtrl::SetTextProperty>()
                             .Property<&TextCtrl::TextId, &TextCtrl::SetTextId>()
                             .Property("Args", &TextCtrl::ArgsValue, &TextCtrl::SetArgsValue)
                             .Property<&TextCtrl::Color, &TextCtrl::SetColor>()
                             .Static("TextProperty", &TextCtrl::TextProperty)
                             .Static("TextIdProperty", &TextCtrl::TextIdProperty)
                             .Static("ArgsProperty", &TextCtrl::ArgsProperty)
                             .Static("ColorProperty", &TextCtrl::ColorProperty);

// Every text of a template can be written to, bound and translated.
static const bool extended = [] {
  engine::template_rules::Extend("Text", {"TextCtrl"});
  return true;
}();

const Ref<DependencyProperty> TextCtrl::TextProperty = Describe<std::string>("Text");
const Ref<DependencyProperty> TextCtrl::TextIdProperty = Describe<int>("TextId");
const Ref<DependencyProperty> TextCtrl::ArgsProperty = Describe<Value>("Args");
const Ref<DependencyProperty> TextCtrl::ColorProperty = Describe<engine::Color>("Color");

void TextCtrl::Init() {
  BaseCtrl::Init();
  label_ = Owner()->Get<engine::Label>();
  if (label_) {
    SetDefault(*ColorProperty, engine::ValueTraits<engine::Color>::From(label_->GetColor()));
  }
}

void TextCtrl::Active() {
  BaseCtrl::Active();
  // The template's id is a fallback: text written before the control became active has set
  // alreadySet_ and is not replaced.
  if (autoSetText && !textId.empty() && !alreadySet_) SetText(textId);
}

void TextCtrl::SetTextRaw(const std::string& text) {
  textId.clear();
  SetUIText(text);
  ResetFormat();
}

void TextCtrl::SetText(const std::string& id) {
  textId = id;
  SetUIText(S(id));
  ResetFormat();
}

// Keeps textId, which SetArgsValue uses as its format.
void TextCtrl::SetTextFormatId(const std::string& formatId, Args args) {
  formatId_ = formatId;
  args_ = std::move(args);
  argsValue_ = {};
  SetUIText(F(S(formatId), args_));
}

void TextCtrl::ResetFormat() {
  formatId_.reset();
  args_.clear();
  argsValue_ = {};
}

void TextCtrl::UpdateText() {
  // The format is asked first, since textId may still be set beside it. The copies keep the
  // arguments apart from the members that the calls overwrite.
  if (formatId_) {
    SetTextFormatId(std::string(*formatId_), Args(args_));
  } else if (!textId.empty()) {
    SetText(std::string(textId));
  }
}

void TextCtrl::SetUIText(std::string text) {
  // A limit of 0 or less means none. With maxChar 10 and an endString of "...", a longer text
  // keeps 7 characters and gets the 3 dots. The min keeps the unsigned subtraction from going
  // below zero.
  const size_t limit = static_cast<size_t>(std::max(maxChar, 0));
  if (limit > 0 && engine::text::Length(text) > limit) {
    const size_t end = std::min(limit, engine::text::Length(endString));
    text = engine::text::Part(text, 0, limit - end) + endString;
  }
  if (!label_ && Owner()) label_ = Owner()->Get<engine::Label>();  // written to before it was shown
  if (!label_) return;
  label_->SetText(std::move(text));
  // Set just when a label took the text, so without one Active may still write textId.
  alreadySet_ = true;
}

std::string TextCtrl::Text() const { return ValueConvert::ToString(GetProperty(*TextProperty)); }

void TextCtrl::SetTextProperty(const std::string& text) {
  // Compares with the property, which SetTextRaw and SetText don't change.
  if (text == Text()) return;
  SetTextRaw(text);
  SetProperty(*TextProperty, text);
}

int TextCtrl::TextId() const { return ValueConvert::ToInt(textId); }

void TextCtrl::SetTextId(int id) {
  if (std::to_string(id) != textId) SetText(id);
}

void TextCtrl::SetArgsValue(const Value& args) {
  if (args.IsSame(argsValue_)) return;
  const engine::List* list = args.As<engine::List>();
  SetTextFormatId(textId, list ? list->items : Args());
  // Stored last, because SetTextFormatId empties it. A value that is no list formats without
  // arguments.
  argsValue_ = args;
}

engine::Color TextCtrl::Color() const {
  return engine::ValueTraits<engine::Color>::To(GetProperty(*ColorProperty));
}

void TextCtrl::SetColor(engine::Color color) {
  if (color == Color()) return;
  SetProperty(*ColorProperty, engine::ValueTraits<engine::Color>::From(color));
  // Asks the owner, as label_ is empty until Init or a first text has found it.
  if (engine::Label* label = Owner()->Get<engine::Label>()) label->SetColor(color);
}
