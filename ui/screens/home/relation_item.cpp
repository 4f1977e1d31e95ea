// Somebody in the player's life: who he is to him, what he feels, where he is, and what to do.
#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/deeds/player_acts.h"
#include "game/places/place.h"
#include "game/places/place_visitors.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/relation_lists.h"
#include "ui/screens/roles/ui_dialog_appoint.h"

namespace {

// A row knows its person only by the id in its data and looks him up on each call, so a role that
// has vanished leaves the row without effect rather than with a dangling pointer.
class UIRelationItem : public ListCtrlItem {
 public:
  // The place is worked out here alone; OnUpdate renews the rest of the row but leaves the place
  // as it was.
  void OnInit() override {
    const Role* role = FindRole();
    if (!role) return;
    const Place* here = Game().FindPlace();
    const bool visits = here && here->visitors->Has(*role);
    // A visitor at the player's place is shown there. Anybody else is where the leader of his team
    // is, and an empty id gives text 84704 in place of a name.
    const std::string place = visits ? here->tid : role->team->GetLeader().location->PosId();
    Get<TextCtrl>("textPos")->SetTextRaw(place.empty() ? S(84704) : Place::NameOf(place));
    OnUpdate();
  }

  void OnUpdate() override {
    const Role* role = FindRole();
    if (!role) return;
    const Role& player = Player::Get();
    const RelationRecord* relation = Relations().Find(*role, player);
    // The tab's kind goes along with the record's own kinds. Without a record the line starts
    // empty and may still gain the notes on heir and weakness.
    std::string bond =
        relation ? RelationKindText::SubKindNames(relation->Kind(), Lists().Kind()) : "";
    if (Relations().IsHeir(*role)) bond += " <color=cyan>" + S(3805) + "</color>";
    // Only people in the player's own team are marked, once less than one hit point is left.
    if (Player::InTeam(*role) && role->body->Hp() < 1) {
      constexpr int32_t kTooWeak = 85606;
      bond += (bond.empty() ? "" : " ") + ("<color=red>" + S(kTooWeak) + "</color>");
    }
    Get<engine::Image>("icon")->SetSprite(GameHelper::Face(*role));  // his name is on it
    Get<TextCtrl>("name")->SetTextRaw(role->Name());
    Get<TextCtrl>("desc")->SetTextRaw(bond);
    Get<TextCtrl>("desc")->SetVisible(!bond.empty());
    const int32_t feel = Relations().Feel(*role, player);
    Get<TextCtrl>("num")->SetTextRaw(std::to_string(feel));
    // The feeling is hidden when it is 0, and for the player's own row.
    Offer("feel", feel != 0 && !role->IsPlayer());
    ShowButtons(*role, relation);
  }

  void OnSelect(const std::string& button) override {
    const Ref<Role> role(FindRole());
    if (!role) return;
    if (button == "play") {
      UIDialogAppoint::ShowInteract(*role);
    } else if (button == "mgr") {
      const RelationLists::Source source = Lists().Shown();
      const bool isFamily = source == RelationLists::Source::Relative;
      // The suffix selects the kind in UIRelationMgr. From the family tab role 106016 gives
      // "106016;1", from the teacher tab "106016;2", and from the others "106016;0".
      const char* about = isFamily ? ";1" : source == RelationLists::Source::Master ? ";2" : ";0";
      GameHelper::ShowWindow("UIRelationMgr", role->tid + about);
    } else if (button == "removeTeam") {
      PlayerActs::RemoveTeamMember(Player::Get(), *role);
    } else if (button == "child") {
      GameHelper::ShowWindow("UIRelationChild", Player::Get().tid + ";" + role->tid);
    } else {
      GameHelper::ShowRole(role->tid);
    }
  }

 private:
  Role* FindRole() const { return Role::Find(engine::ToText(data)); }
  // Climbs from the list's object to the nearest one that carries a RelationLists. One has to
  // stand above the list, for the loop has no other end.
  RelationLists& Lists() const {
    engine::SceneObject* at = list->Owner();
    while (!at->Get<RelationLists>()) at = at->Parent();
    return *at->Get<RelationLists>();
  }

  void ShowButtons(const Role& role, const RelationRecord* relation) {
    const RelationLists::Source source = Lists().Shown();
    const bool isOther = !role.IsPlayer();
    // People in a special place can still be played with, but not managed, dismissed or treated as
    // a child.
    const bool isNear = isOther && !RelationLists::IsSpecialPlace(role);
    const bool isTeam = source == RelationLists::Source::Team;
    const bool isManaged = isNear && !isTeam && source != RelationLists::Source::Hatred;
    constexpr int32_t kChild = kRelative | kRelativeChild;
    Offer("play", isOther);
    Offer("removeTeam", isNear && isTeam);
    Offer("mgr", isManaged && !role.growth->IsChild());
    // Both bits are required: kRelative alone is some other member of the family. With no record
    // there is no such button.
    Offer("child", isManaged && relation && (relation->Kind() & kChild) == kChild);
  }
  void Offer(const char* name, bool on) {
    CommonUtil::GetChild(Owner(), name, true)->SetActive(on);
  }
};
const auto type = engine::Register<UIRelationItem, ListCtrlItem>("UIRelationItem");

class UIRelation : public UIWindow {
 public:
  void OnShow() override {
    UIWindow::OnShow();
    GameHelper::PopIn(*Owner());
    // The parameter is the number of a tab. If it isn't a number, the tab stays as it was.
    const std::optional<int64_t> tab = engine::ParseLong(ParamString());
    if (tab) Get<TabCtrl>("tab")->SetCurSel(static_cast<int>(*tab));
  }
};
const auto windowType = engine::Register<UIRelation, UIWindow>("UIRelation");

}  // namespace
