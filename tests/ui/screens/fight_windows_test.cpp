// Windows about whom the player can fight.
#include "game/places/place_prison.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_mind.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "tests/support/game_windows.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/screens/home/meetings.h"

namespace {

class FightWindow : public GameWindows {
 protected:
  void LookAtDuels() {
    constexpr int kToTheDeath = 2;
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
  LookAtDuels();
  EXPECT_FALSE(duel->HasFought());

  place.prison->Remove(enemy);
  LookAtDuels();
  EXPECT_TRUE(duel->HasFought());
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

}  // namespace
