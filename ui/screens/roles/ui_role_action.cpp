// A rest: inner force turns into stamina, as far as health goes.
#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

// Stamina is measured here against present health, not against a limit of its own: the text, the
// bar and the refusal in CmdRelax all take Hp as the full value.
class UIRoleAction : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textFp, textFpAdd, textSp;
  Weak<engine::InputField> inputFpAdd, inputCureFpMin;

  void Init() override {
    UIWindow::Init();
    // Whatever was typed, the end of an edit runs CmdMaxAdd, which sets the fixed kFpAddMax and
    // writes it back into the field.
    inputFpAdd->onEndEdit.Add(Hears(this, &UIRoleAction::CmdMaxAdd));
  }

  void OnShow() override {
    GameHelper::PopIn(*Owner());
    textFpAdd->SetTextFormat({GameText::BigNumber(kFpAddMax, 3)});
    inputFpAdd->SetTextSilently(std::to_string(Body().FpAdd()));
    Refresh();
  }

  void CmdRelax() {
    RoleBody& body = Body();
    // At full health the tip is 3486. With Hp 80 of 100 and Sp 80 it is 3487, because wounds are
    // what keep stamina from rising further.
    if (body.Sp() >= body.Hp()) return Screen::Tip(body.Hp() == body.HpMax() ? 3486 : 3487);
    if (body.Fp() < 1) return Screen::Tip(3481);
    // Relax changes Sp in place, so the old value has to be read first: 30 before and 75 after
    // reports a gain of 45.
    const int32_t before = body.Sp();
    body.Relax();
    Refresh();
    Screen::Tip(3488, {body.Sp() - before});
  }

  // Nothing of it is set aside for good.
  void CmdMaxAdd() {
    Body().SetFpAdd(kFpAddMax);
    inputFpAdd->SetTextSilently(std::to_string(kFpAddMax));
  }

 private:
  static constexpr int32_t kFpAddMax = 0;

  static RoleBody& Body() { return *Player::Get().body; }

  void Refresh() {
    const RoleBody& body = Body();
    textFp->SetTextFormat({body.Fp(), body.FpMax()});
    textSp->SetTextFormat({body.Sp(), body.Hp()});
    Fill("barFp", body.Fp(), body.FpMax());
    Fill("barSp", body.Sp(), body.Hp());
  }
  void Fill(const char* bar, int32_t value, int32_t max) {
    // A max of zero or less gives an empty bar instead of a division by zero. Without the casts 30
    // of 120 would be 0 and not 0.25.
    const float share = max > 0 ? static_cast<float>(value) / static_cast<float>(max) : 0;
    Get<engine::Image>(bar)->SetFillAmount(share);
  }
};
const auto type =
    engine::Register<UIRoleAction, UIWindow>("UIRoleAction")
        .Fields<&UIRoleAction::textFp, &UIRoleAction::textFpAdd, &UIRoleAction::textSp,
                &UIRoleAction::inputFpAdd, &UIRoleAction::inputCureFpMin>()
        .Methods<&UIRoleAction::CmdRelax, &UIRoleAction::CmdMaxAdd>();

}  // namespace
