/*
 * Shows a level as a row of a list, and plays, sweeps or chooses it. The row keeps only the
 * level's id; tries, victory and price are asked for anew each time, so what shows and what is
 * paid follow the same state. Use checks the conditions in turn and either sweeps at once or goes
 * on to Begin, which pays and starts the fight. The choosing row takes over the display but turns
 * the buttons to another end: a click on its background sets currentTid, which all such rows
 * share.
 */
#include "ui/screens/maps/ui_fight_level_item.h"

#include "engine/core/register.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/json.h"
#include "game/battle/fight_levels.h"
#include "game/battle/fight_system.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/maps/dungeon.h"
#include "game/maps/map_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_team.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/maps/dungeon_look.h"
#include "ui/screens/roles/ui_dialog_appoint.h"

static const auto type = engine::Register<UIFightLevelItem, ListCtrlItem>("UIFightLevelItem");
static const auto choiceType =
    engine::Register<UIFightLevelSelItem, UIFightLevelItem>("UIFightLevelSelItem");

namespace {

constexpr int kPlay = 3672, kGoDown = 76721, kSweep = 4212;

// What a level is paid with: the player's own mind, or that of his team.
class Purse {
 public:
  // Any other value of "mind_type" means the team.
  explicit Purse(const JsonObject& row) : isOwn_(row.Int("mind_type") == 1) {}
  int64_t Total() const {
    const Role& player = Player::Get();
    return isOwn_ ? player.mind->Total() : player.team->MindTotal();
  }
  // A negative amount pays. The total is read afresh here, so giving a price back keeps whatever
  // was gained or spent in between.
  void Add(int64_t amount) const {
    Role& player = Player::Get();
    if (amount == 0) return;
    if (isOwn_) {
      player.mind->SetTotal(Total() + amount);
    } else {
      player.team->SetMindTotal(Total() + amount);
    }
  }

 private:
  bool isOwn_;
};

// The price changes with the first victory, so whoever pays and may have to give back must ask
// once and keep the answer.
int64_t CostOf(const std::string& level, const JsonObject& row) {
  return Fights().levels->IsWon(level) ? row.Int("sweep_mind") : FightLevels::NeedMind(level);
}

}  // namespace

std::string UIFightLevelItem::Id() const { return engine::ToText(data); }

engine::SceneObject& UIFightLevelItem::Part(const char* name) const {
  return *Owner()->FindChild(name, true);
}

// ---- what shows ----

void UIFightLevelItem::Init() {
  ListCtrlItem::Init();
  // Each row hears of each victory, but only that of the level won changes its button text and
  // price.
  Handle("level_win", Hears(this, [this](const std::string& id) {
           const JsonObject* row = FightLevels::Row(Id());
           if (row && id == Id()) ShowCost(*row);
         }));
}

void UIFightLevelItem::OnInit() {
  const JsonObject* row = FightLevels::Row(Id());
  if (!row) return;
  Get<TextCtrl>("name")->SetTextRaw(ConfigText::Name(row));
  Get<TextCtrl>("power")->SetTextRaw(GameText::BigNumber(FightLevels::Power(*row)));
  ShowView(*row);
  ShowCost(*row);
  ShowTimes();
}

// A look inside the dungeon, or the face of whom one will meet.
void UIFightLevelItem::ShowView(const JsonObject& row) {
  const Role* enemy = Role::Find(row.Text("role"));
  const JsonObject* map = App::Config()->GetJson("map", row.Text("map"));
  engine::Image& picture = *Get<engine::Image>("picture");
  // A role goes before a map: if the level has both, the face shows and the look inside stays
  // hidden.
  picture.SetSprite(enemy ? GameHelper::Face(*enemy) : ConfigText::Icon(map));
  picture.SetColor(enemy ? engine::Color() : engine::Color{240, 215, 154, 255});
  Get<engine::Button>("icon")->SetInteractable(enemy);
  Part("view").SetActive(!enemy && map);
  if (enemy || !map) return;
  const DungeonLook look(map->Text("look"));
  for (const auto& [part, cell] : {std::pair("view0", "wall-4"),
                                   {"view1", "door"},
                                   {"view2", "wall-3"},
                                   {"view3", "wall-1"}}) {
    // Fixed numbers instead of a draw by cell, so a look has the same preview in each row. A
    // picture that neither atlas has leaves the part without a sprite.
    Get<engine::Image>(part)->SetSprite(look.Find(cell));
  }
}

void UIFightLevelItem::ShowCost(const JsonObject& row) {
  const bool isWon = Fights().levels->IsWon(Id());
  // A level already won offers the sweep even if it has a map.
  Get<TextCtrl>("Text")->SetText(isWon ? kSweep : row.Text("map").empty() ? kPlay : kGoDown);
  const int32_t stars = row.Int("star");
  Get<TextCtrl>("desc")->SetTextRaw(F(4011, {stars > 0 ? GameHelper::StarText(stars) : "",
                                             GameText::BigNumber(CostOf(Id(), row))}));
}

