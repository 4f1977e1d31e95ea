/*
 * Shows one member of a place, with tabs that depend on what the player is to him. Only the role
 * is kept; the member is looked up through it each time, by the window as well as by its pages, so
 * a change of place or a departure is noticed at the next look. Events merely set a mark, and
 * UpdateLogic then redoes tabs, header and pages once. The role has to be set in OnShowBefore, and
 * FindMember has to be checked before ShowTabs or Refresh, which both dereference it.
 */
#include "ui/screens/places/ui_place_role.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/toggle.h"
#include "framework/core/hears.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_positions.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/screens/game_helper.h"

static const auto type =
    engine::Register<UIPlaceRole, UIWindow>("UIPlaceRole")
        .Fields<&UIPlaceRole::textTitle, &UIPlaceRole::textPost, &UIPlaceRole::textPower,
                &UIPlaceRole::icon, &UIPlaceRole::tab>();

static constexpr int kOwnPost = 2;  // the tab of the player's own position and pay

PlaceMember* UIPlaceRole::MemberOf(const BaseCtrl& page) {
  const auto* window = dynamic_cast<const UIPlaceRole*>(page.Window());
  return window ? window->FindMember() : nullptr;
}

// Null if the role is gone, belongs to no place or isn't among its members.
PlaceMember* UIPlaceRole::FindMember() const {
  Place* place = role_ ? Place::Of(*role_) : nullptr;
  return place ? place->members->Find(*role_) : nullptr;
}

void UIPlaceRole::Init() {
  UIWindow::Init();
  for (const char* event :
       {"place_m_add", "place_m_remove", "place_remove", "place_member_type",
        "place_member_type_value", "place_member_contri", "role_remove", "role_set_hp", "cmd_add",
        "cmd_rm", "role_cmd", "player_f_pos", "place_soldier"}) {
    // Several events in one frame cost one refresh. A hidden window isn't marked, since OnShow
    // reads everything anew.
    Handle(event, Hears(this, [this] { isDirty_ = IsShowing(); }));
  }
}

// The pages look at the member as soon as the window is active, which is before OnShow.
void UIPlaceRole::OnShowBefore() {
  GameHelper::PopIn(*Owner());
  role_ = Role::Find(ParamString());
}

void UIPlaceRole::OnShow() {
  UIBackground::Display(*this, true);
  if (!FindMember()) return Hide();
  // The player's own window opens at his post; for anybody else the tab used last is kept if it is
  // still allowed.
  ShowTabs(role_->IsPlayer() ? kOwnPost : tab->CurSel());
  // ShowTabs may have closed the window, and OnHide clears the role that Refresh needs.
  if (IsShowing()) Refresh();
}

// The lord gives offices, the head of a place its troops. Who is neither has only his own post.
void UIPlaceRole::ShowTabs(int wanted) {
  const bool isHead = Player::Heads(FindMember()->GetPlace()) && !Player::IsAbove(*role_);
  // The order has to match that of the toggles in the template, and kOwnPost is the index of the
  // last entry.
  const std::vector<bool> shown{Force::IsLeader(Player::Get()), isHead, role_->IsPlayer()};
  const auto first = std::ranges::find(shown, true);
  if (first == shown.end()) return Hide();
  const std::vector<engine::Toggle*> tabs = tab->Owner()->GetAll<engine::Toggle>(true);
  // Throws if the template has fewer toggles than there are entries.
  for (size_t i = 0; i < shown.size(); ++i) tabs.at(i)->Owner()->SetActive(shown[i]);
  // A wanted tab that is hidden, or -1, falls back to the first one shown: with {true, false,
  // true}, 1 becomes 0 while 2 stays 2.
  const bool isThere = wanted >= 0 && shown.at(static_cast<size_t>(wanted));
  tab->SetCurSel(isThere ? wanted : static_cast<int>(first - shown.begin()));
}

void UIPlaceRole::OnHide() {
  UIBackground::Display(*this, false);
  role_ = nullptr;
}

void UIPlaceRole::UpdateLogic() {
  // The mark is cleared before anything else, so leaving early doesn't keep it for later frames.
  if (!std::exchange(isDirty_, false) || !IsShowing()) return;
  if (!FindMember()) return Hide();
  ShowTabs(tab->CurSel());
  if (!IsShowing()) return;
  Refresh();
  // The pages have no part in the mark; activating them again makes them read the member anew.
  for (PageBase* page : Owner()->GetAll<PageBase>()) page->OnActivate();
}

void UIPlaceRole::Refresh() {
  const PlaceMember& member = *FindMember();
  const Place& place = member.GetPlace();
  textTitle->SetTextRaw(role_->Name());
  textPost->SetTextRaw(F(76320, {place.positions->Name(member), place.Name()}));
  textPower->SetTextFormat({GameText::BigNumber(role_->Power())});
  icon->SetRole(role_.get());
  icon->SetSprite(GameHelper::Face(*role_, Portrait::Crop::Bust));
}
