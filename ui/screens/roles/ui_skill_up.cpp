/*
 * Shows one skill of a person, lets the player pay to raise it, and opens the settings some
 * special skills have. The window turns its parameter into a skill before it shows, and its pages
 * fetch that skill through SkillOf whenever they come up, keeping none themselves. The page for
 * the level builds on the one for the effect and calls its Refresh first. UISkillSetAnotherAtk
 * gets the same parameter and resolves it with the same FindSkill. The skill can vanish while a
 * window is open, which is why it is checked again later.
 */
#include "ui/screens/roles/ui_skill_up.h"

#include <cmath>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/training.h"
#include "game/roles/role.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/special_skill.h"
#include "game/things/thing_factory.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_thing_info.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

static const auto type =
    engine::Register<UISkillUp, UIWindow>("UISkillUp")
        .Fields<&UISkillUp::textMoney, &UISkillUp::textMind, &UISkillUp::textTitle,
                &UISkillUp::textQuality, &UISkillUp::icon>()
        .Methods<&UISkillUp::OnIcon>();

// Gives null both when the page lies in another kind of window and when the skill is gone.
SkillRecord* UISkillUp::SkillOf(const BaseCtrl& page) {
  const auto* window = dynamic_cast<UISkillUp*>(page.Window());
  return window ? window->Skill() : nullptr;
}

void UISkillUp::Init() {
  UIWindow::Init();
  // Training spends money and changes things, so these events bring the amounts up to date. The
  // check keeps a hidden window from doing the work.
  const auto refresh = [this] {
    if (IsShowing()) Refresh();
  };
  Handle("role_set_appoint", Hears(this, refresh));
  Handle("role_set_thing", Hears(this, refresh));
}

void UISkillUp::OnShowBefore() {
  UIWindow::OnShowBefore();
  skill_ = FindSkill(ParamString());
}

// The parameter is the key of the skill and the id of its owner. The resize makes sure that there
// are two words: "a" becomes "a" and "", which means the player, while "a;b" looks for a with
// person b. An unknown owner, or a thing that isn't a SkillRecord, gives null.
SkillRecord* UISkillUp::FindSkill(const std::string& param) {
  std::vector<std::string> words = engine::text::Split(param, ';');
  words.resize(2);
  const Role* owner = Role::Find(words[1].empty() ? std::string(kPlayerId) : words[1]);
  return owner ? dynamic_cast<SkillRecord*>(owner->things->FindByKey(words[0])) : nullptr;
}

void UISkillUp::OnShow() {
  if (!skill_) return Hide();  // he doesn't know it any more
  GameHelper::PopIn(*Owner());
  textTitle->SetTextRaw(GameText::ThingName(skill_->ConfigName(), skill_->Quality()));
  textQuality->SetTextFormat({skill_->Quality()});
  icon->SetSprite(skill_->Icon());
  Get<TabCtrl>("tab")->SetCurSel(0);  // who opens it wants to practise
  Refresh();
}

// A round may have begun in a window over this one, and whoever knew the skill is no more.
void UISkillUp::UpdateLogic() {
  // Closes the window by itself once the skill has gone, so nobody is left looking at a stale one.
  if (IsShowing() && !skill_) Hide();
}

void UISkillUp::OnIcon() {
  if (skill_) UIThingInfo::ShowThing(*skill_);
}

void UISkillUp::Refresh() {
  if (!skill_) return;
  const Role& payer = Player::Get();  // whoever's skill it is
  textMoney->SetTextFormat({GameText::BigNumber(payer.money->Count())});
  textMind->SetTextFormat({GameText::BigNumber(payer.mind->Total())});
}

namespace {

// What a skill does in a fight.
class UIPageSkillUse : public PageBase {
 public:
  Weak<TextCtrl> textEffect;
  Weak<ListCtrl> listSkill;

  // Coming up and returning to the front take the same path, so the page is drawn from the present
  // skill both times.
  void OnActivate() override {
    PageBase::OnActivate();
    OnMoveFront();
  }
  // Also when the window that chose what it repeats has closed.
  void OnMoveFront() override {
    if (const SkillRecord* skill = UISkillUp::SkillOf(*this)) Refresh(*skill);
  }

