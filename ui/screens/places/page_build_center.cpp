// The hall where a place's members sit. More can be invited, while there is room for them.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "engine/ui/toggle.h"
#include "framework/core/hears.h"
#include "game/buildings/building.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/player_acts.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_positions.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/input_dialogs.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/places/ui_building.h"
#include "ui/screens/roles/vm_role_select.h"

namespace {

// The picker of guests: with the chance that they come, and what that costs.
class VMGuestSelect : public VMRoleSelect {
 public:
  // Both are static because the picker is opened by the name "UIGuestSelect" and the page holds no
  // object of it to fill. OnInviteInput sets them before it calls Show, since the chance and the
  // cost of each guest are worked out from them.
  static inline Weak<Place> place;
  static inline bool withMoney = false;

 protected:
  Defaults DefaultParam() const override {
    return {{"place_name", "force_name", "power", "chance", "cost"}, 1};
  }
  std::string GetFieldName(const std::string& field) const override {
    if (field == "chance") return S(76522);
    return field == "cost" ? S(76523) : VMRoleSelect::GetFieldName(field);
  }
  std::string GetFieldValue(const std::string& id, const std::string& field) const override {
    if (field == "chance") return std::to_string(Percent(id)) + "%";
    return field == "cost" ? GameText::BigNumber(Cost(id)) : VMRoleSelect::GetFieldValue(id, field);
  }
  // The bare numbers are compared, not the texts shown: as text "100%" would come before "20%".
  SortKey GetFieldValueSort(const std::string& id, const std::string& field) const override {
    if (field == "chance") return {.number = Percent(id)};
    return field == "cost" ? SortKey{.number = Cost(id)}
                           : VMRoleSelect::GetFieldValueSort(id, field);
  }

 private:
  // The place is held weakly, so it can be gone while the picker still asks. Default terms are
  // given then instead of reaching into nothing.
  static PlayerActs::ClassTerms Terms(const Role& guest) {
    return place ? PlayerActs::TermsOfClass(*place, guest, withMoney) : PlayerActs::ClassTerms();
  }
  // A chance above 1 is cut before it is rounded: 0.256 shows as 26 and 1.3 as 100. An id that no
  // longer finds a role gives 0.
  static int32_t Percent(const std::string& id) {
    const Role* guest = Role::Find(id);
    return guest ? engine::Round(std::min(Terms(*guest).chance, 1.0f) * 100) : 0;
  }
  // What the terms ask is widened to 64 bits before the door fee for the guest's power is added,
  // so the sum isn't formed in a narrower type.
  static int64_t Cost(const std::string& id) {
    const Role* guest = Role::Find(id);
    return guest ? int64_t{Terms(*guest).cost} + PlayerActs::DoorFee(guest->Power()) : 0;
  }
};
const auto pickerType = engine::Register<VMGuestSelect, VMRoleSelect>("VMGuestSelect");

// The page lists the members and leads an invitation through its steps: the wished power is typed,
// a picker offers guests near it, and the chosen ones go to PlayerActs. Each step returns early
// with a tip when it can't go on.
class UIPageBuildCenter : public UIPageBuildBase {
 public:
  Weak<ListCtrl> listRoles;
  Weak<engine::Toggle> togMoney;  // those who hesitate are paid

  void Init() override {
    UIPageBuildBase::Init();
    for (const char* event : {"place_m_add", "place_m_remove", "place_member_type",
                              "place_member_type_value", "place_member_contri"}) {
      // The handler just notes the change, and UpdateLogic lists the members anew later. Several
      // events before that lead to one rebuild instead of many. On a page that isn't active the
      // flag is put down, as Refresh lists the members whatever it says.
      Handle(event, Hears(this, [this] { isDirty_ = Owner()->IsActiveInScene(); }));
    }
  }

  void OnRole(int index) {
    // The player's own row opens no window.
    const PlaceMember* member = listRoles->GetItem(index)->Entry<PlaceMember>();
    if (member->RoleId() != kPlayerId) GameHelper::ShowWindow("UIPlaceRole", member->RoleId());
  }

 protected:
  void Refresh() override {
    UIPageBuildBase::Refresh();
    GetWindow().SetPositiveButton(3695, {this, &UIPageBuildCenter::OnBtnInvite});
    ShowMembers();
  }
  void ShowHead() override {
    GetWindow().ShowHead(3697, {GetPlace().members->Count(), Get().TotalN()});
  }

