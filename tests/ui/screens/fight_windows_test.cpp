// Windows about whom the player can fight.
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "framework/data/game_config.h"
#include "game/battle/battle_system.h"
#include "game/battle/duel.h"
#include "game/battle/fight_system.h"
#include "game/battle/marry_contest.h"
#include "game/core/game_text.h"
#include "game/places/place_prison.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "tests/support/game_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_tip.h"
#include "ui/screens/battle/ui_battle_item.h"
#include "ui/screens/home/meetings.h"

namespace {

class FightWindow : public GameWindows {
 protected:
  // The index of the page with the duels in the "fights" tabs. Other tests use 1 for the groups
  // and 3 for the contest.
  static constexpr int kToTheDeath = 2;
  // Due duels are begun by the page while it is updated, so the frame has to run after the tab is
  // chosen and before the window is hidden.
  void LookAtDuels() {
    Open("UIFight").Get<TabCtrl>("fights")->SetCurSel(kToTheDeath);
    engine::MainLoop::RunFrame(0.01f);
    App::UI()->Hide("UIFight");
  }
  // In the battle that shows.
  static UIBattleItem& SeatOf(const Role& role) {
    // Needs an open UIBattle window, which is dereferenced unchecked. Seats are compared by the
    // address of the role, so a double with the same data wouldn't match, and seats without a
    // fighter are passed over.
    const UIWindow& window = *App::UI()->GetWindow("UIBattle");
    for (UIBattleItem* seat : window.Owner()->GetAll<UIBattleItem>()) {
      if (seat->FindFighter() && &seat->FindFighter()->GetRole() == &role) return *seat;
    }
    throw std::runtime_error("he doesn't fight");
  }
};

// The page begins what is due by itself.
TEST_F(FightWindow, NobodyComesToADuelFromACell) {
  Place& place = game.AddPlace();
  Role& enemy = game.AddRole(R"({"level":1})");
  game.Player().appoints->Make(enemy, game->Round() + 1);
  place.prison->Add(enemy);
  game.PlayRound();
  const Ref<AppointRecord> duel = game.Player().appoints->All().at(0);
  // The duel is set to the current round, so it is certainly due when the page is opened.
  duel->SetRound(game->Round());
  LookAtDuels();
  EXPECT_FALSE(duel->HasFought());

  // Neither the record nor its round changes between the two looks, so the cell alone accounts for
  // the difference.
  place.prison->Remove(enemy);
  LookAtDuels();
  EXPECT_TRUE(duel->HasFought());
}

// Before its day, too: the bouts of the morning cost nobody his life.
TEST_F(FightWindow, WhoCanHardlyStandCatchesHisBreathBeforeHeFightsForHisLife) {
  game.Player().growth->SetLevel(30);
  // The date is nine rounds off, so the page won't start this duel by itself; the test does it
  // through the row and the dialog.
  game.Player().appoints->Make(
      game.AddRole(R"({"level":20,"cmd":60,"force":60,"wisdom":60,"speed":99,"hit":99})"),
      game->Round() + 9);
  // One point of SP is left, and the fight has to be won nevertheless. The last two checks tell
  // that he won and that the game goes on.
  game.Player().body->SetSp(1);
  UIWindow& window = Open("UIFight");
  window.Get<TabCtrl>("fights")->SetCurSel(kToTheDeath);
  window.Get<ListCtrl>("duels")->GetItem(0)->OnSelect("fight");
  dynamic_cast<UIDialog&>(*App::UI()->GetWindow("UIDialogAppoint")).OnBtnPositive();
  Battles().Skip();
  Battles().Close();
  EXPECT_EQ(game->Stat("win"), 1);
  EXPECT_TRUE(game->Started());
}

TEST_F(FightWindow, NobodyComesToABoutFromACell) {
  Place& place = game.AddPlace();
  Role& other = game.AddRole(R"({"level":1})");
  // Plenty of mind, so that the meeting can't fail for its price.
  game.Player().mind->SetTotal(1'000'000);
  Meetings::Arrange(other);
  // The round makes the meeting due. He is locked up only afterwards, because somebody in a cell
  // couldn't have been invited at all.
  game.PlayRound();
  place.prison->Add(other);
  Meetings::Meet(other);
  EXPECT_FALSE(other.HasFought());
  // The missed meeting must not go on counting among the costs of the player's appointments.
  EXPECT_EQ(game.Player().appoints->Cost(), 0);
}

TEST_F(FightWindow, NobodyInACellIsInvited) {
  Place& place = game.AddPlace();
  Role &prisoner = game.AddRole(R"({"level":1})"), &guest = game.AddRole(R"({"level":1})");
  place.prison->Add(prisoner);
  game.Player().mind->SetTotal(1'000'000);
  game.Player().money->SetCount(1'000'000);
  // Both ways of inviting are tried: directly, where the prisoner is refused, and through the
  // list, where he is left out while the other one is still invited.
  Meetings::Arrange(prisoner);
  EXPECT_FALSE(Meetings::IsArranged(prisoner));
  game.questions.clear();  // why not
  Meetings::ArrangeAll({prisoner.tid, guest.tid});
  game.Answer();
  EXPECT_FALSE(Meetings::IsArranged(prisoner));
  EXPECT_TRUE(Meetings::IsArranged(guest));
}

TEST_F(FightWindow, TheErrandBoyIsPaidForThoseWhoCanBeInvited) {
  Role &player = game.Player(), &first = game.AddRole(R"({"level":1})"),
       &second = game.AddRole(R"({"level":1})");
  // The mind covers exactly one invitation. Two people are named, but the question must speak of
  // one, and the fee must be for that one.
  player.mind->SetTotal(AppointRecord::CostFor(first, AppointRecord::kStanding));
  player.money->SetCount(1'000'000);
  Meetings::ArrangeAll({first.tid, second.tid});
  ASSERT_EQ(game.questions.size(), 1u);
  // The text is kept before the answer, because the fee to compare it with is known only from the
  // coins missing afterwards. The test thus fixes no amount, just that the announced fee and the
  // one taken agree.
  const std::string told = game.questions[0].text;
  game.Answer();
  const int32_t fee = 1'000'000 - player.money->Count();
  EXPECT_GT(fee, 0);
  EXPECT_EQ(told, GameConfig::Format(84000, {GameText::BigNumber(fee), 1}));
}

// Each defeat would cost a lord two points of their loyalty.
TEST_F(FightWindow, WhoServesThePlayerIsNotAmongThoseInvited) {
  game.AddPlace();
  Role &servant = game.AddRole(R"({"level":1})"), &guest = game.AddRole(R"({"level":1})");
  // The row of the force refers to a place by its id, which is why a place is added first.
  Force& force = game.AddForce(game.Player(), R"({"place":"1"})");
  force.members->Join(servant);
  // Mind and money are ample for both, so serving the player is the one difference between the
  // servant and the guest.
  game.Player().mind->SetTotal(1'000'000);
  game.Player().money->SetCount(1'000'000);
  Meetings::ArrangeAll({servant.tid, guest.tid});
  game.Answer();
  EXPECT_FALSE(Meetings::IsArranged(servant));
  EXPECT_TRUE(Meetings::IsArranged(guest));
}

// Nor does he pay for the lost ones without knowing it.
TEST_F(FightWindow, WhoCanHardlyStandIsAskedBeforeTheNextBout) {
  game.Player().mind->SetTotal(INT32_MAX);
  game.Player().money->SetCount(1'000'000);
  constexpr const char* kStrong =
      R"({"level":30,"cmd":95,"force":95,"wisdom":95,"speed":95,"hit":95})";
  // Three opponents strong enough that the first bout leaves the player hardly able to stand, so
  // the question falls between the bouts.
  for (int i = 0; i < 3; ++i) Meetings::Arrange(game.AddRole(kStrong));
  game.PlayRound();
  game.questions.clear();  // news
  // Counts anew at each call, so one lambda serves before and after the bouts.
  const auto waiting = [this] { return game.Player().appoints->All().size(); };
  Meetings::MeetAllDue();
  // The first answer starts the series, and one of the three bouts is fought. Then it halts with a
  // new question while two still wait; the second answer lets those go on until none is left.
  game.Answer();
  EXPECT_EQ(waiting(), 2u);
  ASSERT_FALSE(game.questions.empty());
  EXPECT_EQ(game.questions[0].text, GameConfig::Format(84003, {"1", 2}));
  game.Answer();
  EXPECT_EQ(waiting(), 0u);
}

TEST_F(FightWindow, WhoCanHardlyStandIsAskedBeforeASingleBout) {
  Role &player = game.Player(), &other = game.AddRole(R"({"level":1})");
  player.mind->SetTotal(1'000'000);
  Meetings::Arrange(other);
  game.PlayRound();
  game.questions.clear();  // news
  // The SP is lowered after the round, right before the meeting. Asking comes before fighting: the
  // appointment is still there while the question is open, and gone once it is answered.
  player.body->SetSp(1);
  Meetings::Meet(other);
  ASSERT_EQ(game.questions.size(), 1u);
  EXPECT_EQ(player.appoints->All().size(), 1u);
  game.Answer();
  EXPECT_TRUE(player.appoints->All().empty());
}

TEST_F(FightWindow, WhoIsExpectedByNobodyHearsHowThatIsArranged) {
  game.Player().mind->SetTotal(1'000'000);
  // Having no appointment and having one that isn't due yet are told apart by two different tips.
  // No round is played after Arrange, so the second call comes too early.
  Meetings::MeetAllDue();
  EXPECT_EQ(game.tips.back(), GameConfig::Text(84004));
  Meetings::Arrange(game.AddRole(R"({"level":1})"));
  Meetings::MeetAllDue();  // a round too early
  EXPECT_EQ(game.tips.back(), GameConfig::Text(4179));
}

TEST_F(FightWindow, NobodyIsFoughtForHisNameInACell) {
  Place& place = game.AddPlace();
  Role& enemy = game.AddRole(R"({"level":1})");
  game.AddRow("fight", "50", R"({"type":3,"role":")" + enemy.tid + R"("})");
  // Free comes before caught, as the prisoner is never released here. The list keeps its one row
  // in both cases; it is the button in it that must be hidden.
  for (const bool isCaught : {false, true}) {
    if (isCaught) place.prison->Add(enemy);
    const ListCtrl* list = Open("UIFight").Get<ListCtrl>("singles");
    ASSERT_EQ(list->ItemCount(), 1);
    // EXPECT_NE on two booleans demands that the button is active exactly when he isn't caught.
    EXPECT_NE(list->GetItem(0)->Owner()->FindChild("fight", true)->IsActive(), isCaught);
    App::UI()->Hide("UIFight");
  }
}

TEST_F(FightWindow, NobodyFightsForHisLifeWithWhomHeHasWonOverInACell) {
  Place& place = game.AddPlace();
  Role& enemy = game.AddRole(R"({"level":1})");
  Force& force = game.AddForce(game.Player(), R"({"place":"1"})");
  game.Player().appoints->Make(enemy, game->Round() + 1);
  place.prison->Add(enemy);
  // The day of the duel passes while he sits in the cell, so it is still unfought when he is
  // released. Leaving the cell would let it begin, were he not in the player's force by then.
  game.PlayRound();
  const Ref<AppointRecord> duel = game.Player().appoints->All().at(0);
  place.prison->Remove(enemy);
  force.members->Join(enemy);
  LookAtDuels();
  EXPECT_FALSE(duel->HasFought());
}

// The window in which he is challenged has a button for gifts, too.
TEST_F(FightWindow, NobodyFightsForHisLifeWithWhomHeHasJustMadeAFriend) {
  Role& enemy = game.AddRole(R"({"level":1})");
  game.Player().appoints->Make(enemy, game->Round() + 9);
  const Ref<AppointRecord> duel = game.Player().appoints->All().at(0);
  UIWindow& window = Open("UIFight");
  window.Get<TabCtrl>("fights")->SetCurSel(kToTheDeath);
  const ListCtrl* list = window.Get<ListCtrl>("duels");
  list->GetItem(0)->OnSelect("fight");
  // The relation changes between opening the dialog and pressing its button, so a check made at
  // the opening alone would miss it. After the next frame the row has gone from the list, too.
  Relations().Get(game.Player(), enemy).SetKind(kFriend);
  dynamic_cast<UIDialog&>(*App::UI()->GetWindow("UIDialogAppoint")).OnBtnPositive();
  engine::MainLoop::RunFrame(0.01f);
  EXPECT_FALSE(duel->HasFought());
  EXPECT_EQ(list->ItemCount(), 0);
}

TEST_F(FightWindow, ShowsWhatIsLeftOfAFighterAndTellsWhoBeatWhom) {
  // The tests that look into UIBattle itself clear this hook before the fight starts.
  Screen::hooks.show = {};
  TipWindow::Queue().Reset();  // the tip of an earlier test may never make way
  Role &player = game.Player(), &other = game.AddRole(R"({"level":1,"name":"Pike Late"})");
  player.growth->SetLevel(30);
  player.body->SetHp(player.body->HpMax() / 2);
  // The SP bar is measured against the greatest HP: a quarter of HpMax has to fill a quarter of
  // it. The tolerance below takes up what the integer divisions lose.
  player.body->SetSp(player.body->HpMax() / 4);
  Duel::Fight(player, other, {}, [](int32_t) {});
  const UIBattleItem& seat = SeatOf(player);
  EXPECT_NEAR(seat.hp->FillAmount(), 0.5f, 0.01f);
  EXPECT_NEAR(seat.sp->FillAmount(), 0.25f, 0.01f);
  EXPECT_FALSE(seat.goStun->IsActive());

  const std::string outcome = GameConfig::Format(3362, {player.Name(), other.Name()});
  // Waits for at most 3000 * 0.1 = 300 seconds of game time and stops as soon as the tip appears.
  // If it never does, the check after the loop fails instead of the test hanging.
  for (int i = 0; i < 3000 && TipWindow::Queue().Text() != outcome; ++i) {
    engine::MainLoop::RunFrame(0.1f);
  }
  EXPECT_EQ(TipWindow::Queue().Text(), outcome);
}

TEST_F(FightWindow, WhoIsAskedForHisMoveDoesntLeaveTheFightByEscape) {
  Screen::hooks.show = {};
  game.Player().things->Add("1103")->SetEquipped(true);
  Duel::Fight(game.Player(), game.AddRole(R"({"level":1})"), {}, [](int32_t) {});
  ASSERT_TRUE(Shows("UIBattle"));
  const engine::SceneObject& moves =
      *App::UI()->GetWindow("UIBattle")->Owner()->FindChild("panel", true);
  // The panel opens only when the player's turn to choose comes, so the test waits for it, up to
  // 1000 * 0.03 = 30 seconds of game time.
  for (int i = 0; i < 1000 && !moves.IsActive(); ++i) engine::MainLoop::RunFrame(0.03f);
  ASSERT_TRUE(moves.IsActive());
  // Going back would normally close the window on top; while a move is awaited, the battle must
  // stay.
  Screen::GoBack();
  EXPECT_TRUE(Shows("UIBattle"));

  App::UI()->GetWindow("UIBattle")->Get<ButtonCtrl>("BtnAuto")->Activate();
  engine::MainLoop::RunFrame(0.03f);
  EXPECT_FALSE(moves.IsActive()) << "he has left it to his people";
  App::UI()->Hide("UIBattle");
}

TEST_F(FightWindow, AStateSaysWhatItIsWhileItIsPressedAndGoesWithItsTime) {
  Screen::hooks.show = {};
  game.AddRow("thing", "6999", R"({"type":6,"unique":1,"param0":5,"param1":0,"param2":"1;0"})");
  game.Player().things->Add("6999");
  Duel::Fight(game.Player(), game.AddRole(R"({"level":1})"), {}, [](int32_t) {});
  const UIBattleItem& seat = SeatOf(game.Player());
  // One second of battle is enough for the state to show. With the half second of pressing and the
  // three seconds below, 4.5 have passed when it must be gone.
  for (int i = 0; i < 10; ++i) engine::MainLoop::RunFrame(0.1f);
  ASSERT_EQ(seat.buf->ItemCount(), 1);
  // The press goes to the middle of the icon's own area, as real input would, so the test doesn't
  // depend on the layout.
  const engine::Vec2 at =
      seat.buf->Get(0)->FindChild("press", true)->GetRect()->WorldArea().Center();
  Press(at);
  EXPECT_TRUE(UIPopupTip::IsShowing());
  engine::MainLoop::RunFrame(0.5f);
  Release(at);
  EXPECT_FALSE(UIPopupTip::IsShowing());
  for (int i = 0; i < 30; ++i) engine::MainLoop::RunFrame(0.1f);
  EXPECT_EQ(seat.buf->ItemCount(), 0);
  EXPECT_TRUE(seat.FindFighter()) << "the fight goes on";
  App::UI()->Hide("UIBattle");
}

TEST_F(FightWindow, OnlyWhatIsReadyCanBeChosen) {
  Screen::hooks.show = {};
  // The cooldown is so long that this move can't become ready while the test waits.
  game.AddRow("thing", "1990", R"({"type":1,"use_battle":1,"use_cd":900000})");
  for (const char* id : {"1103", "1990"}) game.Player().things->Add(id)->SetEquipped(true);
  Duel::Fight(game.Player(), game.AddRole(R"({"level":1})"), {}, [](int32_t) {});
  const ListCtrl& moves = *App::UI()->GetWindow("UIBattle")->Get<ListCtrl>("skills");
  for (int i = 0; i < 1000 && moves.ItemCount() == 0; ++i) engine::MainLoop::RunFrame(0.03f);
  // One digit for each move in the order of the list, so a failure shows which one is wrong. The
  // middle 0 is the move still cooling down.
  std::string open;
  for (const engine::SceneObject* move : moves.Items()) {
    open += move->Get<ButtonCtrl>()->Interactable() ? '1' : '0';
  }
  EXPECT_EQ(open, "101");  // the last one is a plain blow
  App::UI()->Hide("UIBattle");
}

// It stands beside the enemies', and fights begin here.
TEST_F(FightWindow, TellsThePowerThatThePlayerHasNow) {
  const UIWindow& window = Open("UIFight");
  // Copied, because the label is overwritten while the window stays open; the new value has to
  // appear without opening it again.
  const std::string before = window.Get<engine::Label>("myPower")->Text();
  game.Player().ChangeAttr("atk", 100000);
  engine::MainLoop::RunFrame(0.01f);
  EXPECT_NE(window.Get<engine::Label>("myPower")->Text(), before);
}

TEST_F(FightWindow, AGroupIsFoughtForItsFee) {
  const Role& enemy = game.AddRole(R"({"level":20,"cmd":60,"force":60,"wisdom":60,"speed":50})");
  game.AddRow("fight", "60", R"({"type":4,"times":1,"role":")" + enemy.tid + R"("})");
  UIWindow& window = Open("UIFight");
  window.Get<TabCtrl>("fights")->SetCurSel(1);
  // The penniless try comes first and must change nothing. With coins the fee is gone at once,
  // while the question that has come up is still unanswered.
  for (const int32_t coins : {0, 1'000'000}) {
    game.Player().money->SetCount(coins);
    window.Get<ListCtrl>("groups")->GetItem(0)->OnSelect("fight");
    dynamic_cast<UIDialog&>(*App::UI()->GetWindow("UIDialogAppoint")).OnBtnPositive();
    EXPECT_EQ(game.questions.size(), coins > 0 ? 1u : 0u);
    EXPECT_EQ(game.Player().money->Count() < coins, coins > 0);
  }
}

TEST_F(FightWindow, DuelsOfOneDayFollowEachOther) {
  game.Player().growth->SetLevel(30);
  for (int i = 0; i < 2; ++i) {
    game.Player().appoints->Make(game.AddRole(R"({"level":1})"), game->Round() + 9);
  }
  // The records are kept here so that they can be asked after the fights, whatever becomes of the
  // player's own list.
  const AppointList duels = game.Player().appoints->All();
  for (const Ref<AppointRecord>& duel : duels) duel->SetRound(game->Round());
  LookAtDuels();
  // The page was looked at once, yet two battles are ended here. The second has to follow when the
  // first is closed.
  for (int i = 0; i < 2; ++i) {
    Battles().Skip();
    Battles().Close();
  }
  for (const Ref<AppointRecord>& duel : duels) EXPECT_TRUE(duel->HasFought());
}

TEST_F(FightWindow, WhoeverAsksForAHandStandsForItOnce) {
  // The contest needs its row and somebody to be asked for before any round is played, as the loop
  // below runs until one begins.
  game.AddRow("fight", "41", R"({"type":2,"role":"100001"})");
  game.AddRole(R"({"sex":1})");
  while (!Fights().contest->IsOn()) game.PlayRound();
  UIWindow& window = Open("UIFight");
  window.Get<TabCtrl>("fights")->SetCurSel(3);
  ButtonCtrl& ask = *window.Get<ButtonCtrl>("BtnAppoint");
  ASSERT_TRUE(ask.Interactable());
  ask.Activate();
  // Asking makes the player the winner for the time being, and the button goes dead, so he can't
  // stand for the same hand twice.
  EXPECT_EQ(Fights().contest->WinnerId(), kPlayerId);
  EXPECT_FALSE(window.Get<engine::Button>("BtnAppoint")->IsInteractable());
}

}  // namespace