 protected:
  // A skill that repeats another one shows the name and effect of that other skill, but the
  // cooldown and the cost below are its own.
  virtual void Refresh(const SkillRecord& skill) {
    const auto* special = dynamic_cast<const SpecialSkill*>(&skill);
    const SkillRecord* repeated = special ? special->FindRepeated() : nullptr;
    constexpr int kRepeats = 84705;
    textEffect->SetTextRaw(repeated ? F(kRepeats, {repeated->Name(), repeated->EffectText()})
                                    : skill.EffectText());
    // The list is emptied first, since Refresh runs again after each practice and the lines would
    // pile up.
    listSkill->Remove(-1);
    ShowFigure(3987, skill.Cooldown(), engine::GeneralText(skill.Cooldown()));
    ShowFigure(3988, skill.FpCost(), GameText::BigNumber(skill.FpCost()));
  }

 private:
  void ShowFigure(int name, float value, const std::string& text) {
    // A figure of zero gets no line at all, so a skill without cooldown says nothing about one.
    if (value <= 0) return;
    CommonUtil::GetChild<TextCtrl>(listSkill->Add(0), "TextCtrl", true)
        ->SetTextRaw(S(name) + " " + text);
  }
};
const auto useType = engine::Register<UIPageSkillUse, PageBase>("UIPageSkillUse")
                         .Fields<&UIPageSkillUse::textEffect, &UIPageSkillUse::listSkill>();

// The level, and the next one for a price.
class UIPageSkillLevel : public UIPageSkillUse {
 public:
  Weak<IconCtrl> icon;
  Weak<TextCtrl> textLv, textType, textUpCost, textPower, textSet;
  Weak<engine::SceneObject> goUp, goMost, btnSet;

  void OnBtnUp() {
    // Holds the skill by reference while Practise works on it, as it is read again right after for
    // the redraw.
    const Ref<SkillRecord> skill = UISkillUp::SkillOf(*this);
    if (Training::Practise(*skill)) Refresh(*skill);
  }

  // The same button serves two settings. A skill that needs a target asks how often it is used;
  // any other opens the choice of which skill to repeat. SettingOf hides the button where neither
  // applies.
  void OnBtnSet() {
    const Ref<SpecialSkill> skill = dynamic_cast<SpecialSkill*>(UISkillUp::SkillOf(*this));
    if (!skill) return;
    if (skill->NeedsTarget()) return AskHowOften(skill);
    // The parameter is handed on unchanged, so the other window finds the same skill of the same
    // owner.
    GameHelper::ShowWindow("UISkillSetAnotherAtk", Window()->ParamString());
  }

 private:
  void Refresh(const SkillRecord& skill) override {
    UIPageSkillUse::Refresh(skill);
    icon->SetSprite(skill.Icon());
    icon->SetQuality(skill.Quality());
    icon->SetLevel(skill.Level());
    icon->SetStar(skill.Star());
    textPower->SetTextFormat({GameText::BigNumber(skill.Power())});
    textPower->SetVisible(skill.Power() > 0);
    textLv->SetTextFormat({skill.Level(), skill.MaxLevel()});
    const int32_t weapon = skill.Row()->Int("param4");
    // The row's "use_battle" is added to the number of the first text, so 1 picks text 5057. The
    // texts must stay in that order.
    textType->SetTextFormat(
        {ThingFactory::WeaponKindName(weapon), S(5056 + skill.Row()->Int("use_battle"))});
    const bool canRise = skill.CanLevelUp();
    goUp->SetActive(canRise);
    goMost->SetActive(!canRise);
    // The level has reached the cap for now, though the skill could still rise: at level 20 with a
    // cap of 20 the button is barred and the text asks for a star first.
    const bool needsStar = canRise && skill.Level() >= skill.LevelCap();
    // Asked only for a skill that can rise, so a finished one doesn't list conditions for a level
    // that doesn't exist.
    const std::string missing = canRise ? skill.UnmetConditions() : "";
    const bool isPriced = !needsStar && missing.empty();
    ButtonCtrl& up = *Get<ButtonCtrl>("BtnUp");
    up.SetInteractable(isPriced);
    Get<TextCtrl>("textUp")->SetVisible(isPriced);
    // One reason is shown at a time: the missing star comes before unmet conditions, and the price
    // only appears when neither stands in the way. For a skill that can't rise the text is left
    // alone.
    if (needsStar) {
      textUpCost->SetText(kStarFirst);
    } else if (!missing.empty()) {
      textUpCost->SetTextRaw(F(kMissing, {skill.FindOwner()->Name(), missing}));
    } else if (canRise) {
      const Training::Price price = Training::PriceOfLevel(skill);
      textUpCost->SetTextFormatId(
          kCost, {GameText::BigNumber(price.coin), GameText::BigNumber(price.mind)});
    }
    // The number of the text also tells whether there is anything to set: 0 hides the button and
    // leaves its text untouched.
    const int text = SettingOf(skill);
    btnSet->SetActive(text > 0);
    if (text > 0) textSet->SetText(text);
  }

