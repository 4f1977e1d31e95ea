// Who can be fought, and for what: to the death by date, for one's name, a whole group for a fee,
// or for somebody's hand.
#include <algorithm>
#include <deque>

#include "engine/core/register.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/json.h"
#include "game/battle/battle_system.h"
#include "game/battle/death_duels.h"
#include "game/battle/duel.h"
#include "game/battle/fight_levels.h"
#include "game/battle/fight_system.h"
#include "game/battle/marry_contest.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/world/force.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/page_base.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_appoint.h"

namespace {

constexpr int kPower = 76730, kRoundsLeft = 76731, kCarries = 76732, kFee = 76733;

class UIFight : public UIWindow {
 public:
  void OnShow() override {
    UIWindow::OnShow();
    GameHelper::PopIn(*Owner());
  }
  void OnBtnMap() { GameHelper::ShowWindow("UIMapLevel"); }
};
const auto windowType =
    engine::Register<UIFight, UIWindow>("UIFight").Methods<&UIFight::OnBtnMap>();

// ---- rows: face, name, two lines, and a button or the news that it is over ----

class FightRow : public ListCtrlItem {
 public:
  // A refresh fills the row from the start again, so an OnInit has to bear being run repeatedly.
  // For a duel that is due this means that DueDuels::Add is called again with the same
  // appointment.
  void OnUpdate() override { OnInit(); }
  void OnChangeLanguage(const Args&) override { OnInit(); }

 protected:
  // The name is handed in because a group row shows the name of its level, while face and power
  // are those of the role that stands for it.
  void Show(const Role& role, const std::string& name) {
    Get<engine::Image>("icon")->SetSprite(GameHelper::Face(role));
    Get<TextCtrl>("name")->SetTextRaw(name);
    Get<TextCtrl>("desc")->SetTextFormatId(kPower, {GameText::BigNumber(role.Power())});
  }
  void ShowNumber(int text, int64_t number) {
    Get<TextCtrl>("num")->SetTextFormatId(text, {GameText::BigNumber(number)});
  }
  // Sets both objects, so just one of button and notice shows. As it can turn "fight" on again,
  // ShowPrison has to come after it.
  void ShowFought(bool fought) {
    Owner()->FindChild("fight", true)->SetActive(!fought);
    Owner()->FindChild("fighted", true)->SetActive(fought);
  }
  // Nobody comes out of a cell to fight.
  void ShowPrison(const Role& enemy) {
    constexpr int kPrisoner = 87002;
    const Place& prison = Place::Get(enemy.location->PrisonId());
    Get<TextCtrl>("num")->SetTextFormatId(kPrisoner, {prison.Name(), Force::NameOf(prison)});
    Owner()->FindChild("fight", true)->SetActive(false);
  }
  void Refresh() {
    if (list) list->UpdateAll();
  }
  // Afterwards the row may show somebody else: the list shows itself anew.
  BattleCallback Then() {
    return {this, [this](int32_t) { Refresh(); }};
  }
};

// Duels whose day has come begin by themselves, one after the other.
class DueDuels {
 public:
  // Rows call this when they are filled, so an appointment that already waits is ignored. Only the
  // one that makes the queue one long starts a fight; the rest are started by End. With A, B and C
  // added in turn, A runs at once, B and C wait, and the end of A pops it and runs B.
  static void Add(const Ref<AppointRecord>& appoint) {
    Role& player = Player::Get();
    // Has to happen before the search and the push: an old entry at the front would keep the size
    // above one, and the new duel would not be started here.
    if (player_.get() != &player) waiting_.clear();  // of a life that was left in the middle
    player_ = Weak<Role>(&player);
    if (std::ranges::find(waiting_, appoint) != waiting_.end()) return;
    waiting_.push_back(appoint);
    if (waiting_.size() == 1) Run();
  }

