// What a person is made of: health and strength as bars, and every attribute in a box.
#include <utility>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "framework/data/config_text.h"
#include "framework/data/var_object.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_traits.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/health_bar.h"
#include "ui/screens/roles/ui_role.h"

namespace {

Args OutOf(int64_t value, int64_t max) {
  return {GameText::BigNumber(value), GameText::BigNumber(max)};
}

float Share(int64_t value, int64_t max) {
  // A maximum of 0 gives an empty bar instead of a division by zero; 30 of 120 gives 0.25.
  return max > 0 ? static_cast<float>(value) / static_cast<float>(max) : 0;
}

// Shows the role chosen in UIRole. Events only mark the page as stale, and UpdateLogic then draws
// it again in one go through Refresh, which reads everything afresh from the role.
class UIPageRoleProp : public PageBase {
 public:
  void Init() override {
    PageBase::Init();
    for (const char* event : {"role_set_hp", "role_set_power"}) {
      Handle(event, Hears(this, &UIPageRoleProp::OnRoleChange));
    }
  }
  void OnActivate() override {
    PageBase::OnActivate();
    // Events are ignored while the page is hidden, so it has to catch up here.
    Refresh();
  }

  void OnBtnIcon() { GameHelper::ShowWindow("UIProperty", Shown().tid); }
  void OnBtnHealth() { GameHelper::TryCure(true, &Shown()); }

 private:
  Role& Shown() const { return UIRole::RoleOf(*this); }

  // Whoever gets better gets stronger, too.
  void OnRoleChange(const Role& role) {
    // The flag is joined with |=, so that an event about another role cannot wipe out a refresh
    // that is still due.
    isStale_ |= Owner()->IsActiveInScene() && &role == &Shown();
  }
  void UpdateLogic() override {
    if (std::exchange(isStale_, false)) Refresh();
  }

  void Refresh() {
    Role& role = Shown();
    Get<IconCtrl>("icon")->SetRole(&role);
    Get<IconCtrl>("icon")->SetSprite(GameHelper::Face(role, Portrait::Crop::Bust));
    Get<TextCtrl>("power")->SetTextFormat({role.Power()});
    const auto sex = static_cast<int32_t>(role.traits->Sex());
    Get<TextCtrl>("who")->SetTextFormat({ConfigText::SexText(sex), role.growth->Age()});
    ShowAttributes(role);
    HealthBar::Show(*this, *role.body);
    // The button for a cure shows only for the player's family and for those in his force.
    Get<ButtonCtrl>("BtnHealth")
        ->Owner()
        ->SetActive(Player::IsFamily(role) || Player::InForce(role));

    Get<TextCtrl>("textFp")->SetTextFormat(OutOf(role.body->Fp(), role.body->FpMax()));
    Fill("imageFp", role.body->Fp(), role.body->FpMax());
    const int32_t exp = role.exp->Count(), need = role.growth->ExpToNext();
    Get<TextCtrl>("textExp")->SetTextFormat(OutOf(exp, need));
    Fill("imageExp", exp, need);
    Get<TextCtrl>("textMorale")->SetTextFormat(OutOf(role.body->Morale(), RoleBody::MoraleMax()));
  }

  // The values come in as 64 bits and leave as a share of the maximum, so Fill serves strength and
  // experience alike.
  void Fill(const char* image, int64_t value, int64_t max) {
    Get<engine::Image>(image)->SetFillAmount(Share(value, max));
  }

  void ShowAttributes(const Role& role) {
    static constexpr const char* kGifts[] = {"force", "wisdom",  "cmd",   "politics",
                                             "same",  "loyalty", "speed", "luck"};
    ListCtrl& list = *Get<ListCtrl>("values");
    // The rows are built anew at each refresh, so the old ones have to go first or they would pile
    // up.
    list.Remove(-1);
    for (const char* key : kGifts) AddRow(list, role, key, false);
    for (const std::string& key : VarObject::MainAttrs()) {
      if (key != "hp") AddRow(list, role, key, false);  // there is a bar for it
    }
    for (const std::string& key : VarObject::SubAttrs()) {
      // Secondary attributes get a row only if they are not 0, whereas the gifts and the main
      // attributes, "hp" aside, are listed even at 0.
      if (role.GetAttr(key) != 0) AddRow(list, role, key, true);
    }
  }

  static void AddRow(ListCtrl& list, const Role& role, const std::string& key, bool isRate) {
    list.AddItem(0, -1, [&](ListCtrlItem& item) {
      // The cast is to a reference, so a row template that is no UIPropertyItem throws
      // std::bad_cast instead of giving null.
      auto& row = dynamic_cast<UIPropertyItem&>(item);
      row.SetIsRate(isRate);  // before the value
      row.SetKey(key);
      row.SetValue(role.GetAttr(key));
    });
  }

  bool isStale_ = false;
};
const auto type = engine::Register<UIPageRoleProp, PageBase>("UIPageRoleProp")
                      .Methods<&UIPageRoleProp::OnBtnIcon, &UIPageRoleProp::OnBtnHealth>();

}  // namespace
