/*
 * Opens the game's windows by name, works their controls or handlers and checks what that does to
 * the stored user mode, the running life and the music. The user mode and the game belong to
 * neither window nor test, so most tests here set them up before they open a page and read them
 * again after it. ChooseSeasons and PrepareSound hold the steps that several tests share. Whatever
 * takes time is driven by running frames of the main loop, after which the test looks again.
 */
#include "ui/screens/home/start_windows.h"

#include "engine/audio/audio_source.h"
#include "engine/core/text.h"
#include "engine/scene/scene_manager.h"
#include "engine/ui/label.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "tests/support/eventually.h"
#include "tests/support/game_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_dialog.h"

namespace {

class StartWindows : public GameWindows {
 protected:
  // Each try runs a frame first, so that loading can go on between two looks. ASSERT_TRUE needs a
  // function that returns void.
  static void PrepareSound() {
    ASSERT_TRUE(Eventually([] {
      engine::MainLoop::RunFrame();
      return App::Sound()->Prepared();
    }));
  }
  // The number of the tab is not that of the mode: tab 0 leads to user mode 1, as the tests below
  // expect.
  void ChooseSeasons(const Value& parameter = {}) {
    const UIWindow& window = Open("UIGameMode", parameter);
    window.Get<TabCtrl>("types")->SetCurSel(0);
    window.Get<ButtonCtrl>("BtnOK")->Activate();
    engine::MainLoop::RunFrame(0.01f);
  }
  // Any AudioSource in the scene counts, whether it can be heard or not.
  static bool Plays() { return !engine::SceneManager::FindAll<engine::AudioSource>().empty(); }
};

// As on a device that has lost its store, or got the game from another one.
TEST_F(StartWindows, ALifeIsNeverAskedForItsPace) {
  App::Data()->SetUserMode(-1);
  dynamic_cast<UIStart&>(Open("UIStart")).OnBtnStart();
  EXPECT_TRUE(Shows("UIGame"));
  EXPECT_FALSE(Shows("UIGameMode"));
}

TEST_F(StartWindows, NoLifeIsGivenUpUnasked) {
  for (const auto& [window, button] :
       {std::pair("UIGame", "BtnRestart"), {"UIPause", "BtnReplay"}}) {
    Open("UIGame", "1");
    game.PlayRound();
    Open(window, "1").Get<ButtonCtrl>(button)->Activate();
    EXPECT_EQ(game->Round(), 1);
    // ASSERT and not EXPECT: without an open question there is nothing for Answer to answer.
    ASSERT_EQ(game.questions.size(), 1u) << button;
    game.Answer();
    while (game->IsInRound()) game.Frames(1);
    EXPECT_EQ(game->Round(), 0);
  }
}

TEST_F(StartWindows, EachPaceTellsOfItself) {
  const UIWindow& window = Open("UIGameMode");
  const std::vector<std::string> round = engine::text::Split(GameConfig::Text(70031), ';');
  // The parts don't stand in the order of the tabs: tab 0 shows the third part, tab 1 the second.
  for (const auto& [tab, part] : {std::pair(0, size_t{2}), {1, 1}}) {  // seasons, and years
    window.Get<TabCtrl>("types")->SetCurSel(tab);
    engine::MainLoop::RunFrame(0.01f);
    const ListCtrlItem& line = *window.Get<ListCtrl>("items")->GetItem(0);
    EXPECT_EQ(line.Owner()->GetAll<engine::Label>().back()->Text(), round.at(part));
  }
}

TEST_F(StartWindows, WhoeverClosesTheFirstChoiceOfAPaceHasMadeIt) {
  game->GameOver("age");
  game.Frames(3);
  // With -1 no pace is stored yet, so closing the window has to store one, here 1.
  App::Data()->SetUserMode(-1);
  Open("UIGameMode").OnCancel();
  EXPECT_TRUE(Shows("UIGame"));
  EXPECT_EQ(App::Data()->UserMode(), 1);
}

// Whoever thinks better of it goes on as before.
TEST_F(StartWindows, AnotherPaceBeginsAnotherLifeOnceThatIsMeant) {
  App::Data()->SetUserMode(0);
  game.PlayRound();
  ChooseSeasons();
  // Until the dialog is answered, the old mode and the round played must both stand.
  EXPECT_EQ(App::Data()->UserMode(), 0);
  EXPECT_EQ(game->Round(), 1);
  dynamic_cast<UIDialog&>(*App::UI()->TopWindow()).OnBtnPositive();
  EXPECT_EQ(App::Data()->UserMode(), 1);
  EXPECT_EQ(game->Mode(), "1");  // whose best life it may become
  EXPECT_LT(game->Round(), 1);
}

TEST_F(StartWindows, TheNextLifeHasThePaceThatWasChosen) {
  Screen::hooks.hide = {};
  Open("UIGame");
  for (const char* page : {"UIResult", "UIStart"}) {
    // Both the store and the game start from 0, so the "1" at the end can only come from the
    // choice.
    App::Data()->SetUserMode(0);
    game->SetStartParam("", "0");
    game->GameOver("age");
    game.Frames(3);
    Open(page);
    ChooseSeasons(kNextLife);
    game.Frames(3);
    EXPECT_TRUE(game->Started()) << page;
    EXPECT_EQ(game->Mode(), "1") << page;
  }
}

TEST_F(StartWindows, TheStoryLeavesAsMuchTimeInBothLanguages) {
  const auto seconds = [this](LanguageCode language) {
    AppUtil::SetLanguage(language);
    const UIWindow& story = Open("UIStory");
    // Counts steps of 0.05 seconds until the story hides: 400 frames make 20 seconds.
    int frames = 0;
    while (story.IsShowing()) engine::MainLoop::RunFrame(0.05f), ++frames;
    return static_cast<float>(frames) * 0.05f;
  };
  const float chinese = seconds(LanguageCode::ChineseSimplified);
  EXPECT_NEAR(chinese, seconds(LanguageCode::English), 3);
}

// Else two pieces play at once in the first minute of the next life.
TEST_F(StartWindows, TheMusicOfALifesEndEndsWithItsPage) {
  PrepareSound();
  UIWindow& page = Open("UIResult", "A life.");
  EXPECT_TRUE(Plays());
  page.Hide();
  // The music need not stop in the very frame the page hides; it gets 30 frames.
  engine::MainLoop::RunFrames(30);
  EXPECT_FALSE(Plays());
}

// Who comes back to the title from his life hears its music there.
TEST_F(StartWindows, SoundThatIsSwitchedOnBringsTheMusicBack) {
  PrepareSound();
  UIStart& title = dynamic_cast<UIStart&>(Open("UIStart"));
  title.OnBtnSound();
  title.OnBtnSound();
  EXPECT_TRUE(Plays());
}

}  // namespace
