#include <algorithm>
#include <tuple>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_skill_up.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

namespace {

// What other skills have cost so far. Part of the coin and mind comes back when they are given up,
// and their stars as copies.
struct Invested {
  int64_t money = 0, mind = 0, star = 0;

  Invested& operator+=(const Invested& other) {
    money += other.money;
    mind += other.mind;
    star += other.star;
    return *this;
  }
  bool HasCosts() const { return money > 0 || mind > 0; }
};

Invested InvestedIn(const SkillRecord& skill) {
  Invested sum;
  if (skill.Level() > 0 || skill.Progress() > 0) {
    const auto done = static_cast<double>(skill.Progress());
    sum.money = engine::Truncate(done * skill.MoneyCost());
    sum.mind = engine::Truncate(done * skill.ItemCost());
    for (int32_t level = 0; level < skill.Level(); ++level) {
      sum.money += skill.MoneyCostAt(level, 1);
      sum.mind += skill.ItemCostAt(level, 1);
    }
    const auto share = static_cast<double>(GameConfig::GlobalFloat(170));
    sum.money = static_cast<int64_t>(share * static_cast<double>(sum.money));
    sum.mind = static_cast<int64_t>(share * static_cast<double>(sum.mind));
  }
  for (int32_t star = 1; star <= skill.Star(); ++star) {
    sum.star += std::max(1, UpgradableThing::StarCostFactor(star));
  }
  return sum;
}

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
    Handle(UIThingSelItem::kEvent, {this, &UIPageSkillAbsorb::OnItemSel}, listThings.get());
  }
  void OnActivate() override {
    PageBase::OnActivate();
    skill_ = UISkillUp::SkillOf(*this);
    if (skill_) Refresh();
  }

  void OnBtnSelectAll() {
    std::vector<UIThingSelItem*> items = ThingSelection::AllOf(*listThings);
    std::ranges::reverse(items);
    for (UIThingSelItem* item : items) selected_.Set(*item, true);
    ShowTotals();
  }

  void OnBtnAbsorb() {
    const Invested sum = Total();
    if (sum.HasCosts() && !CanRise(true)) return;
    if (!sum.HasCosts() && sum.star == 0) return Screen::Tip(3937);
    const Ref<SkillRecord> skill(skill_.get());
    const int32_t power = skill->ThingPower();
    BreakDown();
    const Invested left = Raise(sum);
    EMIT("equip_up", {skill.get()});
    const std::string stars = sum.star > 0 ? F(3936, {sum.star}) : "";
    News::Good(3935, {skill->ThingPower() - power, stars, left.mind, left.money}, 3932);
    Refresh();
  }

 private:
  void Refresh() {
    icon->SetSprite(skill_->Icon());
    icon->SetQuality(skill_->Quality());
    icon->SetLevel(skill_->Level());
    icon->SetStar(skill_->Star());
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
    std::erase_if(skills, [&](const Ref<Thing>& thing) {
      return thing->Equipped() || thing.get() == skill_.get() || !isPractised(SkillOf(*thing));
    });
    std::ranges::stable_sort(skills, std::greater(), [](const Ref<Thing>& thing) {
      const SkillRecord& skill = SkillOf(*thing);
      return std::tuple(skill.Level(), skill.Star(), skill.ThingPower());
    });
    return skills;
  }
  static SkillRecord& SkillOf(Thing& thing) { return static_cast<SkillRecord&>(thing); }

  Invested Total() const {
    Invested sum;
    for (const UIThingSelItem* item : selected_.Items()) {
      sum += InvestedIn(SkillOf(*item->GetThing()));
    }
    return sum;
  }
  void ShowTotals() {
    const Invested sum = Total();
    textCostMoney->SetTextFormat({GameText::BigNumber(sum.money), GameText::BigNumber(sum.mind)});
    textCostExp->SetTextFormat({sum.star});
  }
  void OnItemSel(const Args& args) {
    selected_.Set(*args.at(0).As<UIThingSelItem>(), engine::ToBool(args.at(1)));
    ShowTotals();
  }

  // ---- taking them in ----

  bool CanRise(bool tells) {
    if (skill_->Level() >= RoleGrowth::MaxLevel()) {
      if (tells) Screen::Tip(3920);
      return false;
    }
    const bool isReady = skill_->CheckConditions();
    if (!isReady && tells) skill_->LogUnmetConditions();
    return isReady;
  }

  void BreakDown() {
    for (const UIThingSelItem* item : selected_.Items()) {
      const Ref<SkillRecord> skill = &SkillOf(*item->GetThing());
      const int32_t worth = skill->QualityStarCost();
      const int64_t copies = worth > 0 ? InvestedIn(*skill).star / worth : 0;
      skill->SetLevel(0);
      skill->SetStar(0);
      skill->SetCount(engine::Saturate(skill->Count() + copies));
      EMIT("equip_up", {skill.get()});
    }
  }

  // As far as it goes; the rest is its owner's.
  Invested Raise(Invested pool) {
    while (pool.HasCosts() && skill_->CanLevelUp() && CanRise(false)) {
      const double need = 1 - static_cast<double>(skill_->Progress());
      const int64_t mind = std::max(1, engine::Truncate(need * skill_->ItemCost()));
      const int64_t money = std::max(1, engine::Truncate(need * skill_->MoneyCost()));
      if (pool.mind <= mind || pool.money <= money) break;
      pool.mind -= mind;
      pool.money -= money;
      skill_->SetProgress(1);
    }
    if (Role* owner = skill_->FindOwner()) {
      if (pool.mind > 0) owner->mind->Add(pool.mind);
      if (pool.money > 0) owner->money->Add(engine::Saturate(pool.money));
    }
    return pool;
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
