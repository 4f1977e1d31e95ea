/*
 * Lets the player rearrange a team on a draft that the seats of the window hold. OnShow finds the
 * leader, builds the seats the first time and fills them from his formation. Dragging and touching
 * both end in Exchange, which swaps only what the seats show, and the dropdown changes just the
 * description and the factors. Nothing reaches the leader until OnBtnOK writes it back. The
 * callback is static, because the window is opened by name with only an id; it lasts from Arrange
 * to OnHide.
 */
#include "ui/screens/battle/ui_formation.h"

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/scene/resources.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/rect.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/json.h"
#include "framework/data/value_convert.h"
#include "game/battle/battle_system.h"
#include "game/core/game_text.h"
#include "game/roles/role.h"
#include "game/roles/role_formation.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/drag_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/screens/game_helper.h"

static const auto itemType = engine::Register<UIFormationItem, ListCtrlItem>("UIFormationItem");
static const auto type =
    engine::Register<UIFormation, UIWindow>("UIFormation")
        .Fields<&UIFormation::list, &UIFormation::dropFormation, &UIFormation::textFormationDesc>()
        .Methods<&UIFormation::OnBtnOK>();

// The index of a formation in the table is its id.
static std::vector<engine::Dropdown::Option> Formations() {
  std::vector<engine::Dropdown::Option> options;
  const JsonObject& table = *App::Config()->GetJson("formation");
  // Ids are tried from 0 up, and the first one missing ends the list: rows 0, 1 and 3 give two
  // choices. So the index in the dropdown equals the id, which Refresh, ShowFormation and OnBtnOK
  // rely on.
  while (const JsonObject* row = table.Child(std::to_string(options.size()))) {
    options.push_back({ConfigText::Name(row), {}});
  }
  return options;
}

// ---- a seat ----

void UIFormationItem::Init() {
  ListCtrlItem::Init();
  if (DragCtrl* drag = Owner()->Get<DragCtrl>())
    drag->onDrop.Add(Hears(this, &UIFormationItem::OnDrop));
}

void UIFormationItem::SetRole(Role* role) {
  role_ = role;
  Get<engine::Image>("face")->SetSprite(
      role ? GameHelper::Face(*role) : engine::Resources::Load<engine::Sprite>("res://skin/seat"));
  Get<TextCtrl>("name")->SetTextRaw(role ? role->Name() : S(3958));
  Get<TextCtrl>("power")->SetTextRaw(role ? GameText::BigNumber(role->Power()) : "");
}

void UIFormationItem::SetSel(bool on) {
  isSelected_ = on;
  Get<engine::Image>("sel")->Owner()->SetActive(on);
}

void UIFormationItem::SetFactor(float factor) {
  // Rounded, because a float such as 1.15 can come out slightly under 15. A factor of 1 gives 0
  // and leaves the field empty.
  const int64_t percent = engine::RoundLong((factor - 1) * 100);
  Get<TextCtrl>("factor")->SetTextRaw(percent == 0 ? "" : GameText::Signed(percent) + "%");
}

void UIFormationItem::OnSelect(const std::string&) {
  if (auto* window = dynamic_cast<UIFormation*>(Window())) window->Touch(*this);
}

void UIFormationItem::OnDrop(const engine::SceneObject& dropped) {
  auto* other = dropped.Get<UIFormationItem>();
  auto* window = dynamic_cast<UIFormation*>(Window());
  if (other && window) window->Exchange(*this, *other);
}

// ---- the window ----

void UIFormation::Arrange(const Role& leader, VoidCallback done) {
  done_ = std::move(done);
  GameHelper::ShowWindow("UIFormation", leader.tid);
}

void UIFormation::Init() {
  UIWindow::Init();
  dropFormation->onValueChanged.Add(Hears(this, &UIFormation::ShowFormation));
}

void UIFormation::OnShow() {
  GameHelper::PopIn(*Owner());
  const std::string id = ParamString();
  leader_ = Role::Find(id.empty() ? kPlayerId : std::string_view(id));
  if (!leader_) return Hide();
  if (seats_.empty()) MakeSeats();
  Refresh();
}

void UIFormation::OnHide() { done_ = {}; }

// What is dragged comes to the front, which would change the order: so the seats are laid out once.
void UIFormation::MakeSeats() {
  for (int32_t i = 0; i < BattleSystem::TeamSize(); ++i) {
    auto* seat = dynamic_cast<UIFormationItem*>(list->AddItem());
    if (!seat) return;
    seat->SetSeat(i);
    seats_.emplace_back(seat);
  }
  engine::SceneObject& container = *seats_.front()->Owner()->Parent();
  // The layout has to run while its group is still enabled; afterwards the seats keep these
  // places.
  AppUtil::RebuildLayout(engine::Rect::Of(container));
  container.Get<engine::LayoutGroup>()->SetEnabled(false);
}

void UIFormation::Refresh() {
  // Seats that nobody claims stay null. A seat number below 0 or beyond the team is passed over,
  // which keeps the index in range.
  std::vector<Role*> sitting(seats_.size());
  for (const auto& [id, seat] : leader_->formation->Seats()) {
    if (seat >= 0 && std::cmp_less(seat, sitting.size())) sitting[seat] = Role::Find(id);
  }
  for (size_t i = 0; i < seats_.size(); ++i) {
    seats_[i]->SetRole(sitting[i]);
    seats_[i]->SetSel(false);
  }
  dropFormation->options = Formations();
  dropFormation->SetValue(ValueConvert::ToInt(leader_->formation->Id()));
  dropFormation->RefreshShownValue();
  // Called outright, so that description and factors are right even if SetValue reports no change.
  ShowFormation();
}

void UIFormation::ShowFormation() {
  const JsonObject* row =
      App::Config()->GetJson("formation", std::to_string(dropFormation->Value()));
  if (!row) return;
  const std::string good = RoleFormation::Desc(*row);
  textFormationDesc->SetTextRaw(ConfigText::Desc(row) + (good.empty() ? "" : "\n\n" + good));
  for (const auto& seat : seats_) {
    seat->SetFactor(row->Float("seat" + std::to_string(seat->Seat())));
  }
}

void UIFormation::Touch(UIFormationItem& seat) {
  // At most one seat is selected: a touch selects only when no other is, and Exchange clears both.
  // Touching the selected seat again lets it go.
  for (const auto& other : seats_) {
    if (other.get() != &seat && other->Sel()) return Exchange(seat, *other);
  }
  seat.SetSel(!seat.Sel());
}

void UIFormation::Exchange(UIFormationItem& seat, UIFormationItem& other) {
  // Kept aside, since the next line overwrites it. With an empty seat it works alike: the role
  // moves over and null comes back.
  Role* const moved = other.GetRole();
  other.SetRole(seat.GetRole());
  seat.SetRole(moved);
  seat.SetSel(false);
  other.SetSel(false);
}

void UIFormation::OnBtnOK() {
  // Copied before Hide, because OnHide empties done_.
  const VoidCallback done = done_;
  if (leader_) {
    for (const auto& seat : seats_) {
      // Writing by role is enough for a swap, as both roles bring their new seat along; an empty
      // seat has nothing to write.
      if (const Role* role = seat->GetRole()) leader_->formation->SetSeat(*role, seat->Seat());
    }
    leader_->formation->Set(std::to_string(dropFormation->Value()));
  }
  Hide();
  if (done) done();
}
