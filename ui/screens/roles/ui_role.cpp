/*
 * Holds the one person that the window and its pages are about. OnShowBefore settles him from the
 * id, OnShow writes his name and opens the page asked for, and Step puts a teammate in his place.
 * The pages fetch him through RoleOf, so role must be set before they are activated.
 */
#include "ui/screens/roles/ui_role.h"

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/toggle.h"
#include "game/core/player.h"
#include "game/roles/role.h"
#include "game/roles/role_team.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/screens/game_helper.h"

static const auto type =
    engine::Register<UIRole, UIWindow>("UIRole")
        .Fields<&UIRole::title, &UIRole::alias, &UIRole::tab, &UIRole::goLeft, &UIRole::goRight>()
        .Methods<&UIRole::OnBtnLeft, &UIRole::OnBtnRight>();

Role& UIRole::RoleOf(const BaseCtrl& page) {
  const auto* window = dynamic_cast<const UIRole*>(page.Window());
  return window && window->role ? *window->role : Player::Get();
}

// The pages look at the person as soon as the window is active, which is before OnShow.
void UIRole::OnShowBefore() {
  Owner()->SetActive(false);  // it may still be open for somebody else
  GameHelper::PopIn(*Owner());
  const std::string id = engine::text::Split(ParamString(), ';').front();
  // An id that finds nobody falls back to the player too.
  Role* shown = id.empty() ? nullptr : Role::Find(id);
  role = Weak<Role>(shown ? shown : &Player::Get());
}

void UIRole::OnShow() {
  ShowName();
  const std::vector<std::string> param = engine::text::Split(ParamString(), ';');
  // Without a second part the page stays as it is; one that is no number opens the first. "106;2"
  // opens the third, if there is one.
  const int64_t page = param.size() > 1 ? engine::ParseLong(param[1]).value_or(0) : -1;
  if (page >= 0 && page < std::ssize(tab->pages)) tab->SetCurSel(static_cast<int>(page));
  ShowArrowsAndTabs();
  UIBackground::Display(*this, true);
}

void UIRole::OnHide() { UIBackground::Display(*this, false); }

void UIRole::ShowName() {
  title->SetTextRaw(role->Name());
  alias->SetTextRaw(role->Alias());
}

// What somebody wears and can do is for his own people to see; the bonds are always the player's.
void UIRole::ShowArrowsAndTabs() {
  const int32_t seat = role->team->Seat();
  goLeft->SetActive(seat > 0);
  // With three member ids the right arrow shows on seats 0 to 2 and goes at 3.
  goRight->SetActive(seat < std::ssize(role->team->GetLeader().team->MemberIds()));

  const std::vector<engine::Toggle*> tabs = tab->Owner()->GetAll<engine::Toggle>(true);
  const auto all = static_cast<int>(tabs.size());
  // Of five tabs the player gets 5, somebody in his force 4 and a stranger 1.
  const int shown = Player::Is(*role) ? all : Player::InForce(*role) ? all - 1 : 1;
  // Leaves a tab that is about to be hidden. The first is never hidden, so the loop starts at 1.
  if (tab->CurSel() >= shown) tab->SetCurSel(0);
  for (int i = 1; i < all; ++i) tabs[static_cast<size_t>(i)]->Owner()->SetActive(i < shown);
}

void UIRole::Step(int by) {
  Role* next = Role::Find(role->team->IdAt(role->team->Seat() + by));
  if (!next) return;
  role = Weak<Role>(next);
  ShowName();
  ShowArrowsAndTabs();
  // The pages have already drawn the one before, so each is activated again.
  for (PageBase* page : Owner()->GetAll<PageBase>()) page->OnActivate();
}
