// A dungeon, explored step by step: by a touch on the ground, with the pad, or with the keys. Each
// step costs; whoever and whatever is met on the way answers for itself.
#include <cmath>
#include <deque>
#include <optional>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/camera.h"
#include "engine/scene/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/maps/dungeon.h"
#include "game/maps/map_object.h"
#include "game/maps/map_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/maps/dungeon_view.h"
#include "ui/screens/maps/map_figure.h"
#include "ui/screens/maps/tile_map.h"
#include "ui/screens/maps/world_hud.h"
#include "ui/screens/roles/health_bar.h"

namespace {

// ShowKeys picks among these three: white while no keys are needed, then the red or the green tone
// depending on whether the player holds fewer than needed.
constexpr engine::Color kWhite, kEnough{98, 220, 120, 255}, kTooFew{255, 110, 90, 255};

class UIMap : public UIWindow, public engine::KeyReceiver {
 public:
  // ---- parts, from the template ----
  Weak<HudMgr> hudMgr;
  Weak<TextCtrl> textTitle, textMoney, textPower, textAppoint, textFp, textMonster, textKey;
  Weak<engine::Image> icon, showMask;
  Weak<engine::SceneObject> ground;  // takes the touches

  // ---- buttons ----
  void CmdHp() { GameHelper::ShowRoleAction(0); }
  void CmdFp() { GameHelper::ShowTip3445(); }
  void CmdBag() { GameHelper::ShowWindow("UIBag"); }
  void CmdProperty() { GameHelper::ShowRole(""); }
  void CmdExit();
  void OnBtnMap();
  void OnBtnMove(int direction);  // 0 down, 1 right, 2 up, 3 left

  void Init() override;
  void OnShow() override;
  void OnHide() override;
  void OnCancel() override { CmdExit(); }
  void OnChangeLanguage(const Args& args) override;
  bool OnKey(const engine::InputEvent& event) override;

 private:
  void UpdateLogic() override;

  // ---- walking ----
  MapObject* Walker() const { return figure_ ? figure_->Shown() : nullptr; }  // the player
  void WalkTo(Cell cell);
  void Step(Cell cell);
  void GoOn();
  void Rest();  // forgets where he was going
  void AskToWalkOut();

  // ---- what shows ----
  void ShowState();
  void ShowBody();
  void ShowKeys();
  void ShowEnemies();
  void OnBody(const Role& role);
  void OnState(const Role& role);
  void OnAppoint(const Value& appointment, const Role& role) { OnState(role); }

  // Looked up anew by each OnShow. Being weak it can turn null while the window still exists,
  // which GoOn, CmdExit and the Show methods test for.
  Weak<Dungeon> dungeon_;
  std::optional<DungeonView> view_;  // while the window shows
  Weak<MapFigure> figure_;           // the player's
  // WalkTo reverses what FindPath returns: a way A, B, C is kept as C, B, A, so GoOn takes A off
  // the end without shifting the others.
  std::vector<Cell> path_;           // cells still to come, the next one last
  // GoOn takes this before the presses and before path_, so a new touch turns him at the next cell
  // rather than in the middle of a step.
  std::optional<Cell> target_;       // chosen while he was on the move
  // Oldest first. Each arrival takes one from the front and hands it back to OnBtnMove.
  std::deque<int> presses_;          // of the pad, while he was on the move
};

// Initialising this constant does the registering; nothing reads it afterwards. A new part or
// button handler has to join these lists to be known under its name.
const auto type =
    engine::Register<UIMap, UIWindow>("UIMap")
        .Fields<&UIMap::hudMgr, &UIMap::textTitle, &UIMap::textMoney, &UIMap::textPower,
                &UIMap::textAppoint, &UIMap::textFp, &UIMap::textMonster, &UIMap::textKey,
                &UIMap::icon, &UIMap::showMask, &UIMap::ground>()
        .Methods<&UIMap::CmdHp, &UIMap::CmdFp, &UIMap::CmdBag, &UIMap::CmdProperty, &UIMap::CmdExit,
                 &UIMap::OnBtnMap, &UIMap::OnBtnMove>();

}  // namespace

// ---- showing and hiding ----

void UIMap::OnBody(const Role& role) {
  if (role.IsPlayer() && IsShowing()) ShowBody();
}
void UIMap::OnState(const Role& role) {
  if (role.IsPlayer() && IsShowing()) ShowState();
}