 private:
  static void Run() {
    // A Ref of its own, not a reference into the queue: End may pop the front while this method
    // still reads the appointment.
    const Ref<AppointRecord> appoint = waiting_.front();
    DeathDuels::Fight(*appoint, BattleCallback([](int32_t) { End(); }));
    if (!appoint->FindRole()) End();  // nobody came
  }
  // Takes off the duel that is over before it looks at the next. Without a game, or with one that
  // is ending, the rest is dropped; FindGame is asked first, so that Game() is not used when there
  // is none.
  static void End() {
    if (!waiting_.empty()) waiting_.pop_front();
    if (!FindGame() || Game().Ending()) waiting_.clear();
    if (!waiting_.empty()) Run();
  }
  static inline std::deque<Ref<AppointRecord>> waiting_;  // the first one is being fought
  static inline Weak<Role> player_;
};

// A row for one appointment. The cases are tested in a fixed order: already fought, due now, held
// up in prison, and last the rounds still to wait. Each case returns, so the later ones can rely
// on it being ruled out.
class UIFightItem : public FightRow {
 public:
  void OnInit() override {
    const Ref<AppointRecord> appoint(Entry<AppointRecord>());
    const Role* enemy = appoint->FindRole();
    if (!enemy) return;
    Show(*enemy, enemy->ConfigName());
    const bool isDue = appoint->IsDue();  // then it is fought at once
    ShowFought(isDue || appoint->HasFought());
    Get<TextCtrl>("num")->SetVisible(!isDue && !appoint->HasFought());
    if (appoint->HasFought()) return;
    // Comes after the test for HasFought, or a finished duel that still counts as due would be put
    // into the queue again at a refresh.
    if (isDue) return DueDuels::Add(appoint);
    if (appoint->IsHeldUp()) return ShowPrison(*enemy);
    // An appointment for round 40 shows 3 in round 37.
    ShowNumber(kRoundsLeft, appoint->Round() - Game().Round());
  }
  void OnSelect(const std::string& button) override {
    const Ref<AppointRecord> appoint(Entry<AppointRecord>());
    Role* enemy = appoint->FindRole();
    if (button != "fight" || !enemy) return;
    UIDialogAppoint::ShowAppointed(*enemy, {this, [this, appoint] { Fight(*appoint); }});
  }

 private:
  // A gift in that very window may have made a friend of him.
  void Fight(AppointRecord& duel) {
    // Called before the search, so that Find sees which appointments stand now and not when the
    // window was opened. If this one is gone, no fight starts.
    Fights().duels->CallOff();
    const Role* enemy = duel.FindRole();
    const bool isOn = enemy && Player::Get().appoints->Find(*enemy, duel.Round());
    if (isOn) DeathDuels::Fight(duel, Then());
  }
};
const auto dieRow = engine::Register<UIFightItem, ListCtrlItem>("UIFightItem");

class UIFightSingleItem : public FightRow {
 public:
  void OnInit() override {
    const Role* enemy = Role::Find(Id());
    if (!enemy) return;
    Show(*enemy, enemy->ConfigName());
    ShowNumber(kCarries, enemy->money->Count());
    ShowFought(Fights().HasBeaten(Id()));
    // Last, because ShowNumber has written "num" and ShowFought may have turned the button on;
    // both are overruled here.
    if (enemy->location->IsInPrison()) ShowPrison(*enemy);
  }
  void OnSelect(const std::string& button) override {
    Role* enemy = Role::Find(Id());
    if (button != "fight" || !enemy) return;
    // Keeps the id and not the pointer: the role is looked up once more when the player decides,
    // and if he can't be found no fight begins.
    UIDialogAppoint::ShowAppointed(
        *enemy, {this, [this, id = Id()] {
                   Role* other = Role::Find(id);
                   if (!other) return;
                   Duel::Fight(Player::Get(), *other, {.title = 3093, .type = BattleType::Single},
                               Then());
                 }});
  }

 private:
  std::string Id() const { return engine::ToText(data); }
};
const auto singleRow = engine::Register<UIFightSingleItem, ListCtrlItem>("UIFightSingleItem");

// A row whose data is the id of a level. One role stands for the whole group: the row takes face,
// power, fee and prison from him.
class UIFightGroupItem : public FightRow {
 public:
  void OnInit() override {
    const Role* enemy = FindEnemy(Level());
    if (!enemy) return;
    Show(*enemy, ConfigText::Name(FightLevels::Row(Level())));
    ShowNumber(kFee, FeeOf(*enemy));
    ShowFought(Fights().levels->Times(Level()) < 1);
    if (enemy->location->IsInPrison()) ShowPrison(*enemy);
  }
  void OnSelect(const std::string& button) override {
    Role* enemy = FindEnemy(Level());
    if (button != "fight" || !enemy) return;
    UIDialogAppoint::ShowAppointed(*enemy, {this, [this, level = Level()] { Enter(level); }});
  }