  static constexpr int kStarFirst = 4206, kMissing = 3622, kCost = 78840;

  // What can be set about it, as its button says; 0: nothing.
  static int SettingOf(const SkillRecord& skill) {
    const auto* special = dynamic_cast<const SpecialSkill*>(&skill);
    if (!special) return 0;
    // Tested first, as in OnBtnSet, so that the label and what the press does agree for a skill to
    // which both could apply.
    if (special->NeedsTarget()) return 3617;
    return special->SpecialKind() == SpecialSkill::Special::AnotherSkillAtk ? 3616 : 0;
  }

  // The player types parts of a thousand and the skill keeps a share: "250" is stored as 0.25.
  // Text that isn't a number counts as 0, and 5000 becomes 1000.
  static void AskHowOften(const Ref<SpecialSkill>& skill) {
    constexpr int32_t kAlways = 1000;
    // The answer comes later, so the callback holds its own reference to the skill and doesn't
    // need the page.
    const auto set = [skill](const std::string& text) {
      const int64_t asked = engine::ParseLong(text).value_or(0);
      // Limited while still 64 bits wide; narrowing first could turn a huge number into a small or
      // negative one.
      const auto ratio = static_cast<int32_t>(std::clamp<int64_t>(asked, 0, kAlways));
      skill->SetUseRatio(static_cast<float>(ratio) / kAlways);
      Screen::Tip(3619, {skill->Name(), ratio});
    };
    // The stored share is turned back into thousandths. It is rounded because a float such as 0.29
    // times 1000 may fall just short of the whole number.
    Screen::AskText({.title = S(3066),
                     .text = S(3618),
                     .onText = set,
                     .initial = std::to_string(engine::Round(skill->UseRatio() * kAlways))});
  }
};
const auto levelType =
    engine::Register<UIPageSkillLevel, UIPageSkillUse>("UIPageSkillLevel")
        .Fields<&UIPageSkillLevel::icon, &UIPageSkillLevel::textLv, &UIPageSkillLevel::textType,
                &UIPageSkillLevel::textUpCost, &UIPageSkillLevel::textPower,
                &UIPageSkillLevel::textSet, &UIPageSkillLevel::goUp, &UIPageSkillLevel::goMost,
                &UIPageSkillLevel::btnSet>()
        .Methods<&UIPageSkillLevel::OnBtnUp, &UIPageSkillLevel::OnBtnSet>();

// Which of his other skills "Same Again" repeats. Its parameter is that skill's key and its owner.
class UISkillSetAnotherAtk : public UIWindow {
 public:
  Weak<ListCtrl> list;

  void Active() override {
    UIWindow::Active();
    Handle(UIThingSelItem::kEvent, Hears(this, &UISkillSetAnotherAtk::OnChosen), list.get());
  }
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    // Kept weakly and looked at again in OnChosen, since the skill may be gone before the player
    // decides.
    skill_ = dynamic_cast<SpecialSkill*>(UISkillUp::FindSkill(ParamString()));
    if (!skill_) return Hide();
    ThingList others;
    // Only these two kinds are offered, and of them those with at least one level that are usable
    // in battle.
    for (const SkillType kind : {SkillType::Basic, SkillType::Advance}) {
      for (const auto& skill : skill_->FindOwner()->gear->Skills(kind)) {
        if (skill->Level() > 0 && skill->IsBattleUsable()) others.emplace_back(skill.get());
      }
    }
    list->UpdateData(others);
    Get<TextCtrl>("nothing")->SetVisible(others.empty());
    for (UIThingSelItem* item : ThingSelection::AllOf(*list)) {
      // Marks the present choice. If nothing is repeated yet, FindRepeated gives null and no entry
      // is marked. The number shows the power of the skill here, not an amount.
      item->SetSel(item->GetThing() == skill_->FindRepeated());
      item->SetNumber(item->GetThing()->Power());
    }
  }

 private:
  void OnChosen(const UIThingSelItem& item) {
    const Thing* chosen = item.GetThing();
    if (!skill_ || !chosen) return;
    // Only the id is handed over, not the skill itself; the page for the effect later gets the
    // skill back through FindRepeated.
    skill_->SetRepeated(chosen->tid);
    Screen::Tip(76921, {skill_->Name(), chosen->Name()});
    Hide();
  }

  Weak<SpecialSkill> skill_;
};
const auto anotherType = engine::Register<UISkillSetAnotherAtk, UIWindow>("UISkillSetAnotherAtk")
                             .Fields<&UISkillSetAnotherAtk::list>();

}  // namespace