void UIMap::Init() {
  UIWindow::Init();
  // The body events redraw only health and Fp; the two groups after them redraw the whole state.
  // Appointment events carry a value before the role, hence the separate OnAppoint.
  for (const char* event : {"role_set_sp", "role_set_hp", "role_set_hpmax", "role_set_fp"}) {
    Handle(event, Hears(this, &UIMap::OnBody));
  }
  for (const char* event : {"role_set_thing", "role_set_power"}) {
    Handle(event, Hears(this, &UIMap::OnState));
  }
  for (const char* event : {"role_set_appoint", "role_set_appoint_team"}) {
    Handle(event, Hears(this, &UIMap::OnAppoint));
  }
  Handle("map_obj_remove", Hears(this, [this](const MapObject& object) {
           // Nothing is lost by ignoring this while hidden: OnShow builds a new view and counts
           // the enemies again.
           if (!IsShowing()) return;
           MapFigure* figure = DungeonView::Find(object);
           if (figure) figure->Owner()->Destroy();
           ShowEnemies();
         }));
  Handle("map_trigger_down", Hears(this, [this] {
           if (IsShowing()) CmdExit();
         }));
}

void UIMap::OnShow() {
  UIWindow::OnShow();
  Dungeon* current = Maps().FindCurrent();
  // The window has nothing to show outside a dungeon, so it closes again before any part is
  // touched.
  if (!current) return Hide();
  App::UI()->HideLevel(Name(), UILayer::Default);
  hudMgr->ClearHudLayers();
  dungeon_ = current;
  // The order matters from here on: the dungeon is shown, then the view is built from it, and only
  // then can the player's figure be found. Without a figure Walker() is null, and touches, pad and
  // keys do nothing.
  dungeon_->Show();
  view_.emplace(*dungeon_);
  const MapObject* player = dungeon_->FindPlayer();
  figure_ = player ? DungeonView::Find(*player) : nullptr;
  Rest();

  constexpr float kDawn = 1.5f;
  // Starts fully black and fades to clear, so the new view appears out of the dark.
  showMask->SetColor({0, 0, 0, 255});
  engine::Tween::Start(engine::ColorTo(showMask.get(), {0, 0, 0, 0}, kDawn));
  textTitle->SetTextRaw(dungeon_->Name());
  ShowEnemies();
  ShowState();
  icon->SetSprite(GameHelper::Face(Player::Get()));
}

// Undoes OnShow in reverse: plans for walking go first, then the view, then the dungeon it was
// built from. The dungeon is tested because OnShow may have closed the window without finding one.
void UIMap::OnHide() {
  Rest();
  view_.reset();
  if (dungeon_) dungeon_->Hide();
  if (GameBase::GameStarted()) GameHelper::ShowWindow("UIGame");
}

// Keys go to what is selected, and from there up to this window. Where a window was closed above it
// nothing is.
void UIMap::UpdateLogic() {
  engine::EventSystem* events = engine::EventSystem::Current();
  if (!events || App::UI()->TopWindow() != this) return;
  const engine::SceneObject* selected = events->Selected();
  if (!selected || !selected->IsActiveInScene()) events->SetSelected(ground.get());
}

void UIMap::OnChangeLanguage(const Args& args) {
  UIWindow::OnChangeLanguage(args);
  if (!IsShowing() || !dungeon_) return;
  textTitle->SetTextRaw(dungeon_->Name());
  ShowState();
}

// ---- where the player wants to go ----

void UIMap::OnBtnMap() {
  const engine::Camera* eye = engine::Camera::Main();
  const TilemapMgr* world = TilemapMgr::Instance();
  if (!Walker() || !eye || !world) return;
  const engine::Vec2 touch = engine::Input::PointerPosition();
  const Cell cell = world->GetGrid()->CellAt(eye->ScreenToWorld({touch.x, touch.y, 0}));
  // A new touch replaces every earlier plan. It has to be cleared before target_ is set below, or
  // the new choice would be wiped as well.
  Rest();
  if (figure_->IsMoving()) {
    target_ = cell;
  } else {
    WalkTo(cell);
  }
}

void UIMap::OnBtnMove(int direction) {
  if (!Walker() || direction < 0 || direction > 3) return;
  // A press ends a walk chosen by touch. If he is between two cells the press waits for GoOn;
  // called from there, this counts on IsMoving() being false already, or the press would only be
  // queued again.
  path_.clear();
  if (figure_->IsMoving()) return presses_.push_back(direction);
  const auto [x, y] = AppUtil::Directions[direction];
  Step({Walker()->Pos().x + x, Walker()->Pos().y + y});
}

