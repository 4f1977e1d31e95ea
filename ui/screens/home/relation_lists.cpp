/*
 * Lists the people around the player for the chosen tab and carries out what he does with all of
 * them at once. Events and tab changes only set flags; UpdateLogic later loads the ids again or
 * merely redraws the rows. The loaded ids are kept in shown_, which feeds the list, the buttons
 * and the actions alike. Reachable and Idle narrow those ids down, and because the buttons are
 * offered by the same filters that the actions use, a visible button has somebody to act on.
 */
#include "ui/screens/home/relation_lists.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "framework/core/hears.h"
#include "framework/data/config_text.h"
#include "framework/data/var_object.h"
#include "game/battle/battle_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/deeds/player_acts.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_rows.h"
#include "game/places/place_system.h"
#include "game/places/place_visitors.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_command.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/outings.h"

static const auto type =
    engine::Register<RelationLists, BaseCtrl>("RelationLists")
        .Fields<&RelationLists::tabs, &RelationLists::list, &RelationLists::tab>()
        .Methods<&RelationLists::OnTab, &RelationLists::OnBtnTalk, &RelationLists::OnBtnTeam,
                 &RelationLists::OnBtnPlay, &RelationLists::OnBtnLove, &RelationLists::OnBtnTrain,
                 &RelationLists::OnBtnFormation>();

void RelationLists::Init() {
  BaseCtrl::Init();
  // These can change who belongs in a tab, so the ids are loaded again. The events further down
  // change only what a row or the power text says, and a redraw is enough.
  for (const char* event : {"player_relation", "player_team", "game_start", "next_round"}) {
    Handle(event, Hears(this, &RelationLists::OnChange));
  }
  for (const char* event : {"player_feel", "thing_name"}) {
    Handle(event, Hears(this, &RelationLists::OnFeel));
  }
  Handle("role_set_power", Hears(this, [this](const Role& role) {
           if (role.IsPlayer()) areRowsStale_ = true;
         }));
}

// ---- what is listed ----

RelationLists::Source RelationLists::Shown() const {
  // The order here is free; which tab stands where is decided by the words in tabs.
  static constexpr std::pair<std::string_view, Source> kSources[] = {
      {"team", Source::Team},     {"place", Source::Place}, {"friend", Source::Friend},
      {"master", Source::Master}, {"lover", Source::Lover}, {"relative", Source::Relative},
      {"hatred", Source::Hatred}};
  const std::vector<std::string> names = engine::text::Split(tabs, ' ');
  // With "team friend master", tab 2 gives "master". A negative selection counts as the first tab,
  // and at() throws if there are more tabs than words. An unknown word falls back to the team.
  const std::string& name = names.at(static_cast<size_t>(std::max(tab->CurSel(), 0)));
  const auto found = std::ranges::find(kSources, name, &std::pair<std::string_view, Source>::first);
  return found == std::end(kSources) ? Source::Team : found->second;
}

RelationKind RelationLists::Kind() const {
  switch (Shown()) {
    case Source::Friend:
      return kFriend;
    case Source::Master:
      return kMaster;
    case Source::Lover:
      return kLover;
    case Source::Relative:
      return kRelative;
    case Source::Hatred:
      return kHatred;
    default:
      return kNoRelation;
  }
}

Ids RelationLists::Load() const {
  const Role& player = Player::Get();
  // The special cases have to come before the general one. Foes have a kind, too, but come from a
  // list of their own, and the teacher tab also takes in pupils, whom kMaster alone would miss.
  if (Shown() == Source::Hatred) return Relations().FoeIds();
  if (Kind() == kMaster) return Relations().RoleIds(player, kMasterOrPupil);
  if (Kind() != kNoRelation) return Relations().RoleIds(player, Kind());
  if (Shown() == Source::Team) return player.team->RoleIds();

  // Who is free at the player's place: his own people, when he has any.
  const Place* place = Game().FindPlace();
  if (!place) return {};
  const Force* force = Player::FindForce();
  // Without a force, the place's free visitors are listed. With one, it is the idle people of the
  // place if the place is the player's, and otherwise those members of the force who are where he
  // is.
  Ids ids = !force                ? place->visitors->FreeIds()
            : Player::Has(*place) ? AllPlaces().rows->IdleRoleIds(place->tid)
                                  : force->members->RoleIdsAt(player.location->PosId(), true);
  // The player and those already with him are not offered again.
  std::erase_if(
      ids, [&player](const std::string& id) { return id == player.tid || player.team->Has(id); });
  return ids;
}

void RelationLists::UpdateLogic() {
  // The flags stay set while there is no game or player, so the update is made up for later.
  if (!GameBase::GameStarted() || !Player::Find()) return;
  // Loading also redraws rows and buttons, so it takes precedence and both flags end up cleared.
  if (std::exchange(isStale_, false)) {
    Show();
  } else if (areRowsStale_) {
    list->UpdateAll();
    ShowButtons();
  }
  areRowsStale_ = false;
}

void RelationLists::Show() {
  // The ids come first, since ShowButtons judges by shown_.
  shown_ = Load();
  list->UpdateData(shown_);
  ShowButtons();
}

