// What dungeons and their steps cost, and when.
#include "engine/map/grid.h"
#include "engine/scene/camera.h"
#include "engine/ui/label.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/fight_levels.h"
#include "game/battle/fight_system.h"
#include "game/maps/dungeon.h"
#include "game/maps/dungeon_generator.h"
#include "game/maps/map_object.h"
#include "game/maps/map_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "tests/support/game_windows.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/maps/dungeon_view.h"
#include "ui/screens/maps/map_figure.h"
#include "ui/screens/maps/tile_map.h"

namespace {

// The prices asserted below come from these two rows. A step costs 10 SP, leaving with the guide
// 500 coins, and the level 100 mind before it is won and 50 afterwards, with one try. Changing a
// number here shifts the expected values in the tests.
class DungeonWindows : public GameWindows {
 protected:
  DungeonWindows()
      : GameWindows(
            {{"map", R"({"1":{"name":"Cellar","look":"barn","x":20,"y":20,"n":4,"thing":"",)"
                     R"("role":"","step_sp":10,"next":"0","drop_id":"0","exit_money":500}})"},
             {"fight", R"({"1":{"id":"1","name":"Cellar","map":"1","times":1,"mind":100,)"
                       R"("sweep_mind":50,"sweep_drop":""}})"}}) {
    engine::SceneObject* grid = engine::SceneObject::Create("grid");
    grid->Add<engine::Grid>();
    grid->Add<TilemapMgr>();
    engine::SceneObject::Create("dungeon", grid)->Add<engine::TileMap>();
    engine::MainLoop::RunFrame();
  }

  // The dungeon is made current before its window opens, and the frame lets the window settle.
  // Player() and FreeWay() dereference the current dungeon without a check, so a test has to call
  // this first.
  UIWindow& Enter() {
    Maps().Show("1", true);
    UIWindow* window = App::UI()->Show("UIMap");
    engine::MainLoop::RunFrame();
    return *window;
  }
  static MapObject& Player() { return *Maps().FindCurrent()->FindPlayer(); }

  static bool IsWalking() { return DungeonView::Find(Player())->IsMoving(); }

