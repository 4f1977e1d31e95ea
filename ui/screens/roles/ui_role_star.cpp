// An awakening: one star more, for potential and a rare thing. It may fail, but not for ever.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "game/core/game_text.h"
#include "game/core/kinds.h"
#include "game/core/player.h"
#include "game/deeds/training.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"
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
    // This icon is the same for everybody. The one for the rare thing depends on the next
    // awakening, so Refresh sets it.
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
    // Only when Awaken returns true are the star, the stock and the next price read again;
    // otherwise the window stays as it is.
    if (Training::Awaken(*role_)) Refresh();
  }

 private:
  // Reads everything anew from the role and keeps no figures of its own, so it serves both the
  // opening and the moment after an awakening.
  void Refresh() {
    const int32_t star = role_->growth->Star(), potential = role_->pot->Count();
    const Training::Awakening cost = Training::NextAwakening(*role_);
    constexpr int kStarOf = 78751, kHighest = 3611;
    // At the highest star the cost is hidden and the button is switched off, yet the lines below
    // still run with whatever NextAwakening returns.
    const bool isHighest = star >= RoleGrowth::MaxStar();
    iconRole->SetStar(star);
    isHighest ? textStar->SetText(kHighest)
              : textStar->SetTextFormatId(kStarOf, {star, RoleGrowth::MaxStar()});
    Owner()->FindChild("cost", true)->SetActive(!isHighest);
    Get<ButtonCtrl>("BtnUp")->SetInteractable(!isHighest);
    textStarDesc->SetTextRaw(GameHelper::StarText(star));
    // With 50 potential and a price of 200 the bar is a quarter full. A price below 1 leaves it
    // empty and avoids a division by zero.
    const float share = cost.potential >= 1
                            ? static_cast<float>(potential) / static_cast<float>(cost.potential)
                            : 0;
    // Potential beyond the price, such as 300 for 200, would give 1.5. The bar stops at full,
    // while the text beside it shows the true numbers.
    prog->SetFillAmount(std::clamp(share, 0.f, 1.f));
    textPotential->SetTextFormat({potential, cost.potential});
    // The amount owned comes first, then the amount needed, both shortened as they may be large.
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
