#include <algorithm>
#include <limits>
#include <tuple>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"
#include "game/things/thing_system.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_skill_up.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

namespace {

// Of a list by stars: the last entry holds for all stars beyond it.
int32_t ByStar(int setting, int32_t star, int32_t otherwise) {
  const std::string list = GameConfig::GlobalText(setting);
  if (list.empty()) return otherwise;
  const std::vector<std::string> entries = engine::text::Split(list, ';');
  const auto last = static_cast<int32_t>(entries.size()) - 1;
  return ValueConvert::ToInt(entries[static_cast<size_t>(std::clamp(star, 0, last))]);
}

// The star of the window's skill. Other skills, and copies of it, are given up for the next one,
// which may fail.
class UIPageSkillStar : public PageBase {
 public:
  // ---- parts, from the template ----
  Weak<IconCtrl> icon;
  Weak<TextCtrl> textStar, textStarDesc, textCostMoney, textCostExp;
  Weak<ListCtrl> listThings;
  Weak<ButtonCtrl> btnSelect, btnStar;
  Weak<engine::SceneObject> tip;  // shows when there is nothing to give up

  void Active() override {
    PageBase::Active();
    Handle(UIThingSelItem::kEvent, Hears(this, &UIPageSkillStar::OnItemSel), listThings.get());
    Handle("give_thing", Hears(this, &UIPageSkillStar::OnGiveThing));
  }

  void OnActivate() override {
    PageBase::OnActivate();
    skill_ = UISkillUp::SkillOf(*this);
    if (skill_) Refresh();
  }

  // The cheapest first, until it is enough, and no more than that. The last copy of a skill is
  // given up only by hand.
  void OnBtnSelect() {
    const int64_t need = skill_->StarUpCost();
    std::vector<UIThingSelItem*> items = ThingSelection::AllOf(*listThings), added;
    std::ranges::reverse(items);
    for (UIThingSelItem* item : items) {
      if (Experience() >= need) break;
      const int64_t most = int64_t{item->GetThing()->Count()} - 1;
      int64_t number = item->Sel() ? item->Number() : 0;
      if (number >= most) continue;
      if (!item->Sel()) {
        Select(*item, true);
        added.push_back(item);
      }
      do {
        item->SetNumber(++number);
      } while (number < most && Experience() < need);
    }
    for (UIThingSelItem* item : added) {
      if (Experience() - Worth(*item->GetThing(), item->Number()) >= need) Select(*item, false);
    }
    ShowExperience();
    if (Experience() < need) Screen::Tip(86250);
  }

  void OnBtnStar() {
    if (skill_->Level() < skill_->LevelCap()) return Screen::Tip(3923, {skill_->LevelCap()});
    if (Experience() < skill_->StarUpCost()) return Screen::Tip(3641);
    GameHelper::TryPay(skill_->StarMoneyCost(), skill_->StarItemCost(),
                       {this, &UIPageSkillStar::TryStar}, false);
  }

 private:
  void Refresh() {
    const bool canRise = skill_->Star() < skill_->MaxStar();
    icon->SetSprite(skill_->Icon());
    icon->SetQuality(skill_->Quality());
    icon->SetStar(skill_->Star());
    textStar->SetTextFormat({skill_->Star(), skill_->MaxStar()});
    textStarDesc->SetTextRaw(GameHelper::StarText(skill_->Star()));
    btnSelect->SetInteractable(canRise);
    btnStar->SetInteractable(canRise);
    textCostMoney->SetVisible(canRise);
    textCostExp->SetVisible(canRise);
    selected_.Clear();
    listThings->UpdateData(canRise ? Candidates() : ThingList());
    tip->SetActive(canRise && ThingSelection::AllOf(*listThings).empty());
    TextCtrl& odds = *Get<TextCtrl>("textOdds");
    odds.SetVisible(canRise);
    if (!canRise) return;
    odds.SetTextFormat({Chance()});
    for (UIThingSelItem* item : ThingSelection::AllOf(*listThings)) {
      item->SetNumber(Available(*item->GetThing()));
    }
    textCostMoney->SetTextFormat({GameText::BigNumber(skill_->StarMoneyCost()),
                                  GameText::BigNumber(skill_->StarItemCost())});
    ShowExperience();
  }

  void ShowExperience() { textCostExp->SetTextFormat({Experience(), skill_->StarUpCost()}); }

  // ---- what can be given up ----