 private:
  std::string Level() const { return engine::ToText(data); }
  static Role* FindEnemy(const std::string& level) {
    const JsonObject* row = FightLevels::Row(level);
    return row ? Role::Find(row->Text("role")) : nullptr;
  }
  // A hundredth of his power, rounded down: 12345 costs 123, and a power under 100 costs nothing.
  static int32_t FeeOf(const Role& enemy) { return enemy.Power() / 100; }

  // Who has paid fights: the notice can't be passed by.
  void Enter(const std::string& level) {
    // The fee is worked out anew from his present power, which may differ from what the row
    // showed. The question is put only once TryPay has succeeded; if it fails, the level stays
    // unused.
    const Role* enemy = FindEnemy(level);
    const int32_t fee = enemy ? FeeOf(*enemy) : 0;
    if (!enemy || !GameHelper::TryPay(fee, 0, {}, true)) return;
    Screen::Ask({.text = F(5322, {GameText::BigNumber(fee)}),
                 .onYes = VoidCallback(this,
                                       [this, level] {
                                         // The level is used up before the fight begins, so the
                                         // result makes no difference, and the fight below gets an
                                         // empty callback. The lambda has a copy of level, as
                                         // Refresh may give this row other data.
                                         Fights().levels->SetTimes(level, 0);
                                         Refresh();
                                         Role* other = FindEnemy(level);
                                         if (!other) return;
                                         Duel::Fight(Player::Get(), *other,
                                                     {.title = 3094, .type = BattleType::Group},
                                                     BattleCallback([](int32_t) {}));
                                       }),
                 .mustAnswer = true});
  }
};
const auto groupRow = engine::Register<UIFightGroupItem, ListCtrlItem>("UIFightGroupItem");

// ---- pages ----

// A column of the rows of the table "fight" that are of a type.
Ids Select(int32_t type, const char* column) {
  // The column decides what a row gets as its data: the single page asks for "role", the group
  // page for "id", from which the row finds the role by itself.
  Ids found;
  for (const auto& [id, value] : *App::Config()->GetJson("fight")) {
    const JsonObject* row = value.As<JsonObject>();
    const bool isIt = row && row->Int("type") == type && Role::Find(row->Text("role"));  // he lives
    if (isIt) found.push_back(row->Text(column));
  }
  return found;
}

// Shows the player's own power and face. A change of power only marks the page; UpdateLogic draws
// it once, however many changes came before.
class UIPageFight : public PageBase {
 public:
  Weak<TextCtrl> textPower;
  void Init() override {
    PageBase::Init();
    Handle("role_set_power", Hears(this, [this](const Role& role) {
             if (role.IsPlayer()) isStale_ = true;  // as after each fight
           }));
  }
  void OnChangeLanguage(const Args&) override { Show(); }
  void OnActivate() override {
    PageBase::OnActivate();
    Show();
  }

 private:
  void UpdateLogic() override {
    if (isStale_) Show();
  }
  void Show() {
    // Cleared before the test for a player, so that without one the page doesn't try again at each
    // update.
    isStale_ = false;
    const Role* player = Player::Find();
    if (!player) return;
    textPower->SetTextFormat({GameText::BigNumber(player->Power())});
    Get<engine::Image>("self")->SetSprite(GameHelper::Face(*player, Portrait::Crop::Bust));
  }

