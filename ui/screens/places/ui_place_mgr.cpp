#include "ui/screens/places/ui_place_mgr.h"

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/hears.h"
#include "framework/data/value_convert.h"
#include "game/core/player.h"
#include "game/places/place_self.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/screens/game_helper.h"

static const auto type =
    engine::Register<UIPlaceMgr, UIWindow>("UIPlaceMgr").Fields<&UIPlaceMgr::tab>();

Place* UIPlaceMgr::PlaceOf(const BaseCtrl& page) {
  const auto* window = dynamic_cast<const UIPlaceMgr*>(page.Window());
  return window ? window->place_.get() : nullptr;
}

void UIPlaceMgr::Init() {
  UIWindow::Init();
  for (const char* event :
       {"force_p_add", "force_p_remove", "place_remove", "player_class", "place_leader"}) {
    Handle(event, Hears(this, &UIPlaceMgr::CheckOwner));
  }
}

// The pages look at the place as soon as the window is active, which is before OnShow.
void UIPlaceMgr::OnShowBefore() {
  Owner()->SetActive(false);  // it may still be open for another one
  GameHelper::PopIn(*Owner());
  const std::vector<std::string> param = engine::text::Split(ParamString(), ';');
  Place* place = Place::Find(param.front());
  if (place) place->self->GetRole();  // has to be made before the pages hear of its things
  place_ = place;
  tabIndex_ = param.size() > 1 ? ValueConvert::ToInt(param[1]) : -1;
}

void UIPlaceMgr::OnShow() {
  if (!place_ || !Player::Heads(*place_)) return Hide();
  if (tabIndex_ != -1) tab->SetCurSel(tabIndex_);
}

// A place can fall while its steward counts chairs, or somebody sits down in his.
void UIPlaceMgr::CheckOwner() {
  if (IsShowing() && place_ && !Player::Heads(*place_)) Hide();
}