  ThingList Candidates() const {
    ThingList skills = Player::Get().things->All(ThingKind::Skill);
    std::erase_if(skills, [this](const Ref<Thing>& thing) {
      return thing->SubKind() != skill_->SubKind() || Available(*thing) < 1;
    });
    std::ranges::stable_sort(skills, std::ranges::greater(), [this](const Ref<Thing>& thing) {
      return std::tuple(thing->tid == skill_->tid, thing->Quality(), thing->Count());
    });
    return skills;
  }

  // One stays of what is in use.
  int32_t Available(const Thing& thing) const {
    const bool isNeeded = thing.Equipped() || &thing == skill_.get();
    return thing.Count() - (isNeeded ? 1 : 0);
  }

  int64_t Worth(const Thing& thing, int64_t count) const {
    const auto& skill = static_cast<const SkillRecord&>(thing);
    const int64_t worth = count * skill.QualityStarCost();
    if (skill.tid == skill_->tid) return worth * GameConfig::GlobalInt(144);
    if (skill.WeaponKind() == skill_->WeaponKind()) return worth;
    return std::max<int64_t>(worth / 2, 1);
  }

  int64_t Experience() const {
    int64_t sum = 0;
    for (const UIThingSelItem* item : selected_.Items())
      sum += Worth(*item->GetThing(), item->Number());
    return sum;
  }

  // ---- choosing ----

  // What isn't chosen shows how much there is of it.
  void Select(UIThingSelItem& item, bool on) {
    selected_.Set(item, on);
    item.SetNumber(on ? 1 : Available(*item.GetThing()));
  }

  void OnItemSel(UIThingSelItem& item, bool on) {
    Select(item, on);
    ShowExperience();
    const Thing& thing = *item.GetThing();
    if (!on || thing.IsUnique() || thing.Count() <= 1) return;
    UIDialogGive::ShowNum(thing.Key(), Available(thing), S(3624), {});
  }

  void OnGiveThing(const std::string& id, int32_t count) {
    if (!Window()->IsShowing() || !Visible()) return;
    for (UIThingSelItem* item : selected_.Items()) {
      if (item->GetThing()->tid != id) continue;
      item->SetNumber(count);
      return ShowExperience();
    }
  }

  // ---- the next star: all is paid for, whatever comes of it ----

  int32_t Chance() const {  // in percent; after so many failures it is sure
    constexpr int32_t kNever = std::numeric_limits<int32_t>::max();
    const bool canFail = Uses().CanFail(skill_->tid, ByStar(202, skill_->Star(), kNever));
    return canFail ? ByStar(145, skill_->Star(), 0) : 100;
  }

  void TryStar() {
    const Ref<SkillRecord> skill(skill_.get());
    std::vector<std::pair<Ref<Thing>, int32_t>> given;
    for (const UIThingSelItem* item : selected_.Items()) {
      given.emplace_back(item->GetThing(), engine::Saturate(item->Number()));
    }
    for (const auto& [thing, count] : given) Player::Get().things->RemoveObject(*thing, count);
    if (const int32_t chance = Chance(); chance >= 100 || AppUtil::ChanceInt(chance, 100)) {
      const int32_t power = skill->Power();
      skill->SetStar(skill->Star() + 1);
      EMIT("equip_up", {skill.get()});
      const std::string star = GameHelper::StarText(skill->Star());
      News::Good(3642, {skill->Name(), star, GameText::Signed(skill->Power() - power)}, 3624);
      Screen::PlaySound(9);
      Uses().ClearFails(skill->tid);
    } else {
      News::Bad(3643, {}, skill->Name());
      Uses().AddFail(skill->tid);
    }
    Refresh();
  }

  Weak<SkillRecord> skill_;
  ThingSelection selected_;
};
const auto type =
    engine::Register<UIPageSkillStar, PageBase>("UIPageSkillStar")
        .Fields<&UIPageSkillStar::icon, &UIPageSkillStar::textStar, &UIPageSkillStar::textStarDesc,
                &UIPageSkillStar::textCostMoney, &UIPageSkillStar::textCostExp,
                &UIPageSkillStar::listThings, &UIPageSkillStar::btnSelect,
                &UIPageSkillStar::btnStar, &UIPageSkillStar::tip>()
        .Methods<&UIPageSkillStar::OnBtnSelect, &UIPageSkillStar::OnBtnStar>();

}  // namespace
