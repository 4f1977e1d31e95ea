// Windows about whom the player can fight.
#include "engine/ui/label.h"
#include "framework/data/game_config.h"
#include "game/battle/battle_system.h"
#include "game/battle/duel.h"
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
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/screens/home/meetings.h"

namespace {

class FightWindow : public GameWindows {
 protected:
  static constexpr int kToTheDeath = 2;
  void LookAtDuels() {
    Open("UIFight").Get<TabCtrl>("fights")->SetCurSel(kToTheDeath);
    engine::MainLoop::RunFrame(0.01f);
    App::UI()->Hide("UIFight");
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
  duel->SetRound(game->Round());
  LookAtDuels();
  EXPECT_FALSE(duel->HasFought());

  place.prison->Remove(enemy);
  LookAtDuels();
  EXPECT_TRUE(duel->HasFought());
}

// Before its day, too: the bouts of the morning cost nobody his life.
TEST_F(FightWindow, WhoCanHardlyStandCatchesHisBreathBeforeHeFightsForHisLife) {
  game.Player().growth->SetLevel(30);
  game.Player().appoints->Make(
      game.AddRole(R"({"level":20,"cmd":60,"force":60,"wisdom":60,"speed":99,"hit":99})"),
      game->Round() + 9);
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
  game.Player().mind->SetTotal(1'000'000);
  Meetings::Arrange(other);
  game.PlayRound();
  place.prison->Add(other);
  Meetings::Meet(other);
  EXPECT_FALSE(other.HasFought());
  EXPECT_EQ(game.Player().appoints->Cost(), 0);
}

TEST_F(FightWindow, NobodyInACellIsInvited) {
  Place& place = game.AddPlace();
  Role &prisoner = game.AddRole(R"({"level":1})"), &guest = game.AddRole(R"({"level":1})");
  place.prison->Add(prisoner);
  game.Player().mind->SetTotal(1'000'000);
  game.Player().money->SetCount(1'000'000);
  Meetings::Arrange(prisoner);
  EXPECT_FALSE(Meetings::IsArranged(prisoner));
  game.questions.clear();  // why not
  Meetings::ArrangeAll({prisoner.tid, guest.tid});
  game.Answer();
  EXPECT_FALSE(Meetings::IsArranged(prisoner));
  EXPECT_TRUE(Meetings::IsArranged(guest));
}

// Each defeat would cost a lord two points of their loyalty.
TEST_F(FightWindow, WhoServesThePlayerIsNotAmongThoseInvited) {
  game.AddPlace();
  Role &servant = game.AddRole(R"({"level":1})"), &guest = game.AddRole(R"({"level":1})");
  Force& force = game.AddForce(game.Player(), R"({"place":"1"})");
  force.members->Join(servant);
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
  for (int i = 0; i < 3; ++i) Meetings::Arrange(game.AddRole(kStrong));
  game.PlayRound();
  game.questions.clear();  // news
  const auto waiting = [this] { return game.Player().appoints->All().size(); };
  Meetings::MeetAllDue();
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
  player.body->SetSp(1);
  Meetings::Meet(other);
  ASSERT_EQ(game.questions.size(), 1u);
  EXPECT_EQ(player.appoints->All().size(), 1u);
  game.Answer();
  EXPECT_TRUE(player.appoints->All().empty());
}

TEST_F(FightWindow, WhoIsExpectedByNobodyHearsHowThatIsArranged) {
  game.Player().mind->SetTotal(1'000'000);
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
  for (const bool isCaught : {false, true}) {
    if (isCaught) place.prison->Add(enemy);
    const ListCtrl* list = Open("UIFight").Get<ListCtrl>("singles");
    ASSERT_EQ(list->ItemCount(), 1);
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
  Relations().Get(game.Player(), enemy).SetKind(kFriend);
  dynamic_cast<UIDialog&>(*App::UI()->GetWindow("UIDialogAppoint")).OnBtnPositive();
  engine::MainLoop::RunFrame(0.01f);
  EXPECT_FALSE(duel->HasFought());
  EXPECT_EQ(list->ItemCount(), 0);
}

TEST_F(FightWindow, WhoIsAskedForHisMoveDoesntLeaveTheFightByEscape) {
  Screen::hooks.show = {};
  game.Player().things->Add("1103")->SetEquipped(true);
  Duel::Fight(game.Player(), game.AddRole(R"({"level":1})"), {}, [](int32_t) {});
  ASSERT_TRUE(Shows("UIBattle"));
  const engine::SceneObject& moves =
      *App::UI()->GetWindow("UIBattle")->Owner()->FindChild("panel", true);
  for (int i = 0; i < 1000 && !moves.IsActive(); ++i) engine::MainLoop::RunFrame(0.03f);
  ASSERT_TRUE(moves.IsActive());
  Screen::GoBack();
  EXPECT_TRUE(Shows("UIBattle"));
  App::UI()->Hide("UIBattle");
}

// It stands beside the enemies', and fights begin here.
TEST_F(FightWindow, TellsThePowerThatThePlayerHasNow) {
  const UIWindow& window = Open("UIFight");
  const std::string before = window.Get<engine::Label>("myPower")->Text();
  game.Player().ChangeAttr("atk", 100000);
  engine::MainLoop::RunFrame(0.01f);
  EXPECT_NE(window.Get<engine::Label>("myPower")->Text(), before);
}

}  // namespace
