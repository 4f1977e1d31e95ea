#include "ui/screens/roles/ui_skill_up.h"

#include <cmath>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/image.h"
#include "framework/core/app_util.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/roles/role.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/special_skill.h"
#include "game/things/thing_factory.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_thing_info.h"

static const auto type =
    engine::Register<UISkillUp, UIWindow>("UISkillUp")
        .Fields<&UISkillUp::textMoney, &UISkillUp::textMind, &UISkillUp::textTitle,
                &UISkillUp::textQuality, &UISkillUp::icon>()
        .Methods<&UISkillUp::OnIcon>();

SkillRecord* UISkillUp::SkillOf(const BaseCtrl& page) {
  const auto* window = dynamic_cast<UISkillUp*>(page.Window());
  return window ? window->Skill() : nullptr;
}

void UISkillUp::Init() {
  UIWindow::Init();
  const auto refresh = [this](const Args&) {
    if (IsShowing()) Refresh();
  };
  Handle("role_set_appoint", {this, refresh});
  Handle("role_set_thing", {this, refresh});
}

void UISkillUp::OnShowBefore() {
  UIWindow::OnShowBefore();
  std::vector<std::string> param = engine::text::Split(ParamString(), ';');
  param.resize(2);
  Role* owner = Role::Find(param[1].empty() ? std::string(kPlayerId) : param[1]);
  skill_ = owner ? dynamic_cast<SkillRecord*>(owner->things->FindByKey(param[0])) : nullptr;
}

void UISkillUp::OnShow() {
  if (!skill_) return Hide();  // he doesn't know it any more
  GameHelper::PopIn(*Owner());
  textTitle->SetTextRaw(GameText::ThingName(skill_->ConfigName(), skill_->Quality()));
  textQuality->SetTextFormat({skill_->Quality()});
  icon->SetSprite(skill_->Icon());
  Refresh();
}

void UISkillUp::OnIcon() {
  if (skill_) UIThingInfo::ShowThing(*skill_);
}

void UISkillUp::Refresh() {
  const Role* owner = skill_ ? skill_->FindOwner() : nullptr;
  if (!owner) return;
  textMoney->SetTextFormat({GameText::BigNumber(owner->money->Count())});
  textMind->SetTextFormat({GameText::BigNumber(owner->mind->Total())});
}

namespace {

// The level, and the next one for a price.
class UIPageSkillLevel : public PageBase {
 public:
  Weak<IconCtrl> icon;
  Weak<TextCtrl> textLv, textType, textUpCost, textPower, textEffect, textSet;
  Weak<ListCtrl> listSkill;
  Weak<engine::SceneObject> goUp, goMost, btnSet;

  void OnActivate() override {
    PageBase::OnActivate();
    Refresh();
  }

  void Refresh() {
    const SkillRecord* skill = UISkillUp::SkillOf(*this);
    if (!skill) return;
    icon->SetSprite(skill->Icon());
    icon->SetQuality(skill->Quality());
    icon->SetLevel(skill->Level());
    icon->SetStar(skill->Star());
    textPower->SetTextFormat({GameText::BigNumber(skill->Power())});
    textLv->SetTextFormat({skill->Level(), skill->MaxLevel()});
    const int32_t weapon = skill->Row()->Int("param4");
    textType->SetTextFormat(
        {ThingFactory::WeaponKindName(weapon), S(5056 + skill->Row()->Int("use_battle"))});
    const bool canRise = skill->CanLevelUp();
    goUp->SetActive(canRise);
    goMost->SetActive(!canRise);
    if (canRise) {
      textUpCost->SetTextFormat(
          {GameText::BigNumber(skill->MoneyCost()), GameText::BigNumber(skill->ItemCost())});
    }
    btnSet->SetActive(HasRatio());
    textEffect->SetTextRaw(skill->EffectText());
    ShowFigures(*skill);
  }

  void OnBtnUp() {
    const Ref<SkillRecord> skill = UISkillUp::SkillOf(*this);
    if (skill->Level() >= skill->LevelCap()) return Screen::Tip(4206);
    if (!skill->CheckConditions()) return skill->LogUnmetConditions();
    // Only what is left of this level. The tolerance keeps 0.6 from costing 61 of 100.
    constexpr double kTolerance = 1e-4;
    const double rest = 1 - static_cast<double>(skill->Progress());
    const auto price = [rest](int32_t whole) { return engine::Ceil(whole * rest - kTolerance); };
    const auto done = [this, skill] {
      skill->SetProgress(1);
      EMIT("equip_up", {skill.get()});
      Screen::Tip(3079);
      Screen::PlaySound(9);
      Refresh();
    };
    GameHelper::TryPay(price(skill->MoneyCost()), price(skill->ItemCost()), {this, done}, false);
  }

  void OnBtnSet() {
    constexpr int32_t kAlways = 1000;
    const Ref<SpecialSkill> skill = dynamic_cast<SpecialSkill*>(UISkillUp::SkillOf(*this));
    if (!skill) return;
    const auto set = [skill](const std::string& text) {
      const int64_t asked = engine::ParseLong(text).value_or(0);
      const auto ratio = static_cast<int32_t>(std::clamp<int64_t>(asked, 0, kAlways));
      skill->SetUseRatio(static_cast<float>(ratio) / kAlways);
      Screen::Tip(3619, {skill->Name(), ratio});
    };
    Screen::AskText({.title = S(3066),
                     .text = S(3618),
                     .onText = set,
                     .initial = std::to_string(engine::Round(skill->UseRatio() * kAlways))});
  }

 private:
  bool HasRatio() const {
    const auto* skill = dynamic_cast<const SpecialSkill*>(UISkillUp::SkillOf(*this));
    return skill && (skill->SpecialKind() == SpecialSkill::Special::ClickPoint ||
                     skill->SpecialKind() == SpecialSkill::Special::HideWeapon);
  }

  void ShowFigures(const SkillRecord& skill) {
    const std::string figures[] = {S(3987) + " " + engine::FixedText(skill.Cooldown(), 2),
                                   S(3988) + " " + GameText::BigNumber(skill.FpCost())};
    for (int i = 0; i < 2; ++i) {
      if (listSkill->ItemCount() <= i) listSkill->Add(0);
      CommonUtil::GetChild<TextCtrl>(listSkill->Get(i), "TextCtrl", true)->SetTextRaw(figures[i]);
    }
  }
};
const auto levelType =
    engine::Register<UIPageSkillLevel, PageBase>("UIPageSkillLevel")
        .Fields<&UIPageSkillLevel::icon, &UIPageSkillLevel::textLv, &UIPageSkillLevel::textType,
                &UIPageSkillLevel::textUpCost, &UIPageSkillLevel::textPower,
                &UIPageSkillLevel::textEffect, &UIPageSkillLevel::textSet,
                &UIPageSkillLevel::listSkill, &UIPageSkillLevel::goUp, &UIPageSkillLevel::goMost,
                &UIPageSkillLevel::btnSet>()
        .Methods<&UIPageSkillLevel::OnBtnUp, &UIPageSkillLevel::OnBtnSet>();

}  // namespace
