// With what to attack somebody outside of a fight: a hidden weapon, or a skill that strikes a
// point.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/player_acts.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/special_skill.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_thing_sel_item.h"

namespace {

// Its parameter is the id of who is attacked.
class UIRoleAttack : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textTitle, textName;
  Weak<engine::Image> icon;
  Weak<ListCtrl> listThings;
  Weak<engine::SceneObject> tip;  // shows when there is nothing to attack with

  void Active() override {
    UIWindow::Active();
    Handle(UIThingSelItem::kEvent, Hears(this, &UIRoleAttack::OnItemSel), listThings.get());
  }

  void OnShow() override {
    GameHelper::PopIn(*Owner());
    Role& target = Role::Get(ParamString());
    // Held weakly, as the person may be gone by the time the button is pressed; OnBtnAttack checks
    // again.
    target_ = Weak<Role>(&target);
    textName->SetTextRaw(target.ConfigName());
    icon->SetSprite(GameHelper::Face(target, Portrait::Crop::Bust));
    ShowThings();
  }

  void OnBtnAttack() {
    if (!chosen_) return Screen::Tip(3229);
    // The thing is taken out of the list item and held by its own reference before the window
    // hides, so the attack doesn't depend on the item any more.
    const Ref<Thing> thing(chosen_->GetThing());
    Hide();
    if (target_ && thing) PlayerActs::Attack(*target_, *thing);
  }

 private:
  // Equipment is judged by its slot alone. Whatever else comes in has to be a SpecialSkill that
  // needs a target; an ordinary skill fails the cast and is left out.
  static bool CanAttackWith(const Thing& thing) {
    if (thing.Kind() == ThingKind::Equipment) {
      return thing.SubKind() == static_cast<int32_t>(EquipSlot::HideWeapon);
    }
    const auto* skill = dynamic_cast<const SpecialSkill*>(&thing);
    return skill && skill->NeedsTarget();
  }

  void ShowThings() {
    ThingList things = Player::Get().things->All(ThingKind::Skill | ThingKind::Equipment);
    std::erase_if(things, [](const Ref<Thing>& thing) { return !CanAttackWith(*thing); });
    // The dearest come first; things of equal price keep the order in which they were listed.
    std::ranges::stable_sort(things, std::ranges::greater(), &Thing::Price);
    listThings->UpdateData(things);
    // The numbers can only be set after UpdateData, when each item has its thing.
    for (const engine::SceneObject* object : listThings->Items()) {
      auto* item = object->Get<UIThingSelItem>();
      item->SetNumber(item->GetThing()->Count());
    }
    // After a refill the items may show other things, so an earlier choice is dropped. Until a new
    // one is made, OnBtnAttack answers with tip 3229.
    chosen_ = {};
    tip->SetActive(things.empty());
  }

  // One at a time: another choice takes the mark along.
  void OnItemSel(UIThingSelItem& item, bool on) {
    // With A chosen, a click on B takes the mark from A and keeps B. The comparison spares an item
    // that reports itself twice, and switching off the chosen one leaves nothing chosen.
    if (chosen_ && chosen_ != &item) chosen_->SetSel(false);
    chosen_ = Weak<UIThingSelItem>(on ? &item : nullptr);
  }

  Weak<Role> target_;
  Weak<UIThingSelItem> chosen_;
};
const auto type = engine::Register<UIRoleAttack, UIWindow>("UIRoleAttack")
                      .Fields<&UIRoleAttack::textTitle, &UIRoleAttack::textName,
                              &UIRoleAttack::icon, &UIRoleAttack::listThings, &UIRoleAttack::tip>()
                      .Methods<&UIRoleAttack::OnBtnAttack>();

}  // namespace