  // Two steps over plain ground.
  static std::pair<int, int> FreeWay() {
    // Works out the neighbouring cell without moving anyone, so a way can be tried before a key is
    // pressed.
    const auto after = [](Cell cell, int direction) {
      const auto [x, y] = AppUtil::Directions[direction];
      return Cell{cell.x + x, cell.y + y};
    };
    const auto isFree = [](Cell cell) {
      return Maps().FindCurrent()->KindOf(cell) == Dungeon::CellKind::None;
    };
    // Tries up to 16 pairs and takes the first in which both cells are plain. The second direction
    // is tested from the cell that the first one reaches, not from the player's own, so the two
    // must be walked in this order.
    for (int one = 0; one < 4; ++one) {
      const Cell cell = after(Player().Pos(), one);
      for (int two = 0; two < 4; ++two) {
        if (isFree(cell) && isFree(after(cell, two))) return {one, two};
      }
    }
    throw std::runtime_error("the player is walled in");
  }
  void PressArrow(int direction) {
    using engine::Key;
    // The order has to match AppUtil::Directions, because the tests use one index for both the key
    // and the offset. Opposites lie two apart, so (direction + 2) % 4 turns back: Left is 3, and
    // (3 + 2) % 4 gives 1, which is Right.
    constexpr Key kKeys[] = {Key::Down, Key::Right, Key::Up, Key::Left};
    PressKey(kKeys[direction]);
  }
};

// Payment and arrival are separate moments: the SP falls with the key press, while the position
// changes some frames later. A key pressed on the way is kept and costs its 10 SP when its own
// step begins, so 20 are gone after both.
TEST_F(DungeonWindows, AStepIsPaidWhenItBegins) {
  Enter();
  RoleBody& body = *game.Player().body;
  const int32_t sp = body.Sp();
  const Cell start = Player().Pos();
  const auto [one, two] = FreeWay();
  PressArrow(one);
  EXPECT_EQ(body.Sp(), sp - 10);
  PressArrow(two);  // he is still on the way, and goes on afterwards
  EXPECT_EQ(body.Sp(), sp - 10);
  EXPECT_EQ(Player().Pos(), start);
  game.Frames(20);
  EXPECT_EQ(body.Sp(), sp - 20);
  const auto [x1, y1] = AppUtil::Directions[one];
  const auto [x2, y2] = AppUtil::Directions[two];
  EXPECT_EQ(Player().Pos(), (Cell{start.x + x1 + x2, start.y + y1 + y2}));

  // One point less than the step's 10. The way back leads to a cell he has just left, so SP and
  // not a wall stops him, and the 9 points stay untouched.
  body.SetSp(9);
  PressArrow((two + 2) % 4);  // back, if his legs would carry him
  game.Frames(10);
  EXPECT_EQ(body.Sp(), 9);
  EXPECT_EQ(game.tips.back(), GameConfig::Text(3540));
}

TEST_F(DungeonWindows, ATouchLeadsThereStepByStep) {
  engine::Camera& eye = *engine::SceneObject::Create("eye")->Add<engine::Camera>();
  Enter();
  const auto middleOf = [](Cell cell) {
    return TilemapMgr::Instance()->GetGrid()->CellCenterWorld({cell.x, cell.y});
  };
  Cell goal = Player().Pos();
  // The camera is placed over the player's cell before the goal is converted, since WorldToScreen
  // depends on where the camera stands.
  eye.Owner()->SetWorldPosition(middleOf(goal));
  const auto [one, two] = FreeWay();
  for (const int direction : {one, two}) {
    const auto [x, y] = AppUtil::Directions[direction];
    goal = {goal.x + x, goal.y + y};
  }
  // The goal is the player's cell plus both offsets of the free way, so a single touch has to
  // produce two steps, at 2 * 10 SP.
  const engine::Vec3 touch = eye.WorldToScreen(middleOf(goal));
  const int32_t sp = game.Player().body->Sp();
  Press({touch.x, touch.y});
  Release({touch.x, touch.y});
  game.Frames(30);
  EXPECT_EQ(Player().Pos(), goal);
  EXPECT_EQ(game.Player().body->Sp(), sp - 20);
}

// The second key is waiting when the bag opens. The step already begun is finished, the waiting
// one is dropped, and he ends one cell from the start.
TEST_F(DungeonWindows, NobodyWalksOnBehindAWindow) {
  Enter();
  const Cell start = Player().Pos();
  const auto [one, two] = FreeWay();
  PressArrow(one);
  PressArrow(two);
  App::UI()->Show("UIBag");
  game.Frames(20);
  const auto [x, y] = AppUtil::Directions[one];
  EXPECT_EQ(Player().Pos(), (Cell{start.x + x, start.y + y}));
  // This direction is free from the cell he has reached, so the refusal comes from the open bag.
  // The same key works once the bag is hidden.
  PressArrow(two);
  EXPECT_FALSE(IsWalking());
  App::UI()->Hide("UIBag");
  PressArrow(two);
  EXPECT_TRUE(IsWalking());
}

TEST_F(DungeonWindows, WhoCantPayTheGuideStays) {
  UIWindow& window = Enter();
  RoleStock& money = *game.Player().money;
  // The refused case goes first because the window must still be open for the second. With 499
  // coins he is one short of 500 and stays; with 600 he leaves and keeps 100.
  for (const auto& [coins, left, stays] : {std::tuple(499, 499, true), {600, 100, false}}) {
    money.SetCount(coins);
    window.OnCancel();
    game.Answer();
    EXPECT_EQ(money.Count(), left);
    EXPECT_EQ(window.IsShowing(), stays);
  }
  EXPECT_TRUE(Maps().FindCurrent());  // it can be entered again
}

TEST_F(DungeonWindows, ALevelTakesItsPriceOnlyWhenItBegins) {
  // The fields tries and mind are what the player starts with, left and triesLeft what remains
  // after he has chosen the level.
  struct Case {
    bool isWon;
    int32_t tries;
    int64_t mind, left;
    int32_t triesLeft;
  };
  const Place& place = game.AddPlace(R"({"level":"1"})");
  // A first fight goes ahead with exactly 100 mind, but a won level refuses exactly 50 and needs
  // 51, which leaves 1. Without a try the 100 mind stay as well. The won cases come last, as
  // AddWon is not undone between them.
  for (const Case& c :
       {Case{false, 1, 99, 99, 1}, Case{false, 1, 100, 0, 0}, Case{false, 0, 100, 100, 0},
        Case{true, 1, 50, 50, 1}, Case{true, 1, 51, 1, 0}}) {
    // A dungeon left open by the case before would make the last check of this one pass or fail
    // wrongly.
    if (Dungeon* last = Maps().FindCurrent()) Maps().Close(*last);
    if (c.isWon) Fights().levels->AddWon("1");
    Fights().levels->SetTimes("1", c.tries);
    RoleMind& mind = *game.Player().mind;
    mind.SetTotal(c.mind);
    const UIWindow* window = App::UI()->Show("UIPlaceLevel", place.tid);
    engine::MainLoop::RunFrame();
    window->Get<ListCtrl>("list")->GetItem(0)->OnSelect("use");
    EXPECT_EQ(mind.Total(), c.left) << c.isWon << " " << c.mind;
    EXPECT_EQ(Fights().levels->Times("1"), c.triesLeft) << c.isWon << " " << c.mind;
    // A dungeon is opened just for a level not yet won that took a try. A won one takes its price
    // without any map.
    EXPECT_EQ(Maps().FindCurrent() != nullptr, !c.isWon && c.triesLeft < c.tries);
  }
}

TEST_F(DungeonWindows, ALevelIsPaidWhenTheWayBackTakesNoTry) {
  const Place& place = game.AddPlace(R"({"level":"1"})");
  game.Player().mind->SetTotal(100);
  const auto enter = [&place] {
    const UIWindow* window = App::UI()->Show("UIPlaceLevel", place.tid);
    engine::MainLoop::RunFrame();
    ListCtrlItem* row = window->Get<ListCtrl>("list")->GetItem(0);
    // The label is read before the choice, so the returned text shows what the row promised, not
    // what the entry changed.
    const std::string text = row->Get<engine::Label>("num")->Text();
    row->OnSelect("use");
    App::UI()->Hide("UIMap");
    return text;
  };
  // This entry uses up the 100 mind. The later ones begin with none, yet the last still takes its
  // try, so going back into the dungeon asks for no mind again.
  enter();
  EXPECT_EQ(enter(), GameConfig::Text(76722));
  Fights().levels->SetTimes("1", 1);  // some rounds later
  EXPECT_EQ(enter(), GameConfig::Format(76710, {1}));
  EXPECT_EQ(Fights().levels->Times("1"), 0);
}

TEST_F(DungeonWindows, ALevelNamesThePowerOfItsGuards) {
  const Place& place = game.AddPlace(R"({"level":"1"})");
  // The guards come from the map that the level names, which is why the map row is changed here
  // and not the fight row.
  App::Config()->GetJson("map", "1")->SetItem("role", "131-8");
  const UIWindow* window = App::UI()->Show("UIPlaceLevel", place.tid);
  engine::MainLoop::RunFrame();
  EXPECT_EQ(window->Get<ListCtrl>("list")->GetItem(0)->Get<engine::Label>("power")->Text(), "75K");
}

TEST_F(DungeonWindows, NobodyWalksWhileARoundIsPlayed) {
  Enter();
  const int direction = FreeWay().first;
  // The round is left running on purpose, so the first key arrives in the middle of it. The same
  // key after the round shows that no wall was in the way.
  game->NextRoundAsync("-1");
  PressArrow(direction);
  EXPECT_FALSE(IsWalking());
  while (game->IsInRound()) game.Frames(1);
  PressArrow(direction);
  EXPECT_TRUE(IsWalking());
}

TEST_F(DungeonWindows, CloseWhenAnotherLifeTakesThisOnesPlace) {
  Enter();
  // No frame runs before the check, so the window has to close during the restart itself.
  game->RestartGame();
  EXPECT_FALSE(Shows("UIMap"));
}

TEST_F(DungeonWindows, ATeamWithoutMindIsOfferedTheNextRound) {
  // With 3 mind a step, a team holding 5 can pay one step and keeps 2. The second is refused with
  // a question and takes nothing.
  App::Config()->GetJson("map", "1")->SetItem("step_mind", 3);
  Enter();
  RoleTeam& team = *game.Player().team;
  team.SetMindTotal(5);
  const int direction = FreeWay().first;
  PressArrow(direction);
  game.Frames(20);
  EXPECT_EQ(team.MindTotal(), 2);
  PressArrow((direction + 2) % 4);
  EXPECT_FALSE(IsWalking());
  EXPECT_EQ(team.MindTotal(), 2);
  EXPECT_EQ(game.questions.size(), 1u);
}

// Whoever has nothing left to pay with gets out, too.
TEST_F(DungeonWindows, TheWayOutCostsWhatItIsLongAndEndsAtTheStairs) {
  JsonObject& row = *App::Config()->GetJson("map", "1");
  // Without a fee in coins, the way out is paid like walking, in mind and SP for its length.
  row.SetItem("exit_money", 0);
  row.SetItem("step_mind", 2);
  UIWindow& window = Enter();
  Cell stairs;
  ASSERT_TRUE(Maps().FindCurrent()->FindTile(DungeonGenerator::DownStairs, stairs));
  Role& player = game.Player();
  const int32_t sp = player.body->Sp();
  // Five steps cost 5 * 2 = 10 mind and 5 * 10 = 50 SP. With 15 mind, 5 are left; with 5 he can't
  // pay the 10, so neither mind nor SP is taken, and he still reaches the stairs.
  for (const auto& [mind, left, cost] : {std::tuple(15, 5, 50), {5, 5, 0}}) {
    // The exit of the case before has hidden the window, so it is shown again.
    App::UI()->Show("UIMap");
    Player().SetPos({stairs.x + 3, stairs.y + 4});  // five steps
    player.team->SetMindTotal(mind);
    player.body->SetSp(sp);
    window.OnCancel();
    game.Answer();
    EXPECT_FALSE(window.IsShowing());
    EXPECT_EQ(Player().Pos(), stairs);
    EXPECT_EQ(player.team->MindTotal(), left);
    EXPECT_EQ(player.body->Sp(), sp - cost);
  }
}

TEST_F(DungeonWindows, ALevelThatCantBeEnteredCostsNothing) {
  const Place& place = game.AddPlace(R"({"level":"1"})");
  JsonObject& row = *App::Config()->GetJson("fight", "1");
  RoleMind& mind = *game.Player().mind;
  mind.SetTotal(1000);
  // The calls share one store of mind, so the final 900 also proves that neither refused entry
  // took a part of its 100.
  const auto enter = [&] {
    const UIWindow* window = App::UI()->Show("UIPlaceLevel", place.tid);
    engine::MainLoop::RunFrame();
    window->Get<ListCtrl>("list")->GetItem(0)->OnSelect("use");
    return mind.Total();
  };
  row.SetItem("map", "99");  // which nobody has dug
  EXPECT_EQ(enter(), 1000);
  row.SetItem("map", "1");
  // One star more than the player has is the smallest demand that keeps him out.
  row.SetItem("star", game.Player().growth->Star() + 1);
  EXPECT_EQ(enter(), 1000);
  row.SetItem("star", 0);
  EXPECT_EQ(enter(), 900);
}

}  // namespace