bool UIMap::OnKey(const engine::InputEvent& event) {
  using engine::Key;
  // The row number is the direction that OnBtnMove takes, so the rows must stay in the order down,
  // right, up, left.
  static constexpr Key kKeys[][2] = {
      {Key::Down, Key('S')}, {Key::Right, Key('D')}, {Key::Up, Key('W')}, {Key::Left, Key('A')}};
  if (event.kind != engine::InputEvent::Kind::KeyDown) return false;
  if (App::UI()->TopWindow() != this) return false;  // the keys are still with the ground below
  for (int direction = 0; direction < 4; ++direction) {
    if (event.key != kKeys[direction][0] && event.key != kKeys[direction][1]) continue;
    // Repeats can come faster than he walks. Were they all queued, he would go on long after the
    // key was let go; as it is, a repeat is swallowed while one press waits.
    const bool isEnough = event.repeated && !presses_.empty();  // a held key goes on, no further
    if (!isEnough) OnBtnMove(direction);
    return true;
  }
  return false;
}

// ---- walking ----

void UIMap::WalkTo(Cell cell) {
  const Cell from = Walker()->Pos();
  if (cell == from) return;
  const int32_t x = cell.x - from.x, y = cell.y - from.y;
  // The squared distance is 1 only for the four direct neighbours: (1, 0) gives 1, the diagonal
  // (1, 1) gives 2. A neighbour needs no path, and Step decides whether it can be entered.
  if (x * x + y * y == 1) return Step(cell);
  // No path is sought onto a cell where somebody stands. Instead the first reachable cell beside
  // it is taken, not necessarily the nearest, and the occupied cell is added as the last step, so
  // that he walks up and meets them.
  if (dungeon_->KindOf(cell) == Dungeon::CellKind::Role) {
    std::vector<Cell> beside;
    dungeon_->AddWalkable(cell, beside);
    for (const Cell& place : beside) {
      path_ = dungeon_->FindPath(from, place);
      if (path_.empty()) continue;
      path_.push_back(cell);
      break;
    }
  } else {
    path_ = dungeon_->FindPath(from, cell);
  }
  // Relies on path_ having been empty on entry, which the Rest() in OnBtnMap ensures; otherwise an
  // old way would pass for a new one here.
  if (path_.empty()) return Screen::Tip(4084);
  std::ranges::reverse(path_);
  GoOn();
}

void UIMap::Rest() {
  path_.clear();
  target_.reset();
  presses_.clear();
}

// Runs on each arrival that triggers nothing, and once from WalkTo to set off. It starts at most
// one step; that step's arrival calls it again, which keeps a walk going until nothing is left to
// do.
void UIMap::GoOn() {
  if (!Walker() || !dungeon_ || !IsShowing()) return;
  if (App::UI()->TopWindow() != this) return Rest();  // whoever opens a window stops there
  if (target_) return WalkTo(*std::exchange(target_, {}));
  if (!presses_.empty()) {
    const int direction = presses_.front();
    presses_.pop_front();
    return OnBtnMove(direction);
  }
  if (path_.empty()) return;
  const Cell next = path_.back();
  path_.pop_back();
  Step(next);
}

// Every way of walking ends up here. All tests come before the payment, so a step that is refused
// costs nothing, and each refusal also drops the rest of the way. The callers make sure there is a
// Walker().
void UIMap::Step(Cell cell) {
  if (Game().IsInRound()) return Rest();
  const Ref<MapObject> player(Walker());
  const Ref<MapFigure> figure(figure_.get());
  const Ref<Dungeon> dungeon(dungeon_.get());
  // He turns even if the step is then refused. A move straight up or down has x = 0 and leaves him
  // facing as before.
  if (const int32_t x = cell.x - player->Pos().x; x != 0) figure->Turn(x);
  VoidCallback onArrive;
  // CheckMove may also fill onArrive with what is to happen on the cell; it stays empty for a
  // plain step.
  if (!dungeon->CheckMove(*player, cell, onArrive)) return Rest();
  Role& role = Player::Get();
  const int64_t mind = role.team->MindTotal();
  if (mind < dungeon->StepMind()) {
    Rest();
    return Dungeon::OfferRound(dungeon->StepMind());
  }
  if (role.body->Sp() < dungeon->StepSp()) {
    Rest();
    return Screen::Tip(3540);
  }
  if (dungeon->StepMind() > 0) role.team->SetMindTotal(mind - dungeon->StepMind());
  role.body->SetSp(role.body->Sp() - dungeon->StepSp());
  // onArrive is copied into the callback because the local is gone by the time he arrives. If
  // something awaits him there, the remaining way is forgotten first, so that he doesn't walk on
  // afterwards.
  figure->MoveTo(cell, {this, [this, onArrive] {
                          if (!onArrive) return GoOn();
                          Rest();
                          onArrive();
                        }});
}

