/*
 * Moves what was put into other skills of the player into the one the window shows. OnActivate
 * finds that skill and fills the list, so it has to run before the buttons are used. The chosen
 * rows live in selected_, and the totals are added up from them after each change. Absorbing hands
 * their records to SkillAbsorption, reports the gain and refreshes the page, which empties the
 * selection.
 */
#include <algorithm>
#include <tuple>

#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"
#include "game/things/skill_absorption.h"
#include "game/things/skill_record.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/roles/ui_skill_up.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

namespace {

using SkillAbsorption::Worth;

// The window's skill takes in what went into others.
class UIPageSkillAbsorb : public PageBase {
 public:
  // ---- parts, from the template ----
  Weak<IconCtrl> icon;
  Weak<ListCtrl> listThings;
  Weak<TextCtrl> textCostMoney, textCostExp;
  Weak<ButtonCtrl> btnSelect, btnStar;
  Weak<engine::SceneObject> tip;  // shows when there is nothing to take

  void Active() override {
    PageBase::Active();
    Handle(UIThingSelItem::kEvent, Hears(this, &UIPageSkillAbsorb::OnItemSel), listThings.get());
  }
  void OnActivate() override {
    PageBase::OnActivate();
    // Looked up at each activation, since the window may show another skill by then. Without one
    // the page is left as it stands.
    skill_ = UISkillUp::SkillOf(*this);
    if (skill_) Refresh();
  }

  void OnBtnSelectAll() {
    std::vector<UIThingSelItem*> items = ThingSelection::AllOf(*listThings);
    // The rows start with the most practised, so the least practised are chosen first.
    std::ranges::reverse(items);
    for (UIThingSelItem* item : items) selected_.Set(*item, true);
    ShowTotals();
  }

  void OnBtnAbsorb() {
    const Worth all = Total();
    // Only a choice with costs needs a skill that can rise, and CanRise tells the reason itself.
    // Stars alone, say a star sum of 2 without costs, pass both checks. A choice with neither ends
    // at the tip below.
    if (all.HasCosts() && !CanRise()) return;
    if (!all.HasCosts() && all.star == 0) return Screen::Tip(3937);
    std::vector<Ref<SkillRecord>> others;
    for (const UIThingSelItem* item : selected_.Items()) others.emplace_back(&SkillIn(*item));
    const Ref<SkillRecord> skill(skill_.get());
    // Taken before Absorb changes the skill, because the message tells the difference: 1200 before
    // and 1500 after gives 300.
    const int32_t power = skill->ThingPower();
    // The message takes mind and money from what Absorb returns, but the stars from the total
    // reckoned beforehand.
    const Worth left = SkillAbsorption::Absorb(*skill, others);
    const std::string stars = all.star > 0 ? F(3936, {all.star}) : "";
    constexpr int32_t kBackToYou = 3935, kBackToHim = 3938;
    const Role& owner = *skill->FindOwner();
    News::Good(owner.IsPlayer() ? kBackToYou : kBackToHim,
               {skill->ThingPower() - power, stars, left.mind, left.money, owner.Name()}, 3932);
    Refresh();
  }

 private:
  void Refresh() {
    icon->SetSprite(skill_->Icon());
    icon->SetQuality(skill_->Quality());
    icon->SetLevel(skill_->Level());
    icon->SetStar(skill_->Star());
    // The selection refers to rows, so it is emptied before the list gets new data.
    selected_.Clear();
    const ThingList candidates = Candidates();
    listThings->UpdateData(candidates);
    for (UIThingSelItem* item : ThingSelection::AllOf(*listThings)) item->SetNumber(-1);
    tip->SetActive(candidates.empty());
    btnSelect->SetInteractable(!candidates.empty());
    btnStar->SetInteractable(!candidates.empty());
    ShowTotals();
  }

  // The most practised first.
  ThingList Candidates() const {
    ThingList skills = Player::Get().things->All(ThingKind::Skill);
    const auto isPractised = [](const SkillRecord& skill) {
      return skill.Level() > 0 || skill.Star() > 0;
    };
    // Leaves out what is worn, the skill itself and whatever has neither level nor star. The list
    // comes from the player's things even when the skill belongs to somebody else.
    std::erase_if(skills, [&](const Ref<Thing>& thing) {
      return thing->Equipped() || thing.get() == skill_.get() || !isPractised(SkillOf(*thing));
    });
    // Level decides first: level 5 without stars stands above level 4 with three. Power only
    // settles what is equal in both.
    std::ranges::stable_sort(skills, std::greater(), [](const Ref<Thing>& thing) {
      const SkillRecord& skill = SkillOf(*thing);
      return std::tuple(skill.Level(), skill.Star(), skill.ThingPower());
    });
    return skills;
  }
  // The cast is unchecked and holds only for things of ThingKind::Skill, which is all that
  // Candidates asks for.
  static SkillRecord& SkillOf(Thing& thing) { return static_cast<SkillRecord&>(thing); }

  static SkillRecord& SkillIn(const UIThingSelItem& item) { return SkillOf(*item.GetThing()); }

  Worth Total() const {
    Worth sum;
    for (const UIThingSelItem* item : selected_.Items()) sum += SkillAbsorption::Of(SkillIn(*item));
    return sum;
  }
  void ShowTotals() {
    const Worth sum = Total();
    textCostMoney->SetTextFormat({GameText::BigNumber(sum.money), GameText::BigNumber(sum.mind)});
    textCostMoney->SetVisible(sum.HasCosts());
    textCostExp->SetTextFormat({sum.star});
    textCostExp->SetVisible(sum.star > 0);
  }
  void OnItemSel(UIThingSelItem& item, bool on) {
    selected_.Set(item, on);
    ShowTotals();
  }

  // Tells why not.
  bool CanRise() {
    // The highest level is ruled out before the skill's own conditions are looked at, so only one
    // reason is told.
    if (skill_->Level() >= RoleGrowth::MaxLevel()) {
      Screen::Tip(3920);
      return false;
    }
    if (skill_->CheckConditions()) return true;
    skill_->LogUnmetConditions();
    return false;
  }

  Weak<SkillRecord> skill_;
  ThingSelection selected_;
};
const auto type =
    engine::Register<UIPageSkillAbsorb, PageBase>("UIPageSkillAbsorb")
        .Fields<&UIPageSkillAbsorb::icon, &UIPageSkillAbsorb::listThings,
                &UIPageSkillAbsorb::textCostMoney, &UIPageSkillAbsorb::textCostExp,
                &UIPageSkillAbsorb::btnSelect, &UIPageSkillAbsorb::btnStar,
                &UIPageSkillAbsorb::tip>()
        .Methods<&UIPageSkillAbsorb::OnBtnSelectAll, &UIPageSkillAbsorb::OnBtnAbsorb>();

}  // namespace
