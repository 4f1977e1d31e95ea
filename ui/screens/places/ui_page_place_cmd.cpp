// A member's troops, which are his health, and what he is under way for.
#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_people.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_command.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/place_cmd.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/input_dialogs.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/places/ui_place_role.h"

namespace {

// Each handler looks the member up anew through MemberOf and gives up when there is none, so
// nothing about him is kept between two clicks or while a dialog is open. Both changes take two
// steps: a button opens a dialog, and the callback handed to it, OnHpChosen or EndCommand, does
// the work and brings the page up to date.
class UIPagePlaceCmd : public PageBase {
 public:
  Weak<TextCtrl> textHp, textSoldiers, textCmd;
  Weak<engine::Image> imageHp;
  Weak<engine::SceneObject> goCmd;  // only while he has a command

  void OnActivate() override {
    PageBase::OnActivate();
    const PlaceMember* member = UIPlaceRole::MemberOf(*this);
    if (!member) return;
    ShowHp(*member);
    ShowCommand(*member);
  }

  void OnBtnSetHp() {
    const PlaceMember* member = UIPlaceRole::MemberOf(*this);
    if (!member) return;
    const Role& role = member->GetRole();
    const PlacePeople& people = *member->GetPlace().people;
    // The people of the place set the range for this very role, so the dialog can't be asked for a
    // number outside it.
    UINumSelect* dialog = UINumSelect::ShowNum(people.FewestTroops(role), people.MostTroops(role),
                                               "", {this, &UIPagePlaceCmd::OnHpChosen});
    if (!dialog) return;
    dialog->SetShowName(S(5227));
    dialog->SetDesc(S(5228));
    dialog->SetNum(role.body->Hp());
  }

  void OnBtnRemoveCmd() {
    const PlaceMember* member = UIPlaceRole::MemberOf(*this);
    const PlaceCmd* command = member ? CommandOf(member->GetRole()) : nullptr;
    if (!command) return;
    // EndCommand ends the whole command and not just his part in it, so the question names the
    // others who are under it. He himself is taken out of the list.
    RoleList others = command->Roles();
    std::erase(others, &member->GetRole());
    constexpr size_t kMostNames = 4;
    Screen::Ask({.text = F(5222, {GameText::People(others, kMostNames)}),
                 .no = "",
                 .onYes = {this, &UIPagePlaceCmd::EndCommand}});
  }

 private:
  // Null both for a role without a force and for one whose force has no command for him, so that
  // callers need a single check.
  static PlaceCmd* CommandOf(const Role& role) {
    const Force* force = Force::Of(role);
    return force ? force->commands->FindOf(role) : nullptr;
  }

  void ShowHp(const PlaceMember& member) {
    const RoleBody& body = *member.GetRole().body;
    textHp->SetTextFormat({GameText::BigNumber(body.Hp()), GameText::BigNumber(body.HpMax())});
    // The percentage becomes a share of 1: 45 gives 0.45. The cast comes first to keep the
    // division from dropping the fraction.
    imageHp->SetFillAmount(static_cast<float>(body.HpPercent()) / 100);
    textSoldiers->SetTextFormat({GameText::BigNumber(member.GetPlace().people->Soldier())});
  }

  void ShowCommand(const PlaceMember& member) {
    const Role& role = member.GetRole();
    const PlaceCmd* command = CommandOf(role);
    goCmd->SetActive(command);
    // A command of the force goes before one of his own, and the last text is for who has neither.
    textCmd->SetTextFormat({command                  ? command->Text()
                            : role.command->HasOwn() ? S(5258)
                                                     : S(86267)});
  }

  void OnHpChosen(int hp) {
    const PlaceMember* member = UIPlaceRole::MemberOf(*this);
    // An unchanged number ends here, without a tip.
    if (!member || hp == member->GetRole().body->Hp()) return;
    member->GetPlace().people->SetTroops(member->GetRole(), hp);
    ShowHp(*member);
    Screen::Tip(3688);
  }

  // The command is looked up again, since it may have ended while the question stood open.
  void EndCommand() {
    const PlaceMember* member = UIPlaceRole::MemberOf(*this);
    PlaceCmd* command = member ? CommandOf(member->GetRole()) : nullptr;
    if (!command) return;
    command->FindForce()->commands->End(*command);
    // Shows the whole page anew, because goCmd and textCmd both hang on the command that has just
    // ended.
    OnActivate();
    Screen::Tip(3838);
  }
};
const auto type =
    engine::Register<UIPagePlaceCmd, PageBase>("UIPagePlaceCmd")
        .Fields<&UIPagePlaceCmd::textHp, &UIPagePlaceCmd::textSoldiers, &UIPagePlaceCmd::textCmd,
                &UIPagePlaceCmd::imageHp, &UIPagePlaceCmd::goCmd>()
        .Methods<&UIPagePlaceCmd::OnBtnSetHp, &UIPagePlaceCmd::OnBtnRemoveCmd>();

}  // namespace
