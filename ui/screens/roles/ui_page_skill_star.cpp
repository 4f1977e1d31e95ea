/*
 * Gathers skills to give up for the next star and passes them to Training, which makes the
 * attempt. The number on a chosen row is how many copies go; on any other row it is how many could
 * be spared. Experience turns the chosen numbers into one sum, which is held against StarUpCost
 * for the display, the automatic choice and the question before a skill is forgotten. Numbers are
 * set by that automatic choice or by the give_thing event. Refresh starts over with nothing
 * chosen.
 */
#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/training.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"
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
    std::vector<UIThingSelItem*> items = ThingSelection::AllOf(*listThings);
    std::vector<std::pair<UIThingSelItem*, int64_t>> raised;  // from the player's own number
    // Candidates puts copies of the skill itself first and then falls by quality, so from the back
    // the lowest quality comes first and the skill's own copies last.
    std::ranges::reverse(items);
    for (UIThingSelItem* item : items) {
      if (Experience() >= need) break;
      // One copy is held back: of 5 at most 4 are taken, and a single copy gives 0 and is passed
      // over.
      const int64_t most = int64_t{item->GetThing()->Count()} - 1;
      // The number on an unchosen row is only what could be spared, so it counts as 0 here.
      const int64_t own = item->Sel() ? item->Number() : 0;
      if (own >= most) continue;
      if (!item->Sel()) Select(*item, true);
      raised.emplace_back(item, own);
      int64_t number = own;
      // Adds at least one copy before asking again; there is room, as own is below most. With a
      // need of 100 and copies worth 30 each it stops at 4.
      do {
        item->SetNumber(++number);
      } while (number < most && Experience() < need);
    }
    // Some copies add nothing, and a better skill makes others needless.
    for (const auto& [item, own] : raised) {
      const Thing& thing = *item->GetThing();
      // What all the other rows bring as they stand now, including those already cut down in this
      // pass.
      const int64_t most = item->Number(), others = Experience() - Worth(thing, most);
      // Climbs from the player's own number to the smallest that still meets the need. Say three
      // copies at 10 and then one at 80 were taken for a need of 100: beside the 80 two of the
      // three are enough, and the one at 80 has to stay. If the need can't be met, the number
      // climbs back to most and nothing is cut.
      int64_t number = own;
      while (number < most && others + (number > 0 ? Worth(thing, number) : 0) < need) ++number;
      if (number > 0) {
        item->SetNumber(number);
      } else {
        // Reached only by rows the player hadn't chosen, since the number never falls below his
        // own.
        Select(*item, false);
      }
    }
    ShowExperience();
    // What was chosen stays chosen, even if it falls short.
    if (Experience() < need) Screen::Tip(86250);
  }

  void OnBtnStar() {
    CountList given;
    Ids forgotten;
    for (const UIThingSelItem* item : selected_.Items()) {
      const auto& other = static_cast<const SkillRecord&>(*item->GetThing());
      given.Set(other.Key(), engine::Saturate(item->Number()));
      // Lost is only a learned skill whose every copy goes: 3 of 3 is asked about, 2 of 3 is not.
      if (other.Level() > 0 && item->Number() >= other.Count()) forgotten.push_back(other.Name());
    }
    // Without enough experience there is no question either; the attempt goes straight on to
    // TryStar.
    if (forgotten.empty() || Experience() < skill_->StarUpCost()) return TryStar(given);
    constexpr int32_t kForget = 85034;
    Screen::Ask({.text = F(kForget, {GameText::Names(forgotten)}),
                 .no = "",
                 .onYes = {this, [this, given] { TryStar(given); }}});
  }

 private:
  void TryStar(const CountList& given) {
    // The answer may come late, when the weak skill_ is already empty, so it is looked at again.
    if (skill_ && Training::TryStar(*skill_, given)) Refresh();
  }

  void Refresh() {
    // At the highest star the list is emptied, the buttons and costs go, and the method ends
    // before it asks for odds or prices.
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
    // An empty list at the highest star is no shortage, so the tip stays away then.
    tip->SetActive(canRise && ThingSelection::AllOf(*listThings).empty());
    TextCtrl& odds = *Get<TextCtrl>("textOdds");
    odds.SetVisible(canRise);
    if (!canRise) return;
    odds.SetTextFormat({Training::StarChance(*skill_)});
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
    std::erase_if(skills, [this](const Ref<Thing>& thing) { return Available(*thing) < 1; });
    std::ranges::stable_sort(skills, std::ranges::greater(), [this](const Ref<Thing>& thing) {
      // Sorted downwards, and true ranks above false, so copies of the skill itself lead.
      // OnBtnSelect relies on this order when it reads the rows backwards.
      return std::tuple(thing->tid == skill_->tid, thing->Quality(), thing->Count());
    });
    return skills;
  }

  int32_t Available(const Thing& thing) const {
    return Training::SpareFor(*skill_, static_cast<const SkillRecord&>(thing));
  }
  int64_t Worth(const Thing& thing, int64_t count) const {
    return Training::WorthFor(*skill_, static_cast<const SkillRecord&>(thing), count);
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
    // With a single copy there is no number to ask for; the 1 that Select has set stands.
    if (!on || thing.IsUnique() || thing.Count() <= 1) return;
    item.DropOnCancel(UIDialogGive::ShowNum(thing.Key(), Available(thing), S(3624), {}));
  }

  void OnGiveThing(const std::string& id, int32_t count) {
    // The event doesn't say which page it is meant for, so a hidden page must leave it alone.
    if (!Window()->IsShowing() || !Visible()) return;
    for (UIThingSelItem* item : selected_.Items()) {
      // Only chosen rows are searched; an id that isn't among them changes nothing.
      if (item->GetThing()->tid != id) continue;
      item->SetNumber(count);
      return ShowExperience();
    }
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
