/*
 * Opens two windows that ask for a value and hand it on through a callback. Both are reused:
 * OnShow clears what the last use left, and ShowNum and ShowInput fill in their settings after it,
 * so settings made before the window is shown are lost. The number is kept in num_ and passed to
 * the callback, while the text goes into the static UIDialogInput::input, which all dialogs of
 * this kind share.
 */
#include "ui/framework/windows/input_dialogs.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/input_field.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "ui/framework/windows/ui_system.h"

static const auto numberType =
    engine::Register<UINumSelect, UIWindow>("UINumSelect")
        .Fields<&UINumSelect::textTitle, &UINumSelect::textNum, &UINumSelect::textName,
                &UINumSelect::textDesc, &UINumSelect::input, &UINumSelect::stepNum>()
        .Methods<&UINumSelect::OnBtnAdd, &UINumSelect::OnBtnSub, &UINumSelect::OnBtnMin,
                 &UINumSelect::OnBtnMax>();
static const auto inputType = engine::Register<UIDialogInput, UIDialog>("UIDialogInput")
                                  .Fields<&UIDialogInput::inputField, &UIDialogInput::textDesc>();

namespace {

void Write(const Weak<TextCtrl>& label, const std::string& text) {
  if (label) label->SetTextRaw(text);
}

}  // namespace

// ---- a number ----

UINumSelect* UINumSelect::ShowNum(int min, int max, const std::string& title,
                                  IntCallback callback) {
  constexpr int kAmount = 3727;
  UINumSelect* window = dynamic_cast<UINumSelect*>(App::UI()->Show("UINumSelect"));
  if (!window) return nullptr;
  window->SetTitle(title.empty() ? S(kAmount) : title);
  window->SetMaxNum(max);
  if (window->textNum) window->textNum->SetTextFormat({max});
  window->SetMinNum(min);
  // The bounds have to be set by now, because SetNum fits the number to them: with 5 to 20, the 1
  // becomes 5.
  window->SetNum(1);
  window->callback_ = std::move(callback);
  return window;
}

void UINumSelect::Init() {
  UIWindow::Init();
  if (input) input->onEndEdit.Add(Hears(this, &UINumSelect::OnInputEnd));
}

void UINumSelect::OnShow() {
  UIWindow::OnShow();
  GameHelperBase::PopIn(*Owner());
  max_ = 0;
  SetShowName("");
  SetDesc("");
  SetNum(1);
}

void UINumSelect::SetNum(int number) {
  // std::clamp would need min_ <= max_, which doesn't hold after OnShow has set max_ to 0. Here a
  // number below min_ gives min_, and otherwise max_ is the limit.
  num_ = number < min_ ? min_ : std::min(number, max_);
  if (input) input->SetText(std::to_string(num_));
}

void UINumSelect::OnInputEnd(const std::string& typed) {
  const auto number = engine::ParseLong(typed);
  // Text that is no number brings back the old one. A number too long for an int is first cut to
  // the int range and then to the bounds, so 99999999999 ends as max_.
  SetNum(number ? engine::Saturate(*number) : num_);
}

void UINumSelect::OnOK() {
  // The callback may open this window again and replace callback_, so a copy is called, and the
  // window is hidden before the call rather than after it.
  const IntCallback callback = callback_;
  Hide();
  // SetMinNum and SetMaxNum leave num_ as it is. Fitting it again makes a 15 into 10 if the
  // maximum has been lowered to 10 since.
  SetNum(num_);
  if (callback) callback(num_);
}

void UINumSelect::SetTitle(const std::string& text) { Write(textTitle, text); }
void UINumSelect::SetShowName(const std::string& text) { Write(textName, text); }
void UINumSelect::SetDesc(const std::string& text) { Write(textDesc, text); }

// ---- a text ----

UIDialogInput* UIDialogInput::ShowInput(const std::string& title, const std::string& desc,
                                        const std::string& initText, VoidCallback callback,
                                        int contentType) {
  constexpr int kOK = 3;
  UIDialogInput* dialog = dynamic_cast<UIDialogInput*>(App::UI()->Show("UIDialogInput"));
  if (!dialog) return nullptr;
  if (!title.empty()) dialog->UIDialog::SetTitle(title);
  if (!desc.empty()) dialog->SetDesc(desc);
  dialog->SetInitText(initText);
  if (dialog->inputField) {
    // The number is cast as it comes, so callers must pass one that Content has.
    dialog->inputField->SetContentType(static_cast<engine::InputField::Content>(contentType));
    dialog->inputField->DeactivateInputField();  // begun anew, the edit goes back to this text
    dialog->inputField->SetText(initText);
    dialog->inputField->ActivateInputField();
  }
  // Set after the field has been dealt with, so that an edit ended by the restart can't leave its
  // old text here.
  input = initText;
  dialog->SetNegativeButton("", {});
  if (callback) dialog->SetNeutralButton(kOK, std::move(callback));
  return dialog;
}

void UIDialogInput::Active() {
  UIDialog::Active();
  // Whoever confirms without editing gets the initial text.
  input = initText_;
  if (inputField) inputField->onEndEdit.Add(Hears(this, &UIDialogInput::OnInputEnd));
}

// Some open the window by its name and set only what they need: nothing of the last use may be
// left.
void UIDialogInput::OnShow() {
  UIDialog::OnShow();
  input.clear();
  if (inputField) {
    // 0 lifts the limit that SetLongest may have set in the last use.
    inputField->SetCharacterLimit(0);
    inputField->SetContentType(engine::InputField::Content::Standard);
    inputField->SetText("");
    inputField->ActivateInputField();
  }
}

void UIDialogInput::OnInputEnd(const std::string& text) { input = text; }

void UIDialogInput::SetDesc(const std::string& text) { Write(textDesc, text); }

void UIDialogInput::SetLongest(int characters) {
  constexpr int kLetters = 18;
  const bool isChinese = AppUtil::Language() == LanguageCode::ChineseSimplified;
  if (!inputField) return;
  if (characters > 0) {  // what was written in the other language stays whole
    const int written = static_cast<int>(engine::text::Length(inputField->Text()));
    // For a limit of 7 with 3 characters written, Chinese gives 7 and other languages 18; with 20
    // already written both give 20. It therefore has to be called after the text is set, and after
    // ShowInput, which lifts the limit.
    characters = std::max({characters, isChinese ? 0 : kLetters, written});
  }
  inputField->SetCharacterLimit(characters);
}
