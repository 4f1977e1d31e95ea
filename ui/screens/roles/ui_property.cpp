// A person on one sheet: strength, the values that count in a fight, and who stands by him.
#include "engine/core/register.h"
#include "engine/ui/button.h"
#include "framework/data/var_object.h"
#include "game/core/player.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_traits.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

// Its parameter is a person's id; "": the player.
class UIProperty : public UIWindow {
 public:
  // Fills the sheet once, when it opens; later changes of the person don't reach it by themselves.
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    const std::string id = ParamString();
    Role& role = id.empty() ? Player::Get() : Role::Get(id);
    Get<IconCtrl>("icon")->SetRole(&role);
    // Comes after SetRole, so that the bust is the picture that stays.
    Get<IconCtrl>("icon")->SetSprite(GameHelper::Face(role, Portrait::Crop::Bust));
    Get<TextCtrl>("title")->SetTextRaw(role.ConfigName());
    Get<TextCtrl>("power")->SetTextFormat({role.Power()});
    const auto countOf = [&role](RelationKind kind) {
      return std::ssize(Relations().RoleIds(role, kind));
    };
    // The four counts go in by position, so their order has to match the template's text.
    Get<TextCtrl>("textRelation")
        ->SetTextFormat(
            {countOf(kRelative), countOf(kLover), countOf(kMasterOrPupil), countOf(kHatred)});
    Get<TextCtrl>("hp")->SetTextFormat({role.body->HpMax()});
    Get<TextCtrl>("fp")->SetTextFormat({role.body->FpMax()});
    Get<TextCtrl>("good")->SetTextFormat({role.traits->Good()});
    Get<TextCtrl>("fame")->SetTextFormat({role.traits->Fame()});
    // Each key names both the attribute and the text control that shows it; a new key needs a
    // control of that name in the template.
    for (const char* key : {"iq", "atk", "def", "hit", "evd", "blk", "asp", "crit", "critdef"}) {
      const int32_t value = role.GetAttr(key);
      // A value of 0 hides the line, while a negative one such as -3 stays. It is set either way,
      // as the next person may have what this one lacks.
      Get<TextCtrl>(key)->Owner()->SetActive(value != 0);
      Get<TextCtrl>(key)->SetTextRaw(VarObject::AttrDisplayName(key) + " " + std::to_string(value));
    }
    const bool isPlayer = Player::Is(role);
    // For anybody else the way to the relations disappears, while the icon stays in sight and only
    // can't be pressed. Both windows open without an id.
    Get<engine::Button>("BtnRelation")->Owner()->SetActive(isPlayer);
    Get<engine::Button>("BtnIcon")->SetInteractable(isPlayer);
  }

  void OnBtnIcon() { GameHelper::ShowWindow("UIAccountInfo"); }
  void OnBtnRelation() { GameHelper::ShowWindow("UIRelation"); }
};
const auto type = engine::Register<UIProperty, UIWindow>("UIProperty")
                      .Methods<&UIProperty::OnBtnIcon, &UIProperty::OnBtnRelation>();

}  // namespace