  bool isStale_ = false;
};
const auto page =
    engine::Register<UIPageFight, PageBase>("UIPageFight").Fields<&UIPageFight::textPower>();

// Whoever stands there can be won over, weakened and robbed in the windows over it.
class EnemiesPage : public PageBase {
 public:
  // OnActivate is virtual, so the page that stands there reads its own list again. One that isn't
  // visible is left alone.
  void OnMoveFront() override {
    if (Visible()) OnActivate();
  }
};

class UIPageFightDie : public EnemiesPage {
 public:
  Weak<ListCtrl> list;
  Weak<engine::SceneObject> tip;
  void OnActivate() override {
    PageBase::OnActivate();
    if (!Player::Find()) return;
    Fights().duels->CallOff();
    AppointList duels = Player::Get().appoints->Except(AppointRecord::kStanding);
    // The nearest round comes first. The sort is stable: rounds 12, 9, 12 become 9, 12, 12 with
    // the two twelves in their former order.
    std::ranges::stable_sort(duels, {}, [](const auto& duel) { return duel->Round(); });
    tip->SetActive(duels.empty());
    list->UpdateData(duels);
  }
};
const auto diePage = engine::Register<UIPageFightDie, PageBase>("UIPageFightDie")
                         .Fields<&UIPageFightDie::list, &UIPageFightDie::tip>();

class UIPageFightSingle : public EnemiesPage {
 public:
  Weak<ListCtrl> list;
  void OnActivate() override {
    PageBase::OnActivate();
    if (Player::Find()) list->UpdateData(Select(3, "role"));
  }
};
const auto singlePage = engine::Register<UIPageFightSingle, PageBase>("UIPageFightSingle")
                            .Fields<&UIPageFightSingle::list>();

class UIPageFightGroup : public EnemiesPage {
 public:
  Weak<ListCtrl> list;
  void OnActivate() override {
    PageBase::OnActivate();
    if (Player::Find()) list->UpdateData(Select(4, "id"));
  }
};
const auto groupPage = engine::Register<UIPageFightGroup, PageBase>("UIPageFightGroup")
                           .Fields<&UIPageFightGroup::list>();

class UIPageFightMarry : public PageBase {
 public:
  Weak<TextCtrl> textName, textPower, textRemainRound;
  // Index 0 is the present winner, 1 the challenger. The template has to fill both vectors with at
  // least two texts, as at() throws beyond the end.
  std::vector<Weak<TextCtrl>> textFighterNames, textFighterPowers;
  Weak<engine::Button> btnAppoint;
  Weak<engine::SceneObject> obj, tip;

  void OnActivate() override {
    PageBase::OnActivate();
    if (!Player::Find()) return;
    const MarryContest& contest = *Fights().contest;
    const bool isOn = contest.IsOn();
    obj->SetActive(isOn);
    tip->SetActive(!isOn);
    const JsonObject* row = isOn ? Role::RowOf(contest.RoleId()) : nullptr;
    if (!row) return;
    textName->SetTextRaw(ConfigText::Name(row));
    textPower->SetTextFormat({GameText::BigNumber(row->Long("power"))});
    Get<engine::Image>("bride")->SetSprite(GameHelper::Face(*row, Portrait::Crop::Bust));
    textRemainRound->SetTextFormat({contest.RoundsLeft()});
    ShowFighters();
  }
  void OnBtnAppoint() {
    Fights().contest->Appoint(true);
    ShowFighters();
  }

 private:
  void ShowFighters() {
    const MarryContest& contest = *Fights().contest;
    const std::string fighters[] = {contest.WinnerId(), contest.ChallengerId()};
    for (size_t i = 0; i < std::size(fighters); ++i) {
      // An empty id and a role that can't be found look the same: the text 3958 for a name, no
      // power and no face.
      const Role* role = fighters[i].empty() ? nullptr : Role::Find(fighters[i]);
      textFighterNames.at(i)->SetTextRaw(role ? role->ConfigName() : S(3958));
      textFighterPowers.at(i)->SetTextRaw(role ? GameText::BigNumber(role->Power()) : "");
      engine::Image& face = *Get<engine::Image>("fighter" + std::to_string(i));
      face.Owner()->SetActive(role != nullptr);
      if (role) face.SetSprite(GameHelper::Face(*role));
    }
    constexpr int kHadHisTurn = 84703, kSomebodyIsUp = 84702, kNobodyToAsk = 4186;
    const Role* hand = Role::Find(contest.RoleId());
    const bool isFamily = hand && !Acts::CanBeLovers(Player::Get(), *hand);
    // The first reason that applies is the one shown: if the player has fought and somebody is up
    // as well, he reads 84703. 0 means that nothing stands in the way and the button works.
    const int whyNot = isFamily                       ? kNobodyToAsk
                       : contest.HasFought(kPlayerId) ? kHadHisTurn
                       : contest.HasChallenger()      ? kSomebodyIsUp
                                                      : 0;
    btnAppoint->SetInteractable(whyNot == 0);
    Get<TextCtrl>("whyNot")->SetTextRaw(whyNot > 0 ? F(whyNot, {hand ? hand->Name() : ""}) : "");
  }
};
const auto marryPage =
    engine::Register<UIPageFightMarry, PageBase>("UIPageFightMarry")
        .Fields<&UIPageFightMarry::textName, &UIPageFightMarry::textPower,
                &UIPageFightMarry::textRemainRound, &UIPageFightMarry::textFighterNames,
                &UIPageFightMarry::textFighterPowers, &UIPageFightMarry::btnAppoint,
                &UIPageFightMarry::obj, &UIPageFightMarry::tip>()
        .Methods<&UIPageFightMarry::OnBtnAppoint>();

}  // namespace
