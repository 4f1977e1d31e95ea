// How many of a thing? Shows it, and lets the player choose a count.
//
//   UIDialogGive::ShowNum(thing.Key(), most, "", {this, &UIShop::Sell});
#pragma once

#include <string>

#include "ui/framework/windows/game_helper_base.h"
#include "ui/framework/windows/ui_dialog.h"

namespace engine {
class InputField;
}

class Thing;

// Its parameter is the key of a thing, ";" and its owner's id: the player without one, and for "0"
// the key is the id of a thing that nobody has. The answer is also told as "give_thing", with the
// key and the count.
class UIDialogGive : public UIDialog {
 public:
  // A most of 0 is what there is to spare: the copy of a skill that somebody has practised stays
  // with him. Without a title it asks for an amount.
  static UIDialogGive* ShowNum(const std::string& param, int32_t max, const std::string& title,
                               IntCallback callback);

  // ---- parts, from the template ----
  Weak<engine::Image> icon;
  Weak<TextCtrl> textMoney, textName, textDesc;  // the first: how many there are
  Weak<engine::InputField> input;
  int32_t stepNum = 1;  // of the buttons more and less

  int32_t Num() const { return num_; }
  void SetNum(int64_t num);  // keeps to the bounds
  int32_t MinNum() const { return min_; }
  void SetMinNum(int32_t min) { min_ = min; }  // 0: none may be the answer
  int32_t MaxNum() const;
  void SetMaxNum(int32_t max) { max_ = max; }
  // The button names what all of them cost, or bring: "Buy for {0}".
  void SetPrice(int32_t each, int32_t words = 86253);

  void OnBtnMin() { SetNum(min_); }
  void OnBtnMax() { SetNum(MaxNum()); }
  void OnBtnAdd() { SetNum(int64_t{num_} + stepNum); }
  void OnBtnSub() { SetNum(int64_t{num_} - stepNum); }

  bool HasCancel() const override { return true; }  // also where it takes something back

  void Init() override;
  void OnShow() override;

 private:
  int32_t Within(int64_t num) const;
  void OnTyping(const std::string& typed);
  void OnInputEnd(const std::string& typed);
  void OnConfirm();

  std::string key_;
  Ref<Thing> thing_;  // null: there is none of that key
  int32_t num_ = 0, min_ = 1, max_ = 0, price_ = 0, priceWords_ = 0;
  IntCallback callback_;
};