// ---- leaving ----

void UIMap::CmdExit() {
  if (!dungeon_ || !Walker()) return;
  // The table gives three cases: -1 forbids leaving, 0 means walking back to the stairs, and a
  // positive number is the price for going at once.
  const int32_t price = dungeon_->Row()->Int("exit_money");
  if (price == -1) return Screen::Tip(4080);
  if (price < 1) return AskToWalkOut();
  Screen::Ask({.text = F(4083, {GameText::BigNumber(price)}),
               .no = "",
               .onYes = VoidCallback(this, [this, price] {
                 // The window closes only if the payment went through; otherwise he stays where he
                 // is.
                 if (Trade::Pay(Player::Get(), price)) Hide();
               })});
}

// Back the way he came, which costs as much as the way is long.
void UIMap::AskToWalkOut() {
  Cell stairs = Walker()->Pos();
  if (!dungeon_->FindTile(DungeonGenerator::DownStairs, stairs)) {
    Log::Warning("why cant i find tile down stairs?");
  }
  // The straight line, not the path he would walk: stairs 3 cells across and 4 up are 5 away, so a
  // step price of 2 makes 10. Fractions are cut off: 1 across and 1 up at a price of 3 is 4.24,
  // and costs 4.
  const float way = std::hypot(static_cast<float>(stairs.x - Walker()->Pos().x),
                               static_cast<float>(stairs.y - Walker()->Pos().y));
  const auto cost = [way](int32_t step) {
    return engine::Truncate(way * static_cast<float>(step));
  };
  const int32_t mind = cost(dungeon_->StepMind()), sp = cost(dungeon_->StepSp());
  Screen::Ask({.text = F(3539, {GameText::BigNumber(mind), GameText::BigNumber(sp)}),
               .title = S(3533),
               .no = "",
               .onYes = VoidCallback(this, [this, stairs, mind, sp] {
                 // Fetched before Hide(), because OnHide drops the view, after which Walker() may
                 // no longer find him.
                 const Ref<MapObject> player(Walker());
                 if (!player) return;
                 Hide();
                 Role& role = Player::Get();
                 // Mind decides: with less than asked, neither mind nor Sp is taken, and he still
                 // leaves. Sp is capped at what he has, so it stops at 0.
                 if (const int64_t has = role.team->MindTotal(); has >= mind) {
                   if (mind > 0) role.team->SetMindTotal(has - mind);
                   role.body->SetSp(role.body->Sp() - std::min(sp, role.body->Sp()));
                 }
                 // He is put on the stairs, so that is where he stands in this dungeon from now
                 // on.
                 player->SetPos(stairs);
               })});
}

// ---- what shows ----

void UIMap::ShowState() {
  const Role& player = Player::Get();
  textPower->SetTextFormat({GameText::BigNumber(player.Power())});
  textAppoint->SetTextFormat({GameText::BigNumber(player.team->MindTotal())});
  textMoney->SetTextRaw(GameText::BigNumber(player.money->Count()));
  ShowBody();
  ShowKeys();
}

// Kept apart from ShowState so that a change of health or Fp needn't redraw money, power and keys.
void UIMap::ShowBody() {
  const RoleBody& body = *Player::Get().body;
  HealthBar::Show(*this, body);
  textFp->SetTextFormat({GameText::BigNumber(body.Fp()), GameText::BigNumber(body.FpMax())});
}

void UIMap::ShowKeys() {
  const int32_t held = Player::Get().things->Count(Dungeon::kKeyId);
  const int32_t needed = dungeon_ ? dungeon_->KeyNeed() : 0;
  textKey->SetTextFormat({held, needed});
  // With 3 needed, 2 held shows kTooFew and 3 or more shows kEnough.
  textKey->SetColor(needed < 1 ? kWhite : held < needed ? kTooFew : kEnough);
}

void UIMap::ShowEnemies() {
  textMonster->SetTextRaw(std::to_string(dungeon_ ? dungeon_->CountGroupOneRoles() : 0));
}