// Only those that would do something.
void RelationLists::ShowButtons() {
  const Source source = Shown();
  const auto offer = [this](const char* name, bool on) {
    engine::SceneObject* object = CommonUtil::GetChild(Owner(), name, true);
    // The lists stand in more than one window, and a button missing from one of them is skipped.
    if (object) object->SetActive(on);
  };
  const bool isTeam = source == Source::Team, isHated = source == Source::Hatred;
  offer("power", isTeam && shown_.size() > 1);
  if (isTeam) {
    const Role& player = Player::Get();
    Get<TextCtrl>("textPower")
        ->SetTextFormat({GameText::BigNumber(player.Power() + player.team->Power())});
  }
  offer("BtnFormation", isTeam);
  const RoleList reachable = Reachable();
  const auto comesAlong = [](const Role* role) {
    return Acts::WhyNotInTeam(Player::Get(), *role) == 0;
  };
  offer("BtnTalk", !reachable.empty());
  // One willing person is enough; OnBtnTeam leaves the unwilling out.
  offer("BtnTeam", !isTeam && !isHated && std::ranges::any_of(reachable, comesAlong));
  offer("BtnPlay", !Reachable(kFriend).empty());
  offer("BtnLove", source == Source::Lover && !Reachable(kLover).empty());
  offer("BtnTrain", (isTeam || source == Source::Place) && !Idle().empty());
  const bool isAskedFor = source == Source::Lover || source == Source::Master;
  const bool hasWay = source == Source::Friend || isAskedFor;  // to somebody for this tab
  // At most one of the two hints appears, and only for an empty tab: friend, lover and teacher
  // tabs point out a way to somebody, the others just say that nobody is there.
  offer("way", hasWay && shown_.empty());
  offer("nobody", !hasWay && shown_.empty());
  Get<TextCtrl>("textWay")->SetText(isAskedFor ? 84013 : 78650);
  Get<TextCtrl>("nobody")->SetText(source == Source::Place ? 76952 : 76951);
}

// ---- with all of them ----

bool RelationLists::IsSpecialPlace(const Role& role) {
  return ConfigText::IsSpecialPlace(role.Row());
}

// With the player in one of these relations; of any for none.
RoleList RelationLists::Reachable(int32_t kinds) const {
  // Goes through the people shown and leaves out the player and those in special places. A mask
  // keeps whoever has at least one of its bits, so kFriend on the lover tab gives only lovers who
  // are friends as well.
  const Role& player = Player::Get();
  RoleList found;
  for (const std::string& id : shown_) {
    Role* role = Role::Find(id);
    if (!role || role->IsPlayer() || IsSpecialPlace(*role)) continue;
    // Being lovers on record isn't enough here; the two must also pass CanBeLovers.
    if (kinds == kLover && !Acts::CanBeLovers(player, *role)) continue;
    if (kinds == kNoRelation || (Relations().KindOf(player, *role) & kinds) != 0) {
      found.push_back(role);
    }
  }
  return found;
}

// Whose round isn't spent yet.
RoleList RelationLists::Idle() const {
  // Unlike Reachable, this keeps the player and people in special places if they are listed.
  RoleList found;
  for (const std::string& id : shown_) {
    Role* role = Role::Find(id);
    if (role && !role->command->IsBusy()) found.push_back(role);
  }
  return found;
}

void RelationLists::OnBtnTalk() { PlayerActs::TalkToAll(Reachable()); }

void RelationLists::OnBtnTeam() {
  const auto isUnwilling = [](const Role* role) {
    return Acts::WhyNotInTeam(Player::Get(), *role) != 0;
  };
  RoleList others = Reachable();
  std::erase_if(others, isUnwilling);
  // The team's size less one and less the members he has: 5 with 2 members leaves 2, so of four
  // willing people the first two are passed on.
  const size_t room = BattleSystem::TeamSize() - 1 - Player::Get().team->MemberIds().size();
  if (others.size() > room) others.resize(room);
  const auto go = [this, isUnwilling] {
    // Named so that it lives until the loop is over; a temporary would end at once.
    const News::Page page;
    // Runs later, so the people are gathered afresh and each is asked just before he is added,
    // when the team already holds those added before him.
    for (Role* role : Reachable()) {
      if (!isUnwilling(role)) PlayerActs::AddTeamMember(Player::Get(), *role);
    }
  };
  Outings::TakeAlong(others, {this, go});
}

void RelationLists::OnBtnPlay() { Outings::SpendDay(Reachable(kFriend)); }

void RelationLists::OnBtnLove() { Outings::SpendNight(Reachable(kLover)); }

void RelationLists::OnBtnTrain() {
  const RoleList roles = Idle();
  if (roles.empty()) return;
  PlaceLand::Train(roles);
  constexpr int32_t kTeamDrilled = 5234, kDrilledAlone = 87550;
  News::Good(roles.size() > 1 ? kTeamDrilled : kDrilledAlone,
             {roles.front()->Name(), VarObject::AttrDisplayName("morale")}, 5082);
  // Shows at once whether anybody is still idle, without waiting for an event.
  ShowButtons();
}

void RelationLists::OnBtnFormation() { GameHelper::ShowWindow("UIFormation"); }