void UIFightLevelItem::ShowTimes() {
  const int32_t times = Fights().levels->Times(Id());
  const bool isBegun = IsMapCurrent(), canUse = times > 0 || isBegun;
  constexpr int kTries = 76710, kBegun = 76722, kNoTries = 84706;
  constexpr int kNextRound = 84711, kInSomeRounds = 84712;
  const int32_t rounds = FightLevels::RoundsToMore(Id());
  const int closed = rounds == 0 ? kNoTries : rounds == 1 ? kNextRound : kInSomeRounds;
  // Two tries left show the tries with 2. With none left, a dungeon already begun goes before the
  // waiting time; otherwise 1 round has a text of its own, and 3 rounds show the general one with
  // 3.
  const int text = times > 0 ? kTries : isBegun ? kBegun : closed;
  Get<TextCtrl>("num")->SetTextFormatId(text, {times > 0 ? times : rounds});
  Part("use").SetActive(canUse);
  Part("on").SetActive(!canUse);
}

bool UIFightLevelItem::IsMapCurrent() const {
  const JsonObject* row = FightLevels::Row(Id());
  const std::string map = row ? row->Text("map") : "";
  // Without the first check, a level that has no map could match when no dungeon is current.
  return !map.empty() && map == Maps().CurrentId();
}

// ---- playing ----

void UIFightLevelItem::OnSelect(const std::string& button) {
  if (button == "use") return Use();
  const JsonObject* row = FightLevels::Row(Id());
  Role* enemy = row ? Role::Find(row->Text("role")) : nullptr;
  if (button == "icon" && enemy) UIDialogAppoint::ShowInteract(*enemy);
}

// The order matters: a dungeon already begun is entered again before stars, tries or mind are
// looked at, so going back costs nothing. After that the first condition that fails ends it, and
// nothing has been paid by then.
void UIFightLevelItem::Use() {
  const std::string id = Id();
  const JsonObject* row = FightLevels::Row(id);
  if (!row) return;
  if (IsMapCurrent()) return Fights().levels->Fight(id);
  const int32_t stars = FightLevels::NeedStar(id);
  if (Player::Get().growth->Star() < stars) {
    return Screen::Tip(4012, {GameHelper::StarText(stars)});
  }
  if (Fights().levels->Times(id) < 1) return ShowTimes();
  const Purse purse(*row);
  const int64_t cost = CostOf(id, *row);
  const bool isWon = Fights().levels->IsWon(id);
  // At a price of 50 a first fight needs 50, a sweep 51.
  if (purse.Total() < cost + (isWon ? 1 : 0)) {  // a sweep leaves something over
    return Screen::Tip(3840, {GameText::BigNumber(cost)});
  }
  if (isWon) {
    purse.Add(-cost);
    Fights().levels->Sweep(id);
    return ShowTimes();
  }
  // Only a level with a map asks about the dungeon one is in; the others begin right away. Since
  // the level's own map was dealt with above, a dungeon found here is another one.
  const Dungeon* other = row->Text("map").empty() ? nullptr : Maps().FindCurrent();
  if (!other) return Begin();
  Screen::Ask({.text = F(4000, {other->Name()}), .no = "", .onYes = VoidCallback(this, [this] {
                                                             Begin();
                                                           })});
}

// What can't be begun costs nothing.
void UIFightLevelItem::Begin() {
  // Looked up again, because the player's answer may come much later than the click. Use has made
  // sure that the level has a row.
  const std::string id = Id();
  const JsonObject& row = *FightLevels::Row(id);
  const Purse purse(row);
  // Kept for giving back: after the fight CostOf could name the price of a sweep.
  const int64_t cost = CostOf(id, row);
  const int32_t times = Fights().levels->Times(id);
  purse.Add(-cost);
  Fights().levels->Fight(id, {}, true);
  // A fight that began has used up a try. If the number is the same as before, it counts as not
  // begun and the price goes back.
  if (Fights().levels->Times(id) == times) purse.Add(cost);
  ShowTimes();
}

// ---- choosing ----

void UIFightLevelSelItem::OnInit() {
  UIFightLevelItem::OnInit();
  // After the base, whose ShowTimes sets "use" and "on" by the tries left. Here "on" marks the
  // choice instead.
  Part("use").SetActive(false);
  ShowChoice();
}

void UIFightLevelSelItem::ShowChoice() { Part("on").SetActive(Id() == currentTid); }

void UIFightLevelSelItem::OnSelect(const std::string& button) {
  if (button != "bg") return UIFightLevelItem::OnSelect(button);
  // A second click on the chosen level takes the choice back.
  currentTid = currentTid == Id() ? "" : Id();
  // The row chosen before has to lose its mark as well, so the whole list is gone through.
  for (engine::SceneObject* item : list->Items()) {
    if (auto* row = item->Get<UIFightLevelSelItem>()) row->ShowChoice();
  }
}
