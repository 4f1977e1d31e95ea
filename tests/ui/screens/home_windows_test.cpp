// The home page: who the player is, who is near, who expects him, and what he is asked there.
#include "engine/ui/label.h"
#include "framework/storage/data_system.h"
#include "game/log/guide_step.h"
#include "game/places/place_visitors.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/world/force_members.h"
#include "tests/support/game_windows.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/home/meetings.h"

namespace {

using HomeWindows = GameWindows;

TEST_F(HomeWindows, TellOfThePlayerWhoeverChangesAfterHim) {
  Role& other = game.AddRole();
  const UIWindow& window = Open("UIGame");
  game.Frames(2);
  // Both purses change before the same frame, the player's first. A window that took the latest
  // change of any purse would show 9.
  game.Player().money->SetCount(7);
  other.money->SetCount(9);
  game.Frames(1);
  EXPECT_EQ(window.Get<TextCtrl>("textMoney")->Label()->Text(), "7");
}

TEST_F(HomeWindows, ListWhoCanBeMetAndFirstWhoWantsThePlayersLife) {
  game.AddPlace();
  game->FlyPlace("1");
  const auto add = [this](const char* name) -> Role& {
    return game.AddRole(R"({"level":1,"name":")" + std::string(name) + "\"}");
  };
  Role &guest = add("Guest"), &invited = add("Invited"), &beaten = add("Beaten"),
       &enemy = add("Enemy");
  // The enemy is not put among the visitors, so he can come into view only through his
  // appointment.
  for (Role* role : {&guest, &invited, &beaten}) game->FindPlace()->visitors->Add(*role);
  game.Player().mind->SetTotal(1'000'000);
  Meetings::Arrange(invited);
  // Beaten counts as fought twice over: on the role itself, which keeps him from the list of the
  // place, and on his appointment, which must drop from the other list.
  beaten.SetFought(true);
  for (const Role* role : {&beaten, &enemy}) {
    game.Player().appoints->Make(*role, game->Round() + 5);
  }
  // An appointment is found by the role and its round together, so the same round + 5 has to be
  // given as when it was made.
  game.Player().appoints->Find(beaten, game->Round() + 5)->SetFought();
  const UIWindow& window = Open("UIGame");
  game.Frames(2);
  // Joins the names in the order of the rows, so that one comparison checks both who is listed and
  // in what order.
  const auto namesIn = [&window](const char* list) {
    std::string names;
    const ListCtrl& rows = *CommonUtil::GetChild<ListCtrl>(window.Owner(), list, true);
    for (int i = 0; i < rows.ItemCount(); ++i) {
      names += rows.GetItem(i)->Get<TextCtrl>("name")->Label()->Text() + ";";
    }
    return names;
  };
  EXPECT_EQ(namesIn("listPlaceRoles"), "Guest;");
  // The invited one was arranged first, yet the enemy leads, so the order is not that in which the
  // meetings were made.
  EXPECT_EQ(namesIn("listAppointedRoles"), "Enemy;Invited;");
}

TEST_F(HomeWindows, ShowWhatRunsOut) {
  Role& player = game.Player();
  player.body->SetHpMax(1000);
  game.AddForce(player).members->Join(game.AddRole());
  const UIWindow& window = Open("UIGame");
  // A blinking text is opaque part of the time, so a single look could miss it. Twenty frames of
  // 0.1 seconds are run, and the lowest alpha seen in those 2 seconds tells whether it faded.
  const auto blinking = [&](int32_t health, int32_t food) {
    player.body->SetHp(health);
    player.food->SetCount(food);
    float least[] = {1, 1};
    for (int i = 0; i < 20; ++i) {
      engine::MainLoop::RunFrame(0.1f);
      least[0] = std::min(least[0], window.Get<engine::Label>("textHealth")->Alpha());
      least[1] = std::min(least[1], window.Get<engine::Label>("textFood")->Alpha());
    }
    return std::pair(least[0] < 1, least[1] < 1);
  };
  EXPECT_EQ(blinking(player.body->HpMax(), 1'000'000), std::pair(false, false));
  EXPECT_EQ(blinking(player.body->HpMax() / 5, 0), std::pair(true, true));
}

TEST_F(HomeWindows, TakeUpTheGuideAfterItWasPutOff) {
  // With these two hooks empty, the guide has to come up as a real window, which the checks below
  // look for.
  Screen::hooks.show = {};
  Screen::hooks.hide = {};
  engine::SceneObject::Create("guide")->Add<GuideSystem>();
  Open("UIGame");
  App::Data()->SetGuideStep(107);  // of the button for the next round
  App::Data()->GuideStart(107);
  ASSERT_TRUE(Shows("UIGuide"));
  App::UI()->GetWindow("UIGuide")->OnCancel();
  EXPECT_FALSE(Shows("UIGuide"));
  // Putting the guide off also moves the stored step past 107, so it is not merely hidden at the
  // same step.
  EXPECT_GT(App::Data()->GuideStep(), 107);
}

TEST_F(HomeWindows, OfTwoAnswersToAnEventTheTouchedOneIsGiven) {
  Screen::hooks = {};
  std::vector<int32_t> given;
  // The names of the buttons run against the order of the options: BtnNegative gives option 0,
  // "Yes", and BtnPositive gives option 1, "No". Pressed in this order they yield 0 and then 1.
  for (const char* button : {"BtnNegative", "BtnPositive"}) {
    Screen::Choose({.text = "Soup?",
                    .options = {"Yes", "No"},
                    .obstacles = {"", ""},
                    .onChosen = [&given](int32_t option) { given.push_back(option); }});
    engine::MainLoop::RunFrames(60);  // it rises
    const UIWindow& window = *App::UI()->GetWindow("UIEventChoice");
    // The place is read only after the window has come to rest, since an earlier one would miss
    // the button. A touch at a point also tests which button lies there, which a direct call would
    // not.
    const engine::Vec2 at =
        window.Owner()->FindChild(button, true)->GetRect()->WorldArea().Center();
    Press(at);
    Release(at);
  }
  EXPECT_EQ(given, (std::vector{0, 1}));
}

}  // namespace