 private:
  static constexpr int32_t kOffered = 10;  // of whom half may be chosen

  // Sorting comes before the list gets its data, so that the rows stand in the new order. The head
  // is written again as well, because it tells the number of members. Lowering the flag here also
  // spares a second rebuild after a Refresh.
  void ShowMembers() {
    isDirty_ = false;
    GetPlace().members->Sort();
    listRoles->UpdateData(GetPlace().members->All());
    ShowHead();
  }
  void UpdateLogic() override {
    if (isDirty_) ShowMembers();
  }

  // With 12 seats the twelfth member makes it full. The comparison also holds when there are more
  // members than seats.
  bool IsFull() const { return GetPlace().members->Count() >= Get().TotalN(); }

  void OnBtnInvite() {
    constexpr int kDigits = 2;
    if (IsFull()) return Screen::Tip(3698);
    UIDialogInput::ShowInput(S(3695), S(4031), std::to_string(Player::Get().Power()),
                             {this, &UIPageBuildCenter::OnInviteInput}, kDigits);
  }

  void OnInviteInput() {
    // What can't be read as a number counts as 0 and is refused with the same tip as 0 or a
    // negative number.
    const int64_t power = engine::ParseLong(UIDialogInput::input).value_or(0);
    if (power < 1) return Screen::Tip(4034);
    // Guests are sought within 30 percent of the typed power: 1000 gives a spread of 300, so from
    // 700 to 1300. For powers up to 3 the spread is cut to 0 and the typed power alone is sought.
    const int64_t spread = engine::TruncateLong(static_cast<float>(power) * 0.3f);
    const RoleList guests = AllRoles().rows->ForClass(
        GetPlace(), kOffered, engine::Saturate(power - spread), engine::Saturate(power + spread));
    if (guests.empty()) return Screen::Tip(4035);
    Ids ids;
    for (const Role* guest : guests) ids.push_back(guest->tid);
    VMGuestSelect::place = Weak<Place>(&GetPlace());
    VMGuestSelect::withMoney = togMoney->IsOn();
    // Up to ten guests are offered and 10 / 2 = 5 of them can be marked.
    VMRoleSelect::Show(
        {.ids = ids, .maxSel = kOffered / 2, .onChosen = {this, &UIPageBuildCenter::OnChosen}},
        "UIGuestSelect");
  }

  // Time has passed while the picker was open, so what OnBtnInvite checked is checked again: the
  // page may be out of the scene, or the hall may have filled up.
  void OnChosen(const Ids& ids) {
    if (!Owner()->IsActiveInScene() || ids.empty()) return;
    if (IsFull()) return Screen::Tip(3698);
    PlayerActs::InviteGuests(GetPlace(), Get(), Role::FindAll(ids), togMoney->IsOn());
  }

  bool isDirty_ = false;  // the members have changed in this frame
};
const auto type = engine::Register<UIPageBuildCenter, UIPageBuildBase>("UIPageBuildCenter")
                      .Fields<&UIPageBuildCenter::listRoles, &UIPageBuildCenter::togMoney>()
                      .Methods<&UIPageBuildCenter::OnRole>();

// Somebody who sits there.
class UIBuildMemberItem : public ListCtrlItem {
 public:
  // The row listens to no event itself. A change of rank or merit reaches it through the page,
  // which hands the list its data again.
  void OnInit() override {
    const PlaceMember& member = *Entry<PlaceMember>();
    const Role& role = member.GetRole();
    Get<engine::Image>("face")->SetSprite(GameHelper::Face(role, Portrait::Crop::Near));
    Get<TextCtrl>("name")->SetTextRaw(role.Name());
    Get<TextCtrl>("rank")->SetTextRaw(member.GetPlace().positions->Name(member));
    Get<TextCtrl>("merit")->SetTextFormat({GameText::BigNumber(member.Contri())});
    Get<TextCtrl>("power")->SetTextRaw(GameText::BigNumber(role.Power()));
  }
};
const auto itemType = engine::Register<UIBuildMemberItem, ListCtrlItem>("UIBuildMemberItem");

}  // namespace
