// The rows of the home page: where one can go from here, who is here, and who expects the player.
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"
#include "framework/data/config_text.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_team.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/meetings.h"
#include "ui/screens/roles/ui_dialog_appoint.h"

namespace {

// Its entry is the id of a place, which may not be made yet.
class UIHomePlaceItem : public ListCtrlItem {
 public:
  void OnInit() override {
    const std::string id = engine::ToText(data);
    const Place* made = Place::FindMade(id);
    const bool isHere = id == Game().PlaceId();
    const std::string name = made ? made->ConfigName() : ConfigText::Name(Place::RowOf(id));
    Get<TextCtrl>("name")->SetTextRaw(isHere ? Place::NameOf(id) : name);
    Get<TextCtrl>("way")->SetTextRaw(isHere ? S(78623) : "");
    Get<engine::Image>("sel")->Owner()->SetActive(isHere);
    Get<engine::Image>("tile")->SetStyle(isHere ? "home-tile" : "place-tile");
  }
  void OnUpdate() override { OnInit(); }
  void OnSelect(const std::string&) override { GameHelper::ShowPlace(engine::ToText(data)); }
};
const auto placeType = engine::Register<UIHomePlaceItem, ListCtrlItem>("UIHomePlaceItem");

class PersonItem : public ListCtrlItem {
 public:
  void OnInit() override {
    const Role* role = FindRole();
    if (!role) return;
    Get<engine::Image>("face")->SetSprite(GameHelper::Face(*role));
    Get<TextCtrl>("name")->SetTextRaw(role->ConfigName());
    OnUpdate();
  }
  void OnUpdate() override {
    const Role* role = FindRole();
    if (role) Get<TextCtrl>("power")->SetTextRaw(GameText::BigNumber(role->Power()));
  }
  void OnSelect(const std::string&) override {
    if (const Ref<Role> role{FindRole()}) Talk(*role);
  }

 protected:
  virtual Role* FindRole() const = 0;
  virtual void Talk(Role& role) = 0;
};

// Somebody who is here; the entry is the role.
class UIHomeVisitorItem : public PersonItem {
  Role* FindRole() const override { return Entry<Role>(); }
  void Talk(Role& role) override {
    UIDialogAppoint::ShowAppoint(role, [id = role.tid] {
      if (Role* other = Role::Find(id)) Meetings::Arrange(*other);
    });
  }
};
const auto visitorType = engine::Register<UIHomeVisitorItem, ListCtrlItem>("UIHomeVisitorItem");

// Somebody who expects the player; the entry is what they agreed on. In red: not before the next
// round. Whoever wants his life has named the day, and comes by himself.
class UIHomeMeetingItem : public PersonItem {
 public:
  void OnInit() override {
    PersonItem::OnInit();
    const AppointRecord* appoint = Entry<AppointRecord>();
    const bool isNew = appoint && appoint->AppointRound() == Game().Round();
    Get<TextCtrl>("name")->SetColor(isNew ? kNew : kDue);
  }
  void OnUpdate() override {
    const Role* role = FindRole();
    if (!role) return;
    const int64_t power = role->Power() + role->team->Power();  // with all whom he would bring
    Get<TextCtrl>("power")->SetTextRaw(GameText::BigNumber(power));
    const AppointRecord& appoint = *Entry<AppointRecord>();
    // Who has become a friend won't come for that any more.
    const bool isDated = appoint.Round() != AppointRecord::kStanding &&
                         !RelationKindText::IsGood(Relations().KindOf(Player::Get(), *role));
    Get<TextCtrl>("when")->SetVisible(isDated);
    if (!isDated) return;
    const int32_t left = appoint.Round() - Game().Round();
    Get<TextCtrl>("when")->SetTextFormatId(left > 1 ? 76960 : 76961, {left});
  }

 private:
  static constexpr engine::Color kDue{0xef, 0xe6, 0xd2, 0xff}, kNew{0xff, 0x84, 0x71, 0xff};

  Role* FindRole() const override {
    const AppointRecord* appoint = Entry<AppointRecord>();
    return appoint ? appoint->FindRole() : nullptr;
  }
  void Talk(Role& role) override {
    if (Entry<AppointRecord>()->Round() != AppointRecord::kStanding) {
      UIDialogAppoint::ShowInteract(role);
      return;
    }
    UIDialogAppoint::ShowAppointed(role, [id = role.tid] {
      if (Role* other = Role::Find(id)) Meetings::Meet(*other);
    });
  }
};
const auto meetingType = engine::Register<UIHomeMeetingItem, ListCtrlItem>("UIHomeMeetingItem");

}  // namespace
