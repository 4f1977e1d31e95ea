// Two windows that ask for a value: a number within bounds, and a text.
#pragma once

#include <string>

#include "engine/core/numbers.h"
#include "ui/framework/windows/game_helper_base.h"
#include "ui/framework/windows/ui_dialog.h"

namespace engine {
class InputField;
}

class UINumSelect : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textTitle, textNum, textName, textDesc;
  Weak<engine::InputField> input;
  int stepNum = 1;  // of the buttons more and less

  // OK calls back with the number. An empty title asks for an amount.
  static UINumSelect* ShowNum(int min, int max, const std::string& title, IntCallback callback);

  int Num() const { return num_; }
  void SetNum(int number);  // keeps to the bounds
  int MinNum() const { return min_; }
  void SetMinNum(int min) { min_ = min; }
  int MaxNum() const { return max_; }
  void SetMaxNum(int max) { max_ = max; }
  void SetTitle(const std::string& text);
  void SetShowName(const std::string& text);
  void SetDesc(const std::string& text);

  void OnBtnAdd() { SetNum(engine::Saturate(int64_t{num_} + stepNum)); }
  void OnBtnSub() { SetNum(engine::Saturate(int64_t{num_} - stepNum)); }
  void OnBtnMin() { SetNum(min_); }
  void OnBtnMax() { SetNum(max_); }

  void Init() override;
  void OnShow() override;
  void OnOK() override;

 private:
  void OnInputEnd(const std::string& typed);

  int num_ = 0;
  int min_ = 1;
  int max_ = 0;
  IntCallback callback_;
};

class UIDialogInput : public UIDialog {
 public:
  // The text as it was given or entered last: the button's callback reads it.
  static inline std::string input;

  Weak<engine::InputField> inputField;
  Weak<TextCtrl> textDesc;

  // With a callback the dialog gets an OK button. Content 2 takes digits only.
  static UIDialogInput* ShowInput(const std::string& title, const std::string& desc,
                                  const std::string& initText, VoidCallback callback,
                                  int contentType = 0);

  const std::string& InitText() const { return initText_; }
  void SetInitText(std::string text) { initText_ = std::move(text); }
  void SetDesc(const std::string& text);
  // So many Chinese characters, or as many letters as a name takes. 0: any number.
  void SetLongest(int characters);

  void Active() override;
  void OnShow() override;

 private:
  void OnInputEnd(const std::string& text);

  std::string initText_;
};
