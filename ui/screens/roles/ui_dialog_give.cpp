/*
 * Asks the player how many of a thing to take. OnShow finds or creates the thing named by the
 * window parameter and resets the bounds, price and callback; ShowNum then lays the caller's
 * maximum, title and callback over that fresh state. Buttons and typing change num_ through
 * Within, which keeps it to the bounds, and the price on the positive button is worked out again
 * each time. OnConfirm checks the bounds once more, emits "give_thing" and calls the callback.
 */
#include "ui/screens/roles/ui_dialog_give.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/input_field.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/kinds.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_factory.h"
#include "game/things/upgradable_thing.h"
#include "ui/screens/game_helper.h"

static const auto type =
    engine::Register<UIDialogGive, UIDialog>("UIDialogGive")
        .Fields<&UIDialogGive::icon, &UIDialogGive::textMoney, &UIDialogGive::textName,
                &UIDialogGive::textDesc, &UIDialogGive::input, &UIDialogGive::stepNum>()
        .Methods<&UIDialogGive::OnBtnMin, &UIDialogGive::OnBtnMax, &UIDialogGive::OnBtnAdd,
                 &UIDialogGive::OnBtnSub>();

UIDialogGive* UIDialogGive::ShowNum(const std::string& param, int32_t max, const std::string& title,
                                    IntCallback callback) {
  auto* dialog = dynamic_cast<UIDialogGive*>(GameHelper::ShowWindow("UIDialogGive", param));
  if (!dialog) return nullptr;
  if (!title.empty()) dialog->SetTitle(title);
  // The maximum goes in before SetNum, which limits the number by MaxNum. All of this must follow
  // ShowWindow, because OnShow sets max_ to 0 and clears callback_.
  dialog->SetMaxNum(max);
  dialog->SetNum(1);
  dialog->callback_ = std::move(callback);
  return dialog;
}

void UIDialogGive::Init() {
  UIDialog::Init();
  input->onValueChanged.Add(Hears(this, &UIDialogGive::OnTyping));
  input->onEndEdit.Add(Hears(this, &UIDialogGive::OnInputEnd));
  SetNegativeButton("", {});
  SetPositiveButton("", {this, &UIDialogGive::OnConfirm});
}

void UIDialogGive::OnShow() {
  UIDialog::OnShow();
  callback_ = {};
  negativeCallback = {};
  min_ = 1;
  max_ = 0;
  SetPrice(0);
  SetTitle(S(3727));
  std::vector<std::string> param = engine::text::Split(ParamString(), ';');
  // A parameter without ";" yields a single part, so this makes sure that param[1] can be read;
  // empty, it means the player.
  param.resize(std::max<size_t>(param.size(), 2));
  key_ = param[0];
  if (param[1] == "0") {
    thing_ = ThingFactory::Create(key_);
  } else {
    const Role* owner = Role::Find(param[1].empty() ? kPlayerId : std::string_view(param[1]));
    thing_ = Ref<Thing>(owner ? owner->things->FindByKey(key_) : nullptr);
  }
  textMoney->SetTextFormat({thing_ ? thing_->Count() : 0});
  icon->SetSprite(thing_ ? thing_->IconSprite() : nullptr);
  textName->SetTextRaw(thing_ ? thing_->ConfigName() : "");
  if (thing_) textName->SetColor(GameHelper::QualityColor(thing_->Quality()));
  textDesc->SetTextRaw(thing_ ? thing_->ConfigDesc() : "");
  SetNum(1);
}

int32_t UIDialogGive::MaxNum() const {
  if (max_ != 0) return max_;
  const int32_t count = thing_ ? thing_->Count() : 0;
  const auto* upgradable = dynamic_cast<const UpgradableThing*>(thing_.get());
  const bool isKnown =
      upgradable && upgradable->Kind() == ThingKind::Skill && upgradable->Level() > 0;
  // With max_ at 0, a skill above level 0 held 3 times allows 2, but held once it still allows 1.
  return isKnown && count > 1 ? count - 1 : count;
}

int32_t UIDialogGive::Within(int64_t num) const {
  // The lower bound is applied last and so wins: with nothing to give and min_ 1 the result is 1,
  // and OnConfirm turns that down.
  return engine::Saturate(std::max<int64_t>(std::min<int64_t>(num, MaxNum()), min_));
}

void UIDialogGive::SetNum(int64_t num) {
  num_ = Within(num);
  input->SetTextSilently(std::to_string(num_));
  SetPrice(price_, priceWords_);
}

void UIDialogGive::SetPrice(int32_t each, int32_t words) {
  constexpr int kOk = 3;
  price_ = each;
  priceWords_ = words;
  // The product is taken in 64 bits: 2000000 each for 2000 pieces is 4000000000, more than int32_t
  // holds.
  textPositive->SetTextRaw(each > 0 ? F(words, {GameText::BigNumber(int64_t{each} * num_)})
                                    : S(kOk));
}

// The field still holds what he types; the price is that of what he can have.
void UIDialogGive::OnTyping(const std::string& typed) {
  // With a maximum of 10, typing 50 sets num_ to 10 while the field keeps 50 until OnInputEnd.
  // Text that is no number leaves num_ alone.
  if (const std::optional<int64_t> num = engine::ParseLong(typed)) num_ = Within(*num);
  SetPrice(price_, priceWords_);
}

void UIDialogGive::OnInputEnd(const std::string& typed) {
  SetNum(engine::ParseLong(typed).value_or(num_));
}

void UIDialogGive::OnConfirm() {
  if (MaxNum() < 1) return;
  // The lower bound is at most 1 and MaxNum is at least 1 here, so std::clamp gets its bounds in
  // order even if min_ is above the maximum.
  num_ = std::clamp(num_, std::min(min_, 1), MaxNum());
  const IntCallback callback = callback_;  // who hears of it may ask again
  const int32_t num = num_;
  // Zero gets this far only if the minimum was set below 1; it is not emitted, but the callback
  // still hears of it.
  if (num > 0) EMIT("give_thing", {key_, num});
  if (callback) callback(num);
}
