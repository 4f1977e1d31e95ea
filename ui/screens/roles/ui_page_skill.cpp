// What a person can do: the basic skills, the advanced ones of one weapon, or the special ones; the
// strongest first.
#include <algorithm>
#include <tuple>

#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/roles/role.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/thing_actions.h"
#include "ui/screens/roles/ui_role.h"
#include "ui/screens/roles/ui_thing_select.h"

namespace {

// Keeps one list for three kinds of skill. ShowType builds it whole from type_ and weapon_, called
// at once by activation and by either choice of tab. Events only set isDirty_ and leave the work
// to UpdateLogic, so several changes in a row cost one rebuild.
class UIPageSkill : public PageBase {
 public:
  Weak<ListCtrl> list;
  Weak<engine::SceneObject> tip;
  Weak<TextCtrl> textMoney;
  Weak<TabCtrl> tab;

  void Init() override {
    PageBase::Init();
    // An event that finds the page inactive clears the mark rather than setting it. Nothing is
    // lost, as OnActivate rebuilds the list anyway.
    const auto refresh = [this] { isDirty_ = Owner()->IsActiveInScene(); };
    Handle("role_set_thing", Hears(this, refresh));
    Handle("equip_up", Hears(this, refresh));
  }
  void OnActivate() override {
    PageBase::OnActivate();
    Screen::PlaySound(4);
    ShowType();
  }

  void OnTab(int index) {
    constexpr SkillType kTabs[] = {SkillType::Basic, SkillType::Advance, SkillType::Special};
    // The clamp keeps a stray index inside the table: -1 gives Basic, 7 gives Special.
    type_ = kTabs[std::clamp(index, 0, 2)];
    ShowType();
  }
  void OnTabSub(int index) {
    // Compared with param4 of a skill's row, so both must number the weapons alike. The choice
    // outlasts a change of kind but filters Advance alone.
    weapon_ = index;
    ShowType();
  }

  void OnBtnSkillList() { GameHelper::ShowWindow("UISkillList"); }

  // Teaches him what the player has and he hasn't: of the kind that shows, or else of any.
  void OnBtnNew() {
    // The callback takes its own copy, so the skill goes to the person shown when the button was
    // pressed.
    const Ref<Role> role = &UIRole::RoleOf(*this);
    std::vector<Ref<Thing>> candidates = Candidates(*role, type_);
    // The first kind that yields something ends the search, since the list is no longer empty
    // after it.
    for (const SkillType type : {SkillType::Basic, SkillType::Advance, SkillType::Special}) {
      if (candidates.empty()) candidates = Candidates(*role, type);
    }
    if (candidates.empty()) return Screen::Tip(5055);
    UIThingSelect::Select({.things = candidates, .onChosen = [role](const auto& chosen) {
                             const Ref<Thing> skill = chosen.front();
                             // A skill that is already his, as when the player himself is shown,
                             // isn't moved. Otherwise it leaves its owner before it is added here.
                             if (skill->FindOwner() != role.get()) {
                               skill->FindOwner()->things->Remove(skill->tid);
                               role->things->Add(skill->tid);
                             }
                             GameHelper::ShowWindow("UISkillUp", skill->tid + ";" + role->tid);
                           }});
  }

 private:
  static std::vector<Ref<Thing>> Candidates(const Role& role, SkillType type) {
    std::vector<Ref<Thing>> candidates;
    for (const Ref<SkillRecord>& skill : Player::Get().gear->Skills(type)) {
      const auto* known = dynamic_cast<SkillRecord*>(role.things->FindByKey(skill->tid));
      // For anybody but the player a copy at level 0 counts as known too; the player may still
      // pick his own unlearned ones.
      if (known && (known->Level() > 0 || !role.IsPlayer())) continue;  // one copy is enough
      // The player keeps what he has learned: at level 3 a single copy stays out, and a second one
      // makes it a candidate.
      if (skill->Level() == 0 || skill->Count() >= 2) candidates.push_back(skill);
    }
    return candidates;
  }

  void ShowType() {
    isDirty_ = false;
    const Role& role = UIRole::RoleOf(*this);
    const bool isAdvanced = type_ == SkillType::Advance;
    struct Entry {
      Ref<SkillRecord> skill;
      std::tuple<int32_t, int32_t, int64_t> rank;  // of equals, the cheaper one first
    };
    std::vector<Entry> entries;
    for (const Ref<SkillRecord>& skill : role.gear->Skills(type_)) {
      if (role.IsPlayer() && skill->Level() == 0) continue;  // not learned yet
      if (isAdvanced && skill->Row()->Int("param4") != weapon_) continue;
      // The sort runs downwards, so the cost is negated: of 500 and 800, -500 is the greater and
      // comes first. It matters only when both powers are equal.
      entries.push_back({skill, {skill->Power(), skill->Row()->Int("power"), -skill->MoneyCost()}});
    }
    std::ranges::stable_sort(entries, std::greater(), &Entry::rank);
    std::vector<Ref<SkillRecord>> skills;
    for (const Entry& entry : entries) skills.push_back(entry.skill);
    list->UpdateData(skills);
    tab->SetVisible(isAdvanced);
    tip->SetActive(skills.empty());
    CommonUtil::GetChild(Owner(), "BtnNew", true)
        ->SetActive(role.IsPlayer() || ThingActions::IsPupil(role));
    // The player's own money, whoever is shown.
    textMoney->SetTextFormat({GameText::BigNumber(Player::Get().money->Count())});
  }

  void UpdateLogic() override {
    if (isDirty_) ShowType();
  }

  SkillType type_ = SkillType::Basic;
  int32_t weapon_ = 0;
  bool isDirty_ = false;
};
const auto type =
    engine::Register<UIPageSkill, PageBase>("UIPageSkill")
        .Fields<&UIPageSkill::list, &UIPageSkill::tip, &UIPageSkill::textMoney, &UIPageSkill::tab>()
        .Methods<&UIPageSkill::OnTab, &UIPageSkill::OnTabSub, &UIPageSkill::OnBtnNew,
                 &UIPageSkill::OnBtnSkillList>();

}  // namespace
