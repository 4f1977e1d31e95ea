// An awakening: one star more, for potential and a rare thing. It may fail, but not for ever.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/json.h"
#include "game/core/game_text.h"
#include "game/core/kinds.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"
#include "game/things/thing_system.h"
#include "game/things/upgradable_thing.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

std::string Short(int64_t number) { return GameText::BigNumber(number); }

// Its parameter is a person's id; "": the player.
class UIRoleStar : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textTitle, textName, textStar, textStarDesc, textPotential, textThing;
  Weak<IconCtrl> iconRole, iconPot, iconWake;
  Weak<engine::Image> prog;

  void Active() override {
    UIWindow::Active();
    iconPot->SetThingId(kPotId);
  }

  void OnShow() override {
    GameHelper::PopIn(*Owner());
    const std::string id = ParamString();
    role_ = Weak<Role>(id.empty() ? &Player::Get() : &Role::Get(id));
    textName->SetTextRaw(role_->ConfigName());
    iconRole->SetRole(role_.get());
    Refresh();
  }

  void OnBtnUp() {
    Role& role = *role_;
    const int32_t star = role.growth->Star();
    if (star >= RoleGrowth::MaxStar()) return Screen::Tip(3611);
    if (role.growth->Level() < RoleGrowth::MaxLevel()) {
      return Screen::Tip(4013, {RoleGrowth::MaxLevel()});
    }
    if (BestSkillStar() < role.growth->StarSkillMax()) {
      return Screen::Tip(3922, {GameHelper::StarText(role.growth->StarSkillMax())});
    }
    if (role.Power() < role.growth->StarPower()) {
      return Screen::Tip(3921, {Short(role.growth->StarPower())});
    }
    const Cost cost = CostOfNext();
    if (!GameHelper::HasEnough(role.pot->Count(), cost.potential, true) ||
        !GameHelper::HasEnough(role.things->Count(cost.thingId), cost.things, true)) {
      return Screen::Tip(3608);
    }
    role.pot->Spend(cost.potential);
    role.things->Remove(cost.thingId, cost.things);
    Try(cost);
    Refresh();
  }

 private:
  struct Cost {
    int32_t potential = 0, things = 0;
    std::string thingId = "5020";
    int32_t chance = 0;  // in percent
    int32_t failMax = 0;
  };
  // Nothing at the last star.
  Cost CostOfNext() const {
    const int32_t star = role_->growth->Star();
    const std::string next = std::to_string(star + 1);
    if (star >= RoleGrowth::MaxStar() || !App::Config()->HasRow("role_star", next)) return {};
    const JsonObject& row = *App::Config()->GetJson("role_star", next);
    return {row.Int("potential"), row.Int("wake_num"), row.Text("wake_id"), row.Int("chance"),
            row.Int("fail")};
  }

  void Try(const Cost& cost) {
    Role& role = *role_;
    if (Uses().CanFail(role.tid, cost.failMax) && !AppUtil::ChanceInt(cost.chance, 100)) {
      Uses().AddFail(role.tid);
      return Screen::Tip(3609);
    }
    const int64_t before = role.Power();
    role.growth->SetStar(role.growth->Star() + 1);
    Screen::Tip(
        3610, {GameHelper::StarText(role.growth->Star()), GameText::Signed(role.Power() - before)});
    Screen::PlaySound(9);
    Uses().ClearFails(role.tid);
  }

  int32_t BestSkillStar() const {
    int32_t best = 0;
    for (const Ref<Thing>& thing : role_->things->All(ThingKind::Skill)) {
      const auto* skill = dynamic_cast<const UpgradableThing*>(thing.get());
      if (skill) best = std::max(best, skill->Star());
    }
    return best;
  }

  void Refresh() {
    const int32_t star = role_->growth->Star(), potential = role_->pot->Count();
    const Cost cost = CostOfNext();
    constexpr int kStarOf = 78751, kHighest = 3611;
    const bool isHighest = star >= RoleGrowth::MaxStar();
    iconRole->SetStar(star);
    isHighest ? textStar->SetText(kHighest)
              : textStar->SetTextFormatId(kStarOf, {star, RoleGrowth::MaxStar()});
    Owner()->FindChild("cost", true)->SetActive(!isHighest);
    Get<ButtonCtrl>("BtnUp")->SetInteractable(!isHighest);
    textStarDesc->SetTextRaw(GameHelper::StarText(star));
    const float share = cost.potential >= 1
                            ? static_cast<float>(potential) / static_cast<float>(cost.potential)
                            : 0;
    prog->SetFillAmount(std::clamp(share, 0.f, 1.f));
    textPotential->SetTextFormat({potential, cost.potential});
    textThing->SetTextFormat({Short(role_->things->Count(cost.thingId)), Short(cost.things),
                              ThingId::Name(cost.thingId)});
    iconWake->SetThingId(cost.thingId);
  }

  Weak<Role> role_;
};
const auto type = engine::Register<UIRoleStar, UIWindow>("UIRoleStar")
                      .Fields<&UIRoleStar::textTitle, &UIRoleStar::textName, &UIRoleStar::textStar,
                              &UIRoleStar::textStarDesc, &UIRoleStar::textPotential,
                              &UIRoleStar::textThing, &UIRoleStar::iconRole, &UIRoleStar::iconPot,
                              &UIRoleStar::iconWake, &UIRoleStar::prog>()
                      .Methods<&UIRoleStar::OnBtnUp>();

}  // namespace
