// A force on one sheet: who leads it, what it has, and the ways to its people, places and orders.
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/places/vm_place_select.h"

namespace {

// Its parameter is the force's id.
class UIForce : public UIDialog {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<engine::Image> icon, flag;
  Weak<TextCtrl> textLeader, textPower, textFeel;
  std::vector<Weak<engine::SceneObject>> goSelf;  // for who leads it

  void OnBtnRole() {
    // force_ is weak and may run empty while the sheet is open, so each button tests it first.
    if (force_) VMRoleSelect::Browse(force_->members->RoleIds());
  }
  void OnBtnPlace() {
    if (force_) VMPlaceSelect::Browse(force_->places->PlaceIds());
  }
  void OnBtnCmd() {
    if (force_) GameHelper::ShowWindow("UIForceCmd", force_->tid);
  }

  void Init() override {
    UIDialog::Init();
    for (const char* event :
         {"force_name", "force_fame", "force_p_add", "force_p_remove", "place_m_add",
          "place_m_remove", "player_feel", "cmd_rm", "role_set_thing", "role_set_power"}) {
      // Only marks the sheet; UpdateLogic does the drawing, so many events between two of its
      // calls cost one Refresh. The events are not sorted by force, and a change in another one
      // redraws this sheet too. A hidden sheet is not marked, as OnShow fills it anyway.
      Handle(event, Hears(this, [this] { isDirty_ = IsShowing(); }));
    }
    Handle("force_remove", Hears(this, [this](const Force& force) {
             // Compared by identity, so the end of another force leaves the sheet open.
             if (&force == force_.get()) Hide();
           }));
  }
  void OnShow() override {
    UIDialog::OnShow();
    touchHide = true;
    UIBackground::Display(*this, true);
    force_ = Force::Find(ParamString());
    // Refresh takes the face, the name and the feeling from the leader, so a force without one
    // can't be shown.
    if (!force_ || !force_->FindLeader()) return Hide();
    Refresh();
  }
  void OnHide() override { UIBackground::Display(*this, false); }
  void OnChangeLanguage(const Args& args) override {
    UIDialog::OnChangeLanguage(args);
    isDirty_ = IsShowing();
  }

 private:
  void UpdateLogic() override {
    if (isDirty_) Refresh();
  }

  void Refresh() {
    // Cleared before the work, so that a change reported during it marks the sheet for another
    // round.
    isDirty_ = false;
    const Role* leader = force_ ? force_->FindLeader() : nullptr;
    // The force or its leader may have been lost since OnShow, and then the sheet closes.
    if (!leader) return Hide();
    constexpr int32_t kForceOf = 84950;
    const std::string name = force_->ConfigName();
    // A force that bears its leader's name has it set into the text 84950, which tells the title
    // from the person. Any other name stands as it is.
    SetTitle(name == leader->ConfigName() ? F(kForceOf, {name}) : name);
    icon->SetSprite(GameHelper::Face(*leader, Portrait::Crop::Bust));
    engine::Color color;
    // Where the colour can't be read, the flag keeps the one it has.
    if (engine::text::ParseColor(Force::ColorOf(force_->tid), color)) flag->SetColor(color);
    textLeader->SetTextRaw(leader->Name());
    textPower->SetTextFormat({GameText::BigNumber(force_->TotalPower())});
    const bool isPlayers = Player::Is(*leader);
    textFeel->SetVisible(!isPlayers);
    // The player's feeling towards himself is never asked for; the hidden text just gets 0.
    textFeel->SetTextFormat({isPlayers ? 0 : Relations().Feel(*leader, Player::Get())});
    for (const Weak<engine::SceneObject>& object : goSelf) object->SetActive(isPlayers);
    ShowFigures(*leader);
  }

  void ShowFigures(const Role& leader) {
    // The rows are made anew each time, so the old ones must go first or every refresh would add
    // another set.
    list->Remove(-1);
    AddText(S(84603), PlaceMember::TitleOf(leader));
    AddValue("fame");
    AddValue("place");
    for (const char* key : {"member", "people", "soldier", "server", "money", "moneySub",
                            "moneyAdd", "food", "foodSub", "foodAdd"}) {
      AddValue(key);
    }
  }
  void AddValue(const char* key) {
    list->AddItem(0, -1, [&](ListCtrlItem& item) {
      // The template of the list must be a UIPropertyItem; with any other the cast throws.
      auto& row = dynamic_cast<UIPropertyItem&>(item);
      row.SetKey(key);
      // One key picks both the label and the figure, so SetKey and GetAttr both have to know it.
      row.SetValue(force_->GetAttr(key));
    });
  }
  // For a row whose name and value are ready texts and not an attribute of the force, such as the
  // leader's title.
  void AddText(const std::string& name, const std::string& value) {
    list->AddItem(0, -1, [&](ListCtrlItem& item) {
      auto& row = dynamic_cast<UIPropertyItem&>(item);
      row.SetKeyString(name);
      row.SetValueString(value);
    });
  }

  Weak<Force> force_;
  bool isDirty_ = false;  // something of the force has changed in this frame
};
const auto type = engine::Register<UIForce, UIDialog>("UIForce")
                      .Fields<&UIForce::list, &UIForce::icon, &UIForce::flag, &UIForce::textLeader,
                              &UIForce::textPower, &UIForce::textFeel, &UIForce::goSelf>()
                      .Methods<&UIForce::OnBtnRole, &UIForce::OnBtnPlace, &UIForce::OnBtnCmd>();

}  // namespace
